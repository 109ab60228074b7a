// Sounds that follow what happens in the world.
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/sound/Mixing.h"
#include "missions/StingPlayer.h"
#include "player/FlamePowerup.h"
#include "player/PlayerManager.h"
#include "player/PlayerSounds.h"
#include "player/Player_SecondChance.h"
#include "player/effects/ActorEffects.h"
#include "presentation/audio/ModelSounds.h"
#include "presentation/audio/SnowballRumbleSounds.h"
#include "presentation/audio/SoundEffect.h"
#include "presentation/audio/VOSource.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/models/ModelPhysics.h"
#include "tests/TestGame.h"
#include "threats/RisingSoundEffect.h"
#include "threats/obstacles/MountainLauncherTrigger.h"
#include "ui/missions/Mission_DistanceChallenge.h"

using namespace vantrel;

namespace {

class ProbeWheel : public ModelPhysics {
    COMPONENT(ProbeWheel, ModelPhysics)
public:
    bool isOnGround = true;
    bool IsOnGround() const override { return isOnGround; }

protected:
    bool FindNodeTransforms() override { return true; }
    void CacheInitialTransformStates() override {}
    void InitialiseVariables() override {}
    void UpdateTransforms(float) override {}
};
FIELDS(ProbeWheel)

class SoundsTest : public TestGame {
protected:
    SoundsTest()
        : manager(*Instantiate(Content::Load<Object>("core/SoundManager"))->GetComponent<SoundManager>()),
          settings(Content::MakeAsset<AudioSourceSettings>())
    {
        settings.use3DAttenuation = false;
    }

    static Sound& MakeSound(float seconds)
    {
        auto samples = std::make_shared<AudioSamples>();
        samples->values.resize(size_t(seconds * AudioSamples::Rate), 1000);
        Sound& sound = Content::MakeAsset<Sound>();
        sound.clip = &Content::MakeAsset<AudioClip>();
        sound.clip->SetSamples(samples);
        return sound;
    }
    // Not yet switched on, so that its fields can be set.
    template <class T>
    T& Make()
    {
        T& made = Object::Create("thing", nullptr, false).AddComponent<T>();
        if constexpr (requires { made.audioSourceSettings; })
            made.audioSourceSettings = &settings;
        return made;
    }
    static AudioSource& SwitchOn(Component& component)
    {
        component.GetObject().SetActive(true);
        return *component.GetComponent<AudioSource>();
    }
    static void RunSeconds(float seconds) { RunFrames(int(std::lround(seconds * 60))); }

    SoundManager& manager;
    AudioSourceSettings& settings;
};

} // namespace

TEST_F(SoundsTest, OneOfAGroupBeginsInEachFrame)
{
    Sound& sound = MakeSound(1);
    std::vector<AudioSource*> sources;
    for (int i = 0; i < 3; i++) {
        auto& effect = Make<SoundEffect>();
        effect.sound = &sound;
        effect.frameUniqueGroup = "coins";
        sources.push_back(&SwitchOn(effect));
    }
    auto playing = [&] {
        return std::count_if(sources.begin(), sources.end(), [](auto* s) { return s->IsPlaying(); });
    };
    EXPECT_EQ(playing(), 0);
    for (int expected = 1; expected <= 3; expected++) {
        RunFrames();
        EXPECT_EQ(playing(), expected);
    }
    SoundManager::StopAllSFX();
    EXPECT_EQ(playing(), 0);
}

TEST_F(SoundsTest, PanelsThatOpenTogetherAreHeardOnce)
{
    for (int panels : {1, 3}) {
        Sound& sound = MakeSound(1);
        for (int i = 0; i < panels; i++)
            SoundManager::PlaySoundFrameUnique(&sound, SoundGroup::UI);
        RunFrames();
        auto& mixing = Mixing::Get();
        auto lock = mixing.Lock();
        EXPECT_EQ(std::ranges::count(mixing.voices, sound.clip->Samples(), &Voice::samples), 1) << panels;
    }
}

