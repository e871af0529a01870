/*
 * Loads small JSON banks through the sound system that the fixture provides and checks what
 * becomes of their events, ids and handles when they are loaded, damaged, unloaded or outlived. A
 * background load settles in the next Update, so the tests look at the state before and after that
 * call. The last two tests go straight to the bank reader and the wave decoder.
 */
#include "support/sound_world.h"

#include "core/binary.h"
#include "host/assets/bundle_file.h"
#include "host/device/whole_file.h"
#include "host/sound/bank_content.h"
#include "host/sound/sound_data.h"

using namespace host;

using Banks = SoundWorld;

TEST_F(Banks, ABankInTheBackgroundIsThereAfterOneUpdate)
{
    const RunFolder folder;
    const std::string path = folder.path + "/birds.bank";
    ReplaceFile(path, R"({"name": "birds", "events": [{"path": "event:/Bird", "tone": 3000, "length": 100}]})");

    Bank bank, again;
    LoadingState state;
    Guid id;
    // With true the call returns before the bank is usable: its state is LOADING and its paths are
    // unknown until an Update.
    EXPECT_EQ(sound->LoadBankFile(path, true, bank), SoundResult::OK);
    bank.GetLoadingState(state);
    EXPECT_EQ(state, LoadingState::LOADING);
    EXPECT_EQ(sound->LookupId("event:/Bird", id), SoundResult::ERR_EVENT_NOTFOUND);
    sound->Update();  // with the clock standing still
    bank.GetLoadingState(state);
    EXPECT_EQ(state, LoadingState::LOADED);
    EXPECT_EQ(sound->LookupId("event:/Bird", id), SoundResult::OK);

    // A second load of the same file is refused but still hands out the bank that is already
    // there.
    EXPECT_EQ(sound->LoadBankFile(path, false, again), SoundResult::ERR_EVENT_ALREADY_LOADED);
    EXPECT_EQ(again, bank);
    bank.Unload();
    // Once unloaded, the file can be loaded again. It becomes a new bank; the old handle does not
    // come back to life.
    EXPECT_EQ(sound->LoadBankFile(path, false, again), SoundResult::OK);
    EXPECT_FALSE(bank.IsValid());
}

TEST_F(Banks, MissingAndDamagedOnesAreTold)
{
    Bank bank;
    // A file that isn't there is reported at once, even in the background, and leaves the handle
    // empty. Bad content, as in the loop below, is accepted first and turns to ERROR in the
    // Update.
    EXPECT_EQ(sound->LoadBankFile("/nowhere.bank", true, bank), SoundResult::ERR_FILE_NOTFOUND);
    EXPECT_FALSE(bank.HasHandle());
    // In turn: a layer that refers to a blob although the text carries none, text that is no JSON,
    // a bank without a name, and a parameter that drives something unknown.
    for (const std::string_view text :
         {"{\"name\": \"x\", \"events\": [{\"layers\": [{\"blob\": 0}]}]}", "RIFF", "{\"events\": []}",
          R"({"name": "x", "events": [{"params": [{"name": "a", "drives": "weather"}]}]})"}) {
        LoadingState state;
        EXPECT_EQ(sound->LoadBankMemory(std::as_bytes(std::span(text)), true, bank), SoundResult::OK);
        sound->Update();
        bank.GetLoadingState(state);
        EXPECT_EQ(state, LoadingState::ERROR) << text;
        // A bank that failed to load still has a handle and has to be unloaded like another.
        EXPECT_EQ(bank.Unload(), SoundResult::OK);
    }
    SoundSystem::FailNext("LoadBankMemory", SoundResult::ERR_NET_SOCKET_ERROR);
    EXPECT_EQ(sound->LoadBankMemory({}, false, bank), SoundResult::ERR_NET_SOCKET_ERROR);
}

TEST_F(Banks, PathsOfBanksNotLoadedHaveIdsButNoEvents)
{
    // This bank lists a path without its event, so an id can be found while the event cannot. The
    // lookup ignores case.
    Load(R"({"name": "MasterBank.strings", "paths": ["event:/Later"]})");
    Guid id, parsed;
    EventDescription event;
    EXPECT_EQ(sound->LookupId("EVENT:/later", id), SoundResult::OK);
    EXPECT_EQ(sound->GetEventById(id, event), SoundResult::ERR_EVENT_NOTFOUND);
    EXPECT_EQ(SoundSystem::ParseId("{00112233-4455-6677-8899-AABBCCDDEEFF}", parsed), SoundResult::OK);
    // The last two hex digits end up in the last byte.
    EXPECT_EQ(parsed.bytes[15], 0xFF);
    EXPECT_EQ(SoundSystem::ParseId("", parsed), SoundResult::ERR_INVALID_PARAM);
}

