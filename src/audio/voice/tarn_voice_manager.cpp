/*
 * Runs a Java voice engine through JSON commands and turns its answers into script calls.
 * StartEngine launches it, and commands given meanwhile are held until an answer reports that it
 * runs; OnTarnMiniStart then sends the settings and the held commands. Dispatch reads both the
 * immediate answers to commands and those that CommonUpdate collects, so CommonUpdate must keep
 * being called or the start never completes. The session maps only steer polling and bulk
 * commands: enabling a session there neither creates it nor logs it in.
 */
#include "audio/voice/tarn_voice_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "core/game_log.h"
#include "host/kits/java.h"
#include "host/object/describe.h"
#include "platform/device/user_permission_manager.h"
#include "platform/kit/rer_e3d.h"

namespace Draxen::Manager
{

namespace
{

constexpr float PollInterval = 0.2f;  // seconds
constexpr int MostReadsPerPoll = 101;
constexpr int EngineRuns = -201;
constexpr int NoiseSuppression = 3;
constexpr int EnergyLimit = 5;  // a speaker has more

JavaClass VoiceEngine()
{
    return JavaClass("com.kerrow.tarn.voice.TarnVoiceEngine");
}

}

void TarnVoiceManager::Destroy()
{
    // Set first, so that commands given from now on are dropped. The chosen audio quality survives
    // for the next start.
    engine = Engine::Stopped;
    heldCommands.clear();
    enabledSessions.Clear();
    speakListSessions.Clear();
    VoiceEngine().CallStatic<int>("CloseTarnMini");
}

// Calling it again while the engine starts or runs doesn't launch it twice, but does send another
// reset.
int TarnVoiceManager::StartEngine()
{
    GameLog::Debug("Tarn StartEngine isInit = {0}, isWaitForEngine = {1}", engine == Engine::Running, engine == Engine::Starting);
    if (engine == Engine::Stopped) {
        GameLog::Debug("Tarn StartTarnMini");
        VoiceEngine().CallStatic<int>("StartTarnMini", KrHubSdk::CurrentActivity().Call<JavaObject>("getApplicationContext"),
                                      true);
        engine = Engine::Starting;
    }
    // Right after a launch the reset is held back, so the first call returns -1 even though all is
    // well.
    return Send("reset-engine", {{"session-id", 0}});
}

void TarnVoiceManager::OnTarnMiniStart()
{
    GameLog::Debug("Tarn OnTarnMiniStart");
    // Has to come before the commands below, which would otherwise be held again instead of sent.
    engine = Engine::Running;
    if (AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_TARNVOICE_LOG)) {
        ShowAllJson();
        EnableCoreLogging();
    } else {
        SetDisableLog();
    }
    SetQuality(audioQuality);
    SetAudioNs(NoiseSuppression);
    // The settings go first, so a held command can still override them. The list is emptied before
    // sending, so no command goes out twice.
    for (std::string& command : std::exchange(heldCommands, {})) ControlAudioSvc(std::move(command));
}

// The type is put ahead of the given fields, so callers pass only what is particular to their
// command.
int TarnVoiceManager::Send(std::string_view type, std::vector<Json::Member> fields)
{
    fields.insert(fields.begin(), {"type", type});
    return ControlAudioSvc(Json::Object(std::move(fields)).Write());
}

int TarnVoiceManager::ControlAudioSvc(std::string json)
{
    constexpr int Context = 0;
    if (engine == Engine::Running) return Dispatch(VoiceEngine().CallStatic<JavaObject>("ControlMini", json, Context));
    if (engine == Engine::Starting) heldCommands.push_back(std::move(json));
    return -1;
}

/// Returns the length of its text.
int TarnVoiceManager::Dispatch(const JavaObject& answer)
{
    const std::string text = answer ? answer.Get<std::string>("result") : "";
    if (text.empty()) return 0;
    try {
        const Json json = Json::Parse(text);
        const std::string type = json.Text("type");
        const int result = json.Int("result");
        // A list without entries never reaches OnSpeakingList.
        if (type == "get-speaking-list" && result >= 1) OnSpeakingList(json);
        if (type == "engine-state") {
            GameLog::Debug("Tarn engine - state : {0}", result);
            // The engine's own report ends the start. The return of StartTarnMini isn't used for
            // that.
            if (result == EngineRuns) OnTarnMiniStart();
        }
    } catch (const JsonError& error) {
        GameLog::Error("Tarn answer can't be read: {0}", error.what());
    }
    // Counted in UTF-16 units: one emoji adds 2, though it takes 4 bytes in UTF-8. An answer that
    // can't be read also returns its length, so it doesn't end the reading in CommonUpdate.
    return static_cast<int>(ToUtf16(text).size());
}

