/*
 * Opens the launcher's window again inside a booted game and checks what it shows. Tests write to
 * the model, have the view take up the new state, play a frame and read nodes by their paths.
 * Announcements get their text, pictures and video address through the scripted transport, and
 * their clips from a registry of videos. Slides and clips run on game time, so the durations
 * played decide which slide is seen.
 */
#include "app/const/interface.h"
#include "core/text.h"
#include "host/assets/builtin_content.h"
#include "host/device/video_clip.h"
#include "host/kits/java.h"
#include "host/kits/sdk_peer.h"
#include "host/net/scripted_transport.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/frame_loop.h"
#include "host/ui/controls/scroll_base.h"
#include "net/pictures/pictures.h"
#include "net/pictures/texture_manager.h"
#include "platform/videoplayer/video_player_controller.h"
#include "support/sample_game.h"
#include "ui/widgets/labels/ui_text.h"
#include "ui/widgets/ui_button.h"
#include "update/language.h"
#include "update/launcher/announce_panel.h"
#include "update/launcher/init_scene_manager.h"

#include <thread>

using namespace Draxen;
using namespace Draxen::InitScene;
using Step = UpdaterModel::UPDATE_STATE;

namespace
{

/// The launcher's own template, opened again after the boot and driven by hand.
class LauncherViewTest : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        InitSceneManager::Instance().ShowInitUI();
        // View and model are fetched after the window has been opened, so that they belong to the
        // one now showing. The download panel is opened as well, because nodes below it count as
        // hidden while it is.
        view = InitSceneManager::Instance().InitUI;
        model = InitSceneManager::Instance().UpdateUIModel;
        view->ShowDownLoadPanel(true);
    }

    void Enter(Step state)
    {
        // Writing the state alone shows nothing; the view takes it up in ChangeState. Values a
        // state displays must therefore be set before this is called.
        model->updateState = state;
        view->ChangeState();
        Play(FRAME);
    }
    // A node counts as shown only if all its parents are active too.
    bool Shows(std::string_view path) { return view->window.Node(path)->activeInHierarchy(); }
    std::string TextAt(std::string_view path) { return view->window.Find<Text>(path)->text(); }
    /// Until it has closed again or has a picture. Workers bring the answers, so the frames' time only creeps.
    Ref<AnnouncePanel> OpenAnnouncement()
    {
        // An earlier panel is closed first and given a frame to go, so that the one found below is
        // the new one.
        view->ShowAnnoucePanel(false);
        Play(FRAME);
        view->ShowAnnoucePanel(true);
        const Ref<AnnouncePanel> panel = view->gameObject().InChildren<AnnouncePanel>();
        // At least two frames are played if the panel stays open. The limit of 8000 frames is 4
        // seconds of game time but at least 8 real seconds, which gives the workers time without
        // turning the slides.
        for (int frame = 0; frame < 8000 && panel && (frame < 2 || !panel->buttonBkg->activeSelf()); ++frame) {
            FrameLoop::Step(0.0005f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return panel;
    }

    Ref<InitUIView> view;
    Ref<UpdaterUIModel> model;
};

}

TEST_ALONE(LauncherViewTest, EachStateShowsItsPart)
{
    const std::string area = "DownloadPanel/DownloadArea", gift = "DownloadPanel/GiftBkg";
    Enter(Step::WAIT_DOWNLOAD);
    EXPECT_TRUE(Shows(InitUIView::DownloadButton));
    EXPECT_FALSE(Shows(area) || Shows("NoticeTextMiddle"));

    view->ShowGift(30);
    // Sizes are in bytes, so these become "3.00M" and "2K", while the slider takes the plain 2048.
    // The speed is already in K and is shown as 512.
    model->totalDownloadSize = 3 << 20;
    model->currentDownloadedSize = 2048;
    model->downloadSpeed = 512;
    Enter(Step::DOWNLOAD_PATCH);
    EXPECT_TRUE(Shows(area) && Shows(gift));
    EXPECT_FALSE(Shows(InitUIView::DownloadButton));
    EXPECT_EQ(TextAt(gift + "/Num"), "30");
    EXPECT_EQ(TextAt(area + "/SpeedNode/TotalDownloadSize"), "3.00M");
    EXPECT_EQ(TextAt(area + "/SpeedNode/CurDownloadSize"), "2K");
    EXPECT_EQ(TextAt(area + "/SpeedNode/DownloadSpeed"), Format(Language::DOWNLOAD_SPEED_K, 512));
    EXPECT_EQ(view->window.Find<Slider>(area + "/DownloadSlider")->value(), 2048);

    // While files are checked the percentage replaces the download area, but the gift stays.
    model->decrompressPercent = 40;
    Enter(Step::CHECK_PATCH_MD5);
    EXPECT_EQ(TextAt("NoticeTextMiddle"), Format(Language::MD5CHECKING, 40));
    EXPECT_TRUE(Shows(gift));
    EXPECT_FALSE(Shows(area));

    // The finished stage takes the gift away and supplies the line of text, whatever the state
    // says.
    model->ChangeStage(UpdaterStage::Finished);
    Enter(Step::DEFRAGMENT);
    EXPECT_FALSE(Shows(gift));
    EXPECT_EQ(TextAt("SpeedNodeText"), std::string_view(Language::STAGE_FINISHED));
}

