/*
 * Records on Windows through a native library that reads the picture from a shared texture. Open
 * starts the library and asks for that texture; SetTexture, InitGameVoice and SetQuality only
 * store values, which StartCapture writes into one configuration. During a capture, CopyEachFrame
 * brings the scene into m_CopyTexture and from there into m_ShareTexture. The library's reports
 * arrive on its own thread and are queued for MonoObject.
 */
#include "platform/screenrecord/screen_shot_win.h"

#include "host/device/log.h"
#include "host/kits/native_libraries.h"
#include "host/object/json.h"
#include "host/render/device_caps.h"
#include "host/render/graphics.h"
#include "host/render/textures/render_texture.h"
#include "platform/screenrecord/mono_object.h"

namespace Kerrow::QXV1::ScreenShot
{

namespace
{

// The size of the copy, of the shared texture and of the input named in the configuration. The
// three must agree, whatever size the scene has.
constexpr int ShareWidth = 1920, ShareHeight = 1080;
constexpr int NotConfigured = -2;

constexpr char Recorder[] = "TarnGameRecord64", SharePlugin[] = "WinTarnRecord";
constexpr NativeFunction<int(const char*, void (*)(const char*))> InitGameRecord{Recorder, "InitGameRecord"};
constexpr NativeFunction<int()> DestroyGameRecord{Recorder, "DestroyGameRecord"};
constexpr NativeFunction<int(const char*)> StartGameCapture{Recorder, "StartGameCapture"};
constexpr NativeFunction<int(const char*)> StartGameRecord{Recorder, "StartGameRecord"};
constexpr NativeFunction<int(int)> StopGameRecord{Recorder, "StopGameRecord"};
constexpr NativeFunction<int(const char*)> ExecJsonCommand{Recorder, "ExecJsonCommand"};
// Calling this only returns a function; the texture is created when Issue has that function run as
// a render event.
constexpr NativeFunction<void (*())(int)> CreateShareEvent{SharePlugin, "TarnScreenPluginCreateShareTextureEventFunc"};
constexpr NativeFunction<void (*())(int)> DestroyShareEvent{SharePlugin, "TarnScreenPluginDestroyShareTextureEventFunc"};
constexpr NativeFunction<void(int, int)> SetWidthAndHeight{SharePlugin, "TarnScreenPluginSetWidthAndHeight"};
constexpr NativeFunction<void*()> GetShareTexture{SharePlugin, "TarnScreenPluginGetShareTexture"};
constexpr NativeFunction<void*()> GetHandler{SharePlugin, "TarnScreenPluginGetHandler"};

void OnJsonCallback(const char* text)  // on the library's thread
{
    // The text is copied into a string here, before the callback returns to the library. Null is
    // dropped, since no string can be made from it.
    if (text) MonoObject::QueueOnMainThread(text);
}

}

int ScreenShotWin::Open(std::string_view initJson)
{
    constexpr char Version[] = "2.0.0.12", DeviceId[] = "m2qpk8swz5ytc6fa";
    // Starts from the caller's members, so the application's id and folders are passed on beside
    // the entries added here.
    Json setup = Json::Object(Json::Parse(initJson).Members());
    setup.Set("dllMode", 1);
    setup.Set("deviceInfo", Json::Object({{"sdk_version", Version},
                                          {"sdk_build", Version},
                                          {"system", "win"},
                                          {"device", "Windows 10"},
                                          {"mac", "-2"},
                                          {"device_id", DeviceId},
                                          {"client_no", DeviceId},
                                          {"sys_version", "19044.1706"}}));
    const int result = InitGameRecord(setup.Write().c_str(), &OnJsonCallback);
    m_CopyTexture = New<RenderTexture>(ShareWidth, ShareHeight, 0, RenderTextureFormat::ARGB32);
    // The render event carries only an id, so the plug-in must know the size before the event is
    // issued.
    SetWidthAndHeight(ShareWidth, ShareHeight);
    Issue(CreateShareEvent());
    return result;
}

void ScreenShotWin::Close()
{
    DestroyGameRecord();
    // The scene's texture belongs to the game and is only let go, while the two textures made here
    // are destroyed.
    m_Texture = nullptr;
    sound = {};
    m_Quality = {};
    if (m_CopyTexture) DestroyNow(m_CopyTexture.Get());
    if (m_ShareTexture) {
        Issue(DestroyShareEvent());
        DestroyNow(m_ShareTexture.Get());
    }
}

std::string ScreenShotWin::CaptureConfiguration() const
{
    Json json = Json::Object({{"audioSampleRate", sound.sampleRate},
                              {"audioChannelCount", sound.channels},
                              {"audioBitsPerSample", sound.bitsPerSample},
                              {"recordQuality", static_cast<int>(m_Quality.level)}});
    // Other levels send just their number: RecordQuality_High with a size of 0 by 0 gives
    // recordQuality 1 and no output size.
    if (m_Quality.level == GameRecordQuality::RecordQuality_Custom) {
        json.Set("outVideoWidth", m_Quality.width).Set("outVideoHeight", m_Quality.height);
        json.Set("outVideoFps", m_Quality.fps).Set("outVideoBitrate", m_Quality.vbrKbs);
    }
    // JSON has no pointers, so the handle goes out as a 64-bit number.
    json.Set("captureType", 1).Set("sharedHandle", reinterpret_cast<int64_t>(GetHandler()));
    return json.Set("inputWidth", ShareWidth).Set("inputHeight", ShareHeight).Set("canUseSoftEncode", 1).Write();
}

int ScreenShotWin::StartCapture()
{
    // InitGameVoice and SetTexture must both have been called. If both are missing, only the sound
    // is reported; in each case the answer is -2 and the library is not called.
    if (sound.sampleRate == -1 || !m_Texture) {
        Log::Write(LogType::Error, sound.sampleRate == -1 ? "ScreenShot not set audioSample" : "ScreenShot not set texture");
        return NotConfigured;
    }
    // A second StartCapture wraps the shared texture anew, so the wrapper of the earlier one goes
    // first.
    if (m_ShareTexture) DestroyNow(m_ShareTexture.Get());
    m_ShareTexture = Texture2D::FromNative(ShareWidth, ShareHeight, TextureFormat::RGBA32, GetShareTexture());
    const std::string configuration = CaptureConfiguration();
    // Copying starts before the library's answer is known and goes on even if that is an error,
    // until StopCapture or UnInit.
    StartCopying(CopyEachFrame());
    return StartGameCapture(configuration.c_str());
}

Routine ScreenShotWin::CopyEachFrame()
{
    while (m_CopyTexture) {
        // The scene's texture ends with its camera; the next scene brings another.
        Graphics::Blit(m_Texture ? m_Texture.Get() : Texture2D::black().Get(), m_CopyTexture.Get());
        // The blit has brought a scene of, say, 2560 by 1440 to 1920 by 1080, so this copy is
        // between textures of equal size.
        Graphics::CopyTexture(m_CopyTexture.Get(), m_ShareTexture.Get());
        co_await NextFrame{};
    }
}

void ScreenShotWin::StopCapture()
{
    StopCopying();
    CommandExecute(R"({"cmd":"StopCapture"})");
}

int ScreenShotWin::StartRecord(const RecordRequest& request)
{
    // The three ids go out as text, so a heroid of 0 becomes "0", while the type and the times
    // stay numbers. The cacheTime of the request is not passed on.
    const Json json = Json::Object({{"recordType", static_cast<int>(request.recordType)},
                                    {"englishFileNamePrefix", request.englishName},
                                    {"chineseHeroName", request.chineaseName},
                                    {"startDeltaMs", request.startDelta},
                                    {"endDeltaMs", request.endDeltaTime},
                                    {"comboTimeMs", request.combotime},
                                    {"heroId", std::to_string(request.heroid)},
                                    {"battleId", std::to_string(request.battle)},
                                    {"roomId", std::to_string(request.roomId)}});
    return StartGameRecord(json.Write().c_str());
}

int ScreenShotWin::StopRecord(RecordType recordType)
{
    return StopGameRecord(static_cast<int>(recordType));
}

int ScreenShotWin::CommandExecute(std::string_view json)
{
    // A string_view need not end with a zero, which the library's C text requires, hence the copy.
    return ExecJsonCommand(std::string(json).c_str());
}

void ScreenShotWin::SetQuality(GameRecordQuality quality, int width, int height, int fps, int64_t vbrKbs)
{
    // Read by the next StartCapture; a capture that already runs keeps its configuration.
    m_Quality = {quality, width, height, fps, vbrKbs};
}

void ScreenShotWin::SetTexture(Ref<Texture> texture, bool, bool, int, bool)
{
    // With another graphics API the texture is not taken, and if there was none before,
    // StartCapture answers -2. The flip, rotation and copy arguments have no effect here.
    if (DeviceCaps::current().api == GraphicsApi::Direct3D11)
        m_Texture = texture;
    else
        Log::Write(LogType::Error, "ScreenShot only support dx11");
}

void ScreenShotWin::InitGameVoice(int audioSample, int channels, int bitsPerSample, int, int)
{
    // Only the format is kept, for the next StartCapture; the buffer size and poll rate are not
    // used.
    sound = {audioSample, channels, bitsPerSample};
}

}
