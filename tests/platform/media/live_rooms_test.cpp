/*
 * Checks the lists of live rooms and what the game and the live kit tell each other. A small
 * platform only parses ids, while its base class does the work under test: it filters rooms, joins
 * pages of followed anchors and keeps their portraits. Later tests hand such a platform to the
 * manager's singleton, from which the player panel and the share panel take definitions and link,
 * or replace script functions and kits and look at what comes back. Results are fed in directly as
 * JSON text, without a request to a server.
 */
#include "core/file_util.h"
#include "host/device/host_paths.h"
#include "host/device/video_clip.h"
#include "host/kits/java.h"
#include "host/kits/sdk_media_peer.h"
#include "host/kits/sdk_peer.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/button.h"
#include "platform/live/broadcast_manager.h"
#include "platform/live/event_manager.h"
#include "platform/live/game_to_live.h"
#include "platform/live/live_to_game.h"
#include "platform/live/middle_notice_mgr.h"
#include "platform/live/player_ctrl.h"
#include "platform/live/share_panel.h"
#include "platform/live/streaming_assets_vfs.h"
#include "resources/resources_manager.h"
#include "support/sounding_game.h"
#include "ui/widgets/ui_button.h"

using namespace Draxen;
using namespace Live::Game::IM;
using Live::Engine::Main::EnumEventType;
using Live::Engine::Main::EventManager;

namespace
{

/// A live platform that reads the anchors' ids and nothing else.
struct Platform : ZhiBo {
    std::optional<StationInfo> ParseZhuboInfo(const Json* room) override
    {
        // Null gives no station at all, not one with the id 0. The same holds for followed anchors
        // below.
        if (!room) return std::nullopt;
        StationInfo station;
        station.liveInfo.uid = (*room)["uid"].AsLong();
        return station;
    }
    std::optional<FollowStationInfo> ParseTarnfollowInfo(const Json* anchor) override
    {
        if (!anchor) return std::nullopt;
        // Each parsed anchor claims to be live, which lets a test see that the base class doesn't
        // simply keep this flag.
        return FollowStationInfo{.isLive = true, .uid = (*anchor)["uid"].AsLong()};
    }
    std::string getZhiboWebUrl() override { return "https://live.example/7"; }

    // The rest does nothing, for the tests call the methods that take the results themselves.
    void RequestStationList() override {}
    void RequestStationListWithoutLogin() override {}
    void QueryZhuBoListResult(std::string_view, uint32_t, uint32_t, uint32_t) override {}
    void QueryZhuBoListResultWithoutRole(std::string_view, uint32_t) override {}
    void OnChangeLiveBlackWhiteListInfo(bool, int64_t) override {}
    void checkAnchorIsLiving(int64_t) override {}
    void checkAnchorIsLivingWithoutRole(int64_t) override {}
    void JoinChannelByUid(int64_t, bool, std::string_view) override {}
    void JoinChannelByUidWithoutRole(uint32_t, bool, std::string_view) override {}
    std::string LiveURL() override { return {}; }
    void InitEnterLiveWnd() override {}
    void LeaveLiveWnd() override {}
    void OpenLivePage() override {}
    void setReceiveDanmuData(bool) override {}
    void SendBarriage(std::string_view) override {}
    void ReceMsgFromTarn(int64_t, std::string_view, std::string_view, const Json&) override {}
    void RequestFollowingList() override {}
    void ChangeFollowing(int64_t, bool) override {}
};

std::string Ids(const Platform& platform)
{
    std::string ids;
    // A space follows each id, also the last, so the rooms 7 and 8 give "7 8 " and no rooms give
    // an empty text.
    for (const auto& room : platform.AllStations) ids += std::to_string(room.liveInfo.uid) + " ";
    return ids;
}

}

