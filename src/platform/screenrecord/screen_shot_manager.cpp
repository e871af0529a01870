/*
 * Runs a whole recording on top of ScreenShot, with the game's sound and, if wanted, the camera's
 * texture in place of the screen. StartRecord sets the recorder up at once and leaves the capture
 * to BeginNextFrame; StopRecord takes everything down again. In between, CommonUpdate pushes sound
 * and follows the camera. startRecordCoroutine stays set after its routine has finished, until
 * StopRecord, and so marks a recording as active.
 */
#include "platform/screenrecord/screen_shot_manager.h"

#include "app/app_facade.h"
#include "app/const/services.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "effects/manager/camera_effect_manager.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "host/render/textures/render_texture.h"
#include "platform/screenrecord/screen_shot.h"

namespace Draxen::Manager
{

using namespace Kerrow::QXV1::ScreenShot;

void ScreenShotManager::StartRecord(std::string folderPath, std::string fileName, Callback<void(int)> onStartRecord,
                                    bool useRTMode, bool isMuted)
{
    // The callback is not called in this case.
    if (!AppFacade::coroutineManager) return;
    if (startRecordCoroutine) return onStartRecord(-12);  // as the recorder answers a second start
    SetUp(folderPath, useRTMode);
    startRecordCoroutine =
        AppFacade::coroutineManager->BeginCoroutine(BeginNextFrame(fileName, onStartRecord, useRTMode, isMuted));
}

void ScreenShotManager::SetUp(const std::string& folderPath, bool useRTMode)
{
    ScreenShot& recorder = ScreenShot::Inst();
    const std::string& data = Utility::PUtil::persistentDataPath();
    if (!useRTMode) recorder.SetNewPermissionPolicyEnable(true);
    const Json setup = Json::Object({{"appId", "7003"},
                                     {"dataDir", data + "/tarnlog/"},
                                     {"recordDir", data + "/" + folderPath},
                                     {"serverName", GameConst::SCREEN_SHOT_SERVER_NAME}});
    recorder.Setup(setup.Write());
    recorder.SetQuality(GameRecordQuality::RecordQuality_High, 0, 0, 0, 0);
    UseTexture(useRTMode);
    recorder.EnableRecordAudio(true);
    // This has to come before StartCapture, which the Windows recorder refuses while it has no
    // sample rate.
    recorder.InitGameVoice(voice.ChooseRate(), GameVoiceFeeder::ChannelCount, GameVoiceFeeder::BitsPerSample, -1, -1);
    // The feeder runs even for a muted recording; isPushingVoice alone decides whether its samples
    // are sent.
    voice.Start();
}

void ScreenShotManager::UseTexture(bool use)
{
    const bool isOurs = std::exchange(usesTexture, use);  // the platform kit's recorder may have one, too
    if ((use || isOurs) && AppFacade::cameraEffectManager) AppFacade::cameraEffectManager->StartTarnLiveRecord(use);
    // Forgotten so that the next recording hands its texture over, even if it is the same one.
    recordedTexture = nullptr;
}

/// A new scene has a new camera, which draws into another texture.
void ScreenShotManager::FollowCamera()
{
    const Ref<RenderTexture> texture = AppFacade::cameraEffectManager->StartTarnLiveRecord(true);
    // SetTexture makes the recorder set up its picture anew, so it is called only for a change.
    // While the camera has no texture, the last one stays.
    if (!texture || texture == recordedTexture) return;
    recordedTexture = texture;
    ScreenShot::Inst().SetTexture(texture, false, false, 0, false);
}

Routine ScreenShotManager::BeginNextFrame(std::string fileName, Callback<void(int)> onStartRecord, bool useRTMode, bool isMuted)
{
    // A StopRecord during this wait ends the routine here, and neither the capture nor the
    // callback follows.
    co_await NextFrame{};
    ScreenShot& recorder = ScreenShot::Inst();
    if (useRTMode) {
        // The Windows recorder needs the texture before StartCapture, or it answers with an error.
        FollowCamera();
        if (!recordedTexture) GameLog::Error("Error: ScreenShot SetRTMode, targetTexture is null");
        GameLog::Warn("ScreenShot Have SetRTMode");
    }
    // A failing capture or isMuted leaves isPushingVoice false, so no sound is pushed. StartRecord
    // is called in either case, and the callback gets its code, not this one.
    if (const int code = recorder.StartCapture()) {
        GameLog::Error("Error: ScreenShot StartCapture, resCode:{0}", code);
    } else if (!isMuted && !std::exchange(isPushingVoice, true)) {
        GameLog::Debug("Screen Shot: start push game voice");
    }
    const int result = recorder.StartRecord({.chineaseName = "RecordAll", .englishName = fileName});
    if (result != 0) {
        GameLog::Error("Error: ScreenShot StartRecordAll, res:{0}", result);
        // This empties startRecordCoroutine; if it stayed set, a new StartRecord from the callback
        // would get -12.
        StopRecord();  // the callback may try again
    }
    onStartRecord(result);
}

std::string ScreenShotManager::StopRecord()
{
    if (startRecordCoroutine) Routines::Stop(std::exchange(startRecordCoroutine, {}));
    ScreenShot& recorder = ScreenShot::Inst();
    recorder.StopCapture();
    if (std::exchange(isPushingVoice, false)) GameLog::Debug("Screen Shot: stop push game voice");
    voice.Stop();
    recorder.StopRecord(RecordType::GameGlobal_Record);
    UseTexture(false);
    recorder.UnInit();
    return {};
}

void ScreenShotManager::PauseRecord()
{
    ScreenShot::Inst().PauseRecord(true);
}

void ScreenShotManager::ResumeRecord()
{
    ScreenShot::Inst().PauseRecord(false);
}

void ScreenShotManager::CommonUpdate()
{
    // Until the start routine has finished, the texture is its own business; from then on a change
    // of camera is picked up here.
    if (usesTexture && startRecordCoroutine.finished()) FollowCamera();
    if (!isPushingVoice) return;
    const int size = voice.ReadFrame();
    if (voice.samples.empty())
        GameLog::Warn("Screen Shot: pushGameVoiceData, voiceDataSize is 0");
    else
        ScreenShot::Inst().PushGameVoiceData(voice.samples, size);
}

void ScreenShotManager::Destroy()
{
    // Without a recording the recorder is left alone, as Inst would create it just to be stopped.
    if (startRecordCoroutine) StopRecord();
}

void ScreenShotManager::Describe(TypeBuilder<ScreenShotManager>& t)
{
    t.Name("Draxen.Manager.ScreenShotManager").Base<DZ::Core::BaseManager>();
    t.Method("StartRecord", &ScreenShotManager::StartRecord);
    t.Method("StopRecord", &ScreenShotManager::StopRecord);
    t.Method("PauseRecord", &ScreenShotManager::PauseRecord);
    t.Method("ResumeRecord", &ScreenShotManager::ResumeRecord);
}

static const Registered<ScreenShotManager> registered;

}
