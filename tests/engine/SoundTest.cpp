/*
 * Plays made-up tones and packed pieces through sound sources, pulls the mixed samples out with
 * Hear, and judges them by largest step and loudness. Hear moves the mixer on by the time it is
 * given, while RunFrames runs the game, so tests that change a source's volume or position run a
 * frame before listening. A short Hear whose result is dropped lets fades pass before a
 * measurement. Opposite waves gauge timing, as they cancel only in step. The last three tests
 * examine the baked sounds themselves.
 */
#include "engine/content/Content.h"
#include "engine/content/Node.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixing.h"
#include "engine/sound/OggFile.h"
#include "engine/system/Files.h"

#include "tests/TestGame.h"
#include "tools/bake/sounds/OggWriter.h"

#include <fstream>

using namespace engine;

namespace {

constexpr float Rate = AudioSamples::Rate;

class SoundTest : public TestGame {
protected:
    // A tone that loops without a seam when its length is a whole number of waves.
    static AudioClip& Tone(float pitch, int length, float volume = 0.5f)
    {
        auto samples = std::make_shared<AudioSamples>();
        // At 44100 samples a second a pitch of 441 takes 100 samples a wave, so a length of 44100
        // holds 441 whole waves. A negative volume turns the wave upside down.
        for (int i = 0; i < length; i++)
            samples->values.push_back(int16_t(volume * 32767 * std::sin(float(i) * pitch * 2 * Pi / Rate)));
        AudioClip& clip = Content::MakeAsset<AudioClip>();
        clip.SetSamples(samples);
        return clip;
    }
    static AudioSource& Source(AudioClip& clip, std::string_view group = "")
    {
        AudioSource& source = Object::Create("source").AddComponent<AudioSource>();
        source.clip = &clip;
        source.group = group;
        return source;
    }
    // The values alternate between left and right, so 0.1 seconds are 4410 samples for each ear
    // and 8820 floats.
    static std::vector<float> Hear(float seconds)
    {
        std::vector<float> heard(size_t(seconds * Rate) * 2);
        Mixing::Get().Mix(heard.data(), heard.size() / 2);
        return heard;
    }
    // Compares values two apart, which belong to the same ear. A step between two calls of Hear is
    // not seen, so whatever may click must lie inside one stretch.
    static float LargestStep(const std::vector<float>& heard)
    {
        float largest = 0;
        for (size_t i = 2; i < heard.size(); i++)
            largest = std::max(largest, std::fabs(heard[i] - heard[i - 2]));
        return largest;
    }
    // Root mean square over both ears: a sine with a peak of 0.5 gives about 0.354. Needs at least
    // one value.
    static float Loudness(const std::vector<float>& heard)
    {
        float sum = 0;
        for (float value : heard)
            sum += value * value;
        return std::sqrt(sum / float(heard.size()));
    }
};

TEST_F(SoundTest, StartsLoopsAndEndsWithoutAClick)
{
    AudioSource& source = Source(Tone(441, 44100));
    source.loops = true;
    source.Play();
    // The steepest step of the tone itself, 0.5 * 2 * Pi / 100 or about 0.031, with 5 percent to
    // spare. A click is a larger step than the wave can make.
    float smooth = 0.5f * 441 * 2 * Pi / Rate * 1.05f;
    // The tone lasts one second, so 2.5 seconds cross its seam twice.
    EXPECT_LT(LargestStep(Hear(2.5f)), smooth);
    // A loop whose first sample is the top of a wave.
    source.Stop();
    // Lets the stopped sound fade out, so that the next stretch holds nothing but the new one.
    Hear(0.1f);
    auto top = std::make_shared<AudioSamples>(*source.clip->Samples());
    // 25 samples are a quarter of a wave, so the clip now starts at its full 0.5 and needs to be
    // faded in.
    std::rotate(top->values.begin(), top->values.begin() + 25, top->values.end());
    AudioClip* tone = source.clip;
    source.clip = &Content::MakeAsset<AudioClip>();
    source.clip->SetSamples(top);
    source.Play();
    std::vector<float> beginning = Hear(0.1f);
    // Puts one silent sample for each ear in front; otherwise the jump from silence to the first
    // sample would not be measured.
    beginning.insert(beginning.begin(), {0, 0});
    EXPECT_LT(LargestStep(beginning), smooth);
    source.clip = tone;
    source.Play();
    Hear(0.1f);
    source.volume = 0;
    RunFrames(1);
    EXPECT_LT(LargestStep(Hear(0.1f)), smooth);
    source.volume = 1;
    RunFrames(1);
    Hear(0.1f);
    // Half a wave further the tone is upside down. A bare leap made at the top would drop from
    // peak to trough in one sample.
    source.SetTimeSamples(source.TimeSamples() + 50);
    EXPECT_LT(LargestStep(Hear(0.1f)), smooth);
    source.Stop();
    // The source counts as stopped at once, although the mixer still has its fade to play.
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_LT(LargestStep(Hear(0.1f)), smooth);
    EXPECT_EQ(Loudness(Hear(0.1f)), 0);
}

TEST_F(SoundTest, TwoLoopsStayTogetherForAMinute)
{
    AudioSource& first = Source(Tone(441, 44100));
    AudioSource& second = Source(Tone(441, 44100, -0.5f));
    first.loops = second.loops = true;
    first.Play();
    Hear(0.37f);
    second.Play();
    // Starting 0.37 seconds late, the second would lag by some 16317 samples. It takes over the
    // first one's place after Play, and from then on both must advance alike.
    second.SetTimeSamples(first.TimeSamples());
    EXPECT_EQ(second.TimeSamples(), first.TimeSamples());
    Hear(60);
    EXPECT_LE(std::abs(second.TimeSamples() - first.TimeSamples()), 1);
    // One sound is the other turned upside down: together they are silent.
    EXPECT_LT(Loudness(Hear(0.5f)), 0.001f);
}

// Music that rises and falls, in both ears, with noise in one.
static AudioSamples Piece(size_t length)
{
    AudioSamples piece{2, {}};
    uint32_t noise = 1;
    for (size_t i = 0; i < length; i++) {
        // Goes once round the circle over the whole piece. The sines below use whole multiples of
        // it, so they end where they began and the piece can loop.
        float turn = float(i) / float(length) * 2 * Pi;
        // Unsigned overflow wraps round, which makes the noise the same in each run.
        noise = noise * 1664525 + 1013904223;
        // Swells between 0.5 and 2.5 times 9000, so the peak of 22500 stays within 16 bits.
        piece.values.push_back(int16_t(9000 * std::sin(turn * 500) * (1.5f + std::sin(turn * 7))));
        // The shift leaves 11 bits, so the noise adds 0 to 2047 to the right ear alone.
        piece.values.push_back(int16_t(6000 * std::sin(turn * 131) + float(noise >> 21)));
    }
    return piece;
}

// The path is fixed, so another call would overwrite the file behind an earlier result. Each test
// that uses this calls it once.
static std::shared_ptr<AudioSamples> Packed(const AudioSamples& samples, bool loops)
{
    std::string path = Files::InData("packed.ogg");
    Files::Write(path, WriteOgg(samples, loops));
    // The list of values stays empty; the samples are read through the OggFile instead.
    return std::make_shared<AudioSamples>(samples.channels, std::vector<int16_t>(), std::make_shared<OggFile>(path));
}

TEST_F(SoundTest, PackedLoopsAreAsLongAsBeforeAndGoOnWithoutAStep)
{
    constexpr size_t length = 200003;
    AudioSamples piece = Piece(length);
    auto packed = Packed(piece, true);
    ASSERT_EQ(packed->Length(), length);
    std::vector<int16_t> values = packed->Values();
    ASSERT_EQ(values.size(), piece.values.size());
    // Wraps round at the end, so that an index past the last value reads the start, as a loop
    // does.
    auto fault = [&](size_t i) { return float(values[i % values.size()] - piece.values[i % values.size()]); };
    // Packing loses a little. If all came a sample too early or too late it would be a hundred times as much.
    double sum = 0, steps = 0;
    for (size_t i = 0; i < values.size(); i++) {
        sum += fault(i) * fault(i);
        // How much the error changes from one sample to the next in the same ear. A steady error
        // is not heard as a click, a sudden change is.
        steps += std::pow(fault(i + 2) - fault(i), 2);
    }
    EXPECT_LT(std::sqrt(sum / double(values.size())), 250);
    // Index size() + ear wraps to the first sample and size() - 2 + ear is the last, so this is
    // the step across the seam. It may be at most three times the usual one.
    for (size_t ear : {0, 1})
        EXPECT_LT(std::fabs(fault(values.size() + ear) - fault(values.size() - 2 + ear)),
                  3 * std::sqrt(steps / double(values.size())));
}

TEST_F(SoundTest, PackedSoundsAreTheSameFromWhereverTheyBegin)
{
    // Gives 400 full blocks and a last one of 77 samples.
    auto packed = Packed(Piece(400 * OggFile::BlockLength + 77), false);
    std::vector<int16_t> values = packed->Values();
    // All blocks, in leaps, and some of them again after others have taken their places in memory.
    for (size_t i = 0; i < 100; i++) {
        // Visits every tenth block from 0 to 400: i = 1 gives 170, i = 2 gives 340, i = 3 gives
        // 100, and i = 41 is back at 0. The added i % 77 stays inside the short last block.
        size_t frame = i * 17 % 41 * 10 % 401 * OggFile::BlockLength + i % 77;
        AudioRun run = packed->RunAround(frame);
        // A run may reach beyond the end of the sound, so the comparison stops at its length.
        // Places count samples for both ears together, hence the factor of two.
        size_t count = std::min(run.length, packed->Length() - run.first) * 2;
        ASSERT_TRUE(std::equal(run.values, run.values + count, &values[run.first * 2])) << frame;
    }
    // A file that is cut off is silent from there on.
    std::string bytes = Files::Read(Files::InData("packed.ogg")).value();
    Files::Write(Files::InData("half.ogg"), bytes.substr(0, bytes.size() / 2));
    OggFile half(Files::InData("half.ogg"));
    // The length is still known, since the comment that names it survives the cut.
    EXPECT_EQ(half.Length(), packed->Length());
    EXPECT_EQ(half.Block(399)[0], 0);
    // Our files name their length in a comment. Those of other programs tell it only by their last page.
    Files::Write(Files::InData("other.ogg"), bytes.replace(bytes.find("LENGTH"), 6, "AUTHOR"));
    // The new word is as long as the old one, so nothing in the file moves. The string itself is
    // changed, so the next case also lacks the length comment.
    EXPECT_EQ(OggFile(Files::InData("other.ogg")).Length(), packed->Length());
    // Where the last page is garbled the sound ends with the one before.
    Files::Write(Files::InData("other.ogg"), bytes.replace(bytes.rfind("OggS") + 6, 8, 8, '\xff'));
    // Eight bytes from the sixth on, an Ogg page header holds the position its page ends at. All
    // bits set means that it gives none.
    EXPECT_LT(OggFile(Files::InData("other.ogg")).Length(), packed->Length());
    // Neither an empty file nor a bare page mark is a sound, and the constructor has to say so.
    for (const char* text : {"", "OggS"}) {
        Files::Write(Files::InData("none.ogg"), text);
        EXPECT_THROW(OggFile(Files::InData("none.ogg")), ContentError);
    }
}

TEST_F(SoundTest, TheMixerFindsTheBeginningDecoded)
{
    Mixing::Get().isHeard = true;
    AudioClip& clip = Content::MakeAsset<AudioClip>();
    clip.SetSamples(Packed(Piece(100000), false));
    Source(clip).Play();
    // From now on the file is empty: what is heard was decoded before the mixer needed it.
    std::string path = Files::InData("packed.ogg");
    std::string nothing(Files::Read(path).value().size(), '\0');
    // Opening for reading as well as writing keeps the file's size and overwrites it in place. The
    // temporary stream closes at the end of this statement, so the zeros are on disk before Hear.
    std::fstream(path, std::ios::in | std::ios::out | std::ios::binary) << nothing;
    EXPECT_GT(Loudness(Hear(0.05f)), 0.05f);
}

TEST_F(SoundTest, PackedLayersStayInStepThroughJumpsAndLoops)
{
    AudioSamples piece = Piece(150001), opposite = piece;
    // The piece stays within 22500 either way, so turning the sign cannot overflow.
    for (int16_t& value : opposite.values)
        value = int16_t(-value);
    AudioClip &first = Content::MakeAsset<AudioClip>(), &second = Content::MakeAsset<AudioClip>();
    first.SetSamples(Packed(piece, true));
    // This layer is held in memory and made from the unpacked piece. What remains of the sum is
    // therefore the loss of packing, which is why the limits are 3 percent and not zero.
    second.SetSamples(std::make_shared<AudioSamples>(opposite));
    AudioSource &one = Source(first), &other = Source(second);
    // Ten seconds are 441000 samples, so both layers loop more than once while they are compared.
    one.loops = other.loops = true;
    one.Play();
    float alone = Loudness(Hear(0.5f));
    other.Play();
    other.SetTimeSamples(one.TimeSamples());
    Hear(0.1f);
    // One sound is the other turned upside down: together they are silent.
    EXPECT_LT(Loudness(Hear(10)), alone * 0.03f);
    // 149990 lies 11 samples before the end, so the loop follows the jump at once; the others land
    // just after the start and in the middle.
    for (int place : {149990, 5, 77777}) {
        one.SetTimeSamples(place);
        other.SetTimeSamples(place);
        Hear(0.1f);
        EXPECT_LT(Loudness(Hear(1)), alone * 0.03f) << place;
    }
}

TEST_F(SoundTest, TheMixerTakesOffWhatItShould)
{
    auto* mixer = Content::Load<AudioMixer>("sounds/Mixer");
    ASSERT_NE(mixer, nullptr);
    Source(Tone(4410, 44100), "Music").Play();
    // The loudness before any setting is touched; the filter and the volume are both measured
    // against it.
    float full = Loudness(Hear(0.2f));
    // The filter begins in the middle of a wave, and without a click.
    std::vector<float> last = Hear(0.20006f);
    EXPECT_TRUE(mixer->SetFloat("LowpassCutoff", 500));
    std::vector<float> taken = Hear(0.2f);
    // The last value of the left ear before the change against its first one after it.
    EXPECT_NEAR(taken[0], last[last.size() - 2], 0.1f);
    EXPECT_LT(Loudness(taken), full * 0.05f);
    // The filter has to be opened again first, or the tone would still be too soft to compare with
    // half of full.
    EXPECT_TRUE(mixer->SetFloat("LowpassCutoff", 22000));
    // Decibels: 10 to the power of -6.0206 / 20 is 0.5, half the amplitude.
    EXPECT_TRUE(mixer->SetFloat("MusicVolume", -6.0206f));
    Hear(0.1f);
    EXPECT_NEAR(Loudness(Hear(0.2f)), full / 2, full * 0.02f);
    float volume = 0;
    EXPECT_TRUE(mixer->GetFloat("MusicVolume", volume));
    EXPECT_NEAR(volume, -6.02f, 0.01f);
    // An unknown name is answered with false.
    EXPECT_FALSE(mixer->SetFloat("NoSuch", 1));
}

TEST_F(SoundTest, SoundsEndInTheirTimeWithoutADevice)
{
    AudioSource& source = Source(Tone(441, 22050));
    source.Play();
    source.PlayOneShot(&Tone(441, 33075));
    // No Hear is called here, so frames alone move the sounds on, by 735 samples each. The clip
    // lasts 30 frames and the one shot 45: after 29 both play, after 39 just the one shot, after
    // 47 neither.
    RunFrames(29);
    EXPECT_NEAR(source.TimeSamples(), 29 * 735, 800);
    RunFrames(10);
    EXPECT_TRUE(source.IsPlaying());
    RunFrames(8);
    EXPECT_FALSE(source.IsPlaying());
    source.loops = true;
    source.Play();
    source.GetObject().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundTest, DistanceMakesSofter)
{
    Object::Create("ear").AddComponent<AudioListener>().depth = 0;
    AudioSource& source = Source(Tone(441, 44100));
    source.loops = true;
    source.spatialBlend = 1;
    source.Play();
    // Runs a frame to pass the new position on, then skips 0.05 seconds so that the change of
    // volume is over before it is measured.
    auto loudnessAt = [&](float x) {
        source.GetTransform().SetPosition({x, 0, 0});
        RunFrames(1);
        Hear(0.05f);
        return Loudness(Hear(0.2f));
    };
    float near = loudnessAt(0);
    // With the distances a source has by default, half the loudness is left at 60 and nothing at
    // 120.
    EXPECT_NEAR(loudnessAt(60) / near, 0.5f, 0.05f);
    EXPECT_LT(loudnessAt(120), 0.001f);
}

TEST_F(SoundTest, WhatPlaysOnceOutlastsItsSource)
{
    AudioSource& source = Source(Tone(441, 22050));
    source.loops = true;
    source.Play();
    source.PlayOneShot(&Tone(441, 22050));
    // Ends the loop but not the one shot, so the source is still playing while it no longer loops.
    source.Stop();
    EXPECT_FALSE(source.IsLooping());
    EXPECT_TRUE(source.IsPlaying());
    source.GetObject().SetActive(false);
    // Lets the loop fade out, so that what is measured next is the one shot alone. It lasts half a
    // second and is not over yet.
    Hear(0.1f);
    EXPECT_GT(Loudness(Hear(0.1f)), 0.1f);
    // The switched-off source no longer ends this sound, so it takes a call for all leftovers.
    AudioSource::StopLeftovers();
    Hear(0.1f);
    EXPECT_EQ(Loudness(Hear(0.1f)), 0);
}

TEST_F(SoundTest, TheSameTwiceInAFrameIsHeardOnceAndAsLoudAsTheLouder)
{
    AudioClip& tone = Tone(441, 44100, 0.2f);
    AudioSource& loud = Source(tone);
    AudioSource& soft = Source(tone);
    soft.volume = 0.3f;
    auto hear = [&](std::vector<AudioSource*> sources) {
        for (AudioSource* source : sources)
            source->PlayOneShot(&tone);
        float loudness = Loudness(Hear(0.2f));
        // Together with the 0.2 seconds above this outlasts the one-second tone, so nothing is
        // left over for the next call.
        Hear(1);
        // Moves on to a new frame; otherwise the next call's sounds would count as played together
        // with these.
        RunFrames();
        return loudness;
    };
    float alone = hear({&loud});
    // Both orders are tried: a louder sound has to win whether it comes after the softer one or
    // before it.
    EXPECT_NEAR(hear({&soft, &loud}), alone, alone * 0.01f);
    EXPECT_NEAR(hear({&loud, &soft, &soft}), alone, alone * 0.01f);
}

TEST_F(SoundTest, WhatIsTooLoudTogetherIsTurnedDownNotCut)
{
    // They start in step and drift apart by at most 1.5 waves a second, so during the test they
    // add up to far more than 1.
    for (float pitch : {441.0f, 441.5f, 442.0f, 442.5f})
        Source(Tone(pitch, 44100, 0.6f)).Play();
    Hear(0.05f);
    std::vector<float> heard = Hear(0.1f);
    float peak = std::ranges::max(heard);
    // The loudness of an uncut sine is the root of 0.5, about 0.71, of its peak.
    EXPECT_LT(peak, 0.9f);
    // A cut wave would be flat on top, and so louder below the same peak.
    EXPECT_NEAR(Loudness(heard) / peak, std::sqrt(0.5f), 0.02f);
}

TEST_F(SoundTest, EachSideHasItsEarAndTheMiddleBoth)
{
    AudioListener& ear = Object::Create("ear").AddComponent<AudioListener>();
    ear.depth = 0;
    ear.width = 10;
    AudioSource& source = Source(Tone(441, 44100));
    source.loops = true;
    source.spatialBlend = 1;
    source.Play();
    // Above 1 the sound comes from the right.
    auto balanceAt = [&](float x) {
        source.GetTransform().SetPosition({x, 0, 0});
        RunFrames(1);
        Hear(0.05f);
        std::vector<float> heard = Hear(0.1f), right;
        // Moves the right ear's values out and leaves zeros in their place, so heard keeps the
        // left ear at its old length.
        for (size_t i = 1; i < heard.size(); i += 2)
            right.push_back(std::exchange(heard[i], 0));
        // The zeros make the left ear's mean square half as large, so its loudness comes out too
        // small by the root of two. Dividing by that makes two equal ears give exactly 1.
        return Loudness(right) / Loudness(heard) / std::sqrt(2.0f);
    };
    // Within the ear's width of 10 to either side both ears hear the same.
    EXPECT_NEAR(balanceAt(-9), 1, 0.01f);
    EXPECT_LT(balanceAt(-30), 0.7f);
    EXPECT_GT(balanceAt(30), 1.4f);
    ear.isMirrored = true;
    EXPECT_GT(balanceAt(-30), 1.4f);
    // Sounds that are as loud from afar as near by have their side, too.
    source.minDistance = 400;
    source.maxDistance = 900;
    EXPECT_GT(balanceAt(-200), 1.4f);
}

TEST_F(SoundTest, WhatRepeatsIsNeverQuiteTheSame)
{
    AudioTakes& takes = Content::MakeAsset<AudioTakes>();
    AudioClip& whole = Tone(441, 44100);
    // Two clips with equal sound but samples of their own, so the checks can tell by the pointer
    // which one was taken.
    takes.takes = {&Tone(441, 4410), &Tone(441, 4410)};
    takes.rested = &whole;
    takes.rest = 2;
    AudioSource& source = Source(takes);
    source.pitchSpread = 0.05f;
    std::vector<Voice> heard;
    for (int i = 0; i < 5; i++) {
        source.PlayOneShot(&takes);
        // Copies the voice, because the mixer's list changes as frames run.
        heard.push_back(Mixing::Get().voices.back());
        // Half a second between plays is less than the rest of 2, so the takes follow one another.
        // The 2.5 seconds after the fourth play exceed it, and the fifth gets the rested clip
        // again.
        RunFrames(i == 3 ? 150 : 30);
    }
    EXPECT_EQ(heard[0].samples, whole.Samples());
    EXPECT_EQ(heard[4].samples, whole.Samples());
    EXPECT_EQ(heard[1].samples, takes.takes[0]->Samples());
    EXPECT_EQ(heard[2].samples, takes.takes[1]->Samples());
    for (size_t i = 1; i < heard.size(); i++) {
        EXPECT_NE(heard[i].pitch, heard[i - 1].pitch);
        EXPECT_NEAR(heard[i].pitch, 1, 0.0501f);
    }
    takes.pause = 1;
    auto areHeard = [&](float seconds) {
        RunFrames(int(seconds * 60));
        // Counted after the frames have run, so voices that ended meanwhile do not hide a new one.
        size_t before = Mixing::Get().voices.size();
        source.PlayOneShot(&takes);
        return Mixing::Get().voices.size() > before;
    };
    // Half a second has passed since the last play, so this makes 0.7, less than the pause of 1.
    // The next try comes at 1.3 and is heard, which shows that a refused try does not start the
    // pause anew. The last comes just 0.9 after that.
    EXPECT_FALSE(areHeard(0.2f));
    EXPECT_TRUE(areHeard(0.6f));
    EXPECT_FALSE(areHeard(0.9f));
}

// What a player would notice at once: clicks, cut peaks, and one sound far louder than all others.
TEST_F(SoundTest, BakedSoundsAreCleanAndOfOneLoudness)
{
    int count = 0;
    for (const std::string& address : Content::Addresses("sounds/")) {
        if (!address.ends_with(".wav"))
            continue;
        SCOPED_TRACE(address);
        const AudioSamples& sound = *Content::Load<AudioClip>(address)->Samples();
        std::vector<int16_t> values = sound.Values();
        size_t channels = size_t(sound.channels);
        int largestStep = 0, peak = 0;
        double power = 0, loudest = 0;
        // Starts one sample in for each ear, so that there is always an earlier value of the same
        // ear to compare with.
        for (size_t i = channels; i < values.size(); i++) {
            largestStep = std::max(largestStep, std::abs(values[i] - values[i - channels]));
            peak = std::max(peak, std::abs(int(values[i])));
            // Mean over about the last tenth of a second.
            power += (double(values[i]) * values[i] / 32768 / 32768 - power) / (4410 * double(channels));
            loudest = std::max(loudest, power);
        }
        // Just under the 16-bit limit of 32767, where cut peaks would lie.
        EXPECT_LT(peak, 32700);
        // The loudest stretch must lie between -36 and -12 decibels. Power is already squared,
        // hence 10 and not 20 before the logarithm. A silent sound gives minus infinity and fails.
        EXPECT_NEAR(10 * std::log10(loudest), -24, 12);
        // Either a sound begins and ends in silence, or its end goes on at its start.
        int first = std::abs(int(values[0])), last = std::abs(int(values[values.size() - channels]));
        bool isSilentAtItsEnds = first < 200 && last < 200;
        // The seam may be no larger than the largest step within the sound itself.
        EXPECT_TRUE(isSilentAtItsEnds || std::abs(values[0] - values[values.size() - channels]) <= largestStep);
        count++;
    }
    EXPECT_GT(count, 60);
}

TEST_F(SoundTest, CoinsRingHigherInARow)
{
    size_t before = 0;
    for (int i = 1; i <= 8; i++) {
        auto* clip = Content::Load<AudioClip>(Concat("sounds/Coin", i, ".wav"));
        ASSERT_NE(clip, nullptr);
        // How high the lasting note is, by how often it crosses zero.
        std::vector<int16_t> values = clip->Samples()->Values();
        size_t crossings = 0;
        // Skips the first 8000 values and looks at the next 6000. A wave crosses zero twice, so
        // one of 100 samples would give about 120 crossings. The clip needs more than 14000
        // values.
        for (size_t place = 8000; place < 14000; place++)
            crossings += (values[place] < 0) != (values[place + 1] < 0);
        EXPECT_GT(crossings, before);
        before = crossings;
    }
}

TEST_F(SoundTest, PiecesOfMusicCanBeLayered)
{
    // Each piece is twice as long as its Fire layer, give or take a sample, so two rounds of the
    // layer fill one round of the piece.
    for (std::string_view ride : {"Snow", "Coast", "Canyon", "Night"})
        EXPECT_NEAR(Content::Load<AudioClip>(Concat("sounds/Music", ride, ".wav"))->LengthInSamples(),
                    2 * Content::Load<AudioClip>(Concat("sounds/Music", ride, "Fire.wav"))->LengthInSamples(), 1);
}

} // namespace
