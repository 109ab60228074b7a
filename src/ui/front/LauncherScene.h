// What passes while the game loads: a small scene with a camera of its own, over which the world neither draws nor is
// heard.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"
#include "engine/tween/Ease.h"

namespace engine {
class Camera;
}

namespace vantrel {

class ModelRenderer;
class Sound;
class SoundEffect;
enum class FootstepType;

class LauncherScene : public Component {
    COMPONENT(LauncherScene, Component)
public:
    Needed<Camera> sceneCamera;
    Color backgroundColorStart;
    // It comes out of white.
    Color backgroundColourEnd;
    float backgroundFadeDuration = 0.5f;
    Ease backgroundFadeEaseType = Ease::SineInOut;
    Ref<ModelRenderer> model;
    bool enableModelLookAt = false;
    // Given to the model's animation as "speed".
    float modelAnimSpeed = 0.6f;
    std::vector<Ref<SoundEffect>> loopingSoundEffects;
    float maxLoopingSoundEffectVolume = 0.6f;
    // Plays one of the sounds, or its own without any.
    Ref<SoundEffect> introSoundEffect;
    std::vector<Ref<Sound>> introSounds;
    float introSoundDelay = 0;
    std::vector<Ref<Sound>> frontFootstepSounds, backFootstepSounds;
    // To the right, in units a second.
    Ref<Transform> animatedNode;
    float animatedNodeMoveSpeed = 10;
    // Each pulls the next: the node "harness" of one is stretched as far as that of the next.
    std::vector<Ref<ModelRenderer>> harnessedModels;
    float soundFadeDuration = 0.5f;
    // Seconds of the way across, once the white has gone.
    float totalDuration = 2;

    void StartAnimating() { StartRoutine(Run()); }
    // The scene is over, and the screen covered.
    bool IsDone() const { return m_isDone; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Routine Run();
    static void ShowWorld(bool shown);
    void StartSounds();
    void PlayIntroSound();
    void OnFootstepped(FootstepType footstepType);
    void SetLoopVolume(float volume);
    void StretchHarnesses();

    bool m_isDone = false;
    std::vector<Ref<Transform>> m_harnessNodes;
};

} // namespace vantrel
