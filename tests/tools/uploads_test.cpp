/*
 * Drives the game's upload paths against a scripted network and checks what leaves the process,
 * from log records, collected glyphs and timer figures to snapshots, screenshots and feedback
 * forms. A test scripts the addresses that shall answer, starts an upload from Lua or C++, and
 * then reads the recorded requests. An address without a script makes its request fail, and the
 * tests use that for their error cases. Requests lets the background workers end before it looks,
 * and Unpacked opens the archive that an upload carried.
 */
#include "host/codecs/zip.h"
#include "host/device/device_input.h"
#include "host/jobs/workers.h"
#include "host/kits/java.h"
#include "host/kits/phone_album.h"
#include "host/net/scripted_transport.h"
#include "host/scene/time.h"
#include "host/ui/text/mesh_text.h"
#include "platform/kit/rer_e3d.h"
#include "support/sample_game.h"
#include "tool_test.h"
#include "tools/console/socket_manager.h"
#include "tools/log/text_mesh_pro_manager.h"
#include "tools/log/tolvane_log_manager.h"
#include "tools/qa/auto_check_memory.h"
#include "tools/qa/file_hub_util.h"
#include "tools/qa/legacy_ui.h"

using namespace Draxen;
namespace fs = std::filesystem;

namespace
{

class Uploads : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        // Work begun by the game's start has to end before the transport is swapped, or its
        // requests would count among this test's.
        Workers::Finish();
        HttpTransport::Use(network);
        // Relative names such as sent.zip and fileHubConfig.json then land in the test's own
        // folder.
        fs::current_path(folder.path);
    }

    // Uploads of collected files need these settings. The {0} takes the file's name, which is why
    // tests search the URLs for parts such as name=TextMeshPro_.
    void OpenCollectionService()
    {
        AddSettings({{"ASSET_UPLOAD_URL_TEMPLATE", "https://collect/?name={0}"},
                     {"ASSET_UPLOAD_ACCESS_KEY", "key"},
                     {"ASSET_UPLOAD_ACCESS_SECRET", "secret"}});
        network->Set("https://collect/", {});
    }

    // Returns every request since the test began whose URL holds the part, in recorded order.
    // Reading doesn't clear the record, so the second upload of a kind is at(1), and an empty part
    // matches everything.
    std::vector<HttpRequest> Requests(std::string_view part) const
    {
        Workers::Finish();
        std::vector<HttpRequest> requests = network->requests();
        std::erase_if(requests, [&](const HttpRequest& request) { return !Has(request.url, part); });
        return requests;
    }

    /// The one file in the archive that a request carries.
    static std::string Unpacked(const HttpRequest& request)
    {
        // The archive begins at the zip signature and ends before the closing multipart boundary.
        // The search for the boundary runs from the back because packed bytes might hold the same
        // characters.
        const size_t start = request.body.find("PK\3\4");
        ReplaceFile("sent.zip", request.body.substr(start, request.body.rfind("\r\n--") - start));
        const ZipReader archive("sent.zip");
        return archive.Read(archive.entries().at(0).name).value();
    }

    // Built together with the fixture, so it exists when SetUp hands it to the game.
    const std::shared_ptr<ScriptedTransport> network = std::make_shared<ScriptedTransport>();
};

}

TEST_ALONE(Uploads, NothingIsSentOrOpenedWithoutSettings)
{
    const auto console = Make<Manager::SocketManager>();
    console->Init();
    Run("Draxen.AppFacade.timerProfilerManager:UploadRecord()  AutoCheckMemory.ForceSnapAndUpload()");
    EXPECT_FALSE(Lua<bool>("Draxen.Utility.FileHubUtil.ScreenShotAndSendChirpa('ann')"));
    // Gives a delayed upload the time to show itself before the requests are counted.
    Play(1);
    EXPECT_EQ(Requests("").size(), 0u);
    EXPECT_EQ(console->port(), 0);
}

