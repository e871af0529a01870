/*
 * Checks how the update configuration is loaded, refreshed and put to use: which copy wins, how
 * odd values are replaced, and what the player is asked when the server gives nothing usable. The
 * tests put enciphered files into the sandbox, the application or the fake network, run the
 * routines of the one UpdateConfig, and then read its getters. The later tests cover addresses:
 * the release test's, signed downloads and the channel's package.
 */
#include "core/prefs_util.h"
#include "core/utils.h"
#include "host/device/whole_file.h"
#include "host/scene/application.h"
#include "support/own_process.h"
#include "support/update_test.h"
#include "update/language.h"

using namespace Draxen;
using namespace Draxen::Update;

namespace
{

constexpr char ConfigUrl[] = "http://lists.test/update_android_trunk.json";

class ConfigTest : public UpdateTest
{
protected:
    ConfigTest() { VersionManager::Instance().LocalBranchName = VersionManager::Instance().AppBranchName = "trunk"; }

    // Splices raw JSON members into an otherwise valid configuration. The doubled braces are
    // literal ones for Format, and the keys come last, so they need no trailing comma.
    static std::string ConfigWith(std::string_view keys)
    {
        return Enciphered(Format(R"({{"patchListUrl": "http://lists.test/", "useWebRequest": true, {0}}})", keys));
    }

    UpdateConfig& config = UpdateConfig::Instance();
};

}

TEST_F(ConfigTest, AFirstStartTakesTheApplicationsCopyAndThenTheServers)
{
    // This local copy lacks a patchListUrl, so it counts as unusable and the application's copy
    // replaces it.
    Write(Sandbox("update.json"), Enciphered(R"({"patchURL": "names no list server"})"));
    Write(App("update.json"), ConfigWith(R"("patchURL": "old", "smallPatchSize": 3000000000)"));
    Play(config.LoadLocalConfig());
    EXPECT_EQ(ReadWholeFile(Sandbox("update.json")), ReadWholeFile(App("update.json")));
    // More than 32 bits with a sign can hold, so the size must not pass through an int.
    EXPECT_EQ(config.GetSmallPatchSize(), 3000000000);
    // The local copy alone doesn't set the patch root; that takes the server's answer in
    // Initialize.
    EXPECT_EQ(config.PatchRootUrl, "");

    // Mixes valid values with odd ones. A small patch size of 0 is kept, while the carrier size -5
    // and the speed "abc" fall back to 2097152. The announced size is in megabytes: 10 becomes 10
    // * 1048576 = 10485760.
    const std::string served = ConfigWith(R"("patchURL": "new", "enableUpdater": true, "webRequesMergeMode": 2,
        "smallPatchSize": 0, "smallPatchCarrierSize": -5, "showAnnouncePatchSize": 10, "disableShaderBatchSetup": 3,
        "zentroSpeed": "abc", "fullDataValidRatio": 2)");
    network->Set(ConfigUrl, {.body = served});
    EXPECT_EQ(config.config->forceLoadCheckCount, 100);
    Play(config.Initialize(false));

    EXPECT_EQ(ReadWholeFile(Sandbox("update.json")), served);
    EXPECT_TRUE(network->requests().at(0).url.starts_with(std::string(ConfigUrl) + "?p=-"));
    EXPECT_EQ(config.PatchRootUrl, "new");
    EXPECT_TRUE(config.EnableUpdate && config.EnableDzPatchWriteBack() && config.EnableShaderBatchSetup());
    EXPECT_FALSE(config.EnableLowRedundancyFullDownload());
    EXPECT_EQ(DownloadProxy::Instance().WebRequestMegeMode, TaskMergeMode::MultiRange);
    EXPECT_EQ(config.GetSmallPatchSize(), 0);
    EXPECT_EQ(config.GetSmallPatchCarrierSize(), 2097152);
    EXPECT_EQ(config.ShowAnnouncePatchSize(), 10485760);
    EXPECT_EQ(config.GetZentroLowSpeed(), "2097152");
}

TEST_F(ConfigTest, AFailedRefreshKeepsTheOldConfigurationUntilARetryWorks)
{
    const std::string old = ConfigWith(R"("patchURL": "old")");
    Write(Sandbox("update.json"), old);
    // Three ways to be unusable: not enciphered, enciphered but without an object, and enciphered
    // but cut off. None may overwrite the stored file or the values in memory.
    for (const std::string& body : {std::string("<html>"), Enciphered("null"), Enciphered("{")}) {
        network->Set(ConfigUrl, {.body = body});
        Play(config.Initialize(true));
        EXPECT_EQ(config.LastError, std::string_view(Language::UPDATE_LOST_CONNECTION));
        EXPECT_EQ(config.PatchRootUrl, "old");
        EXPECT_EQ(ReadWholeFile(Sandbox("update.json")), old);
    }

    // With false the routine asks the player instead of just ending with LastError, as it does
    // with true above.
    const RoutineRef refresh = Start(config.Initialize(false));
    EXPECT_EQ(Answer(ButtonEvent::RightBtnClick), std::string_view(Language::UPDATE_LOST_CONNECTION));
    // The server recovers only after the answer. The retry still finds the new body, because it
    // waits at least five seconds first.
    network->Set(ConfigUrl, {.body = ConfigWith(R"("patchURL": "new")")});
    const float answered = Time::time;
    Finish(refresh);
    EXPECT_GE(Time::time - answered, 5);
    EXPECT_EQ(config.PatchRootUrl, "new");
    EXPECT_EQ(config.LastError, "");
}

TEST_F(ConfigTest, AShortAbsenceIsNoFailure)
{
    Write(Sandbox("update.json"), ConfigWith(R"("patchURL": "old")"));
    // Ten frames keep the request open long enough for the pause to fall into the middle of it.
    network->Set(ConfigUrl, {.body = ConfigWith(R"("patchURL": "new")"), .frames = 10});
    const RoutineRef refresh = Start(config.Initialize(false));
    ASSERT_TRUE(StepUntil([] { return DownloadProxy::Instance().IsRunning(); }));
    DownloadProxy::Instance().OnAppPause(true);
    // One second past the threshold makes the download restart on return. That must not surface as
    // a lost connection.
    TimeSource::Advance(DownloadProxy::BACKGROUND_RESTART_THRESHOLD + 1);
    DownloadProxy::Instance().OnAppPause(false);
    Finish(refresh);
    EXPECT_EQ(config.PatchRootUrl, "new");
}

using ConfigQuitTest = ConfigTest;

// Quitting sets flags for the whole process, so this test runs alone.
TEST_ALONE(ConfigQuitTest, WithoutAnyConfigurationTheQuitButtonQuitsAndStopsTheUpdate)
{
    Start(config.Initialize(false));
    EXPECT_EQ(Answer(ButtonEvent::LeftBtnClick), std::string_view(Language::UPDATE_CONTENT_ERROR));
    Step();
    EXPECT_TRUE(Utility::PUtil::isGameShutdown);
    // Quitting must not leave a request for a repair behind for the next start.
    EXPECT_FALSE(Utility::PrefsUtil::GetBool("REPAIR_CLIENT_FAST", false));
    EXPECT_EQ(DzManager::Instance().currentRoutineState, UpdateRoutineState::Break);
}

TEST_F(ConfigTest, AReleaseTestBeginsWithTheNextUpdateAndExpires)
{
    config.config = UpdaterConfig{.patchListUrl = "http://lists.test/"};
    config.EnableReleaseTest(true, 3600);
    // Switching the test on changes nothing yet; the addresses change only when the setting is
    // loaded, so an update under way keeps its server.
    EXPECT_EQ(config.RemoteVersionFileUrl(), "http://lists.test/version_android_trunk.json");
    config.LoadReleaseTestSetting();
    EXPECT_EQ(config.RemoteVersionFileUrl(), "http://pre.test/version_android_trunk.json.pre");
    // Two calls in a row differ, so no cache can answer with an older file.
    EXPECT_NE(config.FormatUpdateFileUrl(), config.FormatUpdateFileUrl());

    // One second more than the 3600 it was enabled for.
    TimeSource::Advance(3601);
    config.LoadReleaseTestSetting();
    EXPECT_FALSE(config.IsReleaseTestEnabled);
}

TEST_F(ConfigTest, SignsOnlyAddressesOfThePackageHost)
{
    // The text sent as key2 is also the end of what key1 hashes, behind the secret and the path,
    // so neither can be changed alone.
    const std::string query = "key1=" + DZ::Utils::Utils::GetMD5("secret/file.apk7000a8c0") + "&key2=7000a8c0";
    // The joining character depends on the address: "?" without a query, nothing after a bare "?",
    // and "&" after a parameter. An address without a path or on another host comes back
    // unchanged, with false.
    const std::pair<std::string, std::string> cases[] = {{"http://cdn.test/file.apk", "?" + query},
                                                         {"http://cdn.test/file.apk?", query},
                                                         {"http://cdn.test/file.apk?x=1", "&" + query},
                                                         {"http://cdn.test", ""},
                                                         {"http://other.test/file.apk", ""}};
    for (const auto& [url, added] : cases) {
        std::string result;
        EXPECT_EQ(UpdateConfig::EncryptGDLUrl(url, result), !added.empty()) << url;
        EXPECT_EQ(result, url + added);
    }
    // The query is cut off before the name is taken, or the result would be ".apk" from its end.
    EXPECT_EQ(UpdateConfig::GetPackageDownloadFileName({.url = "http://a/b/game.apk?x=.apk"}), "game.apk");
    // An address that leaves only the extension has no usable name, so the channel supplies one.
    EXPECT_EQ(UpdateConfig::GetPackageDownloadFileName({.channel = "shop", .url = ".apk"}), "zvk_shop.apk");
    // Only what follows the last slash of a channel stays, so the file can't land outside its
    // folder.
    EXPECT_EQ(UpdateConfig::GetPackageDownloadFileName({.channel = "/../../up"}), "up.apk");
}

TEST_F(ConfigTest, SendsThePlayerToTheChannelsPackageOrToAFallback)
{
    config.AppDownloadUrl = "http://lists.test/packages.json";
    network->Set(config.AppDownloadUrl, {.body = R"({"items": [
        {"platform": "android", "channel": "fallback_other", "url": "first"},
        {"platform": "android", "channel": "Shop", "url": "own"},
        {"platform": "ios", "channel": "shop", "url": "other platform"},
        {"platform": "android", "channel": "fallback_other", "url": "last"}]})"});
    // The same unknown channel asks twice and gets the first and then the last fallback, so a dead
    // address doesn't come up each time. "shop" finds "Shop" whatever the case, and the entry for
    // the other platform is passed over.
    for (const auto& [channel, url] : {std::pair{"unknown", "first"}, {"unknown", "last"}, {"shop", "own"}}) {
        const RoutineRef prompt = Start(config.GetPackageDownloadUrl(channel, false));
        EXPECT_EQ(Answer(ButtonEvent::LeftBtnClick), std::string_view(Language::NEW_PKG_VER_CONTENT_MIN_VERSION));
        Finish(prompt);
        ASSERT_FALSE(Application::openedUrls.empty());
        EXPECT_EQ(Application::openedUrls.back(), url);
    }
    // Three prompts but one request: the list is kept after the first.
    EXPECT_EQ(network->requests().size(), 1u);
}
