#pragma once

#include "platform/live/zhi_bo_mgr.h"
#include "platform/videoplayer/player_controller.h"

namespace Live::UGUI
{

/// Plays a live stream or a video into a raw image while the game's music is silent, and tells the scripts about the stream's
/// definitions (bit rates) and shape. Until `Init` it does nothing.
class PlayerCtrl : public Component
{
public:
    using LivePlatform = Game::IM::ZhiBoMgr::LivePlatform;

    Ref<RawImage> m_Texture;
    Ref<Shader> yuv_shader;
    Ref<Text> showText;          // names the decoder; optional
    Ref<Material> yuv_material;  // templates set it, nothing reads it
    float VideoProportion = 1.77777f;

    Callback<void(const std::string& current, const std::string& list)> OnVbrInfoUpdated;
    Callback<void()> OnBeginPlay, OnVbrCompleted, OnSizeChanged;

    void Init(LivePlatform liveType);
    bool IsPlaying() const { return controller && controller->IsPlaying(); }
    void PlayVideo(std::string address);
    void Play(std::string address);  // on other platforms than Tarn it also takes the definitions of the current room
    void Stop();
    void Pause();
    void Resume();
    void SetMute(bool mute);

    void SetVbrValue(std::string vbr, std::string address);  // the address counts on other platforms than Tarn
    void SetVbrName(std::string vbr);
    std::string GetVbrList() const { return controller ? controller->backEnd()->GetVbrlist() : ""; }
    std::string GetCurrentVbr() const { return controller ? controller->backEnd()->GetCurrentVbr() : ""; }
    std::optional<std::string> GetVbr(std::string_view key) const;  // the name to show

    void SetRenderTexture(int width, int height);
    void ProcessVideoReadyToPlay(const std::string& path);

    void LateUpdate() override;  // when the player has the new picture
    void OnDestroy() override;

    static void Describe(TypeBuilder<PlayerCtrl>& t);

private:
    enum class State { Stopped, Paused, Running };

    bool isTarn() const { return playerPlatform == LivePlatform::Tarn; }
    void SetState(State value);
    void SilenceGame(bool silent);
    void PlayTarnStream();
    void PlayTarnStreamAgain();
    void TakeRoomDefinitions();
    bool BeginVbrChange(std::string vbr);
    void UpdateVbr();
    void UpdateVideoProportion();
    void UpdateDecode(bool init);

    Ref<Player::VideoPlayerController> controller;
    Ref<RenderTexture> renderTexture;  // made for the first video, used for all
    State state = State::Stopped;
    bool isMute = false;
    static inline std::vector<Ref<PlayerCtrl>> silencers;  // the panels that are heard in place of the game
    LivePlatform playerPlatform = LivePlatform::Tarn;
    std::string url, currentVbr, vbrList;
    bool needUpdateVbr = false, isVbrChanging = false;
    double lastUpdateTime = 0;
    bool lastDecode = false;  // by hardware
};

}