TEST_ALONE(Uploads, LogRecordsGoOutInOrderPastAFailure)
{
    network->Set("https://lab/broken", {.status = 500});
    network->Set("https://lab/log", {});
    Run(R"(local lab = Draxen.AppFacade.tolvaneLogManager
           lab:SendClientLog("", "", "https://lab/broken", "text/plain")
           lab:SendClientLog('"h" ', 'a\\b"c', "https://lab/log", "application/json"))");
    const std::vector<HttpRequest> sent = Requests("https://lab/");
    ASSERT_EQ(sent.size(), 2u);
    // The first argument goes in as it is, while the second loses its backslash and gets its quote
    // escaped: a\b"c becomes ab\"c.
    EXPECT_EQ(sent[1].body, R"({"records":[{"value":""h" ab\"c"}]})");
    EXPECT_EQ(sent[1].headers.at(0).value, "application/json");
    EXPECT_EQ(log.Take("TolvaneLogManager, WebException"), 1);

    TimeSource::UseMachine();  // so that the worker pauses for real
    auto shortLived = Make<Manager::TolvaneLogManager>();
    shortLived->Init();
    // Forty records come faster than the pausing worker sends them, so some are discarded, and
    // Destroy doesn't send the rest. The count below includes the one record sent above, so fewer
    // than 20 means at most 18 of these forty.
    for (int i = 0; i < 40; ++i) shortLived->SendClientLog("", "", "https://lab/log", "text/plain");
    shortLived->Destroy();
    shortLived = nullptr;
    FreeEnded();
    EXPECT_LT(Requests("https://lab/log").size(), 20u);
    EXPECT_GT(log.Count(LogType::Warning, "TolvaneLog overflow, discard"), 0);
    log.Take("TolvaneLog overflow");
}

TEST_ALONE(Uploads, GlyphsAndTimersAreCollected)
{
    OpenCollectionService();
    Run("Draxen.AppFacade.textMeshProManager:SetEnableCollect(true)");
    // Tags, blanks, digits (full-width ones too) and semicolons are dropped. The first two texts
    // both become LvGuard and are kept once, the third becomes empty and is left out, and a<b
    // stays because it holds no tag.
    for (const char* text : {"Lv 12<color=#ff0000>Guard</color>", "LvGuard;", "１2 3", "a<b"})
        MeshText::textShown.Raise(text, "title_words");
    // The same text counts again under another font, while body_font isn't collected at all.
    MeshText::textShown.Raise("LvGuard", "npc_name_words_01");
    MeshText::textShown.Raise("Other", "body_font");
    AppFacade::textMeshProManager->UploadCollectFile();
    EXPECT_EQ(Unpacked(Requests("name=TextMeshPro_").at(0)), "LvGuard;title_words\na<b;title_words\nLvGuard;npc_name_words_01\n");
    // The hundredth distinct text fills a batch, which goes out without a call to
    // UploadCollectFile. The 101st starts the next batch and stays behind.
    for (size_t length = 1; length <= 101; ++length) MeshText::textShown.Raise(std::string(length, 'x'), "title_words");
    EXPECT_EQ(std::ranges::count(Unpacked(Requests("name=TextMeshPro_").at(1)), '\n'), 100);
    EXPECT_EQ(Requests("name=TextMeshPro_").size(), 2u);
    // One second past the 1800 that a batch may wait.
    Time::time += 1801;
    AppFacade::textMeshProManager->CommonUpdate();
    EXPECT_EQ(Requests("name=TextMeshPro_").size(), 3u) << "the last one has waited for half an hour";

    // Timer 1 costs 2 + 3 = 5 over two ticks, so 2.5 on average and 3 at most; timer 2 costs 4
    // once. Timer 3 has no traceback path and is missing from the report. The scene's counts 0, 5
    // and 3 average 8 / 3 = 2.667. The second upload finds the records cleared.
    Run(R"(local timers = Draxen.AppFacade.timerProfilerManager
           timers:AddTracebackPath(1, "often") timers:AddTracebackPath(2, "slow")
           for _, tick in ipairs {{1, 2}, {1, 3}, {2, 4}, {3, 9}} do timers:RecordTickCost(tick[1], tick[2], 2) end
           for _, count in ipairs {0, 5, 3} do timers:RecordSceneTimerCount(7, count) end
           timers:UploadRecord() timers:UploadRecord())");
    std::vector<std::string> records;
    for (const HttpRequest& request : Requests("name=Timer_")) records.push_back(Unpacked(request));
    // Makes the order of the two uploads irrelevant. The empty report sorts first, since a line
    // break comes before the 7.
    std::ranges::sort(records);
    EXPECT_EQ(records, (std::vector<std::string>{"version:2.1\nscene\n\ntotalCost\navgCost\nmaxCost\n",
                                                 "version:2.1\nscene\n7 3 5 2.667\n\n"
                                                 "totalCost\n5.000 2 1\noften\n\n4.000 1 1\nslow\n\n"
                                                 "avgCost\n4.000 1 1 4.000\nslow\n\n5.000 2 1 2.500\noften\n\n"
                                                 "maxCost\n4.000 1 1 4.000\nslow\n\n5.000 2 1 3.000\noften\n\n"}));
}