TEST_F(SoundsTest, FireHasOneSoundHoweverOftenItIsLit)
{
    auto& fire = Make<FlamePowerup>();
    auto& effect = fire.GetObject().AddComponent<SoundEffect>();
    effect.audioSourceSettings = &settings;
    effect.sound = &MakeSound(4);
    effect.loop = true;
    effect.playOnAwake = false;
    fire.GetObject().SetActive(true);
    for (int i = 0; i < 5; i++) {
        fire.Ignite(FlamePowerup::Level::Yellow);
        RunFrames();
    }
    auto& mixing = Mixing::Get();
    auto lock = mixing.Lock();
    EXPECT_EQ(std::count_if(mixing.voices.begin(), mixing.voices.end(),
                            [&](const Voice& voice) { return voice.samples == effect.sound->clip->Samples(); }),
              1);
}

TEST_F(SoundsTest, NoNoteOfALongRowComesTwiceAtOnce)
{
    auto& coin = Make<RisingSoundEffect>();
    for (int i = 0; i < 8; i++)
        coin.sounds.push_back(&MakeSound(1));
    std::vector<const AudioSamples*> heard;
    for (int i = 0; i < 20; i++) {
        coin.GetObject().SetActive(false);
        coin.GetObject().SetActive(true);
        heard.push_back(Mixing::Get().voices.back().samples.get());
        RunFrames(4);
    }
    for (size_t i = 3; i < heard.size(); i++)
        EXPECT_EQ(std::count(heard.begin() + long(i) - 3, heard.begin() + long(i) + 1, heard[i]), 1) << i;
}

TEST_F(SoundsTest, WhatIsGatheredAtOnceRingsOneAfterTheOther)
{
    std::vector<Ref<Sound>> sounds = {&MakeSound(1), &MakeSound(1), &MakeSound(1), &MakeSound(1)};
    for (int i = 0; i < 20; i++) {
        auto& coin = Make<RisingSoundEffect>();
        coin.sounds = sounds;
        coin.GetObject().SetActive(true);
    }
    EXPECT_EQ(Mixing::Get().voices.size(), 1u);
    RunSeconds(0.9f);
    std::set<uint64_t> moments;
    for (const Voice& voice : Mixing::Get().voices)
        moments.insert(voice.frame);
    EXPECT_EQ(moments.size(), Mixing::Get().voices.size());
    EXPECT_GE(moments.size(), 4u);
    EXPECT_LE(moments.size(), 5u) << "no coin rings long after it was gathered";
}

TEST_F(SoundsTest, AQuickRowIsNoLouderThanASlowOne)
{
    auto& coin = Make<RisingSoundEffect>();
    coin.sounds = {&MakeSound(5), &MakeSound(5)};
    auto powerPerSecond = [&](int framesBetween) {
        constexpr int Count = 10;
        RunSeconds(6);
        for (int i = 0; i < Count; i++) {
            coin.GetObject().SetActive(false);
            coin.GetObject().SetActive(true);
            RunFrames(framesBetween);
        }
        float power = 0;
        for (const Voice& voice : Mixing::Get().voices)
            power += voice.wantedLeft * voice.wantedLeft;
        return power / float(Count * framesBetween);
    };
    float slow = powerPerSecond(8);
    EXPECT_GT(slow, 0);
    EXPECT_NEAR(powerPerSecond(3), slow, slow * 0.3f);
}

TEST_F(SoundsTest, RocketsAreHeardAsLongAsTheyCarryHim)
{
    auto& flight = *Instantiate(Content::Load<Object>("player/HeroSecondChance"), Vec3{0, 20});
    auto& player = *flight.GetComponent<Player_SecondChance>();
    auto isHeard = [](const char* clip) {
        const auto& samples = Content::Load<AudioClip>(clip)->Samples();
        return std::ranges::find(Mixing::Get().voices, samples, &Voice::samples) != Mixing::Get().voices.end();
    };
    RunFrames(5);
    EXPECT_TRUE(isHeard("sounds/RocketFlame.wav")) << "also while he lets them carry him low";
    EXPECT_FALSE(isHeard("sounds/Jetpack.wav"));
    player.SetLiftInput(1);
    RunSeconds(player.lifetime - 0.5f);
    EXPECT_TRUE(isHeard("sounds/Jetpack.wav"));
}

TEST_F(SoundsTest, ALauncherIsHeardTurningOnlyWhileItTurns)
{
    auto& launcher = *Content::Load<Object>("obstacles/mountain/Launcher")->GetComponent<MountainLauncherTrigger>();
    const Sound& turning = *launcher.ignitionEffects->GetComponent<SoundEffect>()->sound;
    EXPECT_NEAR(turning.clip->Length(), launcher.aimTime, 0.1f);
}

