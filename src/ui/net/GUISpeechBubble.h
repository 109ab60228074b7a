// What a player says, popping up over his row.
#pragma once

#include "core/Common.h"
#include "engine/tween/Tween.h"

namespace engine {
class Label;
}

namespace vantrel {

class Sound;

class GUISpeechBubble : public Component {
    COMPONENT(GUISpeechBubble, Component)
public:
    Needed<Object> speechBubbleRoot;
    Needed<Label> speechLabel;
    // Seconds at full size.
    float speechDuration = 2;
    std::vector<Ref<Sound>> speechSounds;

    void ShowSpeech(const std::string& speechTerm, const std::string& speechParameter);
    void HideSpeech(bool animate);

protected:
    void OnEnabled() override;
    void OnDisabled() override { HideSpeech(false); }

private:
    void OnFocusChanged(bool) { HideSpeech(false); }

    Tween m_speechChainTween;
};

} // namespace vantrel
