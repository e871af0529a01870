/*
 * Runs the server list updater against scripted HTTP answers and checks the list it keeps, the
 * copy on disk, the queue status and the signed account requests. A test sets the answers, starts
 * a download from Lua and plays time until the script callback is heard. The results lie in static
 * members of ServerListUpdater, and the copy written by one load is what a later one falls back
 * on, so the steps within a test depend on their order. Failed attempts are counted by the log
 * lines they leave.
 */
#include "platform_test.h"

#include "core/file_util.h"
#include "core/utils.h"
#include "platform/account/server_list_updater.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"

using namespace Draxen;
using DZ::Utils::Utils;
using Manager::ServerListUpdater;
using Update::UpdateConfig;
using Utility::FileUtil;

namespace
{

class ServerList : public PlatformTest
{
protected:
    static constexpr char ListUrl[] = "https://lists.example/servers", StatusUrl[] = "https://lists.example/status";

    void SetUp() override
    {
        PlatformTest::SetUp();
        UpdateConfig::Instance().RemoteServerListUrl = ListUrl;
        Run("lists = Draxen.Manager.ServerListUpdater.instance");
    }

    // Builds one line of thirteen fields separated by "$_$". Line(3, 0, "20") has status 0 in the
    // fourth field, tag 0 in the fifth, id 3 in the eighth, the name S3 in the ninth and the
    // opening time 20 in the tenth.
    static std::string Line(int id, int status, std::string_view openTime, int tag = 0)
    {
        return Format("1$_$Region$_$0$_${1}$_${3}$_$0$_$0$_${0}$_$S{0}$_${2}$_$a:1,b:2$_$title$_$content\r\n", id, status,
                      openTime, tag);
    }
    // One second is enough for answers that come at once. A load that is still waiting gives an
    // empty text here, and its callback is heard later.
    static std::string Load()
    {
        Run(Format("lists:StartDownloadList('{0}', true)", StatusUrl));
        return HeardWithin(1);
    }
    /// "id:status" of each.
    static std::string Shown(const ServerListUpdater::Servers& servers = ServerListUpdater::serverList)
    {
        Texts texts;
        for (const auto& server : servers) texts.push_back(Format("{0}:{1}", server->serverId, server->status));
        return Join(texts, " ");
    }
    // "none" tells a missing file from an empty one, which gives "".
    static std::string Copy() { return FileUtil::ReadText(UpdateConfig::Instance().SandboxServerListFile).value_or("none"); }

    // Compares the beginning only, since the list's url gets a timestamp appended. The count
    // covers the whole test so far, so later checks add to earlier ones.
    int RequestsOf(std::string_view url) const
    {
        return static_cast<int>(
            std::ranges::count_if(network->requests(), [&](const auto& r) { return r.url.starts_with(url); }));
    }
};

}

