/*
 * Answers an SDK's commands in place of its Java class. Scripts send JSON text to one method;
 * `Execute` records it, looks for a rule by `methodId` and `func`, and after the rule's delay
 * sends its answers to the receiver named in the class's `callbackModule`. A peer should come from
 * `Define`, which fills in the rules and registers the method; `On` can replace a rule later.
 */
#include "host/device/sdk_media_peer.h"

#include "host/device/host_messages.h"
#include "host/device/host_paths.h"
#include "host/device/java.h"
#include "host/device/peer_clock.h"

#include <algorithm>

namespace host
{

namespace
{

constexpr char Sdk[] = "com.kerrow.krhubsdk.base.RerE3d", Live[] = "tarnVideoLiveConvertor";
constexpr double Delay = 0.05;  // seconds
constexpr size_t MostCommands = 1000;

Json LiveEvent(std::string_view func, int state)
{
    return Json::Object({{"methodId", Live}, {"func", func}, {"event", 1}, {"state", state}});
}

}

std::shared_ptr<SdkMediaPeer> SdkMediaPeer::Define()
{
    const auto peer = std::make_shared<SdkMediaPeer>();
    peer->DefineLive();
    peer->DefineVoice();
    // The method holds the peer, which therefore lives at least as long as this definition.
    JavaHost::Define(Sdk).Method("krExtendFunc", [peer](const std::string& text) { peer->Execute(text); });
    return peer;
}

void SdkMediaPeer::On(std::string_view methodId, std::string_view func, double delay, std::vector<Answer> answers)
{
    // One rule at most for each pair, so a later call takes the place of a default.
    std::erase_if(rules, [&](const Rule& rule) { return rule.methodId == methodId && rule.func == func; });
    rules.push_back({std::string(methodId), std::string(func), delay, std::move(answers)});
}

void SdkMediaPeer::Send(const Json& answer)
{
    const auto receiver = JavaClass(Sdk).GetStatic<std::string>("callbackModule");
    // Read anew for each message; with no receiver the answer is dropped.
    if (!receiver.empty()) HostMessages::Post(receiver, "OnExtendFuncCallback", answer.Write());
}

void SdkMediaPeer::SendLive(std::string_view func, int state)
{
    Send(LiveEvent(func, state));
}

void SdkMediaPeer::Execute(const std::string& text)
{
    const Json command = Json::Parse(text);
    // At 1000 the oldest 500 go in one step, so the record holds 501 after this command.
    if (commands.size() == MostCommands) commands.erase(commands.begin(), commands.begin() + MostCommands / 2);
    commands.push_back(command);
    const auto rule = std::find_if(rules.begin(), rules.end(), [&](const Rule& r) {
        return r.methodId == command.Text("methodId") && r.func == command.Text("func");
    });
    if (rule == rules.end()) return;
    // The answers are copied, so replacing the rule doesn't touch a reply under way. They may hold
    // a bare `this`, which is why the peer is kept locked while they run.
    PeerClock::After(rule->delay, [weak = weak_from_this(), command, answers = rule->answers] {
        const auto peer = weak.lock();
        if (!peer) return;
        for (const Answer& answer : answers) {
            // A null result sends nothing, so an answer can decline.
            if (const Json json = answer(command); !json.IsNull()) peer->Send(json);
        }
    });
}

void SdkMediaPeer::DefineLive()
{
    On("getUserTicket", "", Delay,
       {[this](const Json&) { return Json::Object({{"methodId", "getUserTicket"}, {"result", ticket}}); }});
    // Two messages for one command, sent in this order.
    On(Live, "openSDK", Delay,
       {[](const Json&) { return Json::Object({{"methodId", Live}, {"func", "openSDK"}, {"state", 1}}); },
        [](const Json&) { return LiveEvent("openLiveEvent", 1); }});
    On(Live, "closeSDK", Delay,
       {[](const Json&) { return LiveEvent("closeLiveEvent", 1); }, [](const Json&) { return LiveEvent("closeSDKEvent", 1); }});
}

/// The scripts compose these commands; only the results have a fixed form.
void SdkMediaPeer::DefineVoice()
{
    const auto rule = [this](const char* command, const char* answer,
                             std::vector<Json::Member> (*members)(SdkMediaPeer&, const Json&)) {
        On(command, "", Delay, {[this, answer, members](const Json& json) {
               // The result starts as a success, and `members` supplies what is particular to the
               // command.
               Json result = Json::Object({{"success", true}, {"errorCode", 0}, {"errorMsg", ""}});
               for (Json::Member& member : members(*this, json)) result.Set(member.name, std::move(member.value));
               return Json::Object({{"methodId", answer}, {"result", result}});
           }});
    };
    const auto path = [](SdkMediaPeer& peer, std::string_view name) {
        // Only a path is made up, no file: folder `/tmp/v` and key `voice-1` give
        // `/tmp/v/voice-1.amr`.
        const std::string folder = peer.voiceFolder.empty() ? HostPaths::temporaryCachePath() : peer.voiceFolder;
        return folder + '/' + std::string(name);
    };
    // The functions below convert to plain pointers and so can't capture; a static can be used
    // without that.
    static const auto filePath = path;
    rule("krVoiceStopRecord", "onRecordFinish", [](SdkMediaPeer& peer, const Json& json) {
        return std::vector<Json::Member>{{"voiceFilePath", filePath(peer, json.Text("fileName", "voice.amr"))},
                                         {"duration", 1.0}};
    });
    rule("krVoiceUpload", "onUploadFinish", [](SdkMediaPeer&, const Json& json) {
        return std::vector<Json::Member>{{"key", "voice-1"}, {"filePath", json.Text("filePath")}};
    });
    rule("krVoiceDownload", "onDownloadFinish", [](SdkMediaPeer& peer, const Json& json) {
        return std::vector<Json::Member>{{"key", json.Text("key")}, {"voiceFilePath", filePath(peer, json.Text("key") + ".amr")}};
    });
    rule("krVoiceStartPlayback", "onPlaybackFinish",
         [](SdkMediaPeer&, const Json& json) { return std::vector<Json::Member>{{"voiceFilePath", json.Text("filePath")}}; });
    rule("krVoiceTranslate", "onTranslateFinish", [](SdkMediaPeer& peer, const Json& json) {
        return std::vector<Json::Member>{{"key", json.Text("key")}, {"translatedText", peer.spokenText}};
    });
}

}
