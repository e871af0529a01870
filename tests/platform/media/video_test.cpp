#include "host/device/video_clip.h"
#include "host/render/device_caps.h"
#include "host/render/render_texture.h"
#include "host/scene/game_object.h"
#include "host/ui/image.h"
#include "platform/videoplayer/video_player_controller.h"
#include "support/sample_game.h"

using namespace Draxen;
using Live::Engine::TarnPlayer::TarnPlayMode;

TEST_ALONE(SampleGame, EachPhonePlayerReportsStartAndEndAndLeavesNothing)
{
    VideoClip::Add("a.mp4", {.length = 3});
    VideoClip::Add("b.mp4", {.length = 3});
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
        DestroyNow(object.Get());
        Play(0.2);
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