TEST(LiveRooms, AreFilteredByTheListOfAnchors)
{
    constexpr char Rooms[] = R"([{"uid": 7}, 5, {"uid": 8}])";
    // Without a limit the anchors don't matter, a black list takes its anchors out, and a white
    // list lets only its own in. An empty white list therefore lets nobody in.
    const std::tuple<LiveListLimitType, std::vector<int64_t>, const char*> cases[] = {
        {LiveListLimitType::Null, {7}, "7 8 "},
        {LiveListLimitType::BlackList, {7}, "8 "},
        {LiveListLimitType::WhiteList, {7}, "7 "},
        {LiveListLimitType::WhiteList, {}, ""},
    };
    for (const auto& [type, anchors, expected] : cases) {
        const auto platform = Make<Platform>();
        platform->liveListLimitType = type;
        platform->limitList = anchors;
        platform->UpdateStations(Rooms, 1);
        EXPECT_EQ(Ids(*platform), expected);
        // This counts the entries as they came: the 5, which is no room, and the rooms that the
        // filter took out are included.
        EXPECT_EQ(platform->stationCountFromServerIncludingViolation, 3);
        platform->QueryFollowingListResult(Rooms, 1, 1);
        // Followed anchors pass the same filter. With the white list {7} only room 7 is listed, so
        // 8 isn't followed either, although the answer names it.
        EXPECT_EQ(platform->IsFollowing(8), Ids(*platform).find('8') != std::string::npos);
    }

    const auto platform = Make<Platform>();
    // An id that isn't a number ends the reading: 1 before it is kept, 2 after it is never
    // reached. The two answers that follow, an object and broken JSON, must leave the list as it
    // is.
    platform->UpdateStations(R"([{"uid": 1}, {"uid": "x"}, {"uid": 2}])", 1);
    platform->UpdateStations("{}", 1);
    platform->UpdateStations("[{", 1);
    EXPECT_EQ(Ids(*platform), "1 ");
    EXPECT_TRUE(platform->GetStationByID(1));
    EXPECT_FALSE(platform->GetStationByID(2));
}

TEST(LiveRooms, FollowedAnchorsComeInPages)
{
    const auto platform = Make<Platform>();
    platform->QueryFollowingListResult(R"([{"uid": 1}])", 1, 2);
    // The second of two pages is added to the first, while a new first page below replaces all
    // that was there, the count included.
    platform->QueryFollowingListResult(R"([{"uid": 2}])", 2, 2);
    EXPECT_TRUE(platform->IsFollowing(1) && platform->IsFollowing(2));
    platform->QueryFollowingListResult(R"([{"uid": 3}])", 1, 1);
    EXPECT_FALSE(platform->IsFollowing(1));
    EXPECT_EQ(platform->followingstationCountFromServerIncludingViolation, 1);

    ZhiBo::FollowStationInfo& anchor = *platform->GetFollowStationByID(3);
    // The parser said that the anchor is live, yet neither view of the station may say so here.
    EXPECT_FALSE(ZhiBo::StationInfo::Of(anchor).liveInfo.isLive || anchor.isLive);
    // Following twice must not leave a second entry behind, or one call to unfollow wouldn't be
    // enough.
    for (int i = 0; i < 2; ++i) platform->followAnchorSuccess(4);
    platform->unfollowAnchorSuccess(4);
    EXPECT_FALSE(platform->IsFollowing(4));
}

TEST_ALONE(SoundingGame, TheLatestUsedPortraitsOfAnchorsAreKept)
{
    const auto platform = Make<Platform>();
    const auto address = [](int i) { return "https://live.example/" + std::to_string(i); };
    int ready = 0;
    EventManager::AddListener(EnumEventType::OnZhuboPortraitReady,
                              Callback<void(std::string)>([&](const std::string&) { ++ready; }));
    for (int i = 0; i <= 21; ++i) {
        network->Set(address(i), {.body = std::to_string(i)});
        // Portraits 0 to 20 are there, so at least 21 are kept. Reading 0 makes it the latest
        // used, and when 21 arrives it is 1 that has to go, not 0, though 0 was loaded first.
        if (i == 21) EXPECT_EQ(platform->GetTarnPortraitImage(address(0)), "0");
        platform->DownloadTarnPortraitImage(address(i));
        Play(0.2);
    }
    // A download without an answer must not be announced, so the number of events stays at 22.
    platform->DownloadTarnPortraitImage("https://live.example/none");
    Play(0.2);
    EXPECT_EQ(ready, 22);
    EXPECT_TRUE(platform->GetTarnPortraitImage(address(0)));
    EXPECT_FALSE(platform->GetTarnPortraitImage(address(1)));
    log.Take("");
}

