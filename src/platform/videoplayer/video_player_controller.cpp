/*
 * Plays videos in the interface and in the scene, in both cases through a
 * Player::VideoPlayerController that Init adds to the owner's object. The interface owner lends
 * the player a texture, shows it in a raw image and fits the image to the video. The scene owner
 * only starts and stops; a renderer on the same object fetches the current frame in LateUpdate and
 * puts it on a material. Both owners stop the old video and set their callbacks before each
 * request.
 */
#include "platform/videoplayer/video_player_controller.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/device/host_paths.h"
#include "host/device/screen_info.h"
#include "host/net/url.h"
#include "host/object/describe.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_scaler.h"
#include "host/ui/image.h"
#include "platform/live/live_setting.h"
#include "resources/resources_manager.h"

#include <filesystem>

namespace Draxen
{

using Manager::ResourcesManager;

void VideoOwner::Init()
{
    // Awake, SetLoop, PreloadLocalVideoFile and the scene renderer may each call this, in whatever
    // order, and still only one player is added.
    if (player) return;
    player = Player::VideoPlayerController::AddTo(gameObject(), yuv_shader);
    player->onVideoProgressUpdateAction = Call(this, &VideoOwner::ProcessVideoProgressUpdate);
}

void VideoOwner::ProcessVideoProgressUpdate(float current, float duration)
{
    const std::pair progress{current, duration};
    // The exchange stores the new pair and returns the old one, so a paused video that reports
    // 1000 of 5000 in every frame reaches scripts once.
    if (std::exchange(lastProgress, progress) != progress) OnVideoProgressUpdate(current, duration);
}

// Works on the concrete type because SetLoop, Pause and the others taken from T are declared by
// each owner and not by VideoOwner.
template <class T>
static void DescribeOwner(TypeBuilder<T>& t)
{
    t.template Saved<Access::None>("yuv_shader", &VideoOwner::yuv_shader);
    t.Method("Seek", &VideoOwner::Seek);
    t.Method("SeekByPercent", &VideoOwner::SeekByPercent);
    t.Method("IsPlaying", &VideoOwner::IsPlaying);
    t.Method("SetLoop", &T::SetLoop);
    t.Method("Pause", &T::Pause);
    t.Method("MuteAudio", &T::MuteAudio);
    t.Method("SetVolume", &T::SetVolume);
    t.Method("GetCurrentTimeMs", &T::GetCurrentTimeMs);
    t.Method("GetDurationMs", &T::GetDurationMs);
    t.template Method<Access::None>("OnShelved", &T::OnShelved);
}

// ---- In the interface

void VideoPlayerController::Awake()
{
    Init();
    Application::focusChanged.Add(this, &VideoPlayerController::OnFocusChanged);  // also while it is hidden
}

bool VideoPlayerController::PreloadLocalVideoFile(std::string_view path, bool, bool isUrl)
{
    Init();
    url = path;
    if (isUrl || ResourcesManager::GetAssetsExtraFilePath(path, url) != ResourcesManager::LoadMethod::None) return true;
    // The offset is a bool: 1 with a leading slash and 0 without, so "/a/b.mp4" and "a/b.mp4" both
    // become "a/b.mp4" before the data folder is put in front.
    const std::string_view name = path.substr(path.starts_with('/'));
    url = HostPaths::StaysBelow(name) ? Format("{0}/{1}", Utility::PUtil::persistentDataPath(), name) : "";
    return std::filesystem::is_regular_file(url);
}

void VideoPlayerController::Play()
{
    // Stop marks the state as stopped, so the flags can be cleared only after it.
    Stop();
    if (!player) return;
    lastProgress = {};
    // Makes LateUpdate size the image again, even if the new video has the shape of the last.
    lastSize = {};
    pause.isStopped = pause.isPaused = false;
    GameLog::Debug("VideoPlayerController plays {0}", Url::WithoutQuery(url));
    player->onSetRenderTextureAction = Call(this, &VideoPlayerController::SetRenderTexture);
    player->onVideoStartPlayAction = Call(this, &VideoPlayerController::ProcessVideoReadyToPlay);
    player->onFinishPlayingAction = Call(this, &VideoPlayerController::ProcessFinishPlayingAction);
    // LateUpdate gives the image itself the video's shape, so the picture needs no bars within the
    // texture.
    player->aspectRatio = Player::AspectRatio::Stretch;
    player->Play(url);
}

void VideoPlayerController::Stop()
{
    pause.isStopped = true;
    if (!player) return;
    // Only the player lets go of the texture. The target stays, and SetRenderTexture lends it
    // again for the next video.
    player->renderTexture = nullptr;
    player->Stop();
}

void VideoPlayerController::Pause()
{
    pause.isPaused = true;
    if (player) player->Pause();
}

void VideoPlayerController::Resume()
{
    pause.Resume();
    if (player) player->Resume();
}

void VideoPlayerController::MuteAudio(bool mute)
{
    // Kept apart from the player's own state, since OnFocusChanged needs the owner's choice when
    // the focus returns.
    isMute = mute;
    if (player) player->MuteAudio(mute);
}

void VideoPlayerController::SetVolume(float value)
{
    volume = value;
    // Otherwise a return of the focus would mute a video that has been given a volume since. A
    // volume of 0 leaves the choice as it was.
    if (value > 0) isMute = false;
    if (player) player->SetVolume(value);
}

void VideoPlayerController::SetRenderTexture(int width, int height)
{
    // The size of the first request holds until OnShelved: if that was 640 by 360, a later request
    // for 1920 by 1080 gets the same 640 by 360 texture.
    if (!target) {
        target = New<RenderTexture>(width, height, 0);
        target->name = "VideoRenderTexture";
    }
    player->renderTexture = target;
    _displayUGUI->SetTexture(target.Get());
}

void VideoPlayerController::ProcessVideoReadyToPlay(const std::string&)
{
    _displayUGUI->SetTexture(player->renderTexture.Get());
    _displayUGUI->SetColor(Color::White);
    // Handlers get a copy, because one that chooses another video changes the member while the
    // text is still in use.
    OnVideoReadyToPlay(std::string(url));
    if (_displayUGUI) _displayUGUI->gameObject().SetActive(true);
}

void VideoPlayerController::LateUpdate()
{
    if (!IsPlaying()) return;
    if (hideImageBeforeVideoAttach) _displayUGUI->gameObject().SetActive(static_cast<bool>(_displayUGUI->texture()));
    const int width = player->GetWidth(), height = player->GetHeight();
    // The size can be unknown at first, and a height of 0 must not reach the division below.
    if (width <= 0 || height <= 0) return;
    const Vector2 size = FittedSize(static_cast<float>(width) / static_cast<float>(height));
    if (std::exchange(lastSize, size) != size) _displayUGUI->rectTransform().SetSizeDelta(size);
}

/// The bound rectangle and the canvas may change theirs, such as when the player turns the phone.
Vector2 VideoPlayerController::FittedSize(float ratio) const
{
    if (bindRect && !isFullVideo) {
        const Rect room = bindRect->rect();
        // The greatest height at which the video still fits: a 400 by 400 rectangle and a ratio of
        // 2 give min(400, 200), so the image is 400 by 200.
        const float height = std::min(room.height, room.width / ratio);
        return {height * ratio, height};
    }
    const auto scaler = gameObject().InParents<CanvasScaler>();
    // With no scaler to reckon from, the image keeps the size it has.
    if (!scaler) return _displayUGUI->rectTransform().sizeDelta();
    const float screenRatio = static_cast<float>(ScreenInfo::width) / static_cast<float>(ScreenInfo::height);
    const Vector2 reference = scaler->referenceResolution;
    // Any match value other than 1 is treated as matching the width: a reference width of 1080 on
    // a screen with ratio 0.5 gives a canvas height of 2160.
    const float canvasHeight = scaler->matchWidthOrHeight == 1 ? reference.y : reference.x / screenRatio;
    const float byWidth = canvasHeight * screenRatio / ratio;
    // With a canvas height of 1000, a screen ratio of 2 and a video ratio of 1.6, byWidth is 1250.
    // The smaller height gives 1600 by 1000, all within the canvas; the larger gives 2000 by 1250,
    // which covers it and runs over at the height.
    const float height = isFullVideo ? std::min(canvasHeight, byWidth) : std::max(canvasHeight, byWidth);
    return {height * ratio, height};
}

void VideoPlayerController::OnFocusChanged(bool hasFocus)
{
    if (!player || !(muteBackground || isSilencedAway)) return;
    isSilencedAway = !hasFocus;
    // Losing the focus mutes the player without touching isMute, so on return a video the owner
    // had muted stays silent and another is heard again.
    player->MuteAudio(!hasFocus || isMute);
    if (hasFocus) player->SetVolume(volume);
}

void VideoPlayerController::OnShelved()
{
    // Must come before the discard, as it takes the texture away from the player.
    Stop();
    Live::Engine::TarnPlayer::Discard(target);
    url.clear();
    bindRect = nullptr;
    isMute = false;
    volume = 1;
}

void VideoPlayerController::Describe(TypeBuilder<VideoPlayerController>& t)
{
    using Self = VideoPlayerController;
    t.Name("Draxen.VideoPlayerController").Base<Component>();
    DescribeOwner(t);
    t.Saved<Access::None>("_displayUGUI", &Self::_displayUGUI);
    t.Saved<Access::None>("hideImageBeforeVideoAttach", &Self::hideImageBeforeVideoAttach);
    t.Saved("isFullVideo", &Self::isFullVideo);
    t.Field<Access::Write>("OnVideoProgressUpdate", &VideoOwner::OnVideoProgressUpdate);
    t.Field<Access::Write>("OnVideoReadyToPlay", &Self::OnVideoReadyToPlay);
    t.Field<Access::Write>("OnFinishedPlaying", &Self::OnFinishedPlaying);
    t.Method("PreloadLocalVideoFile", &Self::PreloadLocalVideoFile);
    t.Method("Play", &Self::Play);
    t.Method("Resume", &Self::Resume);
    t.Method("IsPause", &Self::IsPause);
    t.Method("MuteBackgroundAudio", &Self::MuteBackgroundAudio);
}

// ---- In the scene

bool SceneVideoPlayerController::Prepare()
{
    // Shared start of both Play overloads, which do nothing if this returns false.
    Stop();
    if (!player) return false;
    player->onVideoStartPlayAction = Call(this, &SceneVideoPlayerController::ProcessVideoReadyToPlay);
    player->onFinishPlayingAction = Call(this, &SceneVideoPlayerController::ProcessFinishPlayingAction);
    player->useOnceRender = true;
    // SetLoop only stores the choice; it reaches the player here, so a change during a video waits
    // for the next one.
    player->SetLoop(isLoop);
    return true;
}

void SceneVideoPlayerController::Play(std::string url, bool)
{
    if (Prepare()) player->Play(url);
}

void SceneVideoPlayerController::Play(std::string url, std::string, std::string ezk, int64_t uid, std::string sid,
                                      std::string strVbr, std::string strLogExtraInfo)
{
    // The stream's src comes from LiveSetting and not from the caller's second argument.
    if (Prepare()) player->Play(Player::PlayRequest{url, Live::LiveSetting::src, ezk, uid, sid, strVbr, strLogExtraInfo});
}

void SceneVideoPlayerController::Stop()
{
    if (player) player->Stop();
    // Lets the next video report its resolution even if it equals the last one.
    lastSize = {};
}

void SceneVideoPlayerController::OnShelved()
{
    Stop();
    isLoop = false;
}

void SceneVideoPlayerController::Update()
{
    if (!IsPlaying()) return;
    const std::pair size{player->GetWidth(), player->GetHeight()};
    // The stored pair starts as 0 and 0, so a size that is not known yet brings no call, and 1280
    // by 720 then brings one.
    if (std::exchange(lastSize, size) != size) onResolutionChangeAtion(size.first, size.second);
}

void SceneVideoPlayerController::Describe(TypeBuilder<SceneVideoPlayerController>& t)
{
    using Self = SceneVideoPlayerController;
    using Text = std::string;
    t.Name("Draxen.SceneVideoPlayerController").Base<Component>();
    DescribeOwner(t);
    t.Field<Access::Write>("onVideoStartPlayAction", &Self::onVideoStartPlayAction);
    t.Method("Init", &VideoOwner::Init);
    // Overload names the signature, since the address of Play alone would be ambiguous.
    t.Method("Play", Overload<void(Text, bool)>(&Self::Play));
    t.Method("Play", Overload<void(Text, Text, Text, int64_t, Text, Text, Text)>(&Self::Play));
    t.Method("Stop", &Self::Stop);
    t.Method("CurTexture", &Self::CurTexture);
    t.Method("NeedFlip", &Self::NeedFlip);
}

void SceneVideoPlayerRenderer::Init()
{
    // Set before the lookups, so a missing controller is not looked for again until OnShelved
    // clears the flag.
    if (std::exchange(isInitialised, true)) return;
    if (const auto renderer = gameObject().GetComponent<MeshRenderer>()) material = renderer->material();
    controller = gameObject().GetComponent<SceneVideoPlayerController>();
    if (!controller) return;
    // This object may start before the controller has woken; if Awake already ran, the call
    // returns at once.
    controller->Init();
    if (material) UpdateTextureFlip();
}

void SceneVideoPlayerRenderer::Start()
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onSceneVideoPlayerRendererStart");
}

