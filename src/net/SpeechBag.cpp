#include "net/SpeechBag.h"

#include "engine/content/Fields.h"
#include "engine/language/Language.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"

namespace vantrel {

FIELDS(SpeechBag, speechLines, minDelayTime, maxDelayTime, chanceToSpeak, repeat)

void SpeechBag::Speak(int toPlayerUID)
{
    CancelSpeak();
    m_toPlayerUID = toPlayerUID;
    m_delayTime = Random::Range(minDelayTime, maxDelayTime);
    if (m_delayTime <= 0)
        return SendSpeech();
    Invoke(&SpeechBag::SendSpeech, m_delayTime);
    m_isInvokeActive = true;
}

void SpeechBag::CancelSpeak()
{
    CancelInvoke(&SpeechBag::SendSpeech);
    m_isInvokeActive = false;
}

void SpeechBag::SendSpeech()
{
    std::string line = ServerGetSpeechLine();
    NetClient* client = NetClient::Instance();
    if (!line.empty() && client && client->IsConnected())
        client->GetClientBlackboard()->SendSpeech(m_toPlayerUID, line, "");
    m_isInvokeActive = false;
    if (!repeat)
        return;
    if (minDelayTime < maxDelayTime)
        Speak(m_toPlayerUID);
    else
        Log::Warning("Speech repeat cannot be used without a delay");
}

std::string SpeechBag::ServerGetSpeechLine() const
{
    if (speechLines.empty()) {
        Log::Warning("No speech lines exist");
        return {};
    }
    return Random::Value() <= chanceToSpeak ? Random::Pick(speechLines) : "";
}

std::string SpeechBag::FindFault() const
{
    for (const std::string& line : speechLines)
        if (!Language::Find(line))
            return "speechLines: there is no text " + line;
    return {};
}

} // namespace vantrel