// When the player changes from a world's music to that of its events it goes on at the same beat, also in the second
// round.
TEST_F(SoundsTest, AWorldsPieceIsTwoRoundsOfItsEvents)
{
    for (const char* name : {"Snow", "Canyon", "Coast", "Night", "Ice", "Town", "Dunes"}) {
        int round = Content::Load<AudioClip>(Concat("sounds/Music", name, "Fire.wav"))->LengthInSamples();
        EXPECT_GT(round, 0) << name;
        EXPECT_NEAR(Content::Load<AudioClip>(Concat("sounds/Music", name, ".wav"))->LengthInSamples(), 2 * round, 1)
            << name;
    }
}

TEST_F(SoundsTest, ASpeakerIsInterruptedByCrashesAloneAndDoesNotRepeatHimself)
{
    Sound& crash = MakeSound(1);
    VOSource& voice = Make<VOSource>();
    voice.defaultAudioSourceSettings = &settings;
    voice.voEvents.land.sounds = {&MakeSound(1), &MakeSound(1)};
    voice.voEvents.collide.sounds = {&crash};
    voice.GetObject().SetActive(true);
    const AudioSource& mouth = *voice.GetObject().GetComponentInChildren<AudioSource>();

    voice.HandleVOEvent(VOEvent::Land);
    ASSERT_TRUE(mouth.IsPlaying());
    const AudioClip* first = mouth.clip;
    voice.HandleVOEvent(VOEvent::Land);
    EXPECT_EQ(mouth.clip.Get(), first) << "he hasn't finished";
    RunSeconds(1.5f);
    voice.HandleVOEvent(VOEvent::Land);
    EXPECT_NE(mouth.clip.Get(), first);
    voice.HandleVOEvent(VOEvent::Collide);
    EXPECT_EQ(mouth.clip, crash.clip);
}

TEST_F(SoundsTest, ALoopGoesOnUnderWhatIsPlayedOverIt)
{
    auto& effect = Make<SoundEffect>();
    effect.sound = &MakeSound(0.5f);
    effect.loop = true;
    AudioSource& source = SwitchOn(effect);
    RunSeconds(0.2f);
    int place = source.TimeSamples();
    EXPECT_GT(place, 0);
    effect.PlaySound(&MakeSound(0.1f));
    RunFrames();
    EXPECT_GT(source.TimeSamples(), place);
    RunSeconds(1);
    EXPECT_TRUE(source.IsPlaying());
    effect.GetObject().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundsTest, ARandomSoundIsHeardEachTimeItIsSwitchedOn)
{
    auto& random = Make<RandomSoundEffect>();
    random.sounds = {&MakeSound(0.1f)};
    auto& delayed = Make<DelayedSoundEffect>();
    delayed.sounds = random.sounds;
    delayed.delay = 0.5f;
    for (int i = 0; i < 2; i++) {
        AudioSource& now = SwitchOn(random);
        AudioSource& later = SwitchOn(delayed);
        RunFrames();
        EXPECT_TRUE(now.IsPlaying());
        RunSeconds(0.4f);
        EXPECT_FALSE(now.IsPlaying() || later.IsPlaying());
        RunSeconds(0.13f);
        EXPECT_TRUE(later.IsPlaying());
        random.GetObject().SetActive(false);
        delayed.GetObject().SetActive(false);
    }
    // Without settings there is a warning, and a source all the same.
    auto& bare = Make<RandomSoundEffect>();
    bare.audioSourceSettings = nullptr;
    bare.sounds = random.sounds;
    EXPECT_FALSE(SwitchOn(bare).IsPlaying());
}

TEST_F(SoundsTest, StingsAreForRuns)
{
    auto& sting = Make<StingPlayer>();
    sting.stings = {&MakeSound(1)};
    auto switchOn = [&](bool isOn) {
        sting.GetObject().SetActive(isOn);
        RunFrames(2);
        return manager.IsPlayingSting();
    };
    EXPECT_FALSE(switchOn(true));
    switchOn(false);
    Object::Create("mission").AddComponent<Mission_DistanceChallenge>().OnInstantiated();
    // There are no screens that the mission could open.
    TakeErrors();
    EXPECT_TRUE(switchOn(true));
    EXPECT_FALSE(switchOn(false));
}

