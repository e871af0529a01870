/*
 * Drives the live room's prefab through its player panel, its small window and its share panel.
 * SetUp gives each test a new room and lets the panel's callbacks append a word to one string, so
 * that the order and number of events are compared at once. The first test judges playing by ear:
 * the game's music must fall silent just while an unmuted panel plays, and its tone is measured
 * after each command. The others follow a change of definition, a drag whose window changes its
 * size, and two clicks to share at once.
 */
#include "host/device/video_clip.h"
#include "host/kits/java.h"
#include "host/kits/sdk_peer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/button.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/image.h"
#include "host/ui/text/text.h"
#include "platform/live/player_ctrl.h"
#include "platform/live/share_panel.h"
#include "platform/live/tarnwindow_ctrl.h"
#include "resources/resources_manager.h"
#include "support/sounding_game.h"
#include "ui/widgets/ui_button.h"

using namespace Draxen;
using namespace Live::UGUI;

namespace
{

struct LivePanel : SoundingGame {
    Ref<GameObject> room;
    Ref<PlayerCtrl> panel;
    std::string told;

    void SetUp() override
    {
        SoundingGame::SetUp();
        VideoClip::Add("room.flv", {.width = 40, .height = 20, .length = 1000});  // its rows are padded to 64
        room = Manager::ResourcesManager::ResInstantiate(
            AppFacade::resManager->LoadAsset<GameObject>("GUI/prefabs/LiveRoom.prefab", -1));
        panel = room->GetComponent<PlayerCtrl>();
        panel->OnBeginPlay = [this] { told += "begin "; };
        panel->OnSizeChanged = [this] { told += "size "; };
        panel->OnVbrCompleted = [this] { told += "changed "; };
    }
    void Watch()
    {
        // Init has to come first: a panel that is told to play without it isn't playing, as the
        // first test checks.
        panel->Init(PlayerCtrl::LivePlatform::Tarn);
        panel->Play("room.flv");
        Play(0.5);
    }
};

TEST_ALONE(LivePanel, ShowsTheTestCardWithoutPaddingWhileTheMusicIsSilent)
{
    constexpr double MusicTone = 220;
    panel->Play("room.flv");
    EXPECT_FALSE(panel->IsPlaying());
    Run(R"(Draxen.AppFacade.bgmManager:PlayBgm("event:/Music/bgm_meadow", {}, Vector3(0, 0, 0)))");
    Play(2);
    ASSERT_GT(heard.LevelNow(MusicTone), 0.005);
    Run("dz.LiveToGameInterface.getDecodeWindow = always(true)");
    Watch();
    EXPECT_LT(heard.LevelNow(MusicTone), 0.001);
    EXPECT_EQ(panel->VideoProportion, 2);
    EXPECT_EQ(panel->showText->text(), "当前图形接口为：Vulkan解码方式为软解码");

    const Ref<Texture> shown = panel->m_Texture->texture();
    ASSERT_EQ(std::pair(shown->width(), shown->height()), std::pair(40, 22));
    // The green of the test card rises from left to right, about 0.44 at column 20. If all 64
    // padded columns were squeezed into these 40, column 20 would show column 32 of the film and
    // be far brighter.
    for (const int x : {5, 20, 39}) EXPECT_NEAR(shown->Pixels()->Get(x, 10).g, 0.85 * (x + 0.5) / 40, 0.02) << x;

    // Half a second passes before the measurement, so that the level can follow the last command.
    const auto hearsMusic = [&] {
        Play(0.5);
        return heard.LevelNow(MusicTone) > 0.005;
    };
    panel->SetMute(true);
    EXPECT_TRUE(hearsMusic());
    panel->SetMute(false);
    EXPECT_FALSE(hearsMusic());
    panel->Pause();
    EXPECT_TRUE(hearsMusic());
    panel->Resume();
    EXPECT_FALSE(hearsMusic());
    panel->SetMute(true);
    panel->Play("room.flv");
    EXPECT_TRUE(hearsMusic()) << "the muted panel is muted in the next room, too";
    panel->SetMute(false);
    // The mute is lifted before the stop, so music that is still heard proves that nothing plays,
    // not that it plays unheard.
    panel->Stop();
    panel->SetVbrValue("ultra", "");
    panel->Resume();
    EXPECT_TRUE(hearsMusic());
    EXPECT_FALSE(panel->IsPlaying()) << "a definition for the next stream begins none";
    panel->Play("room.flv");
    panel->Pause();
    // A new definition must not wake a paused panel; only the Resume below does.
    panel->SetVbrValue("standard", "");
    EXPECT_TRUE(hearsMusic());
    EXPECT_FALSE(panel->IsPlaying());
    panel->Resume();
    EXPECT_FALSE(hearsMusic());

    const Ref<GameObject> nextRoom = Manager::ResourcesManager::ResInstantiate(room);
    const auto nextPanel = nextRoom->GetComponent<PlayerCtrl>();
    nextPanel->Init(PlayerCtrl::LivePlatform::Tarn);
    nextPanel->Play("room.flv");
    // Both panels were playing, so the end of the first must not bring the music back while the
    // second goes on.
    DestroyNow(room.Get());
    EXPECT_FALSE(hearsMusic()) << "the next panel still plays";
    DestroyNow(nextRoom.Get());
    Play(0.5);
    EXPECT_FALSE(shown);
    EXPECT_GT(heard.LevelNow(MusicTone), 0.005) << "a panel that is gone silences nothing";
}

TEST_ALONE(LivePanel, ChangesTheDefinitionByPlayingAgain)
{
    std::vector<std::string> reports;
    panel->OnVbrInfoUpdated = [&](const std::string& current, const std::string& list) {
        reports.push_back(current + ":" + list);
    };
    panel->Init(PlayerCtrl::LivePlatform::Tarn);
    panel->Play("room.flv");
    // Stepping ends with the first event, so finding both words proves that the size was told in
    // the same step as the beginning.
    for (int frame = 0; frame < 9 && told.empty(); ++frame) Play(FRAME);
    EXPECT_EQ(told, "begin size ") << "scripts size the window before its first picture is seen";
    Play(7.5);
    EXPECT_EQ(reports, std::vector<std::string>{"high:blueray,ultra,high,standard,"});

    told.clear();
    // The definition is high already, so this call must do nothing. If it counted, told would hold
    // a second change.
    panel->SetVbrValue("high", "other.flv");
    panel->SetVbrValue("ultra", "other.flv");
    Play(0.5);
    EXPECT_EQ(told, "changed begin ");
    EXPECT_EQ(panel->GetVbr(panel->GetCurrentVbr()), "超清");

    told.clear();
    panel->SetVbrValue("none", "");
    // The player now answers high whatever is asked for, so the report below shows what is really
    // played and not the "none" that was wished.
    JavaHost::Define("com.kerrow.r38.tarn.TarnWrapperVulkan").Method("GetVbrName", [] { return "high"; });
    panel->Play("room.flv");  // which lacks that definition
    reports.clear();
    Play(4);
    EXPECT_EQ(reports, std::vector<std::string>{"high:blueray,ultra,high,standard,"});
    JavaHost::Define("com.kerrow.r38.tarn.TarnWrapperVulkan").Method("GetVbrName", [] { return "standard"; });

    // The callback destroys the very panel that is calling it, so the panel must not rely on
    // itself being alive afterwards. That the room is gone shows that the callback came.
    panel->OnVbrCompleted = [&] { DestroyNow(room.Get()); };
    panel->SetVbrName("standard");
    Play(0.2);
    EXPECT_FALSE(room);
}

TEST_ALONE(LivePanel, OnlyTheSmallWindowIsDragged)
{
    const auto window = room->GetComponent<TarnwindowCtrl>();
    const auto event = Make<PointerEvent>();
    event->entered = room;
    for (const bool isNormal : {true, false}) {
        const Vector3 before = room->transform().position();
        // In its normal size the window stays where it is; in the small one it follows the pointer
        // from (10, 10) to (40, 30), which is a move of (30, 20).
        window->SetSizeState(isNormal);
        event->position = {10, 10};
        window->OnBeginDrag(*event);
        event->position = {40, 30};
        window->OnDrag(*event);
        EXPECT_EQ(room->transform().position() - before, isNormal ? Vector3() : Vector3(30, 20, 0));
    }

    const Vector3 before = room->transform().position();
    window->SetSizeState(true);
    event->position = {400, 300};
    window->OnBeginDrag(*event);
    window->SetSizeState(false);  // in the middle of the drag
    // The drag began at 400 in the normal size. The first place after the change, 410, only serves
    // as a new start, and 415 then moves the window by 5. Measured from 400 it would jump by 15.
    for (const Vector2 place : {Vector2{410, 300}, Vector2{415, 300}}) {
        event->position = place;
        window->OnDrag(*event);
    }
    EXPECT_EQ(room->transform().position() - before, Vector3(5, 0, 0));
}

TEST_ALONE(LivePanel, OneShareIsPreparedAtATime)
{
    JavaHost::Define(SdkPeer::ClassName).Method("krHasPlatform", [](const std::string&) { return true; });
    const auto share = room->AddComponent<SharePanel>();
    share->closeBtn = GameObject::Create("Close")->AddComponent<UIButton>();
    share->WebChatShareBtn = GameObject::Create("Chat")->AddComponent<Button>();
    share->FriendShareBtn = GameObject::Create("Friends")->AddComponent<Button>();
    // The buttons are assigned before this call, and the clicks raised below have to reach the
    // panel.
    share->OnStart();
    share->imageUrl = "https://live.example/icon.png";
    network->Set(share->imageUrl, {.body = "picture", .frames = 3});

    share->WebChatShareBtn->onClick.Raise();
    // No frame passes between the two clicks, so the second finds the first share still in
    // preparation. One request for the picture shows that it was turned away.
    share->FriendShareBtn->onClick.Raise();
    EXPECT_FALSE(share->IsEmpty());
    Play(0.5);
    EXPECT_TRUE(share->IsEmpty());
    EXPECT_EQ(Requests("GET", share->imageUrl), 1);
    share->closeBtn->actionClick();
    EXPECT_FALSE(room->activeSelf());
}

}
