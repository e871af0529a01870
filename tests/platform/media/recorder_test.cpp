/*
 * Drives the screen recorder, the video editor and the platform's recording kit, and compares the
 * calls that reach the Java side with expected texts. Such a text is the method's name with its
 * arguments joined by bars, so it fixes their order and number format as well. Work that bypasses
 * Java is counted in the calls of the native library, and results come back as posted host
 * messages that are delivered while frames are played.
 */
#include "../platform_test.h"

#include "core/file_util.h"
#include "core/putil.h"
#include "host/device/host_paths.h"
#include "host/jobs/workers.h"
#include "host/kits/native_libraries.h"
#include "host/render/device_caps.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"
#include "platform/screenrecord/screen_shot.h"
#include "platform/screenrecord/video_editor_utils.h"

using namespace Draxen;
using namespace Kerrow::QXV1::ScreenShot;

using Recording = PlatformTest;
static constexpr char Recorder[] = "com.kerrow.QXV1.ScreenShot", Editor[] = "com.kerrow.QXV1.VideoEditoUtils";

TEST_ALONE(Recording, TheRecorderFindsItsPicturesAmongTheAssets)
{
    ScreenShot& recorder = ScreenShot::Inst();
    // A picture under this folder is sent by its relative path with true after it, so the first
    // case gives water/mark.png|true. One from elsewhere, such as /sdcard/mark.png, keeps its
    // whole path and gets false.
    const std::string assets = HostPaths::streamingAssetsPath();
    // The cases run in this order on one recorder, and the last two depend on it: SetCoverSetting
    // sends nothing by itself, and its values go out with the StartRecord that follows.
    const std::pair<std::function<void()>, Texts> cases[] = {
        {[&] { recorder.SetWaterMark(true, assets + "/water/mark.png", 1, 2, 3, 4); },
         {"SetWaterMark(true|water/mark.png|true|1|2|3|4)"}},
        {[&] { recorder.SetWaterMark(true, "/sdcard/mark.png", 1, 2, 3, 4); },
         {"SetWaterMark(true|/sdcard/mark.png|false|1|2|3|4)"}},
        {[&] { recorder.SetLut(assets + "/warm.png", 5); }, {"SetLut(warm.png|true|5)"}},
        {[&] { recorder.SetRecordRect(true, 0, 0, 1, 0.5f); }, {"SetRecordRect(true|0.0|0.0|1.0|0.5)"}},
        {[&] { recorder.PauseRecord(true); }, {"PauseRecord(true)"}},
        {[&] { recorder.PushGameVoiceData("pcm", 2); }, {"PushGameVoiceData(pcm|2)"}},
        {[&] {
             // A writable array is sent by its address, so only the length shows in the call,
             // while the literal in the case before is sent as text.
             char samples[2] = {};
             recorder.PushGameVoiceData(samples, 2);
         },
         {"PushGameVoiceDataByIntPtr(2)"}},
        {[&] { recorder.SetCoverSetting("/cover.png", 0.5f, 1); }, {}},
        {[&] { recorder.StartRecord({.englishName = "a", .cacheTime = 5}); },
         {"EnableRecordAudio(true)", "SetCoverSetting(/cover.png|0.5|1)", "StartRecord(5|1920|1080|0|0|0|0||a|0|0|0)"}},
    };
    for (const auto& [act, calls] : cases) EXPECT_EQ(CallsOf(Recorder, act), calls);
}

TEST_ALONE(Recording, TheRecorderGetsATextureByEitherGraphicsInterface)
{
    ScreenShot& recorder = ScreenShot::Inst();
    const auto picture = New<RenderTexture>(8, 4, 0);
    // Counts the copies since the library was loaded, so the checks below compare two readings.
    const auto copied = [] {
        const auto& calls = NativeLibraries::Find("ScreenShot").calls;
        return std::ranges::count(calls, "CopyEngineImageToTarnImageEventFunc", &NativeLibrary::Call::function);
    };
    DeviceCaps::current().api = GraphicsApi::OpenGLES3;
    const Texts calls = CallsOf(Recorder, [&] { recorder.SetTexture(picture, true, false, 90, false); });
    // The argument between the size and the flags isn't known beforehand, so only the beginning
    // and the end of the call are compared.
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_TRUE(calls[0].starts_with("SetTextureRecord(true|8|4|") && calls[0].ends_with("|true|false|90)")) << calls[0];

    DeviceCaps::current().api = GraphicsApi::Vulkan;
    recorder.Setup("{}");
    // With Vulkan no texture is handed to Java. The picture is copied by the native library
    // instead, and only once a capture runs.
    EXPECT_EQ(CallsOf(Recorder, [&] { recorder.SetTexture(picture, false, false, 0, true); }), Texts{});
    recorder.StartCapture();
    Play(0.1);
    const auto copies = copied();
    EXPECT_GE(copies, 3);
    recorder.StopCapture();
    recorder.UnInit();
    Play(0.1);
    // An unchanged count after another 0.1 seconds shows that no copy is still being made for the
    // closed recorder.
    EXPECT_EQ(copied(), copies);
    EXPECT_EQ(log.Take("vulkan record not release"), 1);
}

