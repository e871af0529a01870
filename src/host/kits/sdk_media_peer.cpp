/*
 * Answers the commands that scripts send through "krExtendFunc" as a phone's kit would, with
 * prepared results. Execute records a command, finds the rule for its "methodId" and "func", and
 * runs that rule's answers in order, at once or after a delay. What they return goes out through
 * SdkPeer as a message. Define fills in the standard rules, and On can replace them later. The
 * answers get the peer as an argument and read its ticket, folder and text when they run, so
 * changes to these count from the next answer on.
 */
#include "host/kits/sdk_media_peer.h"

#include "host/device/host_paths.h"
#include "host/kits/java.h"
#include "host/kits/peer_clock.h"
#include "host/kits/sdk_peer.h"

#include <algorithm>

namespace host
{

namespace
{

constexpr char Live[] = "tarnVideoLiveConvertor";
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
    peer->DefinePlace();
    // The registered method owns the peer, while the answers that wait hold it weakly.
    JavaHost::Define(SdkPeer::ClassName).Method("krExtendFunc", [peer](const std::string& text) { peer->Execute(text); });
    return peer;
}

void SdkMediaPeer::On(std::string_view methodId, std::string_view func, double delay, std::vector<Answer> answers)
{
    // Keeps at most one rule for a pair, so the search in Execute has one possible match.
    // Replacing a rule swaps its whole list of answers.
    std::erase_if(rules, [&](const Rule& rule) { return rule.methodId == methodId && rule.func == func; });
    rules.push_back({std::string(methodId), std::string(func), delay, std::move(answers)});
}

void SdkMediaPeer::Send(const Json& answer)
{
    SdkPeer::Post("OnExtendFuncCallback", answer);
}

void SdkMediaPeer::SendLive(std::string_view func, int state)
{
    Send(LiveEvent(func, state));
}

void SdkMediaPeer::Execute(const std::string& text)
{
    const Json command = Json::Parse(text);
    // When 1000 commands are held the oldest 500 go, and the new one becomes number 501. Positions
    // in the list shift then.
    if (commands.size() == MostCommands) commands.erase(commands.begin(), commands.begin() + MostCommands / 2);
    commands.push_back(command);
    const auto rule = std::find_if(rules.begin(), rules.end(), [&](const Rule& r) {
        return r.methodId == command.Text("methodId") && r.func == command.Text("func");
    });
    // A command without a rule stays in the list but gets no answer.
    if (rule == rules.end()) return;
    // The answers are copied because a rule may be replaced while they wait or even by one of
    // them. The weak pointer lets a peer that has gone drop its late answers.
    const auto run = [weak = weak_from_this(), command, answers = rule->answers] {
        const auto peer = weak.lock();
        if (!peer) return;
        for (const Answer& answer : answers) {
            // A null result sends nothing, which lets an answer do its own sending later.
            if (const Json json = answer(*peer, command); !json.IsNull()) peer->Send(json);
        }
    };
    if (rule->delay > 0)
        PeerClock::After(rule->delay, run);
    else
        run();
}

void SdkMediaPeer::DefineLive()
{
    On("getUserTicket", "", Delay,
       {[](SdkMediaPeer& peer, const Json&) { return Json::Object({{"methodId", "getUserTicket"}, {"result", peer.ticket}}); }});
    // Two messages follow one command: the reply to the call itself, without "event", and then the
    // event that the stream is open.
    On(Live, "openSDK", Delay,
       {[](SdkMediaPeer&, const Json&) { return Json::Object({{"methodId", Live}, {"func", "openSDK"}, {"state", 1}}); },
        [](SdkMediaPeer&, const Json&) { return LiveEvent("openLiveEvent", 1); }});
    On(Live, "closeSDK", Delay,
       {[](SdkMediaPeer&, const Json&) { return LiveEvent("closeLiveEvent", 1); },
        [](SdkMediaPeer&, const Json&) { return LiveEvent("closeSDKEvent", 1); }});
}

/// The scripts compose these commands; only the results have a fixed form.
void SdkMediaPeer::DefineVoice()
{
    // Wraps the details of a voice command in the common form. "krVoiceTranslate" with key "a" is
    // answered by "onTranslateFinish", whose result has that key, the text "hello" and the three
    // fields of success.
    const auto rule = [this](const char* command, const char* answer, const Answer& details) {
        On(command, "", Delay, {[answer, details](SdkMediaPeer& peer, const Json& json) {
               Json result = details(peer, json);
               result.Set("success", true).Set("errorCode", 0).Set("errorMsg", "");
               return Json::Object({{"methodId", answer}, {"result", result}});
           }});
    };
    // Only the path is told; nothing is written there.
    rule("krVoiceStopRecord", "onRecordFinish", [](SdkMediaPeer& peer, const Json& json) {
        return Json::Object({{"voiceFilePath", peer.VoicePath(json.Text("fileName", "voice.amr"))}, {"duration", 1.0}});
    });
    rule("krVoiceUpload", "onUploadFinish",
         [](SdkMediaPeer&, const Json& json) { return Json::Object({{"key", "voice-1"}, {"filePath", json.Text("filePath")}}); });
    // The key "voice-1", which an upload hands out, leads to "voice-1.amr" in the voice folder.
    rule("krVoiceDownload", "onDownloadFinish", [](SdkMediaPeer& peer, const Json& json) {
        const std::string key = json.Text("key");
        return Json::Object({{"key", key}, {"voiceFilePath", peer.VoicePath(key + ".amr")}});
    });
    rule("krVoiceStartPlayback", "onPlaybackFinish",
         [](SdkMediaPeer&, const Json& json) { return Json::Object({{"voiceFilePath", json.Text("filePath")}}); });
    rule("krVoiceTranslate", "onTranslateFinish", [](SdkMediaPeer& peer, const Json& json) {
        return Json::Object({{"key", json.Text("key")}, {"translatedText", peer.spokenText}});
    });
}

void SdkMediaPeer::DefinePlace()
{
    // The place is copied into the rule and stays the same for each call. Unlike the voice
    // answers, these repeat the command's own name as "methodId".
    const auto rule = [this](const char* command, const char* member, const Json& place) {
        On(command, "", Delay,
           {[=](SdkMediaPeer&, const Json&) { return Json::Object({{"methodId", command}, {member, place}}); }});
    };
    rule("getLocation", "location", Json::Object({{"lat", 22.3}, {"log", 114.2}}));
    rule("regeo", "result",
         Json::Object({{"country", "Lowlands"}, {"province", "South"}, {"city", "Harbour"}, {"district", "Mill"}}));
}

std::string SdkMediaPeer::VoicePath(const std::string& file) const
{
    return (voiceFolder.empty() ? HostPaths::temporaryCachePath() : voiceFolder) + '/' + file;
}

}
