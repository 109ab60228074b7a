#include "presentation/audio/VOSource.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

using VOEventMap = VOSource::VOEventMap;
FIELDS(VOSource::VOEventData, sounds, chance)
FIELDS(VOEventMap, select, initial, chatter, attachmentChatter, titleChatter, collide, ignite, attachmentIgnite, jump,
       land, badLand, attach, detach, mount, dismountWarning, autoDismount, addAttachment, tumbleTap, tumbleRecover,
       piledrive, piledriveTap, piledriveRecover, burn, knockOver)
FIELDS(VOSource, defaultAudioSourceSettings, voEvents)

namespace {

enum class Manner { Waits, Interrupts, SpeaksOver };

// In the order of VOEvent. What is said of crashes and changes doesn't wait until a sentence is over.
constexpr struct {
    VOSource::VOEventData VOEventMap::*data;
    Manner manner = Manner::Waits;
} VOEvents[] = {
    {&VOEventMap::select},
    {&VOEventMap::initial},
    {&VOEventMap::chatter},
    {&VOEventMap::attachmentChatter},
    {&VOEventMap::titleChatter},
    {&VOEventMap::collide, Manner::Interrupts},
    {&VOEventMap::ignite},
    {&VOEventMap::attachmentIgnite},
    {&VOEventMap::jump},
    {&VOEventMap::land},
    {&VOEventMap::badLand, Manner::Interrupts},
    {&VOEventMap::attach, Manner::Interrupts},
    {&VOEventMap::detach, Manner::Interrupts},
    {&VOEventMap::mount, Manner::Interrupts},
    {&VOEventMap::dismountWarning, Manner::Interrupts},
    {&VOEventMap::autoDismount},
    {&VOEventMap::addAttachment},
    {&VOEventMap::tumbleTap, Manner::SpeaksOver},
    {&VOEventMap::tumbleRecover, Manner::Interrupts},
    {&VOEventMap::piledrive, Manner::Interrupts},
    {&VOEventMap::piledriveTap, Manner::SpeaksOver},
    {&VOEventMap::piledriveRecover, Manner::Interrupts},
    {&VOEventMap::burn, Manner::Interrupts},
    {&VOEventMap::knockOver, Manner::Interrupts},
};

bool IsSaid(VOEvent ev, Manner manner)
{
    return size_t(ev) < std::size(VOEvents) && VOEvents[size_t(ev)].manner == manner;
}

} // namespace

const VOSource::VOEventData* VOEventMap::GetVOEventData(VOEvent ev) const
{
    if (size_t(ev) < std::size(VOEvents))
        return &(this->*VOEvents[size_t(ev)].data);
    Log::Error("VOEvent unknown: ", int(ev));
    return nullptr;
}

bool VOSource::IsInterruptingVO(VOEvent ev) { return IsSaid(ev, Manner::Interrupts); }
bool VOSource::IsOneShotVO(VOEvent ev) { return IsSaid(ev, Manner::SpeaksOver); }

void VOSource::OnCreated()
{
    if (defaultAudioSourceSettings)
        m_audio = &defaultAudioSourceSettings->CreateSource(Object::Create("VOSource", &GetObject()));
}

void VOSource::OnEnabled()
{
    if (m_audio)
        Listen(SoundManager::StopSFX, &VOSource::OnStopSFX);
}

void VOSource::OnDisabled()
{
    if (m_audio)
        m_audio->Stop();
}

void VOSource::OnStopSFX() { m_audio->StopAll(); }

bool VOSource::HasVO(VOEvent ev) const
{
    const VOEventData* data = voEvents.GetVOEventData(ev);
    return data && !data->sounds.empty();
}

void VOSource::HandleVOEvent(VOEvent ev, VOSource* target)
{
    const VOEventData* data = voEvents.GetVOEventData(ev);
    if (data && !data->sounds.empty() && Random::Range(0.0f, 1.0f) <= data->chance)
        (target ? target : this)->PlayVO(data->sounds, IsInterruptingVO(ev), IsOneShotVO(ev));
}

void VOSource::HandleVOEvent2D(VOEvent ev, bool ignoreChance) const
{
    const VOEventData* data = voEvents.GetVOEventData(ev);
    if (data && !data->sounds.empty() && (ignoreChance || Random::Range(0.0f, 1.0f) <= data->chance))
        SoundManager::PlaySound(Random::Pick(data->sounds), SoundGroup::UI);
}

const Sound* VOSource::PickAnother(const std::vector<Ref<Sound>>& sounds)
{
    const Sound* sound = Random::Pick(sounds);
    if (sound && sound == m_lastSound.Get()) {
        auto next = std::find_if(sounds.begin(), sounds.end(), [&](auto& one) { return one.Get() == sound; }) + 1;
        sound = next == sounds.end() ? sounds.front() : *next;
    }
    m_lastSound = sound;
    return sound;
}

void VOSource::PlayVO(const std::vector<Ref<Sound>>& sounds, bool interruptExistingVO, bool playOneShot)
{
    if (playOneShot) {
        PlayOneShotVO(sounds);
        return;
    }
    if (!m_audio || (!interruptExistingVO && m_audio->IsPlaying()))
        return;
    const Sound* sound = PickAnother(sounds);
    if (!sound || !sound->clip)
        return;
    m_audio->clip = sound->clip;
    m_audio->loops = false;
    m_audio->Stop();
    m_audio->Play();
}

void VOSource::PlayOneShotVO(const std::vector<Ref<Sound>>& sounds)
{
    const Sound* sound = PickAnother(sounds);
    if (m_audio && sound && sound->clip)
        m_audio->PlayOneShot(sound->clip);
}

void VOSource::UpdateAudioSourceSettings(const AudioSourceSettings& settings)
{
    if (m_audio)
        settings.ApplySettings(*m_audio);
}

} // namespace vantrel
