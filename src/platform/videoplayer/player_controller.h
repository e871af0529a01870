#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"
#include "platform/videoplayer/tarn_player.h"

namespace Player
{
using namespace ClientNames;
using Live::Engine::TarnPlayer::PlayerSettings, Live::Engine::TarnPlayer::PlayRequest, Live::Engine::TarnPlayer::TarnPlayer;

enum class AspectRatio : int { NoScaling, FitVertically, FitHorizontally, FitInside, FitOutside, Stretch };

/// The scale and offset with which the composite shader reads a video. Ratios are width by height.
Vector4 GetScaleAndOffset(AspectRatio mode, bool blackAlpha, bool flip, float videoRatio, float targetRatio);

/// The size of a texture in a rectangle's shape: the rectangle's own, or the smallest that holds a smaller video.
std::pair<int, int> GetRectSize(int videoWidth, int videoHeight, int rectWidth, int rectHeight);

/// Whether a video counts as paused. It still does for a moment after resuming, until the decoder runs again.
class PauseState
{
public:
    bool isStopped = false, isPaused = false;

    void Resume();
    bool IsPause() const;

private:
    double resumeTime = 0;
    int resumeFrame = 0;
};

/// Owns a back end, draws its frames into the owner's texture, and reports start, progress and end. Once another controller has
/// played on the same back end, this one leaves it alone.
class VideoPlayerController : public Component
{
public:
    AspectRatio aspectRatio = AspectRatio::FitInside;
    Ref<RenderTexture> renderTexture;  // the owner's
    bool leaveStop = true;             // the video ends with this component
    bool blackAlpha = false;           // colour and alpha lie side by side in the frame
    bool useOnceRender = false;        // the owner draws with the composite material, at the following size
    int onceRenderWidth = 0, onceRenderHight = 0;

    Callback<void(float currentMs, float durationMs)> onVideoProgressUpdateAction;
    Callback<void(const std::string& url)> onVideoStartPlayAction;
    Callback<void(int width, int height)> onSetRenderTextureAction;  // asks for `renderTexture`
    Callback<void()> onFinishPlayingAction;
    Callback<void()> onError;  // in every frame while it lasts

    /// Adds a controller that plays in the foreground, with the game's composite material.
    static Ref<VideoPlayerController> AddTo(GameObject& object, Ref<Shader> yuv);
    void Init(bool fake, PlayerSettings settings, const Material* videoComposite);  // only the first call counts
    const Held<TarnPlayer>& backEnd() const { return player; }                      // for bit rates and cameras

    void Play(std::string url);  // a file or an address
    void Play(PlayRequest stream);
    void PlayFake();  // takes over what plays on a shared back end
    void Stop();
    void Pause();
    void Resume();
    void Seek(float timeMs);
    void SeekByPercent(float fraction);
    void SetLoop(bool loop);
    void SetSpeed(float speed);
    void MuteAudio(bool mute);
    void SetVolume(float volume);
    void UpdateBackGround(bool enable) { composesOnce = enable; }

    bool IsCurrentStopAction() const { return player && player->GetUrlIndex() == urlIndex; }
    bool IsPlaying() const { return IsCurrentStopAction() && player->IsPlaying(); }
    bool IsPause() const { return player && pause.IsPause(); }
    int GetDurationMs() const { return IsCurrentStopAction() ? player->GetWholeTime() : 0; }
    float GetCurrentTimeMs() const { return IsCurrentStopAction() ? static_cast<float>(player->GetCurrentTime()) : 0; }
    int GetWidth() const { return player ? player->GetWidth() : 0; }
    int GetHeight() const { return player ? player->GetHeight() : 0; }
    bool NeedFlip() const { return player && player->IsPlaying() && player->NeedFlip(); }
    bool GetMediaCodec() const { return player && player->IsPlaying() && player->GetMediaCodec(); }
    Ref<Texture> CurTexture() const { return player ? player->CurTexture() : nullptr; }
    Ref<Material> GetVideoCompositeMaterial() const { return composite; }

    void Update() override;
    void OnShelved();
    void OnDestroy() override;

    static void Describe(TypeBuilder<VideoPlayerController>& t);

private:
    void OnPauseChanged(bool isPaused);
    void Request(PlayRequest request);
    void Compose();
    void Fit(int width, int height);

    Held<TarnPlayer> player;
    Ref<Material> composite;
    std::string url;
    int urlIndex = -1;
    PauseState pause;
    bool isInitialised = false, isForward = false, composesOnce = false;
    bool hasFrame = false, hasStarted = false;  // since the last request
    bool isLooping = false, isMute = false, isInBackground = false;
    float volume = 1, speed = 1;
    int lastWidth = 0, lastHeight = 0;
    Vector4 placement{1, 1, 1, 1};
};

}
