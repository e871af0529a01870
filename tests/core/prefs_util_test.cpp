/*
 * Checks that preferences are readable at once but reach the store later, through a writer that
 * runs on the CoroutineManager. Values wait in memory shared by the whole process until the
 * writer, Save or an immediate setter deals with them. Pass moves the clock and resumes waiting
 * routines, so seconds go by without real waiting.
 */
#include "core/prefs_util.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/prefs_key.h"
#include "host/device/preferences.h"
#include "host/scene/game_object.h"
#include "host/scene/routine.h"
#include "host/scene/time.h"
#include "support/run_folder.h"

using namespace host;
using Draxen::Utility::PrefsKey;
using Draxen::Utility::PrefsUtil;

namespace
{

struct Prefs : testing::Test {
    Prefs()
    {
        TimeSource::UseFrames(Clock::UnixEpoch);
        Draxen::AppFacade::coroutineManager = holder->AddComponent<Draxen::Manager::CoroutineManager>();
    }
    // The holder goes first, so that no writer is left running. Save then empties what still
    // waits, which would otherwise reach into the next test, before the store and the clock are
    // replaced.
    ~Prefs() override
    {
        DestroyNow(holder.Get());
        PrefsUtil::Save();
        Preferences::UseMemory();
        TimeSource::UseMachine();
    }
    Ref<GameObject> holder = GameObject::Create("GameManager");

    /// In a pause of the game, whose own time stands still.
    static void Pass(double seconds)
    {
        ++Time::frameCount;
        TimeSource::Advance(seconds);
        Routines::ResumeWaiting();
    }
};

}

TEST_F(Prefs, ReachTheStoreOneByOneAfterAWhile)
{
    PrefsUtil::SetString("text", "t");
    PrefsUtil::SetInt("number", 5);
    EXPECT_EQ(PrefsUtil::GetInt("number", 0), 5);
    // The writer waits five seconds and then writes one value per turn, here the one set last:
    // after 5.1 seconds "number" is stored and "text" still waits.
    Pass(4.9);
    EXPECT_FALSE(Preferences::Has("number"));
    Pass(0.2);
    EXPECT_EQ(Preferences::GetInt("number"), 5);
    EXPECT_FALSE(Preferences::Has("text"));
    Pass(0.2);
    EXPECT_EQ(Preferences::GetText("text"), "t");
    // One more turn with nothing left to write lets the writer end.
    Pass(0.2);

    PrefsUtil::SetBool("flag", true);  // a new round
    Pass(5.1);
    EXPECT_EQ(Preferences::GetInt("flag"), 1);
    PrefsUtil::SetIntImmediately("flag", 2);
    // The stored 2 is not true, since it is not 1, and the default does not count because the key
    // exists.
    EXPECT_FALSE(PrefsUtil::GetBool("flag", true));
}

TEST_F(Prefs, GetAWriterAsSoonAsOneCanStart)
{
    // Routines cannot start on an inactive object, so the value just waits. The second SetInt has
    // to try again instead of taking a writer for already running.
    holder->SetActive(false);
    PrefsUtil::SetInt("early", 1);
    Pass(6);
    EXPECT_FALSE(Preferences::Has("early"));
    holder->SetActive(true);
    PrefsUtil::SetInt("early", 1);
    Pass(6);
    EXPECT_EQ(Preferences::GetInt("early"), 1);
}

TEST_F(Prefs, TheLastWordCounts)
{
    // Immediate writes and deletions must also drop the waiting value, or Save would bring back
    // the old 1. For "c" the waiting text gives way to the number, though their types differ.
    PrefsUtil::SetInt("a", 1);
    PrefsUtil::SetIntImmediately("a", 2);
    PrefsUtil::SetFloat("b", 1);
    PrefsUtil::DeleteKey("b");
    PrefsUtil::SetString("c", "old");
    PrefsUtil::SetInt("c", 3);
    PrefsUtil::Save();
    EXPECT_EQ(PrefsUtil::GetInt("a", 0), 2);
    EXPECT_EQ(PrefsUtil::GetFloat("b", -1), -1);
    EXPECT_EQ(PrefsUtil::GetInt("c", 0), 3);
}

TEST_F(Prefs, APasswordIsStoredUnderTheDevicesOwnKey)
{
    const RunFolder folder;
    const std::string key = PrefsKey::LOGIN_PASSWORD;
    for (const std::string& plain : {std::string("from an earlier version"), std::string(64, 'e')}) {  // also a digest
        // A plain password already in the store is returned as it is and sealed by that same read.
        // One of 64 hex digits must not be mistaken for something sealed.
        Preferences::SetText(key, plain);
        EXPECT_EQ(PrefsUtil::GetString(key, ""), plain);
        EXPECT_EQ(Preferences::GetText(key).find(plain), std::string::npos);
    }

    // An empty password is a value too and must not turn into the default.
    for (const std::string password : {"secret", ""}) {
        PrefsUtil::SetString(key, password);
        PrefsUtil::Save();
        EXPECT_EQ(Preferences::GetText(key).find("secret"), std::string::npos);
        EXPECT_EQ(PrefsUtil::GetString(key, "none"), password);
    }

    PrefsUtil::SetStringImmediately(key, "secret");
    std::filesystem::remove(HostPaths::dataPath() + "/preferences.key");
    EXPECT_EQ(PrefsUtil::GetString(key, "none"), "none") << "it was sealed under another key";
}
