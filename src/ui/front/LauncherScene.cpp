#include "ui/front/LauncherScene.h"

#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/picture/Camera.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundEffect.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/models/AnimatorEventHandler.h"
#include "presentation/models/ModelRenderer.h"
#include "ui/core/GUIInput.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/front/GUIScreen_Launcher.h"

namespace vantrel {

FIELDS(LauncherScene, sceneCamera, backgroundColorStart, backgroundColourEnd, backgroundFadeDuration,
       backgroundFadeEaseType, model, enableModelLookAt, modelAnimSpeed, loopingSoundEffects,
       maxLoopingSoundEffectVolume, introSoundEffect, introSounds, introSoundDelay, frontFootstepSounds,
       backFootstepSounds, animatedNode, animatedNodeMoveSpeed, harnessedModels, soundFadeDuration, totalDuration)

static bool IsSFXEnabled() { return SoundManager::Instance() && SoundManager::Instance()->SFXEnabled(); }

void LauncherScene::ShowWorld(bool shown)
{
    if (MainCamera* camera = MainCamera::Instance()) {
        camera->SetDrawingEnabled(shown);
        camera->SetAudioListenerEnabled(shown);
    }
}

void LauncherScene::OnCreated()
{
    sceneCamera->clearColor = backgroundColorStart;
    // Upright windows see as far to both sides as a square one. Otherwise the hero, who passes asleep on his sled,
    // would be there for a moment only.
    float& angle = sceneCamera->fieldOfView;
    angle = 2 * RadToDeg * std::atan(std::tan(angle / 2 * DegToRad) / std::min(1.0f, sceneCamera->Aspect()));
}

void LauncherScene::OnEnabled()
{
    ShowWorld(false);
    // White from its first picture on, before anything moves.
    if (auto* clips = GetComponent<ClipPlayer>())
        clips->Sample();
}

void LauncherScene::OnDisabled()
{
    CancelInvokes();
    ShowWorld(true);
    MainCamera::LetModelsLook(false);
}

Routine LauncherScene::Run()
{
    co_await NextFrame();
    ShowWorld(false);
    MainCamera::LetModelsLook(enableModelLookAt);
    auto* launcher = GUIScreen::Get<GUIScreen_Launcher>();
    while (launcher && !launcher->IsOpen())
        co_await NextFrame();

    if (model && !model->Mesh())
        Log::Error("No model mesh, did the bundles load?");
    else if (model && model->Mesh()->AnimEventHandler())
        Listen(model->Mesh()->AnimEventHandler()->Footstepped, &LauncherScene::OnFootstepped);
    if (model)
        model->SetFloat("speed", modelAnimSpeed);
    if (animatedNode)
        animatedNode->SetPosition({});
    StartSounds();
    for (const Ref<ModelRenderer>& one : harnessedModels)
        if (Transform* harness = one ? one->FindNode("harness", true) : nullptr)
            m_harnessNodes.push_back(harness);

    // A player who has seen it before doesn't want to wait.
    float end = totalDuration;
    for (float time = 0; time < backgroundFadeDuration; time += Time::Delta()) {
        if (GUICustomInput::IsPressingOn())
            end = 0;
        sceneCamera->clearColor =
            Lerp(Color(), backgroundColourEnd, EaseRatio(backgroundFadeEaseType, time, backgroundFadeDuration));
        StretchHarnesses();
        co_await NextFrame();
    }
    sceneCamera->clearColor = backgroundColourEnd;

    for (float time = 0; time < end; time += Time::Delta()) {
        // A press ends the scene, but lets its sounds fade first.
        if (GUICustomInput::IsPressingOn())
            end = std::min(end, time + std::min(time, soundFadeDuration));
        float left = std::min(time, end - time);
        SetLoopVolume(maxLoopingSoundEffectVolume * (soundFadeDuration > 0 ? Clamp01(left / soundFadeDuration) : 1));
        if (animatedNode)
            animatedNode->Move(Vec3::Right * (animatedNodeMoveSpeed * Time::Delta()));
        StretchHarnesses();
        co_await NextFrame();
    }
    ScreenTransitionManager::FadeOut({this, [this] { m_isDone = true; }}, "");
    if (animatedNode)
        animatedNode->GetObject().SetActive(false);
    MainCamera::LetModelsLook(false);
}

void LauncherScene::StartSounds()
{
    if (!IsSFXEnabled())
        return;
    Invoke(&LauncherScene::PlayIntroSound, introSoundDelay);
    SetLoopVolume(0);
    for (const Ref<SoundEffect>& sound : loopingSoundEffects)
        if (sound)
            sound->PlaySound();
}

void LauncherScene::PlayIntroSound()
{
    if (introSoundEffect && !introSounds.empty())
        introSoundEffect->PlayRandomSound(introSounds);
    else if (introSoundEffect && introSoundEffect->sound)
        introSoundEffect->PlaySound();
}

void LauncherScene::OnFootstepped(FootstepType footstepType)
{
    if (!IsSFXEnabled() || (footstepType != FootstepType::Front && footstepType != FootstepType::Back))
        return;
    SoundManager::PlayRandomSound(footstepType == FootstepType::Front ? frontFootstepSounds : backFootstepSounds,
                                  SoundGroup::World);
}

void LauncherScene::SetLoopVolume(float volume)
{
    for (const Ref<SoundEffect>& sound : loopingSoundEffects)
        if (AudioSource* source = sound ? sound->GetAudioSource() : nullptr)
            source->volume = volume;
}

void LauncherScene::StretchHarnesses()
{
    for (size_t i = 0; i + 1 < m_harnessNodes.size(); i++) {
        Transform& harness = *m_harnessNodes[i];
        Vec3 way = m_harnessNodes[i + 1]->WorldPosition() - harness.WorldPosition();
        Vec3 scale = harness.Scale();
        harness.SetScale({scale.x, scale.y, way.Length()});
        if (way.Length() > 0)
            harness.SetWorldRotation(Quat::LookRotation(way));
    }
}

} // namespace vantrel
