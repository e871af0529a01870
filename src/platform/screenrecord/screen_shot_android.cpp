/*
 * Passes recording calls on to a Java object and brings the game's texture to the recorder in one
 * of two ways. Outside Vulkan, SetTexture hands over the texture's id once. On Vulkan,
 * CopyEachFrame issues a copy event in each frame, and starts with whichever of SetTexture and
 * StartCapture comes second. StopCapture ends that routine and notes the frame that CheckReleased
 * compares with.
 */
#include "platform/screenrecord/screen_shot_android.h"

#include "core/text.h"
#include "host/device/host_paths.h"
#include "host/device/log.h"
#include "host/device/screen_info.h"
#include "host/kits/native_libraries.h"
#include "host/render/device_caps.h"
#include "host/render/graphics.h"
#include "host/render/textures/texture.h"
#include "host/scene/time.h"

namespace Kerrow::QXV1::ScreenShot
{

namespace
{

using EventFunction = NativeFunction<void (*())(int)>;
constexpr char Plugin[] = "ScreenShot";
constexpr EventFunction InitEvent{Plugin, "TarnPlayerPluginGetInitOpenGLEventFunc"};
constexpr EventFunction CopyEvent{Plugin, "CopyEngineImageToTarnImageEventFunc"};
constexpr NativeFunction<void(void*, int)> SetVoiceBuffer{Plugin, "TarnPlayerPluginSetVoiceBuffer"};
constexpr NativeFunction<void(int, int)> SetVulkanDeviceAndImage{Plugin, "SetVulkanDeviceAndImage"};
constexpr NativeFunction<void(void*)> SetEngineVulkanImage{Plugin, "SetEngineVulkanImage"};

bool IsVulkan()
{
    return DeviceCaps::current().api == GraphicsApi::Vulkan;
}

/// The path as the recorder wants it, and whether it lies among the application's assets.
std::pair<std::string, bool> Locate(std::string_view path)
{
    // With assets in /x/assets, the path /x/assets/lut/a.png becomes lut/a.png and true; a path
    // elsewhere stays as it is, with false.
    const std::string& assets = HostPaths::streamingAssetsPath();
    return {Replace(path, assets + "/", ""), path.find(assets) != path.npos};
}

}

void ScreenShotAndroid::CheckReleased() const
{
    // After a stop in frame 100 the mark is 102, so frames 100 and 101 report the error and 102
    // does not. The error is only logged; the caller goes on.
    if (Time::frameCount < releasedInFrame) Log::Write(LogType::Error, "vulkan record not release, please wait two frame");
}

int ScreenShotAndroid::Open(std::string_view initJson)
{
    const int result = Send<int>("Setup", IsVulkan(), initJson);
    // On Vulkan this event waits for SetTexture, because the plug-in has to get the image's size
    // first.
    if (!IsVulkan()) Issue(InitEvent());
    return result;
}

void ScreenShotAndroid::Close()
{
    Send("UnInit");
    isCapturing = false;
    DropTextures();
}

void ScreenShotAndroid::DropTextures()
{
    // Only the copy was made by this class, so only the copy is destroyed; the game's texture just
    // loses a reference.
    DestroyLater(std::exchange(m_VulkanCopyTexture, nullptr).Get());
    m_OriTexture = nullptr;
}

int ScreenShotAndroid::StartCapture()
{
    // Set even if the recorder then answers with an error, so a later SetTexture starts copying.
    // Outside Vulkan m_OriTexture stays null and no routine runs.
    isCapturing = true;
    if (m_OriTexture) StartCopying(CopyEachFrame());
    return Send<int>("StartCapture");
}

Routine ScreenShotAndroid::CopyEachFrame()
{
    // The plug-in is told the image once per run of the routine, so a new texture needs a new run,
    // which SetTexture starts during a capture.
    SetEngineVulkanImage(m_VulkanCopyTexture ? m_VulkanCopyTexture->NativeHandle() : m_OriTexture->NativeHandle());
    while (m_OriTexture) {
        // The plug-in was given the copy, so the copy must be refreshed before the event is
        // issued.
        if (m_VulkanCopyTexture) Graphics::CopyTexture(m_OriTexture.Get(), m_VulkanCopyTexture.Get());
        Issue(CopyEvent());
        co_await NextFrame{};
    }
}

void ScreenShotAndroid::StopCapture()
{
    isCapturing = false;
    if (IsVulkan()) {
        StopCopying();
        // The textures stay, so another StartCapture copies from the same one again.
        releasedInFrame = Time::frameCount + 2;
    }
    Send<int>("StopCapture");
}

int ScreenShotAndroid::StartRecord(const RecordRequest& r)
{
    if (r.cacheTime != 0) EnableRecordAudio(true);
    // SetCoverSetting only stores its values; they reach the recorder here, at each start. A path
    // that was never set goes out as an empty optional, not as an empty text.
    Send("SetCoverSetting", m_CoverPath, m_CoverScale, m_CoverImageMode);
    return Send<int>("StartRecord", r.cacheTime, ScreenInfo::width, ScreenInfo::height, static_cast<int>(r.recordType), r.roomId,
                     r.heroid, r.battle, r.chineaseName, r.englishName, r.startDelta, r.endDeltaTime, r.combotime);
}

void ScreenShotAndroid::SetQuality(GameRecordQuality quality, int width, int height, int fps, int64_t vbrKbs)
{
    Send("SetQuality", static_cast<int>(quality), width, height, fps, vbrKbs);
}

void ScreenShotAndroid::SetTexture(Ref<Texture> texture, bool horizontalRotate, bool verticalRotate, int rotate, bool copyTexture)
{
    const int width = texture->width(), height = texture->height();
    if (!IsVulkan()) {
        // The handle is read as a number and not as an address; an OpenGL texture name fits into
        // an int.
        const auto id = static_cast<int>(reinterpret_cast<intptr_t>(texture->NativeHandle()));
        return Send("SetTextureRecord", true, width, height, id, horizontalRotate, verticalRotate, rotate);
    }
    DropTextures();
    m_OriTexture = texture;
    if (copyTexture) m_VulkanCopyTexture = New<Texture2D>(width, height, TextureFormat::RGBA32, false, true);
    SetVulkanDeviceAndImage(width, height);
    Issue(InitEvent());
    // Replaces the routine that still names the old image. Before a capture nothing is started,
    // and StartCapture does it.
    if (isCapturing) StartCopying(CopyEachFrame());
}

void ScreenShotAndroid::SetCoverSetting(std::string_view coverPath, float coverScale, int coverImageMode)
{
    m_CoverPath = coverPath;
    m_CoverScale = coverScale;
    m_CoverImageMode = coverImageMode;
}

void ScreenShotAndroid::SetWaterMark(bool enableWater, std::string_view waterPath, int waterWidth, int offsetLeftTopX,
                                     int offsetLeftTopY, int locationBase)
{
    const auto [path, isAsset] = Locate(waterPath);
    Send("SetWaterMark", enableWater, path, isAsset, waterWidth, offsetLeftTopX, offsetLeftTopY, locationBase);
}

void ScreenShotAndroid::SetRecordRect(bool enable, float left, float top, float right, float bottom)
{
    Send("SetRecordRect", enable, left, top, right, bottom);
}

void ScreenShotAndroid::SetLut(std::string_view lutPath, int lutLevel)
{
    const auto [path, isAsset] = Locate(lutPath);
    Send("SetLut", path, isAsset, lutLevel);
}

void ScreenShotAndroid::InitGameVoice(int audioSample, int channels, int bitsPerSample, int optionalSize,
                                      int optionalAudioPollRateMs)
{
    Send<int>("InitGameVoice", audioSample, channels, bitsPerSample, optionalSize, optionalAudioPollRateMs);
}

void ScreenShotAndroid::PushGameVoiceData(void* samples, int size)
{
    // The Java side is told only the size, so the plug-in must have the address before that call.
    SetVoiceBuffer(samples, size);
    Send("PushGameVoiceDataByIntPtr", size);
}

}
