#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string>

namespace Live::Engine::TarnPlayer
{

enum class TarnPlayMode : int { None, ForWard, BackGround, NewBackGround };

struct PlayerSettings {
    bool hardwareDecode = true;
    Ref<Shader> yuv;  // converts the colours on Vulkan
    TarnPlayMode playMode = TarnPlayMode::ForWard;
    bool isBackGroundTop = false;
    Ref<GameObject> gameObject;  // the owner's
};

/// What to play: a file or an address with its agent, or a live stream with the player's account.
struct PlayRequest {
    std::string url, src, ezk;
    int64_t uid = 0;
    std::string sid, strVbr, strLogExtraInfo;
    bool isFree = false;
    std::string agent;
    bool isFromAssets = false;  // the path lies inside the application
};

/// A back end that decodes videos. Times are milliseconds; while nothing plays, queries give false, 0 or an empty text.
class TarnPlayer : public Shared
{
public:
    explicit TarnPlayer(PlayerSettings settings) : settings(std::move(settings)) {}

    /// Makes the back end for the mode and the graphics device; with `fake` it returns the last one made.
    static Held<TarnPlayer> Init(bool fake, const PlayerSettings& settings);
    static inline int stopRender = 1;  // 1: the camera is captured in every second frame only

    int Play(PlayRequest request);                                // returns the new play index
    int PlayVFS(std::string_view url, int offset, int fileSize);  // no back end can: it throws
    int GetUrlIndex() const { return index; }
    const std::string& GetUrl() const { return request.url; }
    virtual TarnPlayMode GetTarnPlayMode() const { return settings.playMode; }

    virtual void Stop() = 0;  // frees the platform's player and the textures
    virtual void Pause() = 0;
    virtual void Resume() = 0;
    virtual void Seek(float fraction) = 0;
    virtual void SetLoop(bool loop) = 0;
    virtual void SetSpeed(float speed) = 0;
    virtual void MuteAudio(bool mute) = 0;
    virtual void SetVolume(float volume) = 0;

    virtual bool IsPlaying() = 0;
    virtual bool IsError() { return false; }
    virtual int GetCurrentTime() = 0;
    virtual int GetWholeTime() = 0;
    virtual bool GetMediaCodec() { return false; }
    virtual std::string GetGLESVersion() { return {}; }

    // ---- Bit rates, by name.
    virtual void SetVbrName(std::string_view vbrName) {}
    virtual std::string GetCurrentVbr() { return {}; }
    virtual std::string GetVbrlist() { return {}; }

    // ---- Frames.
    virtual void UpdateVideoTexture() {}
    Ref<Texture> CurTexture() { return IsPlaying() ? frame : nullptr; }
    virtual int GetWidth() = 0;
    virtual int GetHeight() = 0;
    virtual bool NeedFlip() { return false; }
    virtual void FakeResetShader(Shader* yuv) {}

    // ---- The newer background player shows a camera's picture together with the video.
    virtual void SetCamera(Ref<Camera> camera) {}
    virtual void SetNewCamera(Ref<Camera> camera) {}
    virtual void ChangeCamera() {}
    virtual void SetVideoViewTop(bool top) {}
    virtual void SetSRBGMaterial(Ref<Material> material) {}

protected:
    virtual void Begin() = 0;  // plays `request`
    std::string TextureName(std::string_view part = {}) const;

    const PlayerSettings settings;
    PlayRequest request;
    Ref<Texture> frame;

private:
    int index = 0;
};

/// Destroys what a reference points to, if anything, and empties the reference.
template <class T>
void Discard(Ref<T>& object)
{
    DestroyLater(std::exchange(object, nullptr).Get());
}

}
