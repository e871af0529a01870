/*
 * Checks how versions are parsed, compared, stored and chosen. The tests put JSON into the
 * sandbox, the application's folder or the fake network, let VersionManager read it, and look at
 * the versions it reports or writes back. The manager keeps its state between the steps of a test,
 * so a step starts from what the one before has left, and several checks rest on that.
 */
#include "host/device/whole_file.h"
#include "support/update_test.h"
#include "update/config/json_record.h"
#include "update/config/update_util.h"

using namespace Draxen;
using namespace Draxen::Update;

namespace
{

class VersionTest : public UpdateTest
{
protected:
    VersionManager& versions = VersionManager::Instance();
};

}

TEST_F(VersionTest, TextsParseAndCompareByTheirCode)
{
    for (const char* text : {"", "1.2", "1.2.3.4", "1..3", "1.x.3", "-1.2.3"}) EXPECT_FALSE(Version::Create(text)) << text;
    EXPECT_EQ(TextOf(Version::Create(" 1.02.3")), "1.2.3");
    // The three numbers act as one code: 1,000,000 + 999 * 1,000 + 1,000 equals the 2,000,000 of
    // 2.0.0. Likewise 1.4.1500 below counts as 1,005,500, which shares its thousands with 1.5.3
    // and so is a patch.
    EXPECT_EQ(Version::Compare("2.0.0", "1.999.1000"), 0);
    EXPECT_THROW(Version::Compare("2.0.0", "new"), std::invalid_argument);

    using enum Version::VersionState;
    for (const auto& [to, state] : {std::pair{"2.0.0", DLCUpdate},
                                    {"1.6.0", PackageUpdate},
                                    {"1.5.4", PatchUpdate},
                                    {"1.4.9", Latest},
                                    {"1.4.1500", PatchUpdate}}) {
        EXPECT_EQ(Version::GetVersionState("1.5.3", to), state) << to;
    }
}

TEST_F(VersionTest, TheLocalFileKeepsTheOrderOfRecording)
{
    const std::string file = Sandbox("version.json");
    // Holds a branch with a suffix, a second entry for base and a version that can't be read.
    // Loading still succeeds, the first base counts, and the branch is saved as "release".
    Write(file, R"({"version": "1.2.3", "branch_name": "release_win", "build_number": "100", "res_versions": [
        {"res_type": "ext_1", "version": "1.0.0"}, {"res_type": "base", "version": "1.2.0"},
        {"res_type": "base", "version": "9.9.9"}, {"res_type": "ext_2", "version": "?"}]})");
    ASSERT_TRUE(versions.LoadSandBoxVersion());
    EXPECT_EQ(log.Count(LogType::Error, "Duplicate resType base"), 1);
    versions.UpdateResVersion("ext_0", Version::Create("1.2.3"));
    versions.UpdateResVersion("ext_1", Version::Create("1.1.0"));
    EXPECT_TRUE(versions.SaveVersion());

    // Changes memory only. The removal below writes the file itself, yet 1.2.3 must stay in it.
    versions.UpdateVersion(Version::Create("2.0.0"));
    versions.RemoveResTypeVersion("ext_2");  // saves nothing else
    EXPECT_EQ(ReadWholeFile(file), R"({"version":"1.2.3","branch_name":"release","build_number":"100","res_versions":[)"
                                   R"({"res_type":"ext_1","version":"1.1.0"},{"res_type":"base","version":"1.2.0"},)"
                                   R"({"res_type":"ext_0","version":"1.2.3"}]})");

    Write(file, R"({"version": "1.2)");
    EXPECT_FALSE(versions.LoadSandBoxVersion());
    // A failed load also clears what was known before, and without a version SaveVersion refuses
    // to write.
    EXPECT_FALSE(versions.LocalVersion || versions.GetResVersion("base") || versions.SaveVersion());

    std::filesystem::remove(file);
    std::filesystem::create_directory(file);
    // Gives SaveVersion something to save again, so that its failure comes from the folder in the
    // file's place.
    versions.UpdateVersion(Version::Create("2.0.0"));
    EXPECT_FALSE(versions.SaveVersion());
}

TEST_F(VersionTest, TheApplicationsFilesSayWhatIsBuiltIn)
{
    Write(App("version.json"), R"({"version": "2.2.0", "res_pack_version": "2.1.0"})");
    Play(versions.LoadAppVersionInfo());
    EXPECT_EQ(versions.GetBuiltinResTypeVersion("base").ToString(), "2.1.0");

    // Once this list exists it decides alone: base no longer counts as built in, although
    // version.json still names 2.1.0.
    Write(App("builtin_res_type.json"), R"({"res_types": [{"res_type": "ext_0", "version": "2.0.0"}]})");
    Play(versions.LoadAppVersionInfo());
    EXPECT_EQ(versions.GetBuiltinResTypes(), std::vector<std::string>{"ext_0"});
    EXPECT_FALSE(versions.GetBuiltinResTypeVersion("base").IsValid());

    // The patch counts with its last number set to 0, and the higher of that and the application's
    // 2.2.0 wins: 2.1.7 gives 2.1.0 and loses, 2.3.7 gives 2.3.0 and wins.
    for (const auto& [patch, binary] : {std::pair{"2.1.7", "2.2.0"}, {"2.3.7", "2.3.0"}}) {
        versions.UpdateAndroidBinaryVersion(Version::Create(patch));
        EXPECT_EQ(versions.GetLocalBinaryVersion(), binary);
    }
}

