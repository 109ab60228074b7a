#include "player/PlayerSounds.h"

#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(TrickSoundEffect::TrickConfig, playerCategory, playerSubcategory, trickDirectionMask, sounds, volume)
FIELDS(TrickSoundEffect, audioSourceSettings, trickConfigs)
FIELDS(JetpackSounds, audioSourceSettings, accelSound, accelSoundFadeTime, accelSoundCooldown)
FIELDS(AmbienceWind, audioSourceSettings, windSound, activationHeight, heightRange, fadeInDuration, fadeOutDuration,
       speedRange, pitchRange)

void TrickSoundEffect::OnCreated()
{
    m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings);
    m_originalVolume = m_audio->volume;
    GetObject().AddComponent<PlayerFollower>();
}

void TrickSoundEffect::OnEnabled()
{
    Listen(SoundManager::StopSFX, &TrickSoundEffect::StopSound);
    Listen(Player::TrickStarted, &TrickSoundEffect::OnTrickStarted);
    Listen(Player::TrickFinished, &TrickSoundEffect::OnTrickFinished);
    Listen(PlayerManager::PlayerRemoved, &TrickSoundEffect::OnPlayerRemoved);
}

void TrickSoundEffect::OnTrickStarted(Player& player, const Player::Trick& trick)
{
    auto matches = [](const std::string& wanted, const std::string& value) {
        return wanted.empty() || wanted == value;
    };
    for (const TrickConfig& config : trickConfigs) {
        if (!(int(config.trickDirectionMask) & 1 << int(trick.direction)) ||
            !matches(config.playerCategory, player.category) || !matches(config.playerSubcategory, player.subCategory))
            continue;
        m_audio->volume = config.volume * m_originalVolume;
        PlayRandomSound(config.sounds);
        return;
    }
}

// The sound of a trick that succeeds runs out.
void TrickSoundEffect::OnTrickFinished(Player&, const Player::Trick&, bool success)
{
    if (!success)
        StopSound();
}

void TrickSoundEffect::PlayRandomSound(const std::vector<Ref<Sound>>& sounds) { PlaySound(Random::Pick(sounds)); }

void TrickSoundEffect::PlaySound(const Sound* sound)
{
    if (!sound)
        return;
    m_audio->clip = sound->clip;
    m_audio->Play();
}

void JetpackSounds::OnCreated()
{
    Super::OnCreated();
    m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings);
    ListenForLife(m_state.StateEntered, &JetpackSounds::OnStateEntered);
    ListenForLife(m_state.StateUpdated, &JetpackSounds::OnStateUpdated);
}

void JetpackSounds::OnEnabled()
{
    ActorLiftInput = 0;
    m_state.SetState(State::Idle);
    Listen(SoundManager::StopSFX, [this] { m_audio->Stop(); });
}

void JetpackSounds::OnStateEntered(State state)
{
    if (state == State::Falling)
        return;
    m_audio->Stop();
    if (state == State::Accelerating) {
        m_audio->clip = accelSound ? accelSound->clip.Get() : nullptr;
        m_audio->volume = 1;
        m_audio->Play();
    }
}

void JetpackSounds::OnStateUpdated(State state, float, float gameTime)
{
    if (state == State::Idle && ActorLiftInput > 0.2f) {
        m_state.SetState(State::Accelerating);
    } else if (state == State::Accelerating && ActorLiftInput < 0.2f) {
        m_state.SetState(State::Falling);
    } else if (state == State::Falling) {
        m_audio->volume = accelSoundFadeTime > 0 ? Lerp(1, 0, gameTime / accelSoundFadeTime) : 0;
        if (gameTime >= accelSoundCooldown)
            m_state.SetState(State::Idle);
    }
}

void AmbienceWind::OnCreated()
{
    m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings);
    m_audio->loops = true;
    m_audio->clip = windSound ? windSound->clip.Get() : nullptr;
    m_maxVolume = std::exchange(m_audio->volume, 0.0f);
}

void AmbienceWind::OnFrame()
{
    float height = Player::Instance() ? Player::Instance()->GetActor().HeightAboveGround() : 0;
    bool isPlaying = m_audio->IsPlaying();
    float target = heightRange.GetNormalisedValue(height);
    if (target < m_volumePercent)
        m_volumePercent = MoveTowards(m_volumePercent, target, Time::Delta() / fadeOutDuration);
    else if (isPlaying || height >= activationHeight)
        m_volumePercent = MoveTowards(m_volumePercent, target, Time::Delta() / fadeInDuration);

    m_audio->volume = m_maxVolume * m_volumePercent;
    if (const Player* player = Player::Instance())
        m_audio->pitch = pitchRange.GetValue(speedRange.GetNormalisedValue(player->GetActor().Velocity().Length()));
    // It goes on where it was, or each jump would begin with the same gust.
    if (m_volumePercent > 0 && !isPlaying) {
        m_audio->Play();
        m_audio->SetTimeSamples(m_lastSamples);
    } else if (m_volumePercent <= 0 && isPlaying) {
        m_lastSamples = m_audio->TimeSamples();
        m_audio->Stop();
    }
}

} // namespace vantrel
