/*
 * Declares the Windows recorder, which keeps what a recording needs between calls: the sound's
 * format, the picture quality, the source texture and two further textures. InitGameVoice,
 * SetQuality and SetTexture take these settings, and StartCapture depends on the sound and the
 * texture being there before it runs.
 */
#pragma once

#include "platform/screenrecord/screen_shot.h"

namespace Kerrow::QXV1::ScreenShot
{

/// Records on Direct3D 11, through a texture shared with the recorder's library, which captures the sound by itself.
class ScreenShotWin : public ScreenShot
{
public:
    int StartCapture() override;  // -2 without the sound's format or a texture
    int StartRecord(const RecordRequest& request) override;
    int StopRecord(RecordType recordType) override;
    void StopCapture() override;
    int CommandExecute(std::string_view json) override;

    void SetQuality(GameRecordQuality quality, int width, int height, int fps, int64_t vbrKbs) override;
    void SetTexture(Ref<Texture> texture, bool horizontalRotate, bool verticalRotate, int rotate, bool copyTexture) override;
    void InitGameVoice(int audioSample, int channels, int bitsPerSample, int optionalSize, int optionalAudioPollRateMs) override;

private:
    struct SoundFormat {
        // -1 means that no format is known yet; no real rate, channel count or sample size can be
        // mistaken for it.
        int sampleRate = -1, channels = -1, bitsPerSample = -1;
    };
    struct Quality {
        GameRecordQuality level = GameRecordQuality::RecordQuality_High;
        int width = 1920, height = 1080, fps = 30;
        int64_t vbrKbs = 5000;
    };

    int Open(std::string_view initJson) override;
    void Close() override;
    std::string CaptureConfiguration() const;
    Routine CopyEachFrame();

    SoundFormat sound;
    Quality m_Quality;
    Ref<Texture> m_Texture;
    Ref<RenderTexture> m_CopyTexture;
    Ref<Texture2D> m_ShareTexture;
};

}