TEST_F(VersionTest, EachBuildGetsItsOwnEntryOfTheServersFile)
{
    const std::string channel = VersionManager::GetChannel();
    ASSERT_NE(channel, "");
    const std::string general =
        R"("version": "1.5.2", "review_version": "1.6.3", "recommend_version": "1.7.1", "min_version": "1.5.0",
                                   "temp_min_version": "2.0.0", "temp_version": {"version": "2.1.4"})";
    // The second entry is for this channel but has no version_info, so it must be passed over for
    // the third.
    const std::string entries = R"([{"channel": "other", "version_info": {"version": "9.0.0"}}, {"channel": ")" + channel +
                                R"("}, {"channel": ")" + channel + R"(", "version_info": {"version": "1.4.9"}}])";
    // Both begin with a comma because they are appended to general inside the same braces.
    const std::string forChannels = R"(, "channel_versions": )" + entries,
                      forTempChannels = R"(, "temp_channel_versions": )" + entries;
    // 1.4.0 misses the general minimum of 1.5.0, but passes with a channel entry, which states no
    // minimum. At 2.0.0, the temp_min_version, temp_version or the temporary channel's entry
    // applies and channel_versions is ignored.
    const struct {
        std::string app, more, update, package;
        bool isInReview, isNewEnough;
    } cases[] = {
        {"1.4.0", "", "1.5.2", "1.5.0", false, false},
        {"1.6.0", "", "1.6.3", "1.6.0", true, true},
        {"1.6.1", forTempChannels, "1.5.2", "1.5.0", false, true},
        {"1.7.1", "", "1.7.1", "1.6.0", true, true},
        {"1.4.0", forChannels, "1.4.9", "1.5.0", false, true},
        {"2.0.0", forChannels, "2.1.4", "2.1.0", false, true},
        {"2.0.0", forTempChannels, "1.4.9", "1.5.0", false, true},
    };
    // One manager serves all cases, so a review mode left on by one would show in the next.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.app + c.more);
        versions.AppVersion = Version::Create(c.app);
        ASSERT_TRUE(versions.CreateRemoteVersion(*ParseRecord<VersionInfo>("{" + general + c.more + "}")));
        EXPECT_EQ(TextOf(versions.GetRemoteVersionItem()), c.update);
        EXPECT_EQ(TextOf(versions.GetRemoteAppVersionItem()), c.package);
        EXPECT_EQ(versions.IsReviewMode(), c.isInReview);
        EXPECT_EQ(versions.IsMinVersionValid(), c.isNewEnough);
    }
}

TEST_F(VersionTest, ThreeBadAnswersLeaveTheRemoteVersionAsItWas)
{
    UpdateConfig::Instance().config = UpdaterConfig{.patchListUrl = "http://lists.test/"};
    const std::string url = UpdateConfig::Instance().RemoteVersionFileUrl();
    network->Set(url, {.body = R"({"version": "1.5.2"})"});
    Play(versions.GetRemoteVersion());
    EXPECT_EQ(versions.LastErrorCode, VersionManager::ErrorCode::Success);
    EXPECT_FALSE(std::filesystem::exists(Sandbox("temp/version.json")));

    network->Set(url, {.body = R"({"version": ""})"});
    Play(versions.GetRemoteVersion());
    EXPECT_EQ(versions.LastErrorCode, VersionManager::ErrorCode::GetRemoteVersion);
    // One request for the good answer and three for the bad one.
    EXPECT_EQ(network->requests().size(), 4u);
    EXPECT_EQ(TextOf(versions.RemoteVersion), "1.5.2");
}

TEST_F(VersionTest, ToolsFindTheLastFullPackage)
{
    network->Set("http://lists.test/patches", {.body = R"({"version_list": [
        {"version": "1.1.0", "base_version": "1.1.0"}, {"version": "1.0.0", "base_version": "1.0.0"},
        {"version": "1.1.3", "base_version": "1.1.0"}, {"version": "1.2.0", "base_version": "1.2.0"}]})"});
    const auto list = UpdateUtil::GetPatchListInfo("http://lists.test/patches");
    ASSERT_TRUE(list);
    // Passes over 1.2.0 itself and 1.1.3, which is a patch on 1.1.0. The result points into the
    // list and is compared by address, so the list has to outlive it.
    EXPECT_EQ(UpdateUtil::GeneratePkgVersion(*ParseRecord<VersionInfo>(R"({"version": "1.2.0"})"), *list),
              &list->version_list[0]);
    EXPECT_FALSE(UpdateUtil::GetVersionInfo("http://nowhere.test/"));
    EXPECT_TRUE(UpdateUtil::DownloadFile("http://lists.test/patches", Sandbox("patches")));
    EXPECT_TRUE(ReadWholeFile(Sandbox("patches")));
}
