#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "host/object/json.h"

namespace Draxen::Manager
{

/// Drives the voice-chat engine by JSON commands, and tells the scripts who speaks. A command returns the length of its
/// immediate answer, or -1 when it wasn't sent: before the engine's start it is dropped, and during the start it is held back.
class TarnVoiceManager : public DZ::Core::BaseManager
{
public:
    void Destroy() override;
    void CommonUpdate() override;

    // ---- the engine
    int StartEngine();
    int StopEngine() { return Send("stop-engine", {{"session-id", 0}}); }
    void SetTarnAudioQuality(int quality);  // 0 to 4
    int SetCaptureVol(int ratio) { return Send("set-capture-vol", {{"ratio", ratio}}); }
    int TestMic(bool start) { return Send("test-mic", {{"session-id", 1}, {"start", int{start}}}); }
    int SetQuality(int quality) { return Send("set-mono-quality", {{"quality", std::clamp(quality, 0, 4)}}); }
    int SetAudioNs(int value) { return Send("set-ns-level", {{"level", std::clamp(value, 0, 3)}}); }
    int SetAudioEc(int value) { return Send("set-ec-level", {{"level", std::clamp(value, 0, 2)}}); }
    int SetForceNoVad() { return Send("force-no-vad", {{"enable", 1}}); }
    int SetAutoDealCategory() { return Send("auto-deal-category", {{"category", "ambient"}}); }
    int ShowAllJson() { return Send("show-all-json", {{"enable", 1}}); }
    int EnableCoreLogging() { return Send("enable-core-logging", {{"enable", 1}}); }
    int SetDisableLog() { return Send("disable-logging", {{"disable", 1}}); }

    // ---- a session, by its id
    int CreateSession(int id) { return Send("create-session", {{"session-id", id}}); }
    int LoginSession(int id, std::string_view cigInfo) { return Send("login-session", {{"session-id", id}, {"info", cigInfo}}); }
    int LogoutSession(int id) { return Send("logout-session", {{"session-id", id}}); }
    int StartCapture(int id);  // without leave to use the microphone it asks for that, and returns -1
    int StopCapture(int id) { return Send("stop-capture", {{"session-id", id}}); }
    int SetMutePlayback(int id, bool state) { return Send("mute-playback", {{"session-id", id}, {"mute", int{state}}}); }
    int SetMuteCapture(int id, bool state) { return Send("mute-capture", {{"session-id", id}, {"mute", int{state}}}); }
    int SetPlaybackVol(int id, int vol) { return Send("set-playback-vol", {{"session-id", id}, {"percent", vol}}); }

    // ---- the sessions in use. The engine is polled while there is one.
    void SetSessionEnable(int id, bool isEnable) { enabledSessions.Set(id, isEnable && !MuteByBg()); }
    void SetSpeakListSessionEnable(int id, bool isEnable) { speakListSessions.Set(id, isEnable && !MuteByBg()); }
    bool CheckSessionIsEnable(int id) const { return enabledSessions.Get(id); }
    bool CheckSpeakListSessionIsEnable(int id) const { return speakListSessions.Get(id); }
    bool CheckHasSessionEnable() const;
    void SetEnabledSessionsPlaybackVol(int volume);
    void LogoutEnabledSessions();

    void SetEnableBg(bool enable) { enableInBg = enable; }  // sessions may be enabled while the game is in the background
    void OnFocus(bool focused) { isAppFocused = focused; }
    bool MuteByBg() const { return !enableInBg && !isAppFocused; }

    static void Describe(TypeBuilder<TarnVoiceManager>& t);

private:
    enum class Engine : uint8_t { Stopped, Starting, Running };

    int Send(std::string_view type, std::vector<Json::Member> fields);
    int ControlAudioSvc(std::string json);
    int Dispatch(const JavaObject& answer);
    void OnTarnMiniStart();
    void OnSpeakingList(const Json& answer);

    Engine engine = Engine::Stopped;
    std::vector<std::string> heldCommands;
    OrderedMap<int, bool> enabledSessions, speakListSessions;
    bool enableInBg = true, isAppFocused = true;
    int audioQuality = 3;
    float sincePoll = 0;  // seconds
    bool hasTeamSpeaker = false;
};

}
