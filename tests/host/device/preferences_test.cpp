/*
 * Saves preferences to a file and reads them back by calling UseFile again, which drops what was
 * set since the last Save. Numbers, infinity and text with quotes must survive the way through the
 * file.
 */
#include "host/device/preferences.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "support/run_folder.h"

using namespace host;

TEST(Preferences, ReturnWithTheFile)
{
    const RunFolder folder;
    const std::string file = HostPaths::persistentDataPath() + "/settings";
    Preferences::UseFile(file);
    Preferences::SetInt("count", 3);
    Preferences::SetFloat("volume", 5);
    Preferences::SetFloat("best", -std::numeric_limits<float>::infinity());
    Preferences::SetText("name", "é \"x\"");
    Preferences::Save();
    Preferences::SetInt("count", 4);  // never saved

    Preferences::UseFile(file);
    EXPECT_EQ(Preferences::GetInt("count"), 3);
    EXPECT_EQ(Preferences::GetFloat("volume"), 5);
    EXPECT_EQ(Preferences::GetFloat("best"), -std::numeric_limits<float>::infinity());
    EXPECT_EQ(Preferences::GetText("name"), "é \"x\"");
    // The key exists but holds a number, so the given default is returned.
    EXPECT_EQ(Preferences::GetText("count", "other type"), "other type");

    // The text breaks off after the first key, yet the saved 3 must still be found.
    ReplaceFile(file, "{\"count\"");  // a power cut
    Preferences::UseFile(file);
    EXPECT_EQ(Preferences::GetInt("count"), 3);
    Preferences::UseMemory();
}
