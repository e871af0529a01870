/*
 * Plays sound files through channels and puts processing steps on buses, then checks the mix, the
 * callbacks and the decoded samples. The fixture writes its own waves and encoded files into a
 * folder of the run, so nothing has to be supplied. Capture and OnEnd are plain functions that
 * leave what they see in globals; the fixture empties the captured samples, while the tests reset
 * the count of ends themselves. Long files are compared with a decoder that reads them whole,
 * because reading them piece by piece has to give the same samples.
 */
#include "host/device/whole_file.h"
#include "host/sound/sound_data.h"
#include "support/sound_world.h"

#include <sndfile.h>

using namespace host;

namespace
{

std::vector<float> captured;
SoundResult captureResult = SoundResult::OK;

/// Takes the left side away and passes silence on.
SoundResult Capture(const float* in, float*, int frames, int inChannels, int)
{
    // Samples of all channels lie side by side, so a step of inChannels stays on the left. The
    // output is left untouched, which silences the bus.
    for (int i = 0; i < frames; ++i) captured.push_back(in[i * inChannels]);
    return captureResult;
}

Channel endedChannel;
Sound endedSound;
// Counts on across tests; a test that uses it sets it to 0 first.
int ends = 0;

SoundResult OnEnd(int controlType, int type, Channel channel)
{
    EXPECT_EQ(controlType, 0);
    EXPECT_EQ(type, 0);
    ++ends;
    endedChannel = channel;
    // The channel has to be alive enough during the callback to tell which sound it played.
    EXPECT_EQ(channel.GetCurrentSound(endedSound), SoundResult::OK);
    return SoundResult::OK;
}

struct FilesAndDsps : SoundWorld {
    FilesAndDsps() { captured.clear(); }

    /// A stereo sine of 441 Hz on the left and silence on the right.
    std::string WriteWave(double seconds, int rate)
    {
        // The name is fixed, so another call within a test replaces the file. The sink is gone by
        // the time the caller gets the path.
        const std::string path = folder.path + "/wave.wav";
        WavSink wave(path);
        wave.Begin(rate, 2);
        for (int i = 0; i < std::lround(seconds * rate); ++i) {
            const float frame[] = {0.5f * static_cast<float>(std::sin(2 * 3.14159265358979 * 441 * i / rate)), 0};
            wave.Write(frame, 1);
        }
        return path;
    }

    /// Six seconds of many tones.
    std::string Encode(int format)
    {
        const std::string path = folder.path + "/encoded";
        SF_INFO info{.samplerate = 44100, .channels = 1, .format = format};
        std::vector<float> tone(6 * 44100);
        // The phase grows with the square of i, so the pitch slides all the time: about 0.2
        // radians per sample at i = 100 and 2 at i = 1000. A read from a slightly wrong place then
        // gives other samples.
        for (size_t i = 0; i < tone.size(); ++i) tone[i] = 0.5f * static_cast<float>(std::sin(1e-3 * i * i));
        SNDFILE* const file = sf_open(path.c_str(), SFM_WRITE, &info);
        EXPECT_EQ(sf_writef_float(file, tone.data(), std::ssize(tone)), std::ssize(tone));
        // Closing finishes the file, so it has to come before the bytes are read back.
        sf_close(file);
        return *ReadWholeFile(path);
    }

    RunFolder folder;
};

}

TEST_F(FilesAndDsps, AFilePlaysAndItsEndIsTold)
{
    Sound wave;
    EXPECT_EQ(sound->CreateSound(folder.path + "/none.wav", 0, wave), SoundResult::ERR_FILE_NOTFOUND);
    ASSERT_EQ(sound->CreateSound(WriteWave(0.5, 44100), Sound::ACCURATETIME, wave), SoundResult::OK);
    uint32_t time;
    wave.GetLength(time);
    EXPECT_EQ(time, 500u);

    ends = 0;
    Channel channel;
    // Started on hold, so that the callback is in place before anything plays. The first 0.1
    // seconds are therefore silent and do not count towards the position.
    ASSERT_EQ(sound->PlaySound(wave, {}, true, channel), SoundResult::OK);
    channel.SetCallback(OnEnd);
    Run(0.1);
    channel.SetPaused(false);
    Run(0.2);
    channel.GetPosition(time);
    EXPECT_EQ(time, 200u);
    EXPECT_EQ(Peak(0, 0.1), 0);
    EXPECT_NEAR(Peak(0.1, 0.3), 0.5, 0.005);
    EXPECT_NEAR(Peak(0.1, 0.3, 1), 0, 0.001);
    // From 450 of 500 milliseconds, 50 are left, so the end falls within the next 0.1 seconds.
    channel.SetPosition(450);
    Run(0.1);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(endedChannel, channel);
    EXPECT_EQ(endedSound, wave);
    EXPECT_EQ(channel.SetVolume(1), SoundResult::ERR_INVALID_HANDLE);

    // Stopped by hand, it is told at once, so that another one can start in the same frame.
    sound->PlaySound(wave, {}, false, channel);
    channel.SetCallback(OnEnd);
    channel.Stop();
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(channel.Stop(), SoundResult::ERR_INVALID_HANDLE);

    sound->PlaySound(wave, {}, false, channel);
    channel.SetCallback(OnEnd);
    // Releasing the sound ends its channel without a callback: the count stays at 2 and the handle
    // is dead.
    wave.Release();
    Run(1);
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(channel.Stop(), SoundResult::ERR_INVALID_HANDLE);
}