/// The scripts hear every list that has a speaker, and one empty list when the last has fallen silent.
void TarnVoiceManager::OnSpeakingList(const Json& answer)
{
    const Json *const ids = answer.Find("list"), *const energies = answer.Find("energy");
    std::string speakers;
    // The two lists are matched by position, and the shorter one sets the limit. Sessions' members
    // 7 and 9 with energies 5 and 12 give "9=12,", because 5 isn't above the limit.
    for (size_t i = 0; ids && energies && i < std::min(ids->size(), energies->size()); ++i) {
        const int energy = (*energies)[i].AsInt();
        if (energy > EnergyLimit) speakers += Format("{0}={1},", (*ids)[i].AsLong(), energy);
    }
    // The exchange must stand on the left: with the operands swapped, a list with speakers would
    // skip it, and the later silence would go unreported.
    if (std::exchange(hasTeamSpeaker, !speakers.empty()) || !speakers.empty())
        AppFacade::instance().CallLuaFunc("dz.cmd.onTarnVoiceGetSpeakList", speakers);
}

void TarnVoiceManager::CommonUpdate()
{
    // While starting, the engine is polled even without a session, since its report arrives by
    // this route.
    if (engine != Engine::Starting && !CheckHasSessionEnable()) return;
    sincePoll += deltaTime();
    if (sincePoll < PollInterval) return;
    // The excess is dropped rather than carried over: with frames of 0.125 s, every second frame
    // polls, at 0.25 s.
    sincePoll = 0;

    for (const auto& [id, isEnabled] : enabledSessions) {
        if (isEnabled && CheckSpeakListSessionIsEnable(id)) Send("get-speaking-list", {{"session-id", id}});
    }
    // Reads until an empty answer, with a limit so that a long queue can't hold up the frame. The
    // rest waits for the next poll.
    for (int read = 0; read < MostReadsPerPoll; ++read) {
        if (Dispatch(VoiceEngine().CallStatic<JavaObject>("GetJsonData")) == 0) break;
    }
}

void TarnVoiceManager::SetTarnAudioQuality(int quality)
{
    // Kept even when nothing is sent, as OnTarnMiniStart sends it at the start. It is clamped only
    // on sending: 7 is stored and goes out as 4.
    audioQuality = quality;
    if (CheckHasSessionEnable()) SetQuality(quality);
}

int TarnVoiceManager::StartCapture(int id)
{
    if (!AppFacade::userPermissionManager->CheckAndRequestPermission(UserPermissionManager::PermissionKey::RecordAudio))
        return -1;
    return Send("start-capture", {{"session-id", id}, {"stereo", 1}});
}

bool TarnVoiceManager::CheckHasSessionEnable() const
{
    // Disabled sessions stay in the map as false, so its size says nothing about use.
    for (const auto& [id, isEnabled] : enabledSessions) {
        if (isEnabled) return true;
    }
    return false;
}

void TarnVoiceManager::SetEnabledSessionsPlaybackVol(int volume)
{
    // The volume isn't remembered; a session enabled later needs its own command.
    for (const auto& [id, isEnabled] : enabledSessions) {
        if (isEnabled) SetPlaybackVol(id, volume);
    }
}

void TarnVoiceManager::LogoutEnabledSessions()
{
    for (auto& [id, isEnabled] : enabledSessions) {
        // Clearing the flag along with the logout makes a second call send nothing.
        if (std::exchange(isEnabled, false)) LogoutSession(id);
    }
}

void TarnVoiceManager::Describe(TypeBuilder<TarnVoiceManager>& t)
{
    t.Name("Draxen.Manager.TarnVoiceManager").Base<DZ::Core::BaseManager>();
    t.Method("SetEnableBg", &TarnVoiceManager::SetEnableBg);
    t.Method("CheckSessionIsEnable", &TarnVoiceManager::CheckSessionIsEnable);
    t.Method("CheckHasSessionEnable", &TarnVoiceManager::CheckHasSessionEnable);
    t.Method("SetSessionEnable", &TarnVoiceManager::SetSessionEnable);
    t.Method("CheckSpeakListSessionIsEnable", &TarnVoiceManager::CheckSpeakListSessionIsEnable);
    t.Method("SetSpeakListSessionEnable", &TarnVoiceManager::SetSpeakListSessionEnable);
    t.Method("SetEnabledSessionsPlaybackVol", &TarnVoiceManager::SetEnabledSessionsPlaybackVol);
    t.Method("LogoutEnabledSessions", &TarnVoiceManager::LogoutEnabledSessions);
    t.Method("SetTarnAudioQuality", &TarnVoiceManager::SetTarnAudioQuality);
    t.Method("StartEngine", &TarnVoiceManager::StartEngine);
    t.Method("StopEngine", &TarnVoiceManager::StopEngine);
    t.Method("CreateSession", &TarnVoiceManager::CreateSession);
    t.Method("SetPlaybackVol", &TarnVoiceManager::SetPlaybackVol);
    t.Method("SetCaptureVol", &TarnVoiceManager::SetCaptureVol);
    t.Method("TestMic", &TarnVoiceManager::TestMic);
    t.Method("LoginSession", &TarnVoiceManager::LoginSession);
    t.Method("LogoutSession", &TarnVoiceManager::LogoutSession);
    t.Method("StartCapture", &TarnVoiceManager::StartCapture);
    t.Method("StopCapture", &TarnVoiceManager::StopCapture);
    t.Method("SetMutePlayback", &TarnVoiceManager::SetMutePlayback);
}

static const Registered<TarnVoiceManager> registered;

}