TEST_ALONE(Uploads, ATextIsShownAlsoWhereItCantBeCollected)
{
    // With a plain file in place of the data folder, nothing can be created below it, so
    // collecting fails while the text must still be shown.
    fs::remove_all(HostPaths::dataPath());
    ReplaceFile(HostPaths::dataPath(), "an installed package");
    Run("Draxen.AppFacade.textMeshProManager:SetEnableCollect(true)");
    for (const char* font : {"body_font", "title_words"}) EXPECT_NO_THROW(MeshText::textShown.Raise("Guard", font));
    AppFacade::textMeshProManager->UploadCollectFile();
    EXPECT_EQ(log.Count(LogType::Warning, "TextMeshProManager.UploadCollectFile"), 1);
}

TEST_ALONE(Uploads, TheBaselineSnapshotWaitsForASecondOne)
{
    OpenCollectionService();
    Run("AutoCheckMemory.Init(1e6, 0)");
    Play(0.1);
    Run("AutoCheckMemory.CheckSnap()");
    Play(0.1);
    EXPECT_EQ(Requests("Snapshot").size(), 0u);

    Run("AutoCheckMemory.Init(-1e6, -1)");
    Play(0.1);
    // Has to be read now, because the folder is empty once both snapshots are sent.
    const std::string baseline = ReadWholeFile(fs::directory_iterator(AutoCheckMemory::folderPath())->path()).value();
    Run("AutoCheckMemory.CheckSnap()");
    Play(0.1);
    const std::vector<HttpRequest> sent = Requests("name=Snapshot_android_");
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_EQ(Unpacked(sent[0]), baseline);
    EXPECT_TRUE(Has(sent[1].url, "_1_"));
    EXPECT_TRUE(fs::is_empty(AutoCheckMemory::folderPath()));
}

