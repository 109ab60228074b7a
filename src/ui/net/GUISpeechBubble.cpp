#include "ui/net/GUISpeechBubble.h"

#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/object/App.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(GUISpeechBubble, speechBubbleRoot, speechLabel, speechDuration, speechSounds)

void GUISpeechBubble::OnEnabled()
{
    Listen(App::FocusChanged, &GUISpeechBubble::OnFocusChanged);
    speechLabel->SetText("");
    HideSpeech(false);
}

void GUISpeechBubble::ShowSpeech(const std::string& speechTerm, const std::string& speechParameter)
{
    speechBubbleRoot->SetActive(true);
    GUIUtils::SetTerm(*speechLabel, speechTerm, speechParameter);
    HideSpeech(false);
    Transform& root = speechBubbleRoot->GetTransform();
    m_speechChainTween =
        Tween::Chain(root, {Tween::Scale(root, Vec3::One, 0.4f).SetEase(Ease::BounceOut), Tween::Pause(speechDuration),
                            Tween::Scale(root, Vec3(), 0.2f).SetEase(Ease::CubicIn)});
    SoundManager::PlayRandomSound(speechSounds, SoundGroup::UI);
}

void GUISpeechBubble::HideSpeech(bool animate)
{
    // When the whole row is destroyed the bubble may have gone first.
    if (!speechBubbleRoot)
        return;
    Transform& root = speechBubbleRoot->GetTransform();
    m_speechChainTween.Kill();
    Tween::KillAll(root);
    if (animate)
        Tween::Scale(root, Vec3(), 0.2f).SetEase(Ease::CubicIn);
    else
        root.SetScale(0);
}

} // namespace vantrel