TEST_ALONE(ServerList, SortsTheRemoteListAndAsksTheQueues)
{
    // Mixes good lines with difficult ones: an opening time above 32 bits (2^32 + 10), id 3 twice,
    // a time that is no number and a line with too few fields. Of the two lines with id 3 the
    // first is kept, and the short line is left out.
    const std::string text = Line(1, 0, "4294967306", 1) + Line(2, 2, "10", 1) + Line(3, 0, "20") + Line(3, 1, "0") +
                             Line(4, -1, "soon") + "too$_$short\n" + Line(5, -1, "15");
    network->Set(ListUrl, {.body = text});
    // Server 4 has no status of its own (-1) and gets 1 from server_status 3. Server 3 keeps its 0
    // despite the answer, the null entry and the unknown host 99 are passed over, and server 5,
    // which no answer names, stays at -1. One entry is left in queueStatusInfos.
    network->Set(StatusUrl, {.body = R"({"items":[{"queue_size":5,"host_id":4,"server_status":3},null,)"
                                     R"({"queue_size":0,"host_id":3,"server_status":4},{"host_id":99}]})"});
    EXPECT_EQ(Load(), "onServerListLoaded(true|true)");
    EXPECT_EQ(Shown(), "3:0 1:0 4:1 2:2 5:-1");
    EXPECT_EQ(Shown(*ServerListUpdater::recommendServerList), "2:2 1:0");
    EXPECT_EQ(ServerListUpdater::queueStatusInfos.size(), 1u);
    // The copy is the text as received, with its faulty lines, and not the parsed list written out
    // again.
    EXPECT_EQ(Copy(), text);
    EXPECT_EQ(RequestsOf(std::string(ListUrl) + "?timestamp="), 1);
    Run("server = Draxen.Manager.ServerListUpdater.serverList[0]");
    // Indices start at 0 in the scripts as well, so gameAddr[1] is the second part of "a:1,b:2".
    EXPECT_EQ(Lua<std::string>("server.region.name .. server.gameAddr[1] .. server.maintainPrompt.content"), "Regionb:2content");

    // Broken JSON is asked for three times; the valid but empty object further down is accepted
    // after one request.
    network->Set(StatusUrl, {.body = "{"});
    Load();
    EXPECT_EQ(RequestsOf(StatusUrl), 1 + 3);
    network->Set(StatusUrl, {.body = "{}"});
    Load();
    EXPECT_EQ(RequestsOf(StatusUrl), 1 + 3 + 1);

    // A page from a login portal arrives as a successful answer, so the text itself has to be
    // checked. After three attempts without a server the copy is used, and it must not be
    // overwritten by the page.
    network->Set(ListUrl, {.body = "<html>Log in to this network</html>"});
    EXPECT_EQ(Load(), "onServerListLoaded(false|true)");
    EXPECT_EQ(Shown(), "3:0 1:0 4:-1 2:2 5:-1") << "from the copy";
    EXPECT_EQ(Copy(), text);
    EXPECT_EQ(log.Take("lists no server"), 3);
    EXPECT_EQ(log.Take("can't be had"), 1);
    // An answer without any text is treated differently from the page: it replaces the copy, which
    // is empty afterwards.
    network->Set(ListUrl, {});
    Load();
    EXPECT_EQ(Copy(), "");

    // This copy exists and has a length but holds no server, so its presence alone must not end
    // the search for a list.
    FileUtil::WriteFile(UpdateConfig::Instance().SandboxServerListFile, std::string(100, '\0'));
    network->Set(ListUrl, {.body = "<html>"});
    Load();
    EXPECT_FALSE(ServerListUpdater::serverList.empty()) << "the application's own replaces a damaged copy";
    log.Take("lists no server");
    log.Take("can't be had");
}

TEST_ALONE(ServerList, FallsBackOnTheCopyTheBuiltInListAndTheReviewServer)
{
    const std::string copy = UpdateConfig::Instance().SandboxServerListFile;
    FileUtil::WriteFile(copy, Line(9, 0, "1"));
    // The server never answers. Nothing is heard in the first second; the three attempts run out
    // within the next 15, and then the copy with server 9 is shown.
    network->Set(ListUrl, {.stalls = true});
    EXPECT_EQ(Load(), "");
    EXPECT_EQ(HeardWithin(15), "onServerListLoaded(false|true)");
    EXPECT_EQ(RequestsOf(ListUrl), 3);
    EXPECT_EQ(Shown(), "9:0");
    EXPECT_EQ(log.Take(""), 4);

    // With the copy removed first, finding a file afterwards proves that the script call has
    // written it.
    std::filesystem::remove(copy);
    Run("lists:StartCopyServerListFromStreamingAssets()");
    EXPECT_EQ(HeardWithin(0.5), "onCopyServerListFromStreamingAssetsDone()");
    EXPECT_NE(Copy(), "none");

    network->Set(ListUrl, {.status = 500});
    FileUtil::WriteText(copy, "");  // as a power cut may leave it
    EXPECT_EQ(Load(), "onServerListLoaded(false|true)");
    // The empty copy is passed over, and the servers 101 and 102 come from the built-in list.
    EXPECT_EQ(Shown(), "101:0 102:2");

    auto& versions = Update::VersionManager::Instance();
    // Once the review version equals the running one, another url is asked, again three times, and
    // a single server takes the place of the built-in list.
    versions.RemoteReviewAppVersion = versions.AppVersion;
    EXPECT_EQ(Load(), "onServerListLoaded(false|true)");
    EXPECT_EQ(RequestsOf("https://update.game.example/server_list_20003_new.txt?"), 3);
    EXPECT_EQ(Shown(), "20010:0");
    EXPECT_EQ(ServerListUpdater::serverList.at(0)->gamePort, 45000);
    // Two loads have failed since the last count, with four lines for each, as for the stalled
    // one.
    EXPECT_EQ(log.Take(""), 8);

    // The review version is still set, so this switch takes precedence over it.
    UpdateConfig::Instance().IsReleaseTestEnabled = true;
    EXPECT_EQ(Lua<std::string>("lists:GetServerListURL()"), "https://admin.game.example/server_list_inner.txt");
}

