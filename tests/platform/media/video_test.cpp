/*
 * Plays made-up films through the video controllers, and through the players beneath them, for
 * each graphics interface and play mode in question. A test first registers a clip with its size,
 * length or point of failure, then starts it and lets game time pass with Play(seconds). The
 * outcome is read from the listeners, the current texture, the record of Java calls and the log.
 * Clips, device capabilities and that record are shared within a test, so the interface must be
 * chosen before a player is made.
 */
#include "core/engine/pooled_copy.h"
#include "host/device/screen_info.h"
#include "host/device/video_clip.h"
#include "host/kits/java.h"
#include "host/kits/native_libraries.h"
#include "host/kits/video_peer.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/application.h"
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
        // Starting another film from inside the start listener is the hard case here: the first
        // film is replaced while its own start is being reported, and it must not report an end.
        video->onVideoStartPlayAction = [&](const std::string& url) {
            heard += url + " ";
            if (url == "a.mp4") video->Play(std::string("b.mp4"));
        };
        video->Play(std::string("a.mp4"));
        Play(1);
        const Ref<Texture> frame = video->CurTexture();
        // Only the forward mode hands its picture to the game as a texture. The background modes
        // give none.
        EXPECT_EQ(static_cast<bool>(frame), mode == TarnPlayMode::ForWard);
        video->Pause();
        // Four seconds exceed the film's three, so a pause that didn't hold would show as an "end"
        // here.
        Play(4);
        EXPECT_EQ(heard, "a.mp4 b.mp4 ");
        video->Resume();
        // The place is in milliseconds: 2500 of 3000 leaves half a second, which the next 1.2
        // seconds cover.
        video->Seek(2500);
        Play(1.2);
        EXPECT_EQ(heard, "a.mp4 b.mp4 end");

        int errors = 0;
        video->onError = [&] { ++errors; };
        video->Play(std::string("broken.mp4"));
        // The film fails at 0.5 seconds, so there is no error after 0.3, and there is at least one
        // after 0.8.
        Play(0.3);
        EXPECT_EQ(errors, 0);
        Play(0.5);
        EXPECT_GT(errors, 0);
        DestroyNow(object.Get());
        Play(0.2);
        // The reference turns false when its texture is destroyed, although it is held here. That
        // shows the controller took its texture with it.
        EXPECT_FALSE(frame);
    }
}