TEST_F(FilesAndDsps, ALoopThatStopsJustAtItsSeamFadesOut)
{
    const std::string path = folder.path + "/level.wav";
    // A tenth of a second at a constant level for both sides. With a flat wave, any drop in the
    // mix comes from the stop and not from the wave.
    const std::vector<float> level(2 * Rate / 10, 0.5f);
    {
        WavSink wave(path);
        wave.Begin(Rate, 2);
        wave.Write(level.data(), Rate / 10);
    }
    Sound wave;
    Channel channel;
    ASSERT_EQ(sound->CreateSound(path, Sound::LOOP_NORMAL, wave), SoundResult::OK);
    sound->PlaySound(wave, {}, false, channel);
    // Exactly two rounds of the loop, so the stop falls on the seam. Right after it the level must
    // still be near 0.5, and 10 milliseconds later it must be gone.
    Run(0.2);
    channel.Stop();
    Run(0.1);
    EXPECT_GT(Peak(0.2, 0.201), 0.4);
    EXPECT_EQ(Peak(0.21, 0.3), 0);
}

TEST_F(FilesAndDsps, ALongFileIsDecodedAsItPlays)
{
    const std::string file = *ReadWholeFile(WriteWave(6, 44100));
    const auto whole = SoundData::Decode(file), played = SoundData::Open(file);
    ASSERT_EQ(played->frames, whole->frames);
    // The places go forward, far ahead, back, close to the end and to the start again, so that the
    // decoder has to jump both ways. The file has 264,600 frames, so 264,000 leaves a count of
    // 600.
    for (const int64_t frame : {0, 200, 40'000, 200'000, 1000, 264'000, 0, 100}) {
        const int64_t count = std::min<int64_t>(1000, whole->frames - frame);
        const int16_t* const samples = played->From(frame, count);
        // One frame more than asked for is compared, because From provides the one after the last
        // as well. Times two for both sides.
        EXPECT_TRUE(std::equal(samples, samples + (count + 1) * 2, whole->From(frame, count))) << frame;
    }
    // The whole file would be 529,200 samples; what is kept in memory has to stay far below that.
    EXPECT_LT(played->samples.size(), 100'000u);
    EXPECT_FALSE(SoundData::Open("no sound"));
}

TEST_F(FilesAndDsps, FilesOfUnknownOrWrongLengthPlayToTheirEnd)
{
    const std::string ogg = Encode(SF_FORMAT_OGG | SF_FORMAT_VORBIS);
    std::string flac = Encode(SF_FORMAT_FLAC | SF_FORMAT_PCM_16);
    const auto whole = SoundData::Decode(ogg), played = SoundData::Open(ogg);
    const int64_t close = whole->frames - 1000;
    EXPECT_TRUE(std::equal(whole->From(close, 0), whole->From(whole->frames, 0), played->From(close, 1000)));

    // An Ogg file tells its length on its last page, which is cut off here. Half the bytes of six
    // seconds should come to roughly three.
    const auto withoutEnd = SoundData::Open(ogg.substr(0, ogg.size() / 2));
    ASSERT_TRUE(withoutEnd);
    EXPECT_NEAR(withoutEnd->Milliseconds(), 3000, 1000);

    // The header still promises six seconds although about half the data is there. The channel has
    // to end when the data does: not within 2 seconds, but within 4. The cut has to be made before
    // the header is changed below.
    ReplaceFile(folder.path + "/half.flac", flac.substr(0, flac.size() / 2));
    Sound half;
    Channel channel;
    ASSERT_EQ(sound->CreateSound(folder.path + "/half.flac", 0, half), SoundResult::OK);
    sound->PlaySound(half, {}, false, channel);
    channel.SetCallback(OnEnd);
    ends = 0;
    Run(2);
    EXPECT_EQ(ends, 0);
    Run(2);
    EXPECT_EQ(ends, 1);

    constexpr size_t Length = 21;  // 36 bits; a pipe leaves them empty
    // The upper four bits of this byte belong to another field and are kept. The lower four and
    // the next four bytes make up the 36 bits of the length, and 0 there means unknown, so the six
    // seconds have to be found from the data.
    flac[Length] &= '\xF0';
    flac.replace(Length + 1, 4, 4, '\0');
    const auto piped = SoundData::Open(flac);
    ASSERT_TRUE(piped);
    EXPECT_EQ(piped->Milliseconds(), 6000);
}

TEST_F(FilesAndDsps, AClientStepHearsTheBusAfterItsVolume)
{
    Load(
        R"({"name": "tones", "events": [{"path": "event:/Tone", "tone": 1000, "bus": "bus:/Music", "flags": 0, "length": 1000}]})");
    const host::Bus music = Bus("bus:/Music");
    ChannelGroup group;
    EXPECT_EQ(music.GetChannelGroup(group), SoundResult::ERR_STUDIO_NOT_LOADED);
    // The group of a bus can be had once it is locked; before that the call above fails.
    music.LockChannelGroup();
    ASSERT_EQ(music.GetChannelGroup(group), SoundResult::OK);

    Dsp capture;
    ASSERT_EQ(sound->CreateDsp({"capture", Capture}, capture), SoundResult::OK);
    group.AddDsp(0, capture);
    Run(0.1);
    EXPECT_EQ(captured.size(), 4800u);  // also while nothing plays
    music.SetVolume(0.25f);
    Make("event:/Tone").Start();
    Run(0.1);
    ASSERT_EQ(captured.size(), 9600u);
    // The tone peaks at 1 and the bus stands at 0.25, so the step sits behind the bus volume.
    EXPECT_NEAR(*std::max_element(captured.begin(), captured.end()), 0.25, 0.01);
    EXPECT_EQ(Peak(0, 0.2), 0);  // it wrote nothing

    // A step in use can't be released; it has to be taken off its group first. After that the tone
    // is heard again and the capture stops growing.
    EXPECT_EQ(capture.Release(), SoundResult::ERR_DSP_INUSE);
    group.RemoveDsp(capture);
    Run(0.1);
    EXPECT_EQ(captured.size(), 9600u);
    EXPECT_NEAR(Peak(0.2, 0.3), 0.25, 0.01);
    EXPECT_EQ(capture.Release(), SoundResult::OK);
}

TEST_F(FilesAndDsps, TheSpectrumShowsWhichNoteSounds)
{
    Load(
        R"({"name": "piano", "events": [{"series": "event:/Piano_{0:D2}", "from": 1, "to": 88, "tone": 27.5, "length": 2000}]})");
    ChannelGroup master;
    Dsp spectrum;
    Dsp::Spectrum data;
    sound->GetMasterChannelGroup(master);
    ASSERT_EQ(sound->CreateDspByType(SoundSystem::SpectrumDsp, spectrum), SoundResult::OK);
    spectrum.SetParameterInt(Dsp::WindowType, Dsp::Hanning);
    spectrum.SetParameterInt(Dsp::WindowSize, 4096);
    master.AddDsp(-1, spectrum);
    ASSERT_EQ(spectrum.GetParameterData(Dsp::SpectrumData, data), SoundResult::OK);
    EXPECT_EQ(data.channels, 0);

    for (const auto& [path, frequency] : {std::pair{"event:/Piano_49", 440.0}, {"event:/Piano_88", 4186.0}}) {
        const EventInstance note = Make(path);
        note.Start();
        // These 9600 frames fill more than the window of 4096, so nothing of the note before is
        // left in the spectrum.
        Run(0.2);
        note.Stop(StopMode::IMMEDIATE);
        spectrum.GetParameterData(Dsp::SpectrumData, data);
        ASSERT_EQ(data.values[0].size(), 2048u);
        const auto peak = std::max_element(data.values[0].begin(), data.values[0].end());
        // A band is 48000 / 4096 = 11.7 Hz wide, hence the tolerance of 12. Note 49 lies 48
        // semitones above 27.5 Hz: 27.5 * 2^4 = 440, which falls between bands 37 and 38.
        EXPECT_NEAR(static_cast<double>(peak - data.values[0].begin()) * Rate / 4096, frequency, 12) << path;
        EXPECT_NEAR(*peak, 1, 0.16) << path;  // the window spreads a tone between two bands
    }
}

TEST_F(FilesAndDsps, WithoutRenderingStatesMoveInSilence)
{
    // The switch is global, so it is turned on again before the checks, for the sake of the tests
    // that follow.
    SoundOptions::render = false;
    Load(R"({"name": "tones", "events": [{"path": "event:/Tone", "tone": 1000, "length": 100}]})");
    const EventInstance tone = Make("event:/Tone");
    tone.Start();
    Run(0.2);
    SoundOptions::render = true;
    EXPECT_EQ(State(tone), PlaybackState::STOPPED);
    // Time still passes: 0.2 seconds of silence are written for both sides, and the event of 100
    // milliseconds ends as usual.
    EXPECT_EQ(mix->size(), 9600u * 2);
    EXPECT_EQ(Peak(0, 0.2), 0);
}