TEST_ALONE(ServerList, LoadsOneListAtATimeAndEndsWithItsScripts)
{
    // Notes the size of the list at the moment of each callback, which shows whose list was in
    // place.
    Run("sizes = '' function dz.cmd.onServerListLoaded() sizes = sizes .. Draxen.Manager.ServerListUpdater.serverList.Count end");
    network->Set(ListUrl, {.body = Line(1, 0, "1")});
    network->Set(StatusUrl, {.body = "{}", .frames = 10});
    log.Take("");
    Run(Format("lists:StartDownloadList('{0}', true)", StatusUrl));
    Play(0.2);
    // The second load starts 0.2 seconds after the first, with a longer list. "12" reads as 1 and
    // then 2: the first callback must still find its own list, and the second load must not be
    // dropped.
    network->Set(ListUrl, {.body = Line(1, 0, "1") + Line(2, 0, "1"), .frames = 20});
    Run(Format("lists:StartDownloadList('{0}', true)", StatusUrl));
    Play(2);
    EXPECT_EQ(Lua<std::string>("sizes"), "12");

    network->Set(ListUrl, {.stalls = true});
    // `old` marks the present script state. It disappears with the restart, so the wait below ends
    // when new scripts are running and have their player.
    Run(Format("old = true lists:StartDownloadList('{0}', true) Draxen.CommonInterface.ChangeToGameClean()", StatusUrl));
    ASSERT_TRUE(PlayUntil("not old and dz and dz.me"));
    Run("function dz.cmd.onServerListLoaded() called = true end");
    // As long as the stalled load above needed at most to report (1 + 15 seconds), so a leftover
    // callback would have come by now.
    Play(16);
    EXPECT_FALSE(Lua<bool>("called")) << "these scripts have asked for nothing";
}

TEST_ALONE(ServerList, RecommendsTheShortestQueues)
{
    // Returns the callback heard, followed by the recommended hosts in their order. The last
    // argument, 3, is the current server.
    const auto recommended = [](bool updateRemote, int count) {
        Run(Format("lists:RefreshQueueServerStatus('{0}', {1}, {2}, 3)", StatusUrl, updateRemote ? "true" : "false", count));
        std::string hosts = HeardWithin(0.5);
        for (const auto& entry : ServerListUpdater::recommendedQueueStatusInfos) hosts += Format(" {0}", entry->host_id);
        return hosts;
    };
    // Nothing was downloaded yet and no download is asked for, so there is no status to report.
    EXPECT_EQ(recommended(false, 5), "onQueueServerStatusUpdate(false)");

    std::string text;
    for (int id = 1; id <= 5; ++id) text += Line(id, -1, "0");
    ServerListUpdater::serverList = Manager::ServerListInfo::Parse(text).payload;
    // Host 3 is the current server and host 4 has status 4, so both are left out. Status 1 goes
    // before status 2, which puts host 2 with its huge queue ahead of host 1 with 50. Between
    // equals the shorter queue wins; comparing -5 with 2147483647 by subtraction would overflow an
    // int.
    network->Set(StatusUrl, {.body = R"({"items":[{"host_id":1,"server_status":2,"queue_size":50},)"
                                     R"({"host_id":2,"server_status":1,"queue_size":2147483647},)"
                                     R"({"host_id":3,"server_status":1,"queue_size":10},{"host_id":4,"server_status":4},)"
                                     R"({"host_id":5,"server_status":1,"queue_size":-5}]})"});
    EXPECT_EQ(recommended(true, 5), "onQueueServerStatusUpdate(true) 5 2 1");
    // Without a new download the kept answer is used again, cut to one host.
    EXPECT_EQ(recommended(false, 1), "onQueueServerStatusUpdate(true) 5");
    EXPECT_EQ(Lua<int>("Draxen.Manager.ServerListUpdater.currentServerStatus.host_id"), 3);

    network->Set(StatusUrl, {.body = R"({"items":[{"host_id":4,"server_status":1},{"host_id":5,"server_status":4}]})"});
    EXPECT_EQ(recommended(true, 5), "onQueueServerStatusUpdate(true) 4") << "later answers count too";
    // The servers' status is one below the server_status of the answers: host 4 now has 0 and host
    // 5 has 3. Hosts 1 to 3 are missing from the second answer and keep what the first gave them,
    // though they are no longer recommended.
    EXPECT_EQ(Shown(), "1:1 2:0 3:0 4:0 5:3");
}