TEST_F(Banks, AnEventOfTwoBanksIsThereWhileOneOfThemIs)
{
    const Bank first = Load(R"({"name": "birds", "events": [{"path": "event:/Bird", "tone": 3000, "length": 100}]})");
    Load(R"({"name": "patch", "events": [{"path": "event:/Bird", "tone": 3000, "length": 200}]})");
    // Both banks define the same path. Unloading the first must leave the event in place, because
    // the second still brings it.
    first.Unload();
    EXPECT_TRUE(Make("event:/Bird").IsValid());
}

TEST_F(Banks, ASystemThatWasReleasedLeavesDeadHandles)
{
    const Bank bank = Load(R"({"name": "birds", "events": [{"path": "event:/Bird", "tone": 3000, "length": 100}]})");
    const EventInstance bird = Make("event:/Bird");
    // Inside the fixture the plain name Bus is the helper function, so the type needs its
    // namespace.
    const host::Bus music = Bus("bus:/Music");
    sound->Release();
    EXPECT_FALSE(sound->IsValid());
    EXPECT_EQ(sound->Update(), SoundResult::ERR_UNINITIALIZED);
    ASSERT_EQ(SoundSystem::Create(sound), SoundResult::OK);
    sound->Initialize(0, SoundSystem::LIVEUPDATE, 0);
    EXPECT_EQ(sound->Update(), SoundResult::ERR_NET_SOCKET_ERROR);  // there is no port: start again without
    sound->Release();
    ASSERT_EQ(SoundSystem::Create(sound), SoundResult::OK);
    sound->Initialize(0, 0, 0);
    Load(MasterBank);
    // The same content is loaded into the new system so that handles from the old one would find
    // something if they were matched by place alone. They have to stay dead.
    Load(R"({"name": "birds", "events": [{"path": "event:/Bird", "tone": 3000, "length": 100}]})");
    Make("event:/Bird");
    EXPECT_FALSE(bank.IsValid());
    EXPECT_FALSE(bird.IsValid());
    EXPECT_EQ(music.SetMute(true), SoundResult::ERR_INVALID_HANDLE);
}

TEST(BankContentTest, RefusesTonesThatCantBePlayed)
{
    for (const std::string tone : {"-440", "0", "1e30"}) {
        // Parsing is outside the expectation: the JSON itself is well formed, and it is reading
        // the bank that has to throw.
        const auto file = BundleFile::Parse(R"({"name": "a", "events": [{"path": "event:/a", "tone": )" + tone + "}]}");
        EXPECT_THROW(BankContent::Read(*file), JsonError) << tone;
    }
}

TEST(SoundDataTest, FloatingPointWavesKeepTheirLevel)
{
    Draxen::BinaryWriter wave;
    wave.bytes = "RIFF";
    // The bytes that follow: 4 for WAVE, 8 + 16 for the format chunk and 8 + 12 for the data, 48
    // in all.
    wave.Write<int32_t>(48);
    wave.bytes += "WAVEfmt ";
    // Each word after the chunk size of 16 either fills one field or packs two 16-bit ones, the
    // lower half first: format 3 with one channel, 8000 frames and 32000 bytes per second, then 4
    // bytes per frame with 32 bits per sample.
    for (const int32_t word : {16, 3 | 1 << 16, 8000, 32000, 4 | 32 << 16}) wave.Write(word);  // mono, 32-bit floats
    wave.bytes += "data";
    wave.Write<int32_t>(12);
    for (const float level : {0.25f, -0.5f, 3.0f}) wave.Write(level);
    // Levels are scaled by 32768, so 0.25 becomes 8192, and 3.0 is held at the highest value. The
    // fourth sample repeats the first one after the end of the data.
    EXPECT_EQ(SoundData::Decode(wave.bytes)->samples, (std::vector<int16_t>{8192, -16384, 32767, 8192}));
}
