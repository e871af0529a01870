/*
 * Writes sound sources to a run folder, builds banks from them, then checks the result twice: by
 * playing an event through the sound system and by searching the bytes of the unpacked event map.
 * Building again after adding a faulty source must throw.
 */
#include "resources/pack/sound_builder.h"
#include "host/codecs/compression.h"
#include "host/device/whole_file.h"
#include "support/sound_world.h"

using namespace host;

using SoundBuilder = SoundWorld;

TEST_F(SoundBuilder, BanksAndEventMapComeFromOneText)
{
    const RunFolder folder;
    const std::string sources = folder.path + "/sources", banks = folder.path + "/banks";
    std::filesystem::create_directory(sources);
    {
        // The block ends the sink's life before Build reads the wave. It holds a quarter of a
        // second at 16384 of 32768, hence the peak of 0.5 below and the silence after 0.25.
        WavSink wave(sources + "/click.wav");
        wave.Begin(Rate, 1);
        const std::vector<int16_t> samples(Rate / 4, 16384);
        wave.Write(samples.data(), Rate / 4);
    }
    ReplaceFile(sources + "/a.json",
                R"({"name": "UI", "events": [{"path": "event:/Click", "layers": [{"blob": "@click.wav"}]}]})");
    ReplaceFile(sources + "/b.json",
                R"({"name": "Fire", "events": [{"path": "event:/Fire", "tone": 100, "flags": 1, "length": 5}]})");
    Draxen::Pack::SoundBuilder::Build(sources, banks);

    Bank bank;
    for (const char* name : {"/MasterBank.strings.bank", "/UI.bank"})
        ASSERT_EQ(sound->LoadBankFile(banks + name, false, bank), SoundResult::OK);
    Guid id;
    EXPECT_EQ(sound->LookupId("event:/Fire", id), SoundResult::OK);  // its bank is not loaded
    Make("event:/Click").Start();
    Run(0.3);
    EXPECT_NEAR(Peak(0, 0.25), 0.5, 0.001);
    EXPECT_EQ(Peak(0.25, 0.3), 0);

    // A map of two: events by path with bank, length and flags, then the banks' names.
    const std::string map = Compression::FromZlib(ReadWholeFile(banks + "/eventMap.json").value());
    const auto has = [&](std::string_view bytes) { return map.find(bytes) != std::string::npos; };
    using namespace std::string_view_literals;
    // MessagePack, big-endian: DD opens an array of 3, D2 a 32-bit integer. So bank 0, length 0xFA
    // = 250 milliseconds, flags 4. The sv literals keep the zero bytes, where a plain C string
    // would end.
    EXPECT_TRUE(has("event:/Click\xDD\0\0\0\3\xD2\0\0\0\0\xD2\0\0\0\xFA\xD2\0\0\0\4"sv));
    EXPECT_TRUE(has("event:/Fire\xDD\0\0\0\3\xD2\0\0\0\1\xD2\0\0\0\5\xD2\0\0\0\1"sv));
    EXPECT_TRUE(has("bankNames\xDD\0\0\0\2\xDB\0\0\0\2UI\xDB\0\0\0\4Fire"sv));

    // One path is already taken by b.json, the other event names an unknown bus. Both go into
    // c.json in turn, so one mistake can't hide the other.
    for (const char* mistake : {R"("path": "event:/Fire")", R"("path": "event:/Wind", "bus": "bus:/Wnid")"}) {
        ReplaceFile(sources + "/c.json", R"({"name": "More", "events": [{"tone": 100, )" + std::string(mistake) + "}]}");
        EXPECT_THROW(Draxen::Pack::SoundBuilder::Build(sources, banks), std::runtime_error) << mistake;
    }
}