TEST_F(SoundsTest, ADoorIsHeardWhenItsClipSaysSo)
{
    Object& outside =
        Instantiate(Content::Load<Object>("figures/places/hut/Home"))->GetTransform().Find("Outside")->GetObject();
    auto& door = *outside.GetComponent<ClipPlayer>();
    auto& source = *outside.GetComponent<AudioSource>();
    // A door that stands open from the start isn't heard.
    door.Play("Open");
    door.SetNormalisedTime(1);
    RunFrames(2);
    EXPECT_FALSE(source.IsPlaying());
    door.Play("Open");
    RunSeconds(0.4f);
    EXPECT_FALSE(source.IsPlaying());
    RunSeconds(0.2f);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_GT(source.volume, 0);
}

TEST_F(SoundsTest, TheMusicGetsSofterByItselfAlone)
{
    auto volumeOf = [&](const char* parameter) {
        RunSeconds(2);
        return manager.GetMixerParameter(parameter);
    };
    SoundManager::DuckChannel(DuckGroup::Music, "float", 0.5f);
    EXPECT_NEAR(volumeOf("MusicVolume"), -6, 0.1f);
    SoundManager::DuckChannel(DuckGroup::Music, "float", 1);
    manager.SetSFXEnabled(false);
    EXPECT_NEAR(volumeOf("MusicVolume"), 0, 0.1f);
    EXPECT_LT(volumeOf("WorldVolume"), -70);
    manager.SetSFXEnabled(true);
    EXPECT_NEAR(volumeOf("WorldVolume"), 0, 0.1f);
}

TEST_F(SoundsTest, AnEngineRevsUpInTheAirAndGoesOnWhereItWas)
{
    auto& engine = Make<EngineSounds>();
    auto& wheel = engine.GetObject().AddComponent<ProbeWheel>();
    engine.GetObject().AddComponent<ModelMesh>();
    engine.groundLoopSound = &MakeSound(10);
    engine.airLoopSound = &MakeSound(3);
    AudioSource& source = SwitchOn(engine);
    RunFrames(2);
    EXPECT_FALSE(source.IsPlaying());
    engine.OnModelEvent({"engine_start"});
    RunSeconds(1);
    EXPECT_EQ(source.clip, engine.groundLoopSound->clip);
    EXPECT_NEAR(source.volume, 0.85f, 0.01f);

    wheel.isOnGround = false;
    RunSeconds(1);
    EXPECT_NEAR(source.pitch, 1.25f, 0.01f);
    EXPECT_NEAR(source.volume, 0.775f, 0.01f);
    RunSeconds(0.95f);
    int place = source.TimeSamples();
    RunSeconds(0.5f);
    EXPECT_EQ(source.clip, engine.airLoopSound->clip);
    wheel.isOnGround = true;
    RunFrames(1);
    EXPECT_EQ(source.clip, engine.groundLoopSound->clip);
    EXPECT_NEAR(source.TimeSamples(), place, 6000);

    // An engine without a sound for the air is silent there, and still remembers where it was.
    engine.airLoopSound = nullptr;
    wheel.isOnGround = false;
    RunSeconds(2.5f);
    EXPECT_FALSE(source.IsPlaying());
    wheel.isOnGround = true;
    RunFrames(1);
    EXPECT_GT(source.TimeSamples(), place);
}

