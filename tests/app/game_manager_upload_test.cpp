/*
 * Checks the sending of collected files and the opening of the console against a scripted network,
 * so the tests need no real service. Addresses, keys and token come from a settings file that the
 * fixture writes and reads, and its destructor empties them again. Uploads run on workers: a test
 * begins them, waits with Workers::Finish and only then looks at the requests and at the files
 * left on disk. The console test steps frames instead.
 */
#include "app/const/services.h"
#include "core/file_util.h"
#include "core/utils.h"
#include "host/codecs/crypto.h"
#include "host/device/whole_file.h"
#include "host/jobs/workers.h"
#include "host/net/scripted_transport.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "resources/collect/collector_util.h"
#include "support/captured_log.h"
#include "support/running_scripts.h"
#include "tools/console/socket_manager.h"

#include <atomic>
#include <filesystem>

using namespace Draxen;
using Utility::FileUtil;

namespace
{

struct UploadTest : testing::Test, RunningScripts {
    const std::shared_ptr<ScriptedTransport> network = std::make_shared<ScriptedTransport>();
    const std::string records = DZ::AssetCollect::CollectorUtil::GetSerializeFileFolder();
    Manager::GameManager& game = *AppFacade::gameManager;
    const CapturedLog log;

    UploadTest()
    {
        HttpTransport::Use(network);
        TimeSource::UseFrames(Clock::UnixEpoch);
        Settings(R"({"ASSET_UPLOAD_URL_TEMPLATE": "https://files/s3/upload?file_name={0}", "ASSET_UPLOAD_ACCESS_KEY": "key",
            "ASSET_UPLOAD_ACCESS_SECRET": "secret", "INNER_WEB_TELNET_TOKEN_URL": "https://inner/telnet_token.txt",
            "INNER_WEB_TELNET_TOKEN": "q7xk", "AES_KEY": "0123456789abcdef", "AES_IV": "fedcba9876543210"})");
    }
    ~UploadTest() override
    {
        Settings("{}");
        HttpTransport::Use(nullptr);
        TimeSource::UseMachine();
        AppFacade::socketManager = nullptr;
    }
    static void Settings(std::string_view json)
    {
        ReplaceFile(HostPaths::streamingAssetsPath() + "/build_settings.json", json);
        Const::BuildSetting::ReadFile();
    }
    std::string Record(const std::string& name, size_t size = 10) const
    {
        FileUtil::WriteFile(records + "/" + name, std::string(size, 'x'));
        return records + "/" + name;
    }
};

}

TEST_F(UploadTest, RecordsAreSentOnceAndDeleted)
{
    const std::string taken = Record("asset_1.txt"), refused = Record("asset_2.txt"), other = Record("note.txt");
    // One byte over 10 MiB (10 * 1024 * 1024 = 10485760), so this record is passed over and stays.
    const std::string large = Record("asset_3.txt", 10485761);
    network->Set("https://files/s3/upload?file_name=asset_1.zip", {.body = "ok"});
    network->Set("https://files/s3/upload?file_name=asset_2.zip", {.status = 503});
    game.TryUploadAssetCollectFile();
    Workers::Finish();

    const auto requests = network->requests();
    // Only asset_1 and asset_2 go out: note.txt lacks the prefix and asset_3 is too large.
    ASSERT_EQ(requests.size(), 2u);
    // The signature is the MD5 of the sent file name followed by the secret.
    EXPECT_EQ(requests[0].headers[1].value, DZ::Utils::Utils::GetMD5("asset_1.zipsecret"));
    EXPECT_NE(requests[0].body.find("name=\"file\"; filename=\"asset_1.zip\"\r\n"), std::string::npos);
    // These four bytes open a zip archive, so the body carries the packed record.
    EXPECT_NE(requests[0].body.find("PK\x03\x04"), std::string::npos);

    // A refused record goes too, along with its zip: status 503 does not keep it for another try.
    for (const std::string& sent : {taken, refused, records + "/asset_2.zip"})
        EXPECT_FALSE(std::filesystem::exists(sent)) << sent;
    for (const std::string& kept : {other, large}) EXPECT_TRUE(std::filesystem::exists(kept)) << kept;

    const std::string report = Record("a&b.log");
    // The name is escaped in the address, since a bare & would begin another parameter. A file
    // named by the scripts needs no asset_ prefix.
    network->Set("https://files/s3/upload?file_name=a%26b.log.zip", {});
    game.UploadAssetCollectFileFromLua(report);
    Workers::Finish();
    EXPECT_EQ(network->requests().size(), 3u);
    EXPECT_FALSE(std::filesystem::exists(report));

    Settings("{}");
    const std::string later = Record("asset_4.txt");
    // Without an address template nothing is sent, and the record must stay.
    game.TryUploadAssetCollectFile();
    Workers::Finish();
    EXPECT_TRUE(std::filesystem::exists(later));
    EXPECT_EQ(network->requests().size(), 3u);
}

TEST_F(UploadTest, ARecordThatTheEndOfTheGameCutsOffIsSentAtTheNextStart)
{
    // Static because the functions of a local class can't use the automatic variables around them.
    static std::atomic<bool> isAsked = false;
    struct DistantService : HttpTransport, HttpTransfer {
        std::unique_ptr<HttpTransfer> Start(const HttpRequest&) override { return std::make_unique<DistantService>(); }
        bool Receive(std::string&) override { return true; }
        void Wait() override
        {
            // Signals that the upload is under way, so the exit is sure to hit an unfinished one.
            isAsked = true;
            Clock::Sleep(1);
        }
    };
    const std::string record = Record("asset_1.txt");
    const auto quitDuringUpload = [&] {
        HttpTransport::Use(std::make_shared<DistantService>());
        game.TryUploadAssetCollectFile();
        while (!isAsked) Clock::Sleep(1);
        std::exit(0);
    };
    // The lambda runs in a child process, so its transport and its exit stay there; the record on
    // disk is common to both and can be checked here.
    EXPECT_EXIT(quitDuringUpload(), testing::ExitedWithCode(0), "");
    EXPECT_TRUE(std::filesystem::exists(record));
}

TEST_F(UploadTest, OnlyTheRightTokenOpensTheConsole)
{
    const auto console = Make<Manager::SocketManager>();
    AppFacade::socketManager = console;
    const auto check = [&](std::string answer) {
        network->Set("https://inner/telnet_token.txt", {.body = std::move(answer)});
        console->Init();
        FrameLoop::Step(0.1f);
        FrameLoop::Step(0.1f);
        return console->IsEnabled();
    };
    const auto seal = [](std::string_view text) { return Crypto::AesEncrypt(text, "0123456789abcdef", "fedcba9876543210"); };

    // The right token without encryption is refused, with one logged error.
    EXPECT_FALSE(check("q7xk"));
    EXPECT_EQ(log.Count(LogType::Error, "https://inner/telnet_token.txt\n"), 1);
    // This decrypts well, but the line break spoils the exact match.
    EXPECT_FALSE(check(seal("q7xk\n")));
    EXPECT_FALSE(game.isInnerNet);
    EXPECT_TRUE(check(seal("q7xk")));
    EXPECT_TRUE(game.isInnerNet);

    Settings(R"({"INNER_WEB_TELNET_TOKEN_URL": "https://inner/telnet_token.txt",
        "AES_KEY": "0123456789abcdef", "AES_IV": "fedcba9876543210"})");
    // With no token configured, even an answer that decrypts must shut the console that was open a
    // moment ago.
    EXPECT_FALSE(check(seal("")));
}