TEST_ALONE(SoundingGame, ARoomOfAnotherPlatformNamesItsDefinitionsAndIsShared)
{
    VideoClip::Add("room.flv", {.length = 60});
    VideoClip::Add("low.flv", {.length = 60});
    const auto platform = Make<Platform>();
    platform->getCurrent() =
        ZhiBo::StationInfo{.liveInfo = {.nickName = "Ann", .urls = {{"hd", "room.flv"}, {"low", "low.flv"}}}};
    // The manager is shared by the whole game, so the platform is taken out again at the end of
    // the test.
    ZhiBoMgr::Inst().zhiboPlatform = platform;

    const Ref<GameObject> object = Manager::ResourcesManager::ResInstantiate(
        AppFacade::resManager->LoadAsset<GameObject>("GUI/prefabs/LiveRoom.prefab", -1));
    const auto panel = object->GetComponent<Live::UGUI::PlayerCtrl>();
    std::string reports;
    panel->OnVbrInfoUpdated = [&](const std::string& current, const std::string& list) { reports += current + ":" + list + " "; };
    panel->Init(ZhiBoMgr::LivePlatform::Null);
    panel->Play("room.flv");
    Play(4);
    // For this kind of room the definitions are the names in the station's own urls, and hd is the
    // current one because its address is being played.
    EXPECT_EQ(reports, "hd:hd,low, ");
    EXPECT_EQ(panel->GetVbr("low"), "low");
    panel->SetVbrName("low");
    // The choice is written back into the platform's current station, not just kept in the panel.
    EXPECT_EQ(platform->getCurrent()->liveInfo.currentVbr, "low");

    JavaHost::Define(SdkPeer::ClassName).Method("krHasPlatform", [](const std::string&) { return true; });
    const auto share = object->AddComponent<Live::UGUI::SharePanel>();
    share->imageUrl = "https://live.example/icon.png";
    network->Set(share->imageUrl, {.body = "picture"});
    share->WebChatShare();
    Play(0.2);
    const auto shared = std::ranges::find(JavaHost::calls(), "krShare", &JavaHost::Call::method);
    // The iterator is read below, so the test has to stop here if nothing was shared.
    ASSERT_NE(shared, JavaHost::calls().end());
    // The link is the one that the platform's getZhiboWebUrl returns.
    EXPECT_EQ(Json::Parse(shared->args[0].AsText()).Text("link"), "https://live.example/7");
    ZhiBoMgr::Inst().zhiboPlatform = nullptr;
}

TEST_ALONE(SoundingGame, LiveStreamingAsksTheVersionFileAndTheScripts)
{
    auto& game = Live::Adapter::LiveToGame::Inst();
    const std::string file = HostPaths::streamingAssetsPath() + "/LiveVersionConfigure.xml";
    Utility::FileUtil::WriteFile(file, R"(<Version><Tarnplayer value="True"/></Version>)");
    using Assets = Live::Engine::Utils::StreamingAssetsVFS;
    EXPECT_TRUE(Assets::Exist(file));
    // Exist wants the whole path, whereas ReadAllText finds the file by its whole path and by its
    // bare name.
    EXPECT_FALSE(Assets::Exist("LiveVersionConfigure.xml"));
    EXPECT_EQ(Assets::ReadAllText(file), Assets::ReadAllText("LiveVersionConfigure.xml"));
    // A name that climbs out of the folder yields nothing.
    EXPECT_FALSE(Assets::ReadAllBytes("../settings"));

    // Both answers are tried, so a getter that returns a constant fails in one of the rounds.
    for (const bool answer : {true, false}) {
        Run(std::string("for _, name in ipairs{'useSoftDecode', 'checkTarnPlayerVulkanDecode', 'checkTarnPlayerOpenGLDecode', "
                        "'checkEnableTarnTag'} do dz.LiveToGameInterface[name] = always(") +
            (answer ? "true" : "false") + ") end");
        EXPECT_EQ(game.useSoftDecode(), answer);
        EXPECT_EQ(game.getVulkanDecode(), answer);
        EXPECT_EQ(game.getOpenGLDecode(), answer);
        EXPECT_EQ(game.checkTarnTag(), answer);
    }
}

TEST_ALONE(SoundingGame, ARefusedBroadcastIsNoticedAndALostSoundRestarted)
{
    using Live::Engine::Broadcast::BroadcastManager;
    using Notices = Demo::UGUI::CMiddleNoticeMgr;
    const auto kit = SdkMediaPeer::Define();
    BroadcastManager::ShowTarnBroadcastLive(ZhiBoMgr::LivePlatform::Tarn);
    EXPECT_EQ(Notices::GetNotice().value().duration, 3);
    // Getting a notice also takes it out of the queue, so the second call finds none.
    EXPECT_FALSE(Notices::GetNotice());
    Live::Adapter::LiveToGame::Inst().NoticeDisPlay("wait {0}", 12);
    EXPECT_EQ(Notices::GetNotice().value().text, "wait 12");

    kit->LoseSound();
    // The loss is reported first and answered while the game runs, so time has to pass before the
    // last command is read.
    Play(0.1);
    EXPECT_EQ(kit->commands.back().Text("func"), "restartAudioCapture");

    int restored = 0;
    EventManager::AddListener(EnumEventType::OnRestore, Callback<void()>([&] { ++restored; }));
    Live::Adapter::GameToLive::Inst().ResoreLive();
    EXPECT_EQ(restored, 1);
}