TEST_F(SoundsTest, TheFirstMatchingTrickIsHeard)
{
    auto& tricks = Make<TrickSoundEffect>();
    Sound& up = MakeSound(1);
    Sound& any = MakeSound(1);
    tricks.trickConfigs = {{.trickDirectionMask = Player::TrickDirectionMask::Up, .sounds = {&up}},
                           {.playerCategory = "goat", .sounds = {&up}},
                           {.sounds = {&any}, .volume = 0.5f}};
    AudioSource& source = SwitchOn(tricks);
    Player& player = Make<Player>();
    Player::Trick trick{.direction = Player::TrickDirection::Left};
    Player::TrickStarted.Raise(player, trick);
    EXPECT_EQ(source.clip, any.clip);
    EXPECT_EQ(source.volume, 0.5f);
    Player::TrickFinished.Raise(player, trick, true);
    EXPECT_TRUE(source.IsPlaying());
    Player::TrickFinished.Raise(player, trick, false);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundsTest, AJetpackFadesAndCoolsDown)
{
    auto& jetpack = Make<JetpackSounds>();
    jetpack.accelSound = &MakeSound(5);
    AudioSource& source = SwitchOn(jetpack);
    jetpack.ActorLiftInput = 1;
    RunFrames(2);
    EXPECT_TRUE(source.IsPlaying());
    jetpack.ActorLiftInput = 0;
    RunSeconds(0.2f);
    EXPECT_NEAR(source.volume, 0.5f, 0.1f);
    // Nothing new before it has cooled down.
    jetpack.ActorLiftInput = 1;
    RunSeconds(0.4f);
    EXPECT_EQ(source.volume, 0);
    RunSeconds(0.3f);
    EXPECT_EQ(source.volume, 1);
    EXPECT_TRUE(source.IsPlaying());
}

TEST_F(SoundsTest, HoovesAreHeardWhereverBoardsAre)
{
    const auto& hooves = Content::Load<SurfaceEffectSet>("surfaces/Hooves")->list;
    for (const SurfaceEffect& board : Content::Load<SurfaceEffectSet>("surfaces/Surfaces")->list)
        EXPECT_TRUE(!board.material || std::ranges::any_of(hooves, [&](const SurfaceEffect& one) {
            return one.material == board.material && one.jumpSound && !one.landSounds.empty();
        })) << board.material->Name();
}

TEST_F(SoundsTest, ASnowballRumblesByItsSize)
{
    auto& rumble = Make<SnowballRumbleSounds>();
    rumble.rumbleSound = &MakeSound(1);
    AudioSource& source = SwitchOn(rumble);
    rumble.IsOnGround = true;
    rumble.GrowPercentage = 0.5f;
    RunFrames(2);
    EXPECT_NEAR(source.volume, 0.6f, 0.001f);
    rumble.GrowPercentage = 1;
    RunSeconds(0.5f);
    EXPECT_EQ(source.volume, 1);
    rumble.IsOnGround = false;
    RunSeconds(0.5f);
    EXPECT_NEAR(source.volume, 0.5f, 0.04f);
}

TEST_F(SoundsTest, TheWindBeginsHighUpAndEndsLowDown)
{
    Object::Create("Pool").AddComponent<Pool>();
    Object& ground = Object::Create("ground");
    ground.SetLayer(Layers::Number("Ground"));
    ground.AddComponent<BoxCollider2D>().SetSize({100, 2});
    Player& prefab = Make<Player>();
    prefab.GetObject().AddComponent<Body2D>();
    prefab.GetObject().AddComponent<CircleCollider2D>();
    auto& actor = prefab.GetObject().AddComponent<Actor>();
    actor.basePhysics.groundRaycastLayerMask = Layers::Mask("Ground");
    actor.basePhysics.gravityScale = 0;
    Player* player = PlayerManager::SpawnPlayer(&prefab, PlayerManager::PlayerType::Human_Local, {0, 35}, {});
    ASSERT_NE(player, nullptr);

    auto& wind = Make<AmbienceWind>();
    wind.windSound = &MakeSound(1);
    AudioSource& source = SwitchOn(wind);
    auto isHeardAt = [&](float height) {
        player->GetTransform().SetPosition({0, height});
        RunSeconds(3);
        return source.IsPlaying();
    };
    EXPECT_FALSE(isHeardAt(36));
    EXPECT_TRUE(isHeardAt(75));
    EXPECT_NEAR(source.volume, 0.5f, 0.05f);
    EXPECT_TRUE(isHeardAt(36));
    EXPECT_FALSE(isHeardAt(25));
}

TEST_F(SoundsTest, AMirroredPictureIsHeardFromItsOwnSides)
{
    auto& camera = *Instantiate(Content::Load<Object>("core/MainCamera"))->GetComponent<MainCamera>();
    for (bool isMirrored : {true, false}) {
        camera.SnapFlipHorizontal(isMirrored);
        RunFrames(2);
        EXPECT_EQ(AudioListener::Current()->isMirrored, isMirrored);
    }
}
