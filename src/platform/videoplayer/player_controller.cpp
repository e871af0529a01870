/*
 * Runs one video for a game object and keeps the owner's wishes (loop, mute, volume, speed, pause)
 * apart from the device's player, so they can be sent again when that player is ready. Play leads
 * to Request, which stops the old video and starts the new one; Update then notices errors, the
 * first picture and the end, and calls the listeners. Compose fetches the picture and draws it
 * into the render texture, placed by Fit. Listeners may stop or replace the video, so urlIndex is
 * compared again after calls to them.
 */
#include "platform/videoplayer/player_controller.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/assets/builtin_content.h"
#include "host/device/host_paths.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"

#include <filesystem>

namespace Player
{

static bool IsSwitchedOff()
{
    // The file's mere presence counts. It stops Play by address and, at Init, turns off hardware
    // decoding.
    return std::filesystem::exists(HostPaths::persistentDataPath() + "/notPlay/notPlay.bin");
}

Vector4 GetScaleAndOffset(AspectRatio mode, bool blackAlpha, bool flip, float videoRatio, float targetRatio)
{
    // Maps the target's coordinates to the picture's. With ratios 2 and 1, `wider` is 2: FitInside
    // gives scale {1, 2} and offset {0, -0.5}, which reaches beyond the picture above and below;
    // FitOutside gives {0.5, 1} and {0.25, 0}, which cuts the sides. blackAlpha halves the x
    // values, as colour fills half the frame.
    const float wider = videoRatio / targetRatio, colourWidth = blackAlpha ? 0.5f : 1;
    Vector2 scale{1, 1};
    if (mode == AspectRatio::FitInside)
        scale = wider > 1 ? Vector2{1, wider} : Vector2{1 / wider, 1};
    else if (mode == AspectRatio::FitOutside)
        scale = wider > 1 ? Vector2{1 / wider, 1} : Vector2{1, wider};
    else if (mode != AspectRatio::Stretch || !flip)
        return {1, 1, 0, 0};
    // A scale of -1 gives an offset of 1, so the rows are read from the other end.
    if (flip) scale.y = -scale.y;
    return {scale.x * colourWidth, scale.y, (0.5f - scale.x / 2) * colourWidth, 0.5f - scale.y / 2};
}

std::pair<int, int> GetRectSize(int videoWidth, int videoHeight, int rectWidth, int rectHeight)
{
    if (videoWidth >= rectWidth || videoHeight >= rectHeight) return {rectWidth, rectHeight};
    const auto across = static_cast<float>(rectWidth), up = static_cast<float>(rectHeight);
    // Shrinks the rectangle in its own shape: 640x360 in 1920x1200 takes the larger of 0.333 and
    // 0.3, which gives 640x400.
    const float scale = std::max(static_cast<float>(videoWidth) / across, static_cast<float>(videoHeight) / up);
    return {Mathx::ToInt(scale * across), Mathx::ToInt(scale * up)};
}

void PauseState::Resume()
{
    isPaused = false;
    resumeTime = Time::realtimeSinceStartup();
    resumeFrame = Time::frameCount;
}

bool PauseState::IsPause() const
{
    // For a second and three frames after Resume the video still counts as paused, or Update would
    // take a player that is slow to restart for a finished one.
    return !isStopped && (isPaused || Time::realtimeSinceStartup() - resumeTime <= 1 || Time::frameCount - resumeFrame <= 3);
}

Ref<VideoPlayerController> VideoPlayerController::AddTo(GameObject& object, Ref<Shader> yuv)
{
    static Ref<Material> shared;  // the launcher's films come too early for it
    // Tried again at each call until it loads; the built-in material serves meanwhile.
    if (!shared) shared = Draxen::AppFacade::resManager->LoadAsset<Material>("Shader/Materials/videoComposite.mat", -1);
    const Ref<VideoPlayerController> controller = object.AddComponent<VideoPlayerController>();
    const Ref<Material> composite = shared ? shared : BuiltinContent::Load<Material>("Materials/videoComposite");
    controller->Init(false, {.yuv = yuv}, composite.Get());
    return controller;
}

void VideoPlayerController::Init(bool fake, PlayerSettings settings, const Material* videoComposite)
{
    if (std::exchange(isInitialised, true)) return;
    Application::pauseChanged.Add(this, &VideoPlayerController::OnPauseChanged);  // a hidden video is heard, too
    // A copy of its own, since keyword and placement differ from video to video; OnDestroy
    // discards it.
    composite = videoComposite ? New<Material>(*videoComposite) : New<Material>();
    isForward = settings.playMode == Live::Engine::TarnPlayer::TarnPlayMode::ForWard;
    settings.hardwareDecode = settings.hardwareDecode && !IsSwitchedOff();
    settings.gameObject = &gameObject();
    player = TarnPlayer::Init(fake, settings);
}

void VideoPlayerController::Play(std::string address)
{
    url = std::move(address);
    if (IsSwitchedOff()) return;
    if (blackAlpha && composite) composite->EnableKeyword("_BLACKALPHA");
    const std::string& assets = HostPaths::streamingAssetsPath();
    // A path under the streaming assets is passed relative to them: assets + "/a.mp4" becomes
    // "a.mp4".
    Request({.url = Replace(url, assets + "/", ""), .agent = "TarnSDK", .isFromAssets = url.find(assets) != url.npos});
}

void VideoPlayerController::Play(PlayRequest stream)
{
    url = stream.url;
    Request(std::move(stream));
}

void VideoPlayerController::Request(PlayRequest request)
{
    Stop();
    pause.isStopped = pause.isPaused = false;
    speed = 1;
    if (!player) return;
    urlIndex = player->Play(std::move(request));
    if (isInBackground) player->Pause();  // until the game is back
    player->SetLoop(isLooping);
    MuteAudio(isMute);
    hasStarted = hasFrame = false;
}

void VideoPlayerController::PlayFake()
{
    if (player) urlIndex = player->GetUrlIndex();
}

void VideoPlayerController::Stop()
{
    pause.isStopped = true;
    if (IsCurrentStopAction()) player->Stop();
    // Makes the next video call Fit even if it has the same size.
    lastWidth = lastHeight = 0;
}

void VideoPlayerController::Pause()
{
    if (!IsCurrentStopAction()) return;
    player->Pause();
    pause.isPaused = true;
}

void VideoPlayerController::Resume()
{
    if (!IsCurrentStopAction()) return;
    // In the background only the wish is noted; OnPauseChanged resumes the player later.
    if (!isInBackground) player->Resume();
    player->MuteAudio(isMute);
    pause.Resume();
}

void VideoPlayerController::Seek(float timeMs)
{
    if (!IsCurrentStopAction()) return;
    if (!IsPlaying()) return Log::Write(LogType::Error, "TarnPlayer no seek before player play");
    const auto duration = static_cast<float>(GetDurationMs());
    if (duration == 0) return Log::Write(LogType::Error, "TarnPlayer plays, but its duration is zero");
    // Written as a negation, so that NaN is refused too.
    if (!(timeMs >= 0 && timeMs <= duration)) return Log::Write(LogType::Error, "TarnPlayer player seek out durations");
    player->Seek(timeMs / duration);
}

void VideoPlayerController::SeekByPercent(float fraction)
{
    if (IsCurrentStopAction()) player->Seek(fraction);
}

void VideoPlayerController::SetLoop(bool loop)
{
    if (player) player->SetLoop(loop);
    isLooping = loop;
}

void VideoPlayerController::SetSpeed(float wanted)
{
    constexpr float LeastChange = 0.1001f;  // so that 1.1 counts as no change from 1
    if (!(wanted >= 0.49f && wanted <= 3.1f)) return Log::Write(LogType::Error, "播放器限速超过范围");
    if (IsCurrentStopAction() && std::abs(wanted - speed) > LeastChange) player->SetSpeed(speed = wanted);
}

void VideoPlayerController::MuteAudio(bool mute)
{
    isMute = mute;
    if (!IsCurrentStopAction()) return;
    player->MuteAudio(mute);
    // While muted, SetVolume just stores its value, so it is sent now.
    if (!mute) player->SetVolume(volume);
}

void VideoPlayerController::SetVolume(float value)
{
    volume = value;
    if (IsCurrentStopAction() && !isMute) player->SetVolume(value);
}

void VideoPlayerController::Update()
{
    if (player && player->IsError()) onError();
    if (ended()) return;
    if (!IsPlaying()) {
        if (!hasStarted || !IsCurrentStopAction() || IsPause() || isInBackground) return;
        // Cleared before the listener runs, so the end is told once, and a video started by the
        // listener isn't disturbed.
        hasStarted = false;
        return onFinishPlayingAction();
    }
    const int index = urlIndex;  // any listener may stop this video or play another
    const auto goesOn = [&] { return urlIndex == index && !ended(); };
    if (isForward || composesOnce) Compose();
    if (!goesOn()) return;
    // hasFrame comes from an earlier Update, so the start is told at the second playing one at the
    // earliest.
    if (!hasStarted && hasFrame && IsPlaying()) {
        // A copy, as a listener that plays another video overwrites `url`.
        onVideoStartPlayAction(std::string(url));
        if (!goesOn()) return;
        player->SetLoop(isLooping);
        MuteAudio(isMute);
        if (speed != 1) player->SetSpeed(speed);  // the device's player may not have been there yet
        hasStarted = true;
    }
    hasFrame = true;
}

void VideoPlayerController::Compose()
{
    const int index = urlIndex;
    player->UpdateVideoTexture();
    // With blackAlpha, colour and alpha share the width, so a frame of 1280 pixels shows 640.
    const int width = player->GetWidth() / (blackAlpha ? 2 : 1), height = player->GetHeight();
    if (width > 0 && height > 0 && (width != lastWidth || height != lastHeight)) Fit(width, height);
    if (urlIndex != index || ended()) return;
    onVideoProgressUpdateAction(GetCurrentTimeMs(), static_cast<float>(GetDurationMs()));
    if (urlIndex != index || !composite) return;

    static const PropertyKey drawnByOwner("_MainTex_ST"), copied("_MyMainTex_ST");
    const Ref<Texture> frame = player->CurTexture();
    if (useOnceRender) {
        composite->SetVector(drawnByOwner, placement);
    } else if (renderTexture && frame) {
        composite->SetVector(copied, placement);
        Graphics::Blit(frame.Get(), renderTexture.Get(), composite.Get());
        // Cleared after a real copy; without a frame or a render texture the request stays open.
        composesOnce = false;
    }
}

void VideoPlayerController::Fit(int width, int height)
{
    // Noted before the listener is called, so one that sets no texture isn't asked again until the
    // size changes or the video stops.
    lastWidth = width;
    lastHeight = height;
    if (!useOnceRender && !renderTexture) onSetRenderTextureAction(width, height);
    if (!useOnceRender && !renderTexture) return;
    const auto ratio = [](int across, int up) { return static_cast<float>(across) / static_cast<float>(std::max(up, 1)); };
    const float target =
        useOnceRender ? ratio(onceRenderWidth, onceRenderHight) : ratio(renderTexture->width(), renderTexture->height());
    // If no target size is set, the video's own ratio is used, which leaves it uncropped.
    placement = GetScaleAndOffset(aspectRatio, blackAlpha, player->NeedFlip(), ratio(width, height),
                                  target > 0 ? target : ratio(width, height));
}

void VideoPlayerController::OnPauseChanged(bool isPaused)
{
    isInBackground = isPaused;
    // pause.isPaused is left alone, so the return can tell this pause from the owner's.
    if (isPaused && IsCurrentStopAction()) player->Pause();
    if (!isPaused && !pause.isPaused) Resume();  // what the owner paused stays so
}

/// The next owner of a pooled copy finds no film, and the settings as at first.
void VideoPlayerController::OnShelved()
{
    Stop();
    hasStarted = isLooping = isMute = false;
    volume = 1;
}

void VideoPlayerController::OnDestroy()
{
    // With leaveStop off, the video isn't stopped when this component goes.
    if (leaveStop && IsCurrentStopAction()) player->Stop();
    Live::Engine::TarnPlayer::Discard(composite);
}

void VideoPlayerController::Describe(TypeBuilder<VideoPlayerController>& t)
{
    t.Name("Player.VideoPlayerController").Base<Component>();
    t.Method<Access::None>("OnShelved", &VideoPlayerController::OnShelved);
}

static const Registered<VideoPlayerController> registered;

}
