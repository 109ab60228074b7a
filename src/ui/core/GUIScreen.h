// A menu, a prompt, or what lies over the run. Each stands once in the scene; GUIScreenManager opens and closes them.
#pragma once

#include "core/BundleManager.h"
#include "presentation/camera/CameraTarget.h"
#include "ui/core/GUIPiece.h"

namespace vantrel {

enum class GUIGestureType { SwipeLeft, SwipeRight, SwipeUp, SwipeDown };
enum class GUINavigationDir { None, Up, Down, Left, Right };

struct IGUINavigatable {
    // True when it was of use.
    virtual bool Navigate(GUINavigationDir navigationDir, bool isRepeat) = 0;

protected:
    ~IGUINavigatable() = default;
};

class GUIScreen : public Component, public CameraDirector {
    COMPONENT(GUIScreen, Component)
public:
    BundleList bundles;
    // Templates: each stands for the living piece of the same name.
    std::vector<Ref<GUIPiece>> pieces;
    float minTransitionDuration = 0.5f;
    std::vector<Ref<Sound>> openSounds;
    Ref<Sound> music;
    // The world's sounds are turned down to this volume while the screen is open.
    float sfxDuckTarget = 1;
    bool autoLowpassMusic = false;
    Ref<Transform> commentatorPosition;
    bool hideCommentatorOnClose = true;

    Event<GUIScreen&> Opening;
    Event<GUIScreen&> Opened;
    Event<GUIScreen&> Closing;
    // Raised for every screen, before its own Opening or Closing.
    static inline StaticEvent<GUIScreen&> AnyOpening;
    static inline StaticEvent<GUIScreen&> AnyClosing;

    // The one of exactly this type; null when there is none.
    template <class T>
    static T* Get()
    {
        return static_cast<T*>(Find(T::StaticType()));
    }
    static GUIScreen* Find(const Type& type);
    static GUIScreen* Find(std::string_view screenName);

    // From the moment it begins to open until it begins to close.
    bool IsOpen() const { return m_isOpen; }
    template <class T>
    static bool IsOpen()
    {
        const GUIScreen* screen = Get<T>();
        return screen && screen->IsOpen();
    }
    bool IsTransitioning() const { return m_isTransitioning; }
    // Real seconds since it began to open, also while the game stands still.
    float TimeSinceOpen() const;
    const GUITransitions& LocalTransitions() const { return m_localTransitions; }
    const std::string& AudioDuckGroupName() const { return Name(); }
    std::string ToString() const { return Name() + " (GUIScreen)"; }

    virtual Transform* CurrentCommentatorPosition() const { return commentatorPosition; }
    virtual bool AllowFlipCommentatorHorizontal() const { return false; }
    virtual bool UseCustomWorldCamera() const { return false; }
    bool ShouldLookAtUICamera() const override { return false; }
    virtual bool AutoSelectButtons() const { return true; }
    // Closing takes at least this many real seconds.
    virtual float ClosingDuration(const GUIScreen* /*next*/) const { return minTransitionDuration; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    bool UseCameraShake() const override { return true; }
    virtual bool GetCameraRotation(Quat& targetRotation);

    virtual void OnPress(bool) {}
    // False while keys and pads press nothing here.
    virtual bool HeedsKeys() const { return true; }
    // One screen back, if there is one below.
    virtual bool OnBack();
    virtual void OnGesture(GUIGestureType gesture);
    virtual void OnLocationOriginChanged(Vec3) {}

protected:
    friend class GUIScreenManager;

    // Overrides call these first.
    virtual void OnOpening();
    virtual void OnOpened();
    virtual void OnClosing();
    virtual void OnClosed();
    virtual void OnStart() {}
    // Lets the key that jumps press the selected button. Screens that do more in their frames override this, and say
    // themselves when that key presses.
    virtual void OnUpdate();
    virtual void OnClosingUpdate() {}

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    GUITransitions m_localTransitions;
    bool m_isOpen = false;
    double m_openTime = 0;
    bool m_isTransitioning = false;
};

} // namespace vantrel