TEST_ALONE(SampleGame, TheWrappersAreDrivenInOrderAndManyPlaysLeaveNothing)
{
    using namespace Live::Engine::TarnPlayer;
    // The start and stop commands depend on both interface and mode: with OpenGL the player has to
    // be set up natively first and is unloaded and destroyed at the end, while with Vulkan a plain
    // Stop is enough.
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
    // Collects the names of the Java methods called during the action, each followed by a space.
    // Names that begin with a small letter or with "Is" are left out, so that queries don't
    // disturb the order of the commands.
    const auto commandsOf = [](auto act) {
        const size_t first = JavaHost::calls().size();
        act();
        std::string commands;
        for (const JavaHost::Call& call : std::span(JavaHost::calls()).subspan(first)) {
            if (std::isupper(call.method[0]) && !call.method.starts_with("Is")) commands += call.method + " ";
        }
        return commands;
    };
    VideoClip::Add("a.mp4?token=secret", {.width = 32, .height = 16});
    DeviceCaps::current().drawsOnOwnThread = false;
    for (const auto& [api, mode, start, stop] : cases) {
        DeviceCaps::current().api = api;
        const auto player = TarnPlayer::Init(false, {.playMode = mode});
        const std::string commands = commandsOf([&] {
            player->Play({.url = "a.mp4?token=secret"});
            player->Pause();
            player->Resume();
            player->Seek(0.5f);
            player->Stop();
        });
        EXPECT_EQ(commands, std::string(start) + " Pause Resume Seek " + stop + " ");
        Play(0.2);
    }

    // The loop walks over a copy of the list, so an actor that leaves the list when it is removed
    // can't make the loop skip the next one.
    Run("for _, actor in ipairs({unpack(require('game.actors').everyone)}) do actor:remove() end");
    // Plays the film the given number of times in each of the four modes, destroys each controller
    // and counts the objects still living. The frames before and after the Lua collection give
    // delayed destruction time to happen.
    const auto livingAfterPlays = [&](int plays) {
        for (const auto& [api, mode, start, stop] : cases) {
            DeviceCaps::current().api = api;
            const auto video = GameObject::Create("Video")->AddComponent<Player::VideoPlayerController>();
            video->Init(false, {.playMode = mode}, nullptr);
            for (int i = 0; i < plays; ++i) {
                video->Play(std::string("a.mp4?token=secret"));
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
    // One round of plays is the yardstick, so whatever is created once and then kept counts in
    // both numbers. If a play left even one object behind, five plays would exceed it.
    const size_t living = livingAfterPlays(1);
    EXPECT_LE(livingAfterPlays(5), living);
    // The film's name must appear in the log, otherwise the next check would also pass if nothing
    // were logged at all. The query after the name must not appear.
    EXPECT_GT(log.Count(LogType::Message, "a.mp4"), 0);
    EXPECT_EQ(log.Count(LogType::Message, "secret"), 0);
}

TEST_ALONE(SampleGame, TheEnginesOwnPlayerPausesSeeksAndEnds)
{
    using namespace Live::Engine::TarnPlayer;
    VideoClip::Add("a.mp4", {.width = 32, .height = 16, .length = 3});
    const auto player = Make<TarnPlayerNotSupport>(PlayerSettings{.gameObject = GameObject::Create("Video")});
    // The second round shows that a stopped player can be used again and that its request numbers
    // go on from 1 to 2.
    for (int request = 1; request <= 2; ++request) {
        EXPECT_EQ(player->Play({.url = "a.mp4"}), request);
        Play(1);
        // No controller drives this player, so the test has to fetch the picture itself.
        player->UpdateVideoTexture();
        const Ref<Texture> frame = player->CurTexture();
        EXPECT_EQ(frame->width(), 32);
        player->Pause();
        Play(4);
        // The place is still about 1000 milliseconds after a pause longer than the whole film.
        EXPECT_NEAR(player->GetCurrentTime(), 1000, 100);
        player->Resume();
        // Here the place is a fraction: 0.9 of three seconds leaves 0.3, so the film plays at
        // first and is over after half a second.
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
    // The film keeps its shape within the room: 300 by 100 may grow by the smaller of 600/300 and
    // 600/100, which is 2.
    EXPECT_EQ(video->_displayUGUI->rectTransform().sizeDelta(), Vector2(600, 200));
    room.SetSizeDelta({300, 600});
    Play(0.1);
    // The fit follows the room while the film plays: a width of 300 now allows only a factor of 1.
    EXPECT_EQ(video->_displayUGUI->rectTransform().sizeDelta(), Vector2(300, 100));
    const Ref<Texture> shown = video->_displayUGUI->texture();
    EXPECT_EQ(shown->width(), 300);

    VideoClip::Add("tall.mp4", {.width = 100, .height = 300});
    const auto inScene = GameObject::Create("Screen")->AddComponent<SceneVideoPlayerController>();
    std::vector<std::pair<int, int>> sizes;
    inScene->onResolutionChangeAtion = [&](int width, int height) { sizes.emplace_back(width, height); };
    inScene->Play("a.mp4", true);
    Play(0.2);
    // Hides and shows both players. The list of sizes compared further down has one entry per
    // film, so coming back must not report the same size again.
    for (const bool isShown : {false, true}) {
        for (GameObject* hidden : {object.Get(), &inScene->gameObject()}) hidden->SetActive(isShown);
        Play(0.1);
    }
    bool isReady = false;
    video->OnVideoReadyToPlay = [&](const std::string&) { isReady = true; };
    video->PreloadLocalVideoFile("tall.mp4", false, true);
    video->Play();
    inScene->Play("tall.mp4", true);
    // Goes frame by frame and stops at the first ready picture, because a shape corrected one
    // frame late would be missed after a longer wait.
    for (int frame = 0; frame < 9 && !isReady; ++frame) Play(FRAME);
    // The tall film may grow by the smaller of 300/100 and 600/300, so 100 by 300 becomes 200 by
    // 600.
    EXPECT_EQ(video->_displayUGUI->rectTransform().sizeDelta(), Vector2(200, 600)) << "its first picture has its own shape";
    Play(0.2);
    EXPECT_EQ(sizes, (std::vector{std::pair(300, 100), std::pair(100, 300)}));

    // The window is destroyed while its own controller is calling this listener, so the controller
    // must not rely on itself or its image after the call.
    video->OnVideoProgressUpdate = [&](float, float) { DestroyNow(object.Get()); };
    Play(0.2);
    EXPECT_FALSE(shown);
}

TEST_ALONE(SampleGame, ABackgroundPlayerAsksHowToFillTheScreenAndGetsACamerasPicture)
{
    using Live::Engine::TarnPlayer::TarnPlayer;
    VideoClip::Add("a.mp4", {.length = 9});
    VideoPeer::hasNewestBackground = false;
    JavaObject helper;
    // Plays the Java side of the older background player: it keeps the helper it is given, so the
    // test can put questions to it, and calls Resume on itself.
    JavaHost::Define("com.kerrow.r38.tarn.TarnWrapperBackGround")
        .Method("ShowPlayerBackGround", [&](JavaInstance& self, const JavaObject& given, bool) {
            helper = given;
            JavaObject(Held<JavaInstance>(&self)).Call("Resume");
        });
    const auto older = TarnPlayer::Init(false, {.playMode = TarnPlayMode::BackGround});
    older->Play({.url = "a.mp4"});
    ASSERT_TRUE(helper);
    // The answer is the part of the picture to show, as width, height and the two offsets that
    // centre it. On a 16:9 screen a square picture shows 0.5625 of its height and begins at (1 -
    // 0.5625) / 2 = 0.21875. One of 3840 by 1080 is twice as wide as the screen, so it shows 0.5
    // of its width from 0.25.
    const std::pair<int, std::vector<float>> widths[] = {{1080, {1, 0.5625f, 0, 0.21875f}}, {3840, {0.5f, 1, 0.25f, 0}}};
    for (const auto& [width, expected] : widths)
        EXPECT_EQ(helper.Call<std::vector<float>>("GetScaleAndOffset", width, 1080), expected);
    Play(0.2);
    // While it plays, this player gives the screen's size as its own. After Stop the width is 0
    // and the version is empty.
    EXPECT_EQ(std::pair(older->GetWidth(), older->GetHeight()), std::pair(ScreenInfo::width, ScreenInfo::height));
    EXPECT_EQ(older->GetGLESVersion(), "OpenGL ES 3.2");
    older->Stop();
    EXPECT_EQ(older->GetWidth(), 0);
    EXPECT_EQ(older->GetGLESVersion(), "");
    EXPECT_EQ(log.Take("OpenGL ES version"), 1);

    const auto newer = TarnPlayer::Init(false, {.playMode = TarnPlayMode::NewBackGround});
    // Counts the pictures handed to the native library so far.
    const auto sent = [] {
        const auto& calls = NativeLibraries::Find("videobuffer").calls;
        return std::ranges::count(calls, "setBuffer", &NativeLibrary::Call::function);
    };
    const auto camera = GameObject::Create("Camera")->AddComponent<Camera>();
    camera->SetTargetTexture(New<RenderTexture>(64, 36, 0).Get());
    newer->Play({.url = "a.mp4"});
    newer->SetNewCamera(camera);
    Play(0.3);
    // Naming a camera sends nothing yet. Its pictures flow only after ChangeCamera.
    EXPECT_EQ(sent(), 0);
    newer->ChangeCamera();
    Play(0.3);
    const auto pictures = sent();
    EXPECT_GE(pictures, 3);
    newer->Stop();
    Play(0.3);
    // The camera still exists, so only Stop can have ended the flow of pictures.
    EXPECT_EQ(sent(), pictures);
}

TEST_ALONE(SampleGame, ASceneObjectShowsTheFramesOfItsController)
{
    VideoClip::Add("a.mp4", {.width = 32, .height = 16, .length = 2});
    DeviceCaps::current().api = GraphicsApi::OpenGLES3;  // whose software decoder turns the frames over
    const Ref<GameObject> screen = GameObject::Create("Screen");
    const auto renderer = screen->AddComponent<MeshRenderer>();
    renderer->SetSharedMaterial(New<Material>().Get());
    const auto video = screen->AddComponent<SceneVideoPlayerController>();
    screen->AddComponent<SceneVideoPlayerRenderer>()->Init();
    int width = 0;
    video->onResolutionChangeAtion = [&](int newWidth, int) { width = newWidth; };
    video->Play("a.mp4", true);
    Play(0.5);
    EXPECT_EQ(width, 32);
    const auto picture = video->CurTexture().As<Texture2D>();
    ASSERT_TRUE(picture);
    // Two pixels of one row must differ, which a blank or evenly filled texture would fail.
    EXPECT_NE(picture->GetPixel(16, 0), picture->GetPixel(31, 0)) << "the film's grey rises";
    EXPECT_EQ(renderer->material()->mainTexture(), video->CurTexture());
    // A frame that arrives upside down is corrected by a negative vertical scale on the material,
    // not by changing the picture.
    EXPECT_EQ(renderer->material()->GetTextureScale("_MainTex"), Vector2(1, video->NeedFlip() ? -1 : 1));
    video->Stop();
    Play(0.5);
    EXPECT_FALSE(video->CurTexture());
    EXPECT_TRUE(renderer->material()->mainTexture()) << "the last picture stays";
    video->Play("a.mp4", true);
    Play(0.5);
    // The object is hidden before the film stops, so its components get no frame in which to
    // notice the stop.
    screen->SetActive(false);
    video->Stop();
    Play(0.5);
    EXPECT_TRUE(renderer->material()->mainTexture()) << "also if the film stops while it is hidden";
    DestroyNow(screen.Get());
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onSceneVideoPlayerRendererDestroy'].times"), 1);
}

TEST_ALONE(SampleGame, TheNextOwnerOfAPooledScreenFindsNoFilmOfTheOneBefore)
{
    VideoClip::Add("a.mp4", {.width = 32, .height = 16});
    const Ref<GameObject> screen = GameObject::Create("Screen"), window = GameObject::Create("Window");
    const auto renderer = screen->AddComponent<MeshRenderer>();
    renderer->SetSharedMaterial(New<Material>().Get());
    const auto inScene = screen->AddComponent<SceneVideoPlayerController>();
    const auto shown = screen->AddComponent<SceneVideoPlayerRenderer>();
    const auto flat = window->AddComponent<VideoPlayerController>();
    flat->_displayUGUI = window->AddComponent<RawImage>();
    // Both objects are noted before the first owner uses them, and are shelved at the end of each
    // round as a pool would do.
    for (const Ref<GameObject>& copy : {screen, window}) PooledCopy::Note(*copy);
    int ends = 0;
    flat->OnFinishedPlaying = [&ends] { ++ends; };
    for (int owner = 1; owner <= 2; ++owner) {
        for (const Ref<GameObject>& copy : {screen, window}) copy->SetActive(true);
        Play(0.1);
        EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onSceneVideoPlayerRendererStart'].times"), owner);
        shown->Init();
        // In the second round the material had a picture when the object was shelved, so this
        // shows that nothing of it was kept.
        EXPECT_FALSE(renderer->material()->mainTexture());
        // Without a chosen film Play must do nothing. In the second round a leftover path would
        // start the first owner's film here.
        flat->Play();
        Play(0.1);
        EXPECT_FALSE(flat->IsPlaying()) << "he hasn't chosen a film yet";
        flat->PreloadLocalVideoFile("a.mp4", false, true);
        flat->Play();
        inScene->Play("a.mp4", true);
        Play(0.5);
        EXPECT_TRUE(flat->IsPlaying() && renderer->material()->mainTexture());
        for (const Ref<GameObject>& copy : {screen, window}) PooledCopy::Shelve(*copy, nullptr, true);
        EXPECT_FALSE(flat->IsPlaying() || inScene->IsPlaying());
    }
    // Shelving breaks a film off, and that must not be reported as its end.
    EXPECT_EQ(ends, 0);
}

TEST_ALONE(SampleGame, AVideoInTheBackgroundIsSilentAndPaused)
{
    VideoClip::Add("a.mp4", {.length = 60});
    const Ref<GameObject> window = GameObject::Create("Window");
    const auto video = window->AddComponent<VideoPlayerController>();
    video->_displayUGUI = window->AddComponent<RawImage>();
    video->PreloadLocalVideoFile("a.mp4", false, true);
    video->SetLoop(true);
    video->SetVolume(0.5f);
    video->Play();
    Play(0.5);
    EXPECT_EQ(std::ranges::find(JavaHost::calls(), "SetVolume", &JavaHost::Call::method)->args[0].As<float>(), 0.5f);
    // Searches the record from the back, so it gives the state the Java player was last told to
    // take.
    const auto lastMute = [] {
        const auto calls = std::span(JavaHost::calls());
        const auto last = std::find_if(calls.rbegin(), calls.rend(), [](const auto& call) { return call.method == "MuteAudio"; });
        return last->args[0].As<bool>();
    };
    // The setting decides whether losing the focus mutes the film. Regaining the focus must leave
    // it audible in both cases.
    for (const bool mutes : {false, true}) {
        VideoPlayerController::MuteBackgroundAudio(mutes);
        Application::SetFocused(false);
        Play(0.1);
        EXPECT_EQ(lastMute(), mutes);
        Application::SetFocused(true);
        Play(0.1);
        EXPECT_FALSE(lastMute());
    }
    // Background muting is still on from the last round. The film loses and regains the focus at
    // volume 0, and a mute left over from that must not survive the raised volume.
    video->SetVolume(0);
    Application::SetFocused(false);
    Play(0.1);
    Application::SetFocused(true);
    Play(0.1);
    video->SetVolume(0.5f);
    EXPECT_FALSE(lastMute()) << "raising the volume is heard";

    video->MuteAudio(true);
    video->SetVolume(0.5f);  // ends that
    Application::SetFocused(false);
    Play(0.1);
    // The setting is switched off while the film is muted in the background. The return must still
    // undo that mute, even though the setting no longer asks for one.
    VideoPlayerController::MuteBackgroundAudio(false);
    Application::SetFocused(true);
    Play(0.1);
    EXPECT_FALSE(lastMute());

    int ends = 0;
    video->OnFinishedPlaying = [&] { ++ends; };
    // Both rounds stand still while the application is paused. Afterwards the first goes on by
    // itself, while the second was paused by the player before and must stay so.
    for (const bool byPlayer : {false, true}) {
        if (byPlayer) video->Pause();
        Application::SetPaused(true);
        Play(0.1);
        const float place = video->GetCurrentTimeMs();
        Play(1);
        EXPECT_EQ(video->GetCurrentTimeMs(), place);
        Application::SetPaused(false);
        Play(1);
        EXPECT_EQ(video->GetCurrentTimeMs() > place, !byPlayer);
    }
    EXPECT_EQ(ends, 0);
    video->Resume();

    const auto live = GameObject::Create("Live")->AddComponent<SceneVideoPlayerController>();
    live->Play("a.mp4", false);
    // This pause belongs to the first film. The Play that follows ends it, so the return of the
    // application must let the new film run.
    live->Pause();
    live->Play("a.mp4", "", "", 7, "", "", "");
    Application::SetPaused(true);
    Play(0.1);
    Application::SetPaused(false);
    Play(0.5);
    EXPECT_GT(live->GetCurrentTimeMs(), 300);
    // Despite its name, this controller's method takes milliseconds: 30,000 and a tenth of a
    // second of play give about 30,100. The controller in the last test takes a fraction instead.
    video->SeekByPercent(30'000);
    Play(0.1);
    EXPECT_NEAR(video->GetCurrentTimeMs(), 30'100, 100);
}

TEST_ALONE(SampleGame, AVideoThatIsOverDoesNotBeginAgainWhenThePlayerComesBack)
{
    VideoClip::Add("a.mp4", {.length = 0.5});
    const auto video = GameObject::Create("Video")->AddComponent<Player::VideoPlayerController>();
    video->Init(false, {}, nullptr);
    int starts = 0, ends = 0;
    video->onVideoStartPlayAction = [&](const std::string&) { ++starts; };
    video->onFinishPlayingAction = [&] { ++ends; };
    // The film lasts 0.5 seconds. After 1 second it is over before the first absence. After 0.3 it
    // ends during the 0.4 seconds that follow the first return, so the second absence finds it
    // over. In the last case the object is hidden on return, and the film can end only when it is
    // shown again.
    const std::pair<double, bool> cases[] = {{1, false}, {0.3, false}, {0.3, true}};
    for (const auto& [leavesAfter, isHidden] : cases) {
        starts = ends = 0;
        video->Play(std::string("a.mp4"));
        Play(leavesAfter);
        for (int absence = 0; absence < 2; ++absence) {
            Application::SetPaused(true);
            Play(0.1);
            Application::SetPaused(false);
            video->gameObject().SetActive(!isHidden);
            Play(0.4);
            EXPECT_FALSE(video->IsPlaying());
        }
        video->gameObject().SetActive(true);
        Play(1);
        // However often the player leaves, one Play gives one start and one end.
        EXPECT_EQ(std::pair(starts, ends), std::pair(1, 1));
    }
}

TEST_ALONE(SampleGame, AHiddenVideoAlsoWaitsForThePlayerToComeBack)
{
    VideoClip::Add("a.mp4", {.length = 60});
    const Ref<GameObject> window = GameObject::Create("Window");
    const auto video = window->AddComponent<VideoPlayerController>();
    video->_displayUGUI = window->AddComponent<RawImage>();
    video->PreloadLocalVideoFile("a.mp4", false, true);
    video->Play();
    Play(0.5);
    // The first round hides the window before the application pauses, the second while it is
    // paused. In both, the window is still hidden when the application returns, so the film may go
    // on only once the window is shown.
    for (const bool hidesBefore : {true, false}) {
        if (hidesBefore) window->SetActive(false);
        Application::SetPaused(true);
        Play(0.1);
        EXPECT_FALSE(video->IsPlaying());
        window->SetActive(false);
        Application::SetPaused(false);
        Play(0.1);
        window->SetActive(true);
        Play(0.1);
        EXPECT_TRUE(video->IsPlaying());
    }
}

TEST_ALONE(SampleGame, AVideoMayBePausedBeforeItBegins)
{
    VideoClip::Add("a.mp4", {.length = 60});
    for (const GraphicsApi api : {GraphicsApi::Vulkan, GraphicsApi::OpenGLES3}) {
        DeviceCaps::current().api = api;
        const auto video = GameObject::Create("Video")->AddComponent<Player::VideoPlayerController>();
        video->Init(false, {}, nullptr);
        for (int i = 0; i < 2; ++i) {  // on OpenGL the second waits for the end of the first
            video->Play(std::string("a.mp4"));
            // No frame passes between Play and Pause, so the request to pause has to be kept until
            // the film is ready and must then hold it back.
            video->Pause();
            Play(0.5);
            EXPECT_FALSE(video->IsPlaying());
            video->Resume();
            Play(0.5);
            EXPECT_TRUE(video->IsPlaying());
        }
    }
}

TEST_ALONE(SampleGame, AVideoThatIsDestroyedForItsErrorReportsNoEnd)
{
    VideoClip::Add("broken.mp4", {.length = 9, .failAt = 1.5});
    const auto video = GameObject::Create("Video")->AddComponent<Player::VideoPlayerController>();
    video->Init(false, {}, nullptr);
    std::string heard;
    video->onVideoStartPlayAction = [&](const std::string&) { heard += "start "; };
    video->onFinishPlayingAction = [&] { heard += "end "; };
    video->onError = [&] {
        heard += "error ";
        // The controller destroys its own object from inside the error call. Tearing down the
        // player afterwards must add no "end" to the text.
        DestroyNow(&video->gameObject());
    };
    video->Play(std::string("broken.mp4"));
    Play(2);
    EXPECT_EQ(heard, "start error ");
}

TEST_ALONE(SampleGame, ASecondControllerTakesOverWhatPlays)
{
    VideoClip::Add("a.mp4", {.length = 60});
    // The argument says whether the controller takes over a film that another one is already
    // playing.
    const auto create = [](bool takesOver) {
        const auto video = GameObject::Create("Video")->AddComponent<Player::VideoPlayerController>();
        video->Init(takesOver, {}, nullptr);
        return video;
    };
    const auto first = create(false), second = create(true);
    first->Play(std::string("a.mp4"));
    EXPECT_FALSE(second->IsPlaying());
    // PlayFake joins the running film without starting one, so both controllers now report that
    // they play.
    second->PlayFake();
    Play(0.5);
    EXPECT_TRUE(first->IsPlaying() && second->IsPlaying());
    second->Play(std::string("a.mp4"));
    Play(0.5);
    EXPECT_FALSE(first->IsPlaying());
    // The film now belongs to the second controller, so a Stop from the first must not touch it.
    first->Stop();
    EXPECT_TRUE(second->IsPlaying());

    const auto speeds = [] { return std::ranges::count(JavaHost::calls(), "SetSpeed", &JavaHost::Call::method); };
    // None of these is passed on, and two are logged as out of range. Since 0.49 and 3.1 are
    // accepted below, the limits lie between 0.48 and 0.49 and between 3.1 and 3.2, and 1.1 is
    // dropped without a log entry.
    for (const float speed : {1.1f, 0.48f, 3.2f}) second->SetSpeed(speed);
    EXPECT_EQ(speeds(), 0);
    EXPECT_EQ(log.Take("播放器限速超过范围"), 2);
    for (const float speed : {1.2f, 0.49f, 3.1f}) second->SetSpeed(speed);
    EXPECT_EQ(speeds(), 3);
    // Half of sixty seconds is 30,000 milliseconds, and the new place can be read at once, before
    // a frame is played.
    second->SeekByPercent(0.5f);
    EXPECT_NEAR(second->GetCurrentTimeMs(), 30'000, 100);
}
