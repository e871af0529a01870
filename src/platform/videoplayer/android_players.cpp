/*
 * Plays videos through Java wrapper objects in four ways: OpenGL, Vulkan, a background view, and a
 * background view that also receives a camera's picture. Begin creates the wrapper, sets its
 * options, sends the request with SetInfo and then loads or shows the video; Stop closes and drops
 * the wrapper, after which Ask returns default values. For OpenGL and Vulkan, UpdateVideoTexture
 * brings the newest picture into `frame`. OpenGL work may run on the render thread, so its start
 * and release are spread over frames by routines on one lasting object.
 */
#include "platform/videoplayer/android_players.h"

#include "core/text.h"
#include "host/assets/builtin_content.h"
#include "host/device/log.h"
#include "host/device/screen_info.h"
#include "host/kits/native_libraries.h"
#include "host/net/url.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/readback.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "platform/kit/rer_e3d.h"

namespace Live::Engine::TarnPlayer
{

namespace
{

constexpr NativeFunction<void()> InitNDK{"GreywrenMediaRender", "InitNDK"};
// Returns the address of a native callback, which the render thread later calls with an event
// number.
constexpr NativeFunction<void (*())(int)> EasyMovieTextureRender{"GreywrenMediaRender", "EasyMovieTextureRender"};
constexpr NativeFunction<intptr_t(int)> getYBuffer{"bufferAddress", "getYBuffer"}, getUBuffer{"bufferAddress", "getUBuffer"},
    getVBuffer{"bufferAddress", "getVBuffer"};
constexpr NativeFunction<void(const void*, int, int)> setBuffer{"videobuffer", "setBuffer"};

/// Runs the players' routines.
struct PlayerObject : Component {
    static void Describe(TypeBuilder<PlayerObject>& t) { t.Name("Player.PlayerObject").Base<Component>(); }
};
const Registered<PlayerObject> registered;

/// The scale and offset that fill the screen with the middle of a video.
std::vector<float> FillScreen(int width, int height)
{
    const float a = static_cast<float>(width) / static_cast<float>(height);
    const float s = static_cast<float>(ScreenInfo::width) / static_cast<float>(ScreenInfo::height);
    // A 2000x1000 video on a 1600x1000 screen has a = 2 and s = 1.6, which gives {0.8, 1, 0.1, 0}:
    // the middle 80% of its width, with a tenth cut off on either side.
    if (a > s) return {s / a, 1, 0.5f - 0.5f * s / a, 0};
    return {1, a / s, 0, 0.5f - 0.5f * a / s};
}

}

std::string AndroidPlayer::GetGLESVersion()
{
    Log::Write(LogType::Error, "this video player can't tell the OpenGL ES version");
    return {};
}

void AndroidPlayer::SetInfo() const
{
    const PlayRequest& r = request;
    Ask("SetInfo", r.url, r.src, r.ezk, r.uid, r.sid, r.strVbr, r.strLogExtraInfo, r.isFree, r.agent, r.isFromAssets, true, true);
}

RoutineRef AndroidPlayer::StartOnHost(Routine routine)
{
    // One object runs the routines of these players, so that a release begun in Stop can finish
    // after its player is gone.
    static Ref<PlayerObject> runner;
    if (!runner) {
        const Ref<GameObject> object = GameObject::Create("PlayerObject");
        object->hideFlags = HideFlags::NotSaved;
        Scenes::KeepAcrossLoads(object.Get());
        runner = object->AddComponent<PlayerObject>();
    }
    return runner->StartRoutine(std::move(routine));
}

// ---- OpenGL

void TarnPlayerAndroidOpenGL::Begin()
{
    isPaused = false;
    starting = StartOnHost(BeginWhenClosed());
}

// A Stop in frame 100 sets closedInFrame to 102, so a video asked for at once gets its wrapper in
// frame 102 at the earliest, after the old one's UnLoad and Destroy were sent. Until then
// `wrapper` is empty and calls to it do nothing.
Routine TarnPlayerAndroidOpenGL::BeginWhenClosed()
{
    while (Time::frameCount < closedInFrame) co_await NextFrame{};
    if (!request.agent.empty()) Log::Write(LogType::Message, "tarnplayer opengl playInternal patch");
    if (DeviceCaps::current().drawsOnOwnThread) InitNDK();
    wrapper = JavaObject("com.kerrow.r38.tarn.TarnWrapperOpenGL");
    // The id must be known before the first Run, because it is part of each event number.
    managerId = Ask<int>("InitNative", wrapper);
    Ask("SetEngineActivity", KrHubSdk::CurrentActivity());
    Run(Step::Init, "InitJniManager");
    Ask("SetSplitOBB", false, nullptr);
    Ask("SetHardwareDecode", settings.hardwareDecode);
    SetInfo();
    if (DeviceCaps::current().drawsOnOwnThread)
        RunPluginEventOnGLThread(Step::Load);
    else
        Ask<bool>("Load");  // the bridge finds a method by its result type too
    // A Pause or MuteAudio that came during the wait reached no wrapper, so it is repeated now.
    if (isPaused) Ask("Pause");
    if (isMuted) Ask("MuteAudio", true);
}

void TarnPlayerAndroidOpenGL::Pause()
{
    isPaused = true;
    Ask("Pause");
}

void TarnPlayerAndroidOpenGL::Resume()
{
    isPaused = false;
    Ask("Resume");
}

void TarnPlayerAndroidOpenGL::MuteAudio(bool mute)
{
    isMuted = mute;
    Ask("MuteAudio", mute);
}

void TarnPlayerAndroidOpenGL::Stop()
{
    // Without this, a start still waiting for its frame would open a video after the stop.
    if (starting) Routines::Stop(std::exchange(starting, {}));
    // OpenGL reuses texture ids, so the next video's first id may equal the last one and must
    // still count as new.
    lastTextureId = 0;
    if (!wrapper) return;
    Run(Step::UnLoad, "UnLoad");
    Run(Step::Destroy, "Destroy");
    // Static, so it holds back the next start of any OpenGL player, not just of this one.
    closedInFrame = Time::frameCount + 2;
    if (!Application::hasQuit()) StartOnHost(ReleaseLater(wrapper, texture));
    wrapper = {};
    frame = texture = nullptr;
}

/// The render thread may still use both.
Routine TarnPlayerAndroidOpenGL::ReleaseLater(JavaObject wrapper, Ref<Texture2D> texture)
{
    // The routine owns its two arguments, so the player may drop its fields and start another
    // video during these frames.
    co_await NextFrame{};
    co_await NextFrame{};
    Discard(texture);
    wrapper.Dispose();
}

void TarnPlayerAndroidOpenGL::Run(Step step, const char* methodWithoutRenderThread)
{
    if (DeviceCaps::current().drawsOnOwnThread)
        RunPluginEventOnGLThread(step);
    else
        Ask(methodWithoutRenderThread);
}

void TarnPlayerAndroidOpenGL::RunPluginEventOnGLThread(Step step)
{
    if (!wrapper) return;
    const int number = static_cast<int>(step);
    const auto commands = Make<CommandBuffer>();
    // Ten numbers are set aside for each manager: manager 3 draws (step 3) with 7000 + 30 + 3 =
    // 7033.
    commands->PluginEvent(EasyMovieTextureRender(), 7000 + 10 * managerId + number);
    Graphics::Execute(*commands);
    if (step == Step::Draw) return;
    Log::Write(LogType::Message, Format("TarnPlayer OpenGL diffId:{0} androidMrgId:{1} url:{2} frameCount:{3}", number, managerId,
                                        Url::WithoutQuery(request.url), Time::frameCount));
}

bool TarnPlayerAndroidOpenGL::MakeTexture()
{
    const int width = GetWidth(), height = GetHeight();
    if (width < 1 || height < 1) return false;
    frame = texture = New<Texture2D>(width, height, TextureFormat::RGBA32, false, true);
    texture->wrapMode = TextureWrap::Clamp;
    texture->name = TextureName();
    return true;
}

// In hardware mode the game makes the texture and lends its handle to the wrapper; in software
// mode the wrapper has a texture of its own and the game's one is pointed at its id.
void TarnPlayerAndroidOpenGL::UpdateVideoTexture()
{
    const bool isHardware = Ask<bool>("GetHardwareDecode");
    if (isHardware && !texture && MakeTexture()) {
        Ask("SetEngineTexture", static_cast<int>(reinterpret_cast<intptr_t>(texture->NativeHandle())));
        RunPluginEventOnGLThread(Step::TakeTexture);
    }
    RunPluginEventOnGLThread(Step::Draw);
    if (isHardware) return;
    const int id = Ask<int>("GetCurrentTexture");
    // The order of the conditions matters: if MakeTexture fails, lastTextureId stays as it was and
    // the same id is tried again next time.
    if (id && (texture || MakeTexture()) && std::exchange(lastTextureId, id) != id)
        texture->UpdateNative(reinterpret_cast<void*>(intptr_t{id}));
}

// ---- Vulkan

void TarnPlayerAndroidVulkan::Begin()
{
    wrapper = JavaObject("com.kerrow.r38.tarn.TarnWrapperVulkan");
    // settings.hardwareDecode is not used here, since the planes are read from memory that a
    // software decoder fills.
    Ask("SetHardwareDecode", false);
    FakeResetShader(settings.yuv.Get());
    Log::Write(LogType::Message, Format("TarnPlayer,vulkan play:{0}", Url::WithoutQuery(request.url)));
    SetInfo();
    Ask<bool>("Load");
}

void TarnPlayerAndroidVulkan::Stop()
{
    Log::Write(LogType::Message, Format("TarnPlayer,vulkan stop:{0}", Url::WithoutQuery(request.url)));
    for (Ref<Texture2D>& plane : planes) Discard(plane);
    Discard(material);
    Discard(target);
    frame = nullptr;
    Ask("Stop");
    wrapper = {};
}

void TarnPlayerAndroidVulkan::FakeResetShader(Shader* yuv)
{
    Discard(material);
    const Ref<Shader> usual = BuiltinContent::Load<Shader>("Shaders/Yuv");
    // May run during a video: each drawn update sets the planes, angle and crop again, so the new
    // material is complete before the next blit.
    material = New<Material>(yuv ? yuv : usual.Get());
}

void TarnPlayerAndroidVulkan::Upload(size_t plane, intptr_t address, int planeWidth, int planeHeight)
{
    static const PropertyKey keys[] = {"_Y", "_U", "_V"};
    Ref<Texture2D>& texture = planes[plane];
    if (!texture) {
        texture = New<Texture2D>(planeWidth, planeHeight, TextureFormat::Alpha8, false, true);
        texture->wrapMode = TextureWrap::Clamp;
        texture->name = TextureName(std::string_view("YUV").substr(plane, 1));
    } else if (texture->width() != planeWidth || texture->height() != planeHeight) {
        texture->Resize(planeWidth, planeHeight);
    }
    // As many bytes are read as the texture holds, so the memory at `address` must cover
    // planeWidth times planeHeight, one byte a pixel.
    texture->LoadRawData({reinterpret_cast<const std::byte*>(address), texture->rawData().size()});
    texture->Apply(false);
    material->SetTexture(keys[plane], texture.Get());
}

void TarnPlayerAndroidVulkan::UpdateVideoTexture()
{
    Ask("SwapData");
    width = Ask<int>("GetVideoWidth");
    height = Ask<int>("GetVideoHeight");
    const int stride = Ask<int>("GetVideoYStride");
    angle = Ask<int>("GetVideoAngle");
    const intptr_t y = getYBuffer(Ask<int>("GetCode")), u = getUBuffer(Ask<int>("GetCode")), v = getVBuffer(Ask<int>("GetCode"));
    // Leaves the last picture in place until a whole frame is there. A stride below the width
    // would push the crop above 1.
    if (width <= 0 || height <= 0 || stride < width || !y || !u || !v) return;

    if (!target || target->width() != width || target->height() != height) {
        Discard(target);
        frame = target = New<RenderTexture>(width, height, 0, RenderTextureFormat::ARGB32);
        target->wrapMode = TextureWrap::Clamp;
        target->name = "TarnPlayerVideoRT";
    }
    Upload(0, y, stride, height);
    // Colour has half the resolution both ways: with a stride of 2048 and a height of 1080, U and
    // V are 1024x540.
    Upload(1, u, stride / 2, height / 2);
    Upload(2, v, stride / 2, height / 2);
    static const PropertyKey rotate("_Rotate"), crop("_MyMainTex_ST");
    material->SetInt(rotate, angle);
    // The rows are padded up to the stride: for 1920 visible of 2048, 0.9375 of the width is
    // sampled and the padding stays out.
    material->SetVector(crop, {static_cast<float>(width) / static_cast<float>(stride), 1, 0, 0});
    Graphics::Blit(nullptr, target.Get(), material.Get());
}

// ---- Background

void TarnPlayerAndroidBackGround::CreateSized(std::string_view className)
{
    wrapper = JavaObject(className);
    Ask("SetScreenSize", ScreenInfo::width, ScreenInfo::height);
}

JavaObject TarnPlayerAndroidBackGround::CreateWrapper()
{
    for (const char* newer : {"com.kerrow.r38.tarn.TarnWrapperBackGroundV3", "com.kerrow.r38.tarn.TarnWrapperBackGroundV2"}) {
        try {
            CreateSized(newer);
            return {};
        } catch (const JavaException&) {  // this phone lacks the class
        }
    }
    // Outside the try, so a phone without this last class passes the exception to the caller. This
    // wrapper isn't told the screen size here; the helper answers with scale and offset instead.
    wrapper = JavaObject("com.kerrow.r38.tarn.TarnWrapperBackGround");
    JavaProxy helper("com.kerrow.Player.TarnPlayerUtilsInterface");
    helper.On("GetScaleAndOffset", [](int width, int height) { return FillScreen(width, height); });
    return JavaObject(helper.instance);
}

void TarnPlayerAndroidBackGround::Begin()
{
    const JavaObject helper = CreateWrapper();
    Ask("SetHardwareDecode", settings.hardwareDecode);
    Ask("SetBackGroundTop", settings.isBackGroundTop);
    SetInfo();
    Ask("ShowPlayerBackGround", helper ? Value::Of(helper) : Value(), true);
}

void TarnPlayerAndroidBackGround::Stop()
{
    Ask("Close");
    wrapper = {};
}

int TarnPlayerAndroidBackGround::GetWidth()
{
    // The video is in the phone's own view, with no texture to measure, so the screen stands for
    // its size.
    return IsPlaying() ? ScreenInfo::width : 0;
}

int TarnPlayerAndroidBackGround::GetHeight()
{
    return IsPlaying() ? ScreenInfo::height : 0;
}

std::string TarnPlayerAndroidBackGround::GetGLESVersion()
{
    return wrapper ? Ask<std::string>("GetOpenglVersion") : AndroidPlayer::GetGLESVersion();
}

// ---- The newer background player

JavaObject NewTarnPlayerAndroidBackGround::CreateWrapper()
{
    CreateSized("com.kerrow.NewPlayer.NewTarnWrapperBackGround");
    capturing = StartOnHost(SendTextureToAndroidInternal());
    return {};
}

void NewTarnPlayerAndroidBackGround::Stop()
{
    // Ended before the texture goes, or the next Render would make a new one.
    if (capturing) Routines::Stop(std::exchange(capturing, {}));
    Discard(captureRT);
    TarnPlayerAndroidBackGround::Stop();
}

void NewTarnPlayerAndroidBackGround::SetNewCamera(Ref<Camera> value)
{
    newCamera = value;
    if (hasChangedCamera) ChangeCamera();
}

void NewTarnPlayerAndroidBackGround::ChangeCamera()
{
    camera = newCamera;
    conversion = nullptr;
    hasChangedCamera = true;
}

Routine NewTarnPlayerAndroidBackGround::SendTextureToAndroidInternal()
{
    for (;;) {
        co_await EndOfFrame{};
        // With stopRender at 1, just the even frames are sent, which halves the work.
        if (stopRender != 1 || Time::frameCount % 2 == 0) Render();
    }
}

void NewTarnPlayerAndroidBackGround::Render()
{
    constexpr int Width = 1920;
    if (!captureRT) {
        // The width is fixed and the height follows the screen: 2400x1080 gives 1920x864.
        const float height = static_cast<float>(ScreenInfo::height) * Width / static_cast<float>(ScreenInfo::width);
        captureRT = New<RenderTexture>(Width, Mathx::ToInt(height), 0, RenderTextureFormat::ARGB32, true);
    }
    if (!camera) return;
    if (const auto picture = camera->targetTexture()) Graphics::Blit(picture.Get(), captureRT.Get(), conversion.Get());
    Readback::Request(captureRT.Get(), 0, Call(this, &NewTarnPlayerAndroidBackGround::CopyData, GetUrlIndex()));
}

void NewTarnPlayerAndroidBackGround::CopyData(int playIndex, const Readback& pixels)
{
    // The pixels arrive some time after the request. By now the video may have been stopped or
    // replaced, and its late pixels are dropped.
    if (!wrapper || playIndex != GetUrlIndex() || pixels.hasError) return;
    setBuffer(pixels.data.data(), pixels.width, pixels.height);
    Ask("SwapData");
}

}