void SceneVideoPlayerRenderer::LateUpdate()
{
    if (!controller || !material) return;
    const Ref<Texture> now = controller->CurTexture();
    if (!now) return KeepPicture();
    frame = now;
    material->SetMainTexture(now.Get());
    if (controller->NeedFlip() != isFlipped) UpdateTextureFlip();
}

void SceneVideoPlayerRenderer::KeepPicture()
{
    // Emptying the reference means that later frames without a video return below instead of
    // copying again.
    const Ref<Texture> last = std::exchange(frame, nullptr);
    // If the material shows something else by now, that picture is left in place.
    if (!last || !material || material->mainTexture() != last) return;
    Live::Engine::TarnPlayer::Discard(lastPicture);
    lastPicture = New<RenderTexture>(last->width(), last->height(), 0);
    Graphics::Blit(last.Get(), lastPicture.Get());
    material->SetMainTexture(lastPicture.Get());
}

void SceneVideoPlayerRenderer::UpdateTextureFlip()
{
    isFlipped = controller->NeedFlip();
    GameLog::Debug("SceneVideoPlayerRenderer needFlip:{0}", isFlipped);
    // A scale of -1 with an offset of 1 reads v at 1 - v, so 0.25 is taken from 0.75 and the
    // picture is turned upside down.
    material->SetTextureScale("_MainTex", {1, isFlipped ? -1.0f : 1});
    material->SetTextureOffset("_MainTex", {0, isFlipped ? 1.0f : 0});
}

void SceneVideoPlayerRenderer::OnShelved()
{
    Live::Engine::TarnPlayer::Discard(lastPicture);
    frame = nullptr;
    // The next Init then looks up the material and controller again and sets the flip afresh.
    isInitialised = isFlipped = false;
}

void SceneVideoPlayerRenderer::OnDestroy()
{
    Live::Engine::TarnPlayer::Discard(lastPicture);
    if (AppFacade::luaManager) AppFacade::instance().CallLuaFunc("dz.cmd.onSceneVideoPlayerRendererDestroy");
}

void SceneVideoPlayerRenderer::Describe(TypeBuilder<SceneVideoPlayerRenderer>& t)
{
    t.Name("Draxen.SceneVideoPlayerRenderer").Base<Component>();
    t.Method("Init", &SceneVideoPlayerRenderer::Init);
    t.Method<Access::None>("OnShelved", &SceneVideoPlayerRenderer::OnShelved);
}

static const Registered<VideoPlayerController, SceneVideoPlayerController, SceneVideoPlayerRenderer> registered;

}