TEST_ALONE(Uploads, AScreenshotReachesTheHubAndItsLinkTheReceivers)
{
    AddSettings({{"FILE_HUB_URL", "https://hub"},
                 {"FILE_HUB_AUTH_URL", "https://auth"},
                 {"FILE_HUB_USER", "qa"},
                 {"FILE_HUB_AUTH_KEY", "secret"},
                 {"FILE_HUB_DOWNLOAD_URL", "https://files/screenshot/"},
                 {"CHIRPA_URL", "https://relay"}});
    // Names two receivers, separated by two bars. The first holds a slash and an ampersand, which
    // must turn into underscores in the file's name.
    const auto share = [] {
        Run("Draxen.Utility.FileHubUtil.ScreenShotAndSendChirpa('../a&b||bob')");
        Play(1);
    };
    // The token service has no script yet, so the share ends after its one failed request.
    share();
    EXPECT_EQ(log.Take("GetAuthTokenSync, WebException"), 1);
    EXPECT_EQ(Requests("").size(), 1u);

    // This token ran out long ago and can't be stored either, yet the upload it was fetched for
    // goes out.
    network->Set("https://auth/api/v2/tokens", {.body = R"({"token": "t0", "expire": 1})"});
    network->Set("https://hub/filehub/api/v1/file", {});
    fs::create_directory("fileHubConfig.json");  // an installed application can't write there either
    share();
    EXPECT_EQ(Requests("hub").size(), 1u);
    fs::remove("fileHubConfig.json");

    network->Set("https://auth/api/v2/tokens", {.body = R"({"token": "t1", "expire": 2147483647})"});
    // Two shares need one token request, as the second reuses the lasting token. That makes three:
    // failed, expired and lasting.
    share();
    share();
    EXPECT_EQ(Requests("auth").size(), 3u);
    EXPECT_EQ(Requests("auth").back().body, R"({"user": "qa", "key": "secret"})");
    const HttpRequest upload = Requests("https://hub/filehub/api/v1/file?path=%2Fgsf%2Fscreenshot%2F").back();
    EXPECT_TRUE(Has(upload.url, "%2FSCREENSHOT_.._a_b_") && upload.url.ends_with(".png&force=1")) << upload.url;
    EXPECT_TRUE(upload.body.starts_with("\x89PNG"));
    EXPECT_EQ(std::ranges::find(upload.headers, "X-Access-Token", &HttpHeader::name)->value, "t1");
    // Three successful shares times two receivers.
    ASSERT_EQ(Requests("https://relay/chirpa_qatool").size(), 6u);
    EXPECT_TRUE(Requests("https://relay/chirpa_qatool")[1].body.starts_with("receiver=bob&msg="));

    EXPECT_EQ(ReadWholeFile("fileHubConfig.json"),
              R"({"user":"qa","token_v2":"t1","expireTime":2147483647,"project":"qz31","location":"hz"})");
    // The file holds a token, so other users of the machine may not read it.
    EXPECT_EQ(fs::status("fileHubConfig.json").permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_ALONE(Uploads, TheFeedbackFormKeepsItsEntriesUntilTheServiceHasThem)
{
    AddSettings(
        {{"QA_ISSUE_URL", "https://issues"}, {"QA_MAIL_DOMAIN", "studio.example"}, {"QA_SECOND_MAIL_DOMAIN", "out.example"}});
    const Ref<LegacyUI> form = GameObject::Find("QAFeedBack")->GetComponent<LegacyUI>();
    EXPECT_FALSE(form->enabled());
    Run("Draxen.AppFacade.qaProtocolManager:SetEnable(true, '', '', '')");
    Play(0.1);
    InputDriver::Tap({1740, 1000});
    Play(0.1);
    // The picture must be in the album before the tap that picks it. The report later carries it
    // beside the screenshot, as img0.png and img1.png.
    PhoneAlbum::WritePng(PhoneAlbum::Folder() + "/IMG_0.png", std::vector<Color32>(4), 2, 2);
    InputDriver::Tap({843, 370});  // the empty place beside the screenshot
    Play(0.1);
    const auto report = [] {
        EXPECT_TRUE(InputDriver::PressDebug("@BUG"));
        Play(0.3);
    };
    report();
    EXPECT_TRUE(DebugGui::Shows("表单数据不完整,请重新填写"));

    // A name with wb. gets the second domain, a full address stays, and an unfinished one is
    // trimmed and completed. The last entry remains in the form and is the sender of the report
    // below.
    for (const auto& [typed, whole] :
         {std::pair{"wb.li", "wb.li@out.example"}, {"li@x.org", "li@x.org"}, {" li@st", "li@studio.example"}}) {
        form->mail = typed;
        EXPECT_EQ(form->CalcMail(), whole);
    }
    form->issueContent = "It rains indoors";
    // The service has no script yet, so this attempt fails. The next one succeeds without anything
    // being typed again, which shows that the entries were kept.
    report();
    EXPECT_TRUE(DebugGui::Shows("网络异常，未成功连接到问题收集系统"));
    network->Set("https://issues/api/bug/new", {});
    report();
    const std::string body = Requests("issues").at(1).body;
    for (const char* part : {"\"project_id\"\r\n\r\nqz31\r\n", "\"keyword_type\"\r\n\r\nbug\r\n", "\r\n\r\nli@studio.example\r\n",
                             "It rains indoors\r\n设备型号:", "filename=\"img0.png\"", "\x89PNG", "filename=\"img1.png\""})
        EXPECT_TRUE(Has(body, part)) << part;
    EXPECT_FALSE(DebugGui::Shows("@BUG"));
    EXPECT_EQ(form->issueContent, "");
}

TEST_ALONE(Uploads, AProbeReportIsPosted)
{
    network->Set("https://probe/log", {});
    Run("Draxen.AppFacade.quillonManager:PostQuillonLog('https://probe/log', '{}')");
    ASSERT_TRUE(StepUntil([&] { return !Requests("probe").empty(); }));
    EXPECT_EQ(Requests("probe")[0].body, "{}");

    const auto extensions = [] { return JavaHost::Count(KrHubSdk::RerE3dImpl::SDK_JAVA_CLASS, "krExtendFunc"); };
    // The start of the game may have called the method already, so the difference is what counts.
    const int before = extensions();
    Run(R"(Draxen.AppFacade.quillonManager:DoExtendFunc('{"methodId": "startProbe"}'))");
    EXPECT_EQ(extensions(), before + 1);
}
