/*
 * Checks assorted helpers: size texts, asset paths, call stacks, signed code patches and messages
 * to developers. The last two depend on build settings, which are static: each of those tests
 * writes build_settings.json, calls ReadFile to take it over, and finally removes the file and
 * reads again so that later tests start without it.
 */
#include "core/putil.h"

#include "app/build_settings.h"
#include "host/codecs/compression.h"
#include "host/codecs/crypto.h"
#include "host/device/whole_file.h"
#include "host/net/scripted_transport.h"
#include "host/object/json.h"
#include "support/captured_log.h"
#include "support/run_folder.h"
#include "support/test_key.h"
#include "update/code_patches.h"

using namespace host;
using Draxen::Update::CodePatches;
using Draxen::Utility::PUtil;

TEST(PUtil, WritesSizes)
{
    // Sizes are rounded up to whole K, so 1025 gives 2K and one byte less than a megabyte gives
    // 1024K. From 1048576 on there are two decimals: 1572864 / 1048576 = 1.50.
    for (const auto& [bytes, text] : std::vector<std::pair<int64_t, const char*>>{
             {0, "1KB"}, {1023, "1KB"}, {1024, "1K"}, {1025, "2K"}, {1048575, "1024K"}, {1048576, "1.00M"}, {1572864, "1.50M"}}) {
        EXPECT_EQ(PUtil::FormatByteSize(bytes), text);
    }
}

TEST(PUtil, DownloadedCopiesGoFirst)
{
    const RunFolder folder;
    bool inSandBox = true;
    // The file is in neither place yet. The path then falls back to the shipped assets, and the
    // flag, true beforehand, must be overwritten.
    EXPECT_EQ(PUtil::AssetsExtraPath("a/b", inSandBox), HostPaths::streamingAssetsPath() + "/a/b");
    EXPECT_FALSE(inSandBox);
    PUtil::CreateDirectory(PUtil::SANDBOX_ROOT() + "/a");
    ReplaceFile(PUtil::SANDBOX_ROOT() + "/a/b", "x");
    EXPECT_EQ(PUtil::AssetsExtraPath("a/b", inSandBox), PUtil::SANDBOX_ROOT() + "/a/b");
    EXPECT_TRUE(inSandBox);
    EXPECT_EQ(PUtil::GetParentDirectory("/a/b"), "/a");
    EXPECT_EQ(PUtil::GetParentDirectory("/"), std::nullopt);
}

TEST(PUtil, KnowsItsCallers)
{
    EXPECT_NE(PUtil::GetCallStackInfo(0, 0), "InvalidCallStackInfo");
    // A depth of 1000 lies beyond the stack and gives the fixed text instead of a failure.
    EXPECT_EQ(PUtil::GetCallStackInfo(1000, 0), "InvalidCallStackInfo");
}

TEST(PUtil, TakesOnlySignedCodePatches)
{
    const RunFolder folder;
    const CapturedLog log;
    const auto load = [](const std::string& patch) { PUtil::LoadPatchFromLuaHotfix(Compression::ToGzip(patch)); };
    // A patch is the magic, the code and a signature over both, and it travels compressed.
    const std::string content = std::string(CodePatches::Magic) + "code";
    const std::string patch = content + Crypto::SignSha256(TestRsaKey, content);

    Draxen::Const::BuildSetting::ReadFile();
    // Without a key even a properly signed patch is refused.
    EXPECT_THROW(load(patch), Draxen::Update::CodePatchError);  // no key in this build

    ReplaceFile(HostPaths::streamingAssetsPath() + "/build_settings.json",
                Json::Object({{"CODE_PATCH_PUBLIC_KEY", TestRsaKey}}).Write());
    Draxen::Const::BuildSetting::ReadFile();
    // Refused in turn are a patch without the magic, one without a signature and one with a byte
    // after the signature. The uncompressed one fails earlier, with another error. None of them
    // may be noted.
    EXPECT_THROW(load("code"), Draxen::Update::CodePatchError);
    EXPECT_THROW(load(content), Draxen::Update::CodePatchError);
    EXPECT_THROW(load(patch + "x"), Draxen::Update::CodePatchError);
    EXPECT_THROW(PUtil::LoadPatchFromLuaHotfix(patch), CompressionError);
    EXPECT_TRUE(CodePatches::noted().empty());
    load(patch);
    EXPECT_EQ(CodePatches::noted().size(), 1u);

    std::filesystem::remove(HostPaths::streamingAssetsPath() + "/build_settings.json");
    Draxen::Const::BuildSetting::ReadFile();
}

TEST(PUtil, SendsMessagesToEachDeveloper)
{
    const RunFolder folder;
    // Requests are recorded here instead of going out to a network.
    const auto network = std::make_shared<ScriptedTransport>();
    const auto before = HttpTransport::current();
    HttpTransport::Use(network);
    ReplaceFile(HostPaths::streamingAssetsPath() + "/build_settings.json", R"({"CHIRPA_URL":"http://relay"})");
    Draxen::Const::BuildSetting::ReadFile();
    // Receivers are split at the bars and the empty one is dropped, which leaves two requests. The
    // text travels as Base64: "hi?" is "aGk/", and its slash becomes %2f.
    PUtil::SendChirpa("a||b c", "hi?");
    // An empty message sends nothing, so the count stays at two.
    PUtil::SendChirpa("a", "");
    ASSERT_EQ(network->requests().size(), 2u);
    EXPECT_EQ(network->requests()[1].url, "http://relay/sendchirpa?receiver=b+c&msg=aGk%2f");

    std::filesystem::remove(HostPaths::streamingAssetsPath() + "/build_settings.json");
    Draxen::Const::BuildSetting::ReadFile();
    // Without an address in the settings nothing is sent.
    PUtil::SendChirpa("a", "hi?");
    EXPECT_EQ(network->requests().size(), 2u);
    HttpTransport::Use(before);
}
