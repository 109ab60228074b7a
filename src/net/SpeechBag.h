// Lines of which a hero says one to another player or to all, in a bubble beside him on every device.
#pragma once

#include "core/Common.h"

#include <string>
#include <vector>

namespace vantrel {

class SpeechBag : public Component {
    COMPONENT(SpeechBag, Component)
public:
    // Terms.
    std::vector<std::string> speechLines{"Edit me"};
    // Game seconds until he speaks.
    float minDelayTime = 0;
    float maxDelayTime = 0;
    float chanceToSpeak = 1;
    // Speaks again and again. Only where maxDelayTime is above minDelayTime.
    bool repeat = false;

    // True while the delay runs: he hasn't spoken yet.
    bool IsSpeaking() const { return m_isInvokeActive; }
    // 0 for everybody.
    void Speak(int toPlayerUID);
    void CancelSpeak();
    void SendSpeech();
    // Empty when he prefers to say nothing. For the host, which speaks for others.
    std::string ServerGetSpeechLine() const;

    std::string FindFault() const override;

private:
    int m_toPlayerUID = 0;
    bool m_isInvokeActive = false;
    float m_delayTime = 0;
};

} // namespace vantrel
