/*
 * Keeps the state of the Android recorder: the Java object that Send calls, the cover settings for
 * the next start, and the textures of the Vulkan copy. Settings that need no state are passed
 * straight on by the inline methods. Setup and UnInit of the base class reach Open and Close here
 * after they have called CheckReleased.
 */
#pragma once

#include "host/kits/java.h"
#include "platform/screenrecord/screen_shot.h"

namespace Kerrow::QXV1::ScreenShot
{

/// Records through the phone's recorder. On Vulkan a native plug-in copies the game's texture in each frame.
class ScreenShotAndroid : public ScreenShot
{
public:
    int StartCapture() override;
    int StartRecord(const RecordRequest& request) override;
    void PauseRecord(bool enable) override { Send<int>("PauseRecord", enable); }
    int StopRecord(RecordType recordType) override { return Send<int>("Stop", static_cast<int>(recordType)); }
    void StopCapture() override;
    int CommandExecute(std::string_view json) override { return Send<int>("CommandExecute", json); }

    void SetQuality(GameRecordQuality quality, int width, int height, int fps, int64_t vbrKbs) override;
    void SetTexture(Ref<Texture> texture, bool horizontalRotate, bool verticalRotate, int rotate, bool copyTexture) override;
    void SetNewPermissionPolicyEnable(bool enable) override { Send("SetNewPermissionPolicyEnable", enable); }
    void SetCoverSetting(std::string_view coverPath, float coverScale, int coverImageMode) override;
    void SetWaterMark(bool enableWater, std::string_view waterPath, int waterWidth, int offsetLeftTopX, int offsetLeftTopY,
                      int locationBase) override;
    void SetRecordRect(bool enable, float left, float top, float right, float bottom) override;
    void SetLut(std::string_view lutPath, int lutLevel) override;
    void SetIFrameInterval(float iFrameInterval) override { Send("SetIFrameInterval", iFrameInterval); }
    void SetRGBARecord() override { Send("SetRGBARecord"); }
    void PushRGBAData(std::string_view data) override { Send("PushRGBAData", data); }
    // Not part of ScreenShot, so it can't be called through the reference that Inst returns.
    void TarnPlayerPluginSwap() { Send("SwapData"); }

    void InitGameVoice(int audioSample, int channels, int bitsPerSample, int optionalSize, int optionalAudioPollRateMs) override;
    void EnableRecordAudio(bool enable) override { Send("EnableRecordAudio", enable); }
    void EnableAudioPlaybackCapture(bool enable) override { Send("EnableAudioPlaybackCapture", enable); }
    // Sends the data itself through Java, while the overload with a pointer gives the buffer to
    // the native plug-in and sends only its size.
    void PushGameVoiceData(std::string_view voiceData, int size) override { Send("PushGameVoiceData", voiceData, size); }
    void PushGameVoiceData(void* samples, int size) override;

private:
    // JNI finds a method by its signature, return type included, so R must fit the Java method
    // even where the result is dropped, as in PauseRecord.
    template <class R = void, class... A>
    R Send(std::string_view method, const A&... args)
    {
        // Made by the first call and kept through UnInit, so a later Setup talks to the same Java
        // object.
        if (!m_AndroidObj) m_AndroidObj = JavaObject("com.kerrow.QXV1.ScreenShot");
        return m_AndroidObj.Call<R>(method, args...);
    }

    void CheckReleased() const override;
    int Open(std::string_view initJson) override;
    void Close() override;
    Routine CopyEachFrame();
    void DropTextures();

    JavaObject m_AndroidObj;
    std::optional<std::string> m_CoverPath;
    float m_CoverScale = 1;
    int m_CoverImageMode = 0;
    // Tells SetTexture whether to start copying at once or leave that to StartCapture.
    bool isCapturing = false;
    Ref<Texture> m_OriTexture;  // on Vulkan
    // Null unless SetTexture was asked for a copy; the plug-in then reads m_OriTexture directly.
    Ref<Texture2D> m_VulkanCopyTexture;
    int releasedInFrame = 0;  // Vulkan needs two frames after a capture
};

}