TEST_ALONE(ServerList, SignsItsRequestsAndKeepsSecretsOutOfTheLog)
{
    // Copies the request before time is played, because retries could add others behind it.
    const auto sent = [&](std::string_view script) {
        Run(script);
        const HttpRequest request = network->requests().back();
        Play(0.2);
        return request;
    };
    // The first id is 2^60 + 1 and the second 2^60. As doubles they would be equal, so the
    // comparison in the script below holds only if whole 64-bit integers are passed.
    network->Set("https://s/roles", {.body = R"({"err":0,"content":[{"gbId":1152921504606846977,"rolename":"Ann","lv":3},
        {"gbId":1152921504606846976}]})"});
    network->Set("https://s/names", {.body = R"({"data":["A","B"]})"});

    Run("lists:StartDownloadSdkConfig()");
    EXPECT_EQ(Heard(), "onSdkConfigLoadDone(true)");
    const std::string rest = Format("&login_channel=kerrow&oldAccountId=old&time={0}", HubSdkManager::CurrentTimestamp());
    // The signature is taken over the unescaped account and the salt, while the url carries "&"
    // and "#" as %26 and %23 and leaves "@" as it is.
    const std::string signature = Utils::GetMD5("accountId=a&b#c@x" + rest + "sample-salt-0123456789abcdefghij");
    EXPECT_EQ(sent("lists:StartDownloadRoleList('https://s/roles', 'old', 'a&b#c@x')").url,
              "https://s/roles?accountId=a%26b%23c@x" + rest + "&signature=" + signature);
    // Writes 0 and then the old id back, so the check in C++ sees a value that has gone through
    // the scripts in both directions.
    Run(R"(local roles = Draxen.Manager.ServerListUpdater.roleList
        local role = roles[0]
        assert(role.gbId > roles[1].gbId)
        id, role.gbId = role.gbId, 0
        role.gbId = id)");
    EXPECT_EQ(ServerListUpdater::roleList->at(0)->gbId, 1'152'921'504'606'846'977);

    // The parameters are sorted by name; the signed text joins names and raw values without
    // separators and ends with the secret. A tag of 2 is sent and the domain left out, while with
    // -1 the domain 9 is sent instead of the tag.
    const struct {
        const char *call, *url, *signedText, *heard;
    } cases[] = {
        {"StartRequestRandomNames('https://s/names', 'KEY1', 'SECRET1', 7, 1, 2, 9, 10)",
         "https://s/names?access_key=KEY1&gender=1&max_result=10&server=7&tag=2&traditional=true",
         "access_keyKEY1gender1max_result10server7tag2traditionaltrueSECRET1", "onRequestRandomNames()"},
        {"StartRequestRandomNames('https://s/down', 'KEY1', 'SECRET1', 7, 1, -1, 9, 10)",
         "https://s/down?access_key=KEY1&domain=9&gender=1&max_result=10&server=7&traditional=true",
         "access_keyKEY1domain9gender1max_result10server7traditionaltrueSECRET1", ""},
        {"StartRequestUsedNames('https://s/names', 'KEY1', 'SECRET1', 'a#1')", "https://s/names?access_key=KEY1&account=a%231",
         "access_keyKEY1accounta#1SECRET1", "onRequestUsedNames()"},
    };
    for (const auto& expected : cases) {
        const HttpRequest request = sent(std::string("lists:") + expected.call);
        EXPECT_EQ(request.url, expected.url);
        EXPECT_EQ(request.headers.at(1).name + request.headers.at(1).value, "AUTH-TOKEN" + Utils::GetMD5(expected.signedText));
        EXPECT_EQ(Heard(), expected.heard);
    }
    // The second request for random names had no answer. It leaves an empty list, not the names of
    // the first, and calls no callback.
    EXPECT_EQ(ServerListUpdater::randomNameList, Texts{});
    EXPECT_EQ(ServerListUpdater::usedNameList, (Texts{"A", "B"}));
    Run(R"(names = Draxen.Manager.ServerListUpdater.usedNameList
           assert(names.Count == 2 and names[0] == "A" and Draxen.Manager.ServerListUpdater.randomNameList.Count == 0)
           Draxen.Manager.ServerListUpdater.usedNameList = {"C"})");
    EXPECT_EQ(ServerListUpdater::usedNameList, Texts{"C"});

    // The answer for account a takes five frames and is overtaken by the one for b; arriving last,
    // it must not replace the newer list.
    network->Set("https://s/slow", {.body = R"({"content":[{"rolename":"Old"}]})", .frames = 5});
    Run("lists:StartDownloadRoleList('https://s/slow', '', 'a')");
    sent("lists:StartDownloadRoleList('https://s/roles', '', 'b')");
    EXPECT_EQ(Lua<std::string>("Draxen.Manager.ServerListUpdater.roleList[0].rolename"), "Ann") << "of the latest account";

    // The failed download empties the role list. Its url is kept because the last 32 characters
    // are its signature, an MD5 in hex, which is searched for below.
    const std::string failing = sent("lists:StartDownloadRoleList('https://s/down', '', 'a')").url;
    EXPECT_TRUE(ServerListUpdater::roleList->empty());
    // Sends tokens through login, account and order calls, so that the log has lines in which they
    // could turn up.
    Run("kit:InitSdkLocationToken('TOKEN1') kit:SetAccountInfoToSDK('TOKEN1', 1, 'u', 'TOKEN1') "
        "kit:CheckOrder('gems_60', '60 gems', 'Ann', '1', '1', '1', '', '1')");

    // The log also holds the sample's login.
    ASSERT_GT(log.Count(LogType::Message, "生成订单"), 0);
    for (const std::string& secret :
         Texts{"sdkuid", "KEY1", "SECRET1", "TOKEN1", "sample-salt", signature, failing.substr(failing.size() - 32)}) {
        for (const auto& line : log.lines) EXPECT_EQ(line.text.find(secret), std::string::npos) << line.text;
    }
    // The failed request is logged with its url, but with the signature masked.
    EXPECT_EQ(log.Take("signature=***"), 1);
}

TEST_ALONE(ServerList, RebindsWithThreeAttempts)
{
    Run(R"(lists:StartUpdateAccoutId('https://s/bind', 'a"1', 'b2'))");
    EXPECT_EQ(HeardWithin(1), "updateAccountId(false)");
    EXPECT_EQ(RequestsOf("https://s/bind"), 3);
    EXPECT_EQ(log.Take("请求绑定账号失败"), 3);
    // The quote inside the id has to be escaped, or it would end the JSON string early.
    EXPECT_EQ(network->requests().back().body, R"({"oldAccountId":"a\"1", "newAccountId":"b2"})");

    // An answer without a body is enough for success.
    network->Set("https://s/bind", {});
    Run("lists:StartUpdateAccoutId('https://s/bind', 'a1', 'b2')");
    EXPECT_EQ(HeardWithin(1), "updateAccountId(true)");
}