TEST_ALONE(LauncherViewTest, ThePlatformsButtonsOpenItsAccountAndItsScanner)
{
    std::vector<std::string> opened;
    // Stands in for the platform's Java class. The parameters of the scanner's method must match
    // those it is called with.
    JavaHost::Define(SdkPeer::ClassName)
        .Method("krOpenManager", [&] { opened.push_back("account"); })
        .Method("krPresentQRCodeScanner", [&](const std::string&, int) { opened.push_back("scanner"); });
    view->ShowHubsdkArea(true);
    EXPECT_TRUE(Shows("ScanCodeArea/UserBtn") && Shows("ScanCodeArea/ScanBtn"));
    view->OnManagerBtnClick();
    view->OnQRCodeBtnClick();
    Play(0.1);
    EXPECT_EQ(opened, (std::vector<std::string>{"account", "scanner"}));
    view->GenerateBackgroundImage();
    // Exactly 1 says both that the chosen picture is from the list and that the list holds it
    // once.
    EXPECT_EQ(std::ranges::count(GameConst::LOADING_IMAGE_ID_LIST, InitUIView::currentLoadingImageId), 1);
    model->ReportError(UpdaterErrorType::VerifyFault, "a.nm", "torn");
    // The error must be logged once and must also reach the message shown to the player, with the
    // name of the file.
    EXPECT_EQ(log.Take("VerifyFault: a.nm"), 1);
    EXPECT_NE(model->importentMessage().find("a.nm"), std::string::npos);
}

TEST_ALONE(LauncherViewTest, TheAnnouncementTurnsItsSlidesAndClosesWithoutAText)
{
    auto& network = dynamic_cast<ScriptedTransport&>(*HttpTransport::current());
    const std::string site = "https://notice.game.example/game_notice/";
    network.Set(site + "test_notice_video", {});
    network.Set(site + "test_notice_picture", {.body = R"([{"url": "https://notice.game.example/fair.png"}])"});
    // The body is a real PNG, so that the picture passes through the usual decoding.
    network.Set("https://notice.game.example/fair.png", {.body = Pictures::AsText(New<Texture2D>(200, 200)->EncodeToPng())});
    // The only entry has no content, so the panel has to close although there is a picture to
    // show.
    network.Set(site + "test_notice_kerrow", {.body = R"({"payload": [{"tag": "Other", "noticeConfigId": 2}]})"});
    EXPECT_FALSE(OpenAnnouncement());

    std::string text;
    for (int word = 0; word < 300; ++word) text += "Open ";  // it has to be scrolled
    // Doubled braces stand for single ones in the JSON; only {0} is replaced, by 1500 characters
    // of text.
    network.Set(site + "test_notice_kerrow",
                {.body = Format(R"({{"payload": [{{"tag": "Fair", "content": "{0}", "noticeConfigId": 1}}]}})", text)});
    const Ref<AnnouncePanel> panel = OpenAnnouncement();
    ASSERT_TRUE(panel);
    EXPECT_EQ(panel->titleText->text(), "Fair");
    EXPECT_TRUE(panel->announceCountent->activeSelf());

    // There are two slides, text and picture. One turn leads to the picture, and the right button
    // then wraps round to the text.
    Play(AnnouncePanel::AUTO_CHANGE_DURATION + 1);
    EXPECT_TRUE(panel->bannerGroup->activeSelf());
    EXPECT_FALSE(panel->announceCountent->activeSelf());
    panel->OnRightButtonClick();
    EXPECT_TRUE(panel->announceCountent->activeSelf());

    EXPECT_GT(AppFacade::textureManager->cacheSize(), 0);
    // The pictures are held for as long as the panel is open; closing it must empty the cache.
    view->ShowAnnoucePanel(false);
    Play(0.1);
    EXPECT_EQ(AppFacade::textureManager->cacheSize(), 0);

    VideoClip::Add("fair.mp4", {.length = 8});
    network.Set(site + "test_notice_video", {.body = "https://notice.game.example/fair.mp4"});
    const Ref<AnnouncePanel> withVideo = OpenAnnouncement();
    const auto showsText = [&] { return withVideo->announceCountent->activeSelf() && !withVideo->videoGroup->activeSelf(); };
    // The clip of 8 seconds must still be running now and be over 3 seconds later. Another
    // AUTO_CHANGE_DURATION or length has to keep its end between these two points.
    Play(AnnouncePanel::AUTO_CHANGE_DURATION + 2);
    EXPECT_TRUE(withVideo->videoGroup->activeSelf() && withVideo->videoRender->activeInHierarchy()) << "it plays to its end";
    Play(3);
    EXPECT_TRUE(showsText());
    const Ref<ScrollBase> scroll = withVideo->announceCountent->InChildren<ScrollBase>();
    // Each wait is a second short of a turn, but both together are longer than one. The text stays
    // only if scrolling starts the time anew.
    for (const float place : {0.5f, 0.0f}) {
        scroll->SetNormalizedPosition(place, 1);
        Play(AnnouncePanel::AUTO_CHANGE_DURATION - 1);
    }
    EXPECT_TRUE(showsText()) << "who reads is given time";
    // Going left from the text leads back to the video, which has to play again although it had
    // ended.
    withVideo->toLeftButton->actionClick();
    Play(1);
    EXPECT_TRUE(withVideo->videoGroup->GetComponent<VideoPlayerController>()->IsPlaying());
    EXPECT_TRUE(BuiltinContent::Load<Shader>("Shaders/Yuv") && BuiltinContent::Load<Material>("Materials/videoComposite"))
        << "nothing would be seen of it";

    // The clip now fails at its very start. A working one was still on show after an even longer
    // time above, so seeing the text here is due to the failure.
    VideoClip::Add("fair.mp4", {.length = 8, .failAt = 0});
    const Ref<AnnouncePanel> withoutVideo = OpenAnnouncement();
    Play(AnnouncePanel::AUTO_CHANGE_DURATION + 1);
    EXPECT_TRUE(withoutVideo->announceCountent->activeSelf());
}
