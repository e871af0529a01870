/*
 * Declares players that steer a Java wrapper object, on top of one base that holds it.
 * AndroidPlayer turns the common controls into calls by name: Ask calls the wrapper if there is
 * one, and Steer also checks CanSteer first. The subclasses differ in where the picture ends up:
 * in a shared texture, in a render texture joined from planes, or in a view outside the game. They
 * drop the wrapper in Stop, so controls built on Ask do nothing until the next start has made a
 * new one.
 */
#pragma once

#include "host/kits/java.h"
#include "host/scene/routine.h"
#include "platform/videoplayer/tarn_player.h"

namespace Live::Engine::TarnPlayer
{

/// The base of the players that drive a wrapper object on the phone's side.
class AndroidPlayer : public TarnPlayer
{
public:
    using TarnPlayer::TarnPlayer;

    void Pause() override { Ask("Pause"); }
    void Resume() override { Ask("Resume"); }
    void Seek(float fraction) override { Steer("Seek", fraction); }
    void SetLoop(bool loop) override { Ask("SetLoop", loop); }
    void SetSpeed(float speed) override { Steer("SetSpeed", speed); }
    void MuteAudio(bool mute) override { Ask("MuteAudio", mute); }
    void SetVolume(float volume) override { Ask("SetVolume", volume); }

    bool IsPlaying() override { return Ask<bool>("IsPlaying"); }
    bool IsError() override { return Ask<bool>("IsError"); }
    // Java returns a long here, and asking for an int would look for another method; the value has
    // to fit an int after that.
    int GetCurrentTime() override { return static_cast<int>(Steer<int64_t>("GetCurrentTime")); }
    int GetWholeTime() override { return static_cast<int>(Steer<int64_t>("GetWholeTime")); }
    bool GetMediaCodec() override { return Ask<bool>("GetIsMediaCodec"); }
    std::string GetGLESVersion() override;

    void SetVbrName(std::string_view) override { throw std::logic_error("SetVbrName is not implemented"); }
    std::string GetCurrentVbr() override { return Steer<std::string>("GetVbrName"); }
    std::string GetVbrlist() override { return Steer<std::string>("GetVbrList"); }

protected:
    // Without a wrapper the answer is R's default: false, 0 or an empty string.
    template <class R = void, class... A>
    R Ask(std::string_view method, const A&... args) const
    {
        return wrapper ? wrapper.Call<R>(method, args...) : R();
    }
    template <class R = void, class... A>
    R Steer(std::string_view method, const A&... args)
    {
        return CanSteer() ? Ask<R>(method, args...) : R();
    }
    // Returns false while the wrapper can't take a seek, a speed or a question about time or
    // stream; Steer then skips the call and yields a default.
    virtual bool CanSteer() { return true; }
    void SetInfo() const;
    static RoutineRef StartOnHost(Routine routine);  // which outlives scenes and owners

    JavaObject wrapper;  // empty while stopped
};

/// The phone's side draws the frames into one texture.
class TarnPlayerAndroidOpenGL : public AndroidPlayer
{
public:
    using AndroidPlayer::AndroidPlayer;

    void Stop() override;
    void Pause() override;
    void Resume() override;
    void MuteAudio(bool mute) override;
    void UpdateVideoTexture() override;
    int GetWidth() override { return Ask<int>("GetVideoWidth"); }
    int GetHeight() override { return Ask<int>("GetVideoHeight"); }
    // Pictures decoded in software need the flip. While stopped, Ask yields false, so this is true
    // then, too.
    bool NeedFlip() override { return !Ask<bool>("GetHardwareDecode"); }

private:
    // The values go to the native library as part of the event number, so their order must stay,
    // and they must stay below 10.
    enum class Step { Init, Load, TakeTexture, Draw, UnLoad, Destroy };

    void Begin() override;
    Routine BeginWhenClosed();
    static Routine ReleaseLater(JavaObject wrapper, Ref<Texture2D> texture);
    void Run(Step step, const char* methodWithoutRenderThread);
    void RunPluginEventOnGLThread(Step step);
    bool MakeTexture();

    static inline int closedInFrame = 0;  // no player starts before it
    int managerId = 0, lastTextureId = 0;
    bool isPaused = false, isMuted = false;  // perhaps before the start
    Ref<Texture2D> texture;
    RoutineRef starting;
};

/// The phone decodes in software into three planes, which a shader joins into a render texture.
class TarnPlayerAndroidVulkan : public AndroidPlayer
{
public:
    using AndroidPlayer::AndroidPlayer;

    void Stop() override;
    void UpdateVideoTexture() override;
    // A 1920x1080 video at angle 90 reports 1080x1920; without a picture both sizes are 0.
    int GetWidth() override { return CurTexture() ? (IsTurned() ? height : width) : 0; }
    int GetHeight() override { return CurTexture() ? (IsTurned() ? width : height) : 0; }
    void FakeResetShader(Shader* yuv) override;

private:
    void Begin() override;
    bool IsTurned() const { return angle != 0 && angle != 180; }
    void Upload(size_t plane, intptr_t address, int planeWidth, int planeHeight);

    // As decoded, before the turn by `angle`.
    int width = 0, height = 0, angle = 0;
    Ref<Material> material;
    Ref<Texture2D> planes[3];  // Y, U and V
    Ref<RenderTexture> target;
};

/// The phone shows the video in a view of its own, behind or above the game's.
class TarnPlayerAndroidBackGround : public AndroidPlayer
{
public:
    using AndroidPlayer::AndroidPlayer;

    TarnPlayMode GetTarnPlayMode() const override { return TarnPlayMode::BackGround; }
    void Stop() override;
    int GetWidth() override;
    int GetHeight() override;
    std::string GetGLESVersion() override;

protected:
    // An override must also set `wrapper`, which Begin uses right afterwards.
    virtual JavaObject CreateWrapper();  // returns the helper that this wrapper needs, if any
    void CreateSized(std::string_view className);

private:
    void Begin() override;
    // Seek and SetSpeed are dropped while nothing plays, and the times read 0, so a caller has to
    // repeat them once the video runs.
    bool CanSteer() override { return IsPlaying(); }
};

/// Also sends a camera's picture to the phone's side.
class NewTarnPlayerAndroidBackGround : public TarnPlayerAndroidBackGround
{
public:
    using TarnPlayerAndroidBackGround::TarnPlayerAndroidBackGround;

    void Stop() override;
    // Takes effect at the next Render, whereas SetNewCamera waits for the first ChangeCamera.
    void SetCamera(Ref<Camera> value) override { camera = value; }
    void SetNewCamera(Ref<Camera> value) override;
    void ChangeCamera() override;
    void SetVideoViewTop(bool top) override { Ask("SetVideoViewTop", top); }
    // Used to copy the camera's picture until ChangeCamera clears it.
    void SetSRBGMaterial(Ref<Material> material) override { conversion = material; }

private:
    JavaObject CreateWrapper() override;
    Routine SendTextureToAndroidInternal();
    void Render();
    void CopyData(int playIndex, const Readback& pixels);

    Ref<Camera> camera, newCamera;
    // Stays true from the first ChangeCamera on, also across Stop.
    bool hasChangedCamera = false;
    Ref<Material> conversion;
    Ref<RenderTexture> captureRT;
    RoutineRef capturing;
};

}
