#pragma once

#include "platform/videoplayer/player_controller.h"

namespace Draxen
{

/// What the game's two video components share: their player, and the relaying of its progress.
class VideoOwner : public Component
{
public:
    Ref<Shader> yuv_shader;
    Callback<void(float currentMs, float durationMs)> OnVideoProgressUpdate;  // when either changes

    void Awake() override { Init(); }
    void Init();

    // clang-format off
    void Seek(float timeMs) { if (player) player->Seek(timeMs); }
    void SeekByPercent(float percent) { Seek(percent); }  // scripts pass milliseconds here too
    bool IsPlaying() const { return player && player->IsPlaying(); }
    bool HasFailed() const { return player && player->backEnd() && player->backEnd()->IsError(); }
    // clang-format on

protected:
    void ProcessVideoProgressUpdate(float current, float duration);

    Ref<Player::VideoPlayerController> player;
    std::pair<float, float> lastProgress;
};

/// Plays a video into a raw image, and sizes the image to the video's shape.
class VideoPlayerController : public VideoOwner
{
public:
    Ref<RawImage> _displayUGUI;
    bool isFullVideo = false;  // the whole video is seen; otherwise it fills the canvas
    bool hideImageBeforeVideoAttach = false;
    Callback<void(const std::string& url)> OnVideoReadyToPlay;
    Callback<void()> OnFinishedPlaying;

    bool PreloadLocalVideoFile(std::string_view path, bool onBack, bool isUrl);  // chooses what `Play` plays
    void BindToRectTransform(Ref<RectTransform> rt) { bindRect = rt; }           // to fit into
    void Play();
    void Stop();
    void Pause();
    void Resume();
    void SetLoop(bool loop) { Init(), player->SetLoop(loop); }
    void MuteAudio(bool mute);
    void SetVolume(float volume);
    static void MuteBackgroundAudio(bool isMute) { muteBackground = isMute; }

    bool IsPause() const { return player && pause.IsPause(); }
    float GetCurrentTimeMs() const { return IsPlaying() ? player->GetCurrentTimeMs() : 0; }
    float GetDurationMs() const { return IsPlaying() ? static_cast<float>(player->GetDurationMs()) : 0; }
    Ref<RenderTexture> renderTexture() const { return target; }

    void Awake() override;
    void LateUpdate() override;  // when the player has the new picture
    void OnShelved();            // nothing of this owner stays for the next one
    void OnDestroy() override { OnShelved(); }

    static void Describe(TypeBuilder<VideoPlayerController>& t);

private:
    void OnFocusChanged(bool hasFocus);
    void SetRenderTexture(int width, int height);
    void ProcessVideoReadyToPlay(const std::string& path);
    void ProcessFinishPlayingAction() { OnFinishedPlaying(); }
    Vector2 FittedSize(float ratio) const;

    static inline bool muteBackground = false;
    std::string url;
    Ref<RectTransform> bindRect;
    Ref<RenderTexture> target;  // made for the first video, used for all
    Player::PauseState pause;
    bool isMute = false;
    bool isSilencedAway = false;  // by `muteBackground`, which may be off again when the player comes back
    float volume = 1;
    Vector2 lastSize;  // of the image
};

/// Plays a video or a live stream whose frames `SceneVideoPlayerRenderer` shows on a scene object.
class SceneVideoPlayerController : public VideoOwner
{
public:
    Callback<void(const std::string& url)> onVideoStartPlayAction;
    Callback<void()> onFinishPlayingAction;
    Callback<void(int width, int height)> onResolutionChangeAtion;

    void SetLoop(bool loop) { isLoop = loop; }  // for the next video
    void Play(std::string url, bool isLocal);
    void Play(std::string url, std::string src, std::string ezk, int64_t uid, std::string sid, std::string strVbr,
              std::string strLogExtraInfo);
    void Stop();
    // clang-format off
    void Pause() { if (player) player->Pause(); }
    void MuteAudio(bool mute) { if (player) player->MuteAudio(mute); }
    void SetVolume(float volume) { if (player) player->SetVolume(volume); }
    // clang-format on

    float GetCurrentTimeMs() const { return player ? player->GetCurrentTimeMs() : 0; }
    float GetDurationMs() const { return player ? static_cast<float>(player->GetDurationMs()) : 0; }
    Ref<Texture> CurTexture() const { return player ? player->CurTexture() : nullptr; }
    bool NeedFlip() const { return player && player->NeedFlip(); }

    void Update() override;
    void OnShelved();

    static void Describe(TypeBuilder<SceneVideoPlayerController>& t);

private:
    bool Prepare();
    void ProcessVideoReadyToPlay(const std::string& url) { onVideoStartPlayAction(url); }
    void ProcessFinishPlayingAction() { onFinishPlayingAction(); }

    bool isLoop = false;
    std::pair<int, int> lastSize;
};

/// Puts the frames of the controller on its object onto that object's material.
class SceneVideoPlayerRenderer : public Component
{
public:
    void Init();

    void Start() override;
    void LateUpdate() override;                   // after whatever stops the video
    void OnDisable() override { KeepPicture(); }  // which may be while this is hidden
    void OnShelved();
    void OnDestroy() override;

    static void Describe(TypeBuilder<SceneVideoPlayerRenderer>& t);

private:
    void UpdateTextureFlip();
    void KeepPicture();

    Ref<SceneVideoPlayerController> controller;
    Ref<Material> material;
    Ref<Texture> frame;
    Ref<RenderTexture> lastPicture;  // a copy: a player that stops frees its frame at the end of the game's
    bool isInitialised = false, isFlipped = false;
};

}
