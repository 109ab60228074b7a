// Photos of the ride. A player who catches a camera is offered one: the game waits for a trick and for its best moment,
// time comes to a stop, and once the photo is taken it goes on. From the pause the player takes them himself.
#pragma once

#include "core/ScreenEvents.h"
#include "core/Singleton.h"
#include "engine/system/Range.h"

namespace vantrel {

class Collectable;
class GUIScreen;
class Player;

class TrickShotManager : public Singleton<TrickShotManager> {
    COMPONENT(TrickShotManager, Singleton<TrickShotManager>)
public:
    enum class State { None, Offering, WaitingForTrick, Entering, Photographing, Exiting };

    // The collectables that offer a photo; empty for all.
    std::string collectableCategory = "trickshot";
    // Real seconds. Without a trick the photo is taken all the same.
    float offeringDuration = 1.5f;
    // In which time stops, and goes on again.
    float timeEffectDuration = 0.3f;

    // The next trick will be photographed.
    static inline StaticEvent<> Offered;
    static constexpr auto& PhotoTaken = ScreenEvents::RidePhotoTaken;
    static constexpr auto& TrickShotTaken = ScreenEvents::TrickShotTaken;

    // The player's own choice, kept on this device.
    static bool DisableAutomaticPhotos();
    static void SetDisableAutomaticPhotos(bool disable);

    State CurrentState() const { return m_state; }
    bool IsTakingPauseTrickShot() const { return m_isPauseTrickShot; }
    // Real seconds since the offer was made; offeringDuration once it is over.
    float OfferingTimer() const { return m_state == State::Offering ? StateTime() : offeringDuration; }
    float StateTime() const;

    void TakePauseTrickShot();
    void TakePhoto();
    void SetState(State state);

    // The hero has been caught. True while a photo is offered or taken: then the death screen opens from here, as soon
    // as there is room for it, and until then he isn't lost.
    bool TakeOverDeathScreen();
    bool OwesDeathScreen() const { return m_owesDeathScreen; }

protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    void OnPlayerCollect(Player& player, Collectable& collectable);
    void OnTrickStarted(const FloatRange& trickShotDelay);
    void OnPhotoTaken(int photoId);
    void OnPhotoCancelled();
    void OnPauseScreenOpening(GUIScreen&) { SetState(State::None); }
    void OnMissionStopped();
    bool OpenPhotoScreen();
    bool ClosePhotoScreen();
    void OpenDeathScreen();

    State m_state = State::None;
    double m_stateBeginTime = 0;
    float m_waitForTrickDuration = 0;
    bool m_isPauseTrickShot = false;
    bool m_hasPerformedTrick = false;
    // The photo screen couldn't be closed yet, as other screens were changing.
    bool m_mustClosePhotoScreen = false;
    bool m_owesDeathScreen = false;
};

} // namespace vantrel
