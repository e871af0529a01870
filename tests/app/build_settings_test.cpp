/*
 * Reads a settings file twice and checks the comparisons: text must match exactly, and a setting
 * that is blank or left out does not match even blank text.
 */
#include "app/const/services.h"
#include "host/device/whole_file.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

using namespace Draxen::Const;

TEST(BuildSettingTest, EmptyOnesNeverMatch)
{
    const RunFolder run;
    const std::string path = host::HostPaths::streamingAssetsPath() + "/build_settings.json";
    const CapturedLog log;

    host::ReplaceFile(path, R"({"INNER_WEB_TELNET_TOKEN": "qx7k", "AES_KEY": ""})");
    BuildSetting::ReadFile();
    EXPECT_TRUE(GameConst::INNER_WEB_TELNET_TOKEN.Matches("qx7k"));
    EXPECT_FALSE(GameConst::INNER_WEB_TELNET_TOKEN.Matches("qx7k\n"));
    EXPECT_FALSE(GameConst::AES_KEY.Matches(""));
    EXPECT_FALSE(GameConst::AES_IV.Matches(""));
    EXPECT_TRUE(log.lines.empty());

    host::ReplaceFile(path, R"({"INNER_WEB_TELNET_TOKEN": )");
    // Broken JSON costs one log line and drops the token of the earlier read.
    BuildSetting::ReadFile();
    EXPECT_TRUE(GameConst::INNER_WEB_TELNET_TOKEN.empty());
    EXPECT_EQ(log.lines.size(), 1u);
}
