#include "host/device/video_clip.h"
#include "host/kits/java.h"
#include "host/render/device_caps.h"
#include "host/render/render_texture.h"
#include "host/scene/game_object.h"
#include "host/ui/image.h"
#include "platform/videoplayer/tarn_player_not_support.h"
#include "platform/videoplayer/video_player_controller.h"
#include "support/sample_game.h"

using namespace Draxen;
using Live::Engine::TarnPlayer::TarnPlayMode;

TEST_ALONE(SampleGame, EachPhonePlayerReportsStartAndEndAndLeavesNothing)
{
    VideoClip::Add("a.mp4", {.length = 3});
    VideoClip::Add("b.mp4", {.length = 3});
    VideoClip::Add("broken.mp4", {.length = 3, .failAt = 0.5});
    const std::pair<GraphicsApi, TarnPlayMode> cases[] = {{GraphicsApi::Vulkan, TarnPlayMode::ForWard},
                                                          {GraphicsApi::OpenGLES3, TarnPlayMode::ForWard},
                                                          {GraphicsApi::Vulkan, TarnPlayMode::BackGround},
                                                          {GraphicsApi::Vulkan, TarnPlayMode::NewBackGround}};
    for (const auto& [api, mode] : cases) {
        DeviceCaps::current().api = api;
        const Ref<GameObject> object = GameObject::Create("Video");
        const Ref<Player::VideoPlayerController> video = object->AddComponent<Player::VideoPlayerController>();
        video->Init(false, {.playMode = mode}, nullptr);
        std::string heard;
        video->onFinishPlayingAction = [&] { heard += "end"; };
        video->onVideoStartPlayAction = [&](const std::string& url) {
            heard += url + " ";
            if (url == "a.mp4") video->Play(std::string("b.mp4"));
        };
        video->Play(std::string("a.mp4"));
        Play(1);
        const Ref<Texture> frame = video->CurTexture();
        EXPECT_EQ(static_cast<bool>(frame), mode == TarnPlayMode::ForWard);
        video->Pause();
        Play(4);
        EXPECT_EQ(heard, "a.mp4 b.mp4 ");
        video->Resume();
        video->Seek(2500);
        Play(1.2);
        EXPECT_EQ(heard, "a.mp4 b.mp4 end");

        int errors = 0;
        video->onError = [&] { ++errors; };
        video->Play(std::string("broken.mp4"));
        Play(0.3);
        EXPECT_EQ(errors, 0);
        Play(0.5);
        EXPECT_GT(errors, 0);
        DestroyNow(object.Get());
        Play(0.2);
        EXPECT_FALSE(frame);
    }
}