TEST_ALONE(Recording, TheVideoEditorRepeatsItsResultOneFrameLater)
{
    VideoEditorUtils& editor = VideoEditorUtils::Inst();
    // This Trim answers with the length of the cut, so 2 to 5 gives 3, a number that can be
    // recognised both as the return value and in the listener's text.
    JavaHost::Define(Editor).Method("Trim",
                                    [](const std::string&, const std::string&, int start, int end) { return end - start; });
    std::string told;
    editor.onTrimAction.Add([&](int code) { told += "trim" + std::to_string(code) + " "; });
    // Four characters of the six-decimal text are kept: 0.250000 becomes 0.25.
    editor.onTranscodeProgress.Add([&](double part) { told += std::to_string(part).substr(0, 4) + " "; });
    editor.onTranscodeCompleted.Add([&](int code) { told += "done" + std::to_string(code) + " "; });

    EXPECT_EQ(editor.Trim("a", "b", 2, 5), 3);
    // The result is returned at once, but listeners hear of it only when frames are played.
    EXPECT_EQ(told, "");
    Play(0.1);
    // "half" can't be read as a number, so it must reach no listener and leave one log entry,
    // while the messages after it are still delivered in order.
    for (const auto& [method, text] : std::initializer_list<std::pair<const char*, const char*>>{{"OnTranscodeProgress", "0.25"},
                                                                                                 {"OnTranscodeProgress", "half"},
                                                                                                 {"OnTranscodeCompleted", "0"},
                                                                                                 {"OnTrimEditor", "7"}})
        HostMessages::Post("ScreenMonoObject", method, text);
    Play(0.1);
    EXPECT_EQ(told, "trim3 0.25 done0 trim7 ");
    EXPECT_EQ(log.Take("report is no number"), 1);

    EXPECT_EQ(CallsOf(Editor, [&] { editor.MixAudio("v", "a", "o", 1, 0.5, 0, 9, true, false, 1, 1); }),
              Texts{"MixAudio(v|a|o|1.0|0.5|0|9|1|0|1.0|1.0)"});
    EXPECT_EQ(CallsOf(Editor,
                      [&] {
                          editor.MergeVideoList({"a", "b"}, "c", 1);
                          editor.GetCover("a", "c.png", 0.5f, 2);
                          editor.AddAudio("a", "b", "c");
                      }),
              (Texts{R"(MergeVideoList(["a","b"]|c|1))", "GetCover(a|c.png|0.5|2)", "AddAudio(a|b|c)"}));
    // One entry comes from MixAudio and three from the calls in the block above.
    EXPECT_EQ(log.Take("can't edit the film"), 4);  // there are no such files
}

TEST_ALONE(Recording, OfThePlatformKitGoesToTheScriptsFolder)
{
    const std::string data = Utility::PUtil::persistentDataPath();
    // The second InitPath goes beneath the first, which gives clips/more and not a folder beside
    // clips.
    Run("recorder = Draxen.AppFacade.screenRecordingManager recorder:InitPath('clips', '') recorder:InitPath('more', '')");
    const std::string path = data + "/clips/more/a.mp4";
    // The empty fileOutput is filled with the full path, the other fields pass unchanged, and the
    // script gets the same path back.
    EXPECT_EQ(KitCallsOf(R"(path = recorder:StartRecord("a.mp4", '{"methodId":"start","fileOutput":"","fps":30}'))"),
              Texts{R"(krExtendFunc({"methodId":"start","fileOutput":")" + path + R"(","fps":30}))"});
    EXPECT_EQ(Lua<std::string>("path"), path);
    Run("recorder:StartRecordingTexture() recorder:StopRecordingTexture()");

    for (const std::string& file : {path, data + "/other/a.mp4"}) Utility::FileUtil::WriteFile(file, "film");
    // The given folder is searched first. The first round deletes the copy there and leaves the
    // recorder's own, as the check at the start of the second round shows. The second round finds
    // nothing in the given folder and deletes the recorder's own file.
    for (const bool isInOther : {true, false}) {
        EXPECT_TRUE(std::filesystem::exists(path));
        Run("recorder:DeleteScreenRecordFile('a.mp4', '" + data + "/other')");
        EXPECT_FALSE(std::filesystem::exists(isInOther ? data + "/other/a.mp4" : path));
    }

    const std::string transcode = "Draxen.AppFacade.tarnVideoManager:TranscodeVideo('ref.mp4', '" + path + "', 'out.mp4', true)";
    // Nothing is sent yet: the last round above has deleted the film at this path, and the
    // reference hasn't been written.
    EXPECT_EQ(KitCallsOf(transcode), Texts{});
    // A bare reference name is looked up in this folder, while the output name goes out as it was
    // given.
    const std::string reference = data + "/patch_res/AssetsExtra/ref.mp4";
    for (const std::string& file : {path, reference}) Utility::FileUtil::WriteFile(file, "film");
    EXPECT_EQ(KitCallsOf(transcode),
              Texts{R"(krExtendFunc({"methodId":"transcodeVideo","transcode_by_reference_video":{"ref_file":")" + reference +
                    R"(","in_files":[")" + path + R"("],"out_files":["out.mp4"],"log_level":0},"needProgress":true}))"});
    // The failure is logged by a background job, so it must finish before the entries are counted.
    Workers::Finish();
    EXPECT_EQ(log.Take("can't edit the film"), 1);  // it is none
}