TEST_ALONE(SampleGame, TheWrappersAreDrivenInOrderAndManyPlaysLeaveNothing)
{
    using namespace Live::Engine::TarnPlayer;
    const struct {
        GraphicsApi api;
        TarnPlayMode mode;
        const char *start, *stop;
    } cases[] = {{GraphicsApi::Vulkan, TarnPlayMode::ForWard, "SetHardwareDecode SetInfo Load", "Stop"},
                 {GraphicsApi::OpenGLES3, TarnPlayMode::ForWard,
                  "InitNative SetEngineActivity InitJniManager SetSplitOBB SetHardwareDecode SetInfo Load", "UnLoad Destroy"},
                 {GraphicsApi::Vulkan, TarnPlayMode::BackGround,
                  "SetScreenSize SetHardwareDecode SetBackGroundTop SetInfo ShowPlayerBackGround", "Close"},
                 {GraphicsApi::Vulkan, TarnPlayMode::NewBackGround,
                  "SetScreenSize SetHardwareDecode SetBackGroundTop SetInfo ShowPlayerBackGround", "Close"}};
    const auto commandsOf = [](auto act) {
        const size_t first = JavaHost::calls().size();
        act();
        std::string commands;
        for (const JavaHost::Call& call : std::span(JavaHost::calls()).subspan(first)) {
            if (std::isupper(call.method[0]) && !call.method.starts_with("Is")) commands += call.method + " ";
        }
        return commands;
    };
    VideoClip::Add("a.mp4", {.width = 32, .height = 16});
    DeviceCaps::current().drawsOnOwnThread = false;
    for (const auto& [api, mode, start, stop] : cases) {
        DeviceCaps::current().api = api;
        const auto player = TarnPlayer::Init(false, {.playMode = mode});
        const std::string commands = commandsOf([&] {
            player->Play({.url = "a.mp4"});
            player->Pause();
            player->Resume();
            player->Seek(0.5f);
            player->Stop();
        });
        EXPECT_EQ(commands, std::string(start) + " Pause Resume Seek " + stop + " ");
        Play(0.2);
    }

    Run("for _, actor in ipairs({unpack(require('game.actors').everyone)}) do actor:remove() end");
    const auto livingAfterPlays = [&](int plays) {
        for (const auto& [api, mode, start, stop] : cases) {
            DeviceCaps::current().api = api;
            const auto video = GameObject::Create("Video")->AddComponent<Player::VideoPlayerController>();
            video->Init(false, {.playMode = mode}, nullptr);
            for (int i = 0; i < plays; ++i) {
                video->Play(std::string("a.mp4"));
                Play(0.25);
            }
            DestroyNow(&video->gameObject());
        }
        Play(0.2);
        JavaHost::Reset();  // its record holds the arguments
        Run("collectgarbage()");
        Play(0.2);
        return ObjectTable::living();
    };
    const size_t living = livingAfterPlays(1);
    EXPECT_LE(livingAfterPlays(5), living);
}

TEST_ALONE(SampleGame, TheEnginesOwnPlayerPausesSeeksAndEnds)
{
    using namespace Live::Engine::TarnPlayer;
    VideoClip::Add("a.mp4", {.width = 32, .height = 16, .length = 3});
    const auto player = Make<TarnPlayerNotSupport>(PlayerSettings{.gameObject = GameObject::Create("Video")});
    for (int request = 1; request <= 2; ++request) {
        EXPECT_EQ(player->Play({.url = "a.mp4"}), request);
        Play(1);
        player->UpdateVideoTexture();
        const Ref<Texture> frame = player->CurTexture();
        EXPECT_EQ(frame->width(), 32);
        player->Pause();
        Play(4);
        EXPECT_NEAR(player->GetCurrentTime(), 1000, 100);
        player->Resume();
        player->Seek(0.9f);
        EXPECT_TRUE(player->IsPlaying());
        Play(0.5);
        EXPECT_FALSE(player->IsPlaying());
        player->Stop();
        Play(0.1);
        EXPECT_FALSE(frame);
    }
}

TEST_ALONE(SampleGame, AVideoFitsItsWindowAndMayDestroyItFromAListener)
{
    VideoClip::Add("a.mp4", {.width = 300, .height = 100, .length = 2});
    const Ref<GameObject> object = GameObject::Create("Window");
    const auto video = object->AddComponent<VideoPlayerController>();
    video->_displayUGUI = object->AddComponent<RawImage>();
    RectTransform& room = GameObject::Create("Room")->AddComponent<RawImage>()->rectTransform();
    room.SetSizeDelta({600, 600});
    video->BindToRectTransform(&room);
    video->PreloadLocalVideoFile("a.mp4", false, true);
    video->Play();
    Play(0.5);
    EXPECT_EQ(video->_displayUGUI->rectTransform().sizeDelta(), Vector2(600, 200));
    const Ref<Texture> shown = video->_displayUGUI->texture();
    EXPECT_EQ(shown->width(), 300);

    video->OnVideoProgressUpdate = [&](float, float) { DestroyNow(object.Get()); };
    Play(0.2);
    EXPECT_FALSE(shown);
}
