/*
 * Answers the scripts' voice commands without any real voice traffic. The handlers share one peer
 * with the caller of Define(), who can set the speakers and watch sessions come and go. Commands
 * change that state at once, whereas the start is reported later through the mailbox, which the
 * scripts empty by polling.
 */
#include "host/kits/voice_chat_peer.h"

#include "host/kits/java.h"
#include "host/kits/peer_clock.h"
#include "host/object/json.h"

namespace host
{

std::shared_ptr<VoiceChatPeer> VoiceChatPeer::Define()
{
    const auto peer = std::make_shared<VoiceChatPeer>();
    const auto resultClass = std::make_shared<JavaSubstitute>("com.kerrow.tarn.voice.Result");
    const auto answer = [resultClass](std::string text) {
        JavaObject result(host::Make<JavaInstance>(resultClass));
        result.Set("result", text);
        return result;
    };

    JavaHost::Define("com.kerrow.tarn.voice.TarnVoiceEngine")
        .AcceptAll()
        .Method("StartTarnMini",
                [peer](const Value&, bool) {
                    // The delayed call remembers the count of its own start. If a start makes it 1
                    // and a close makes it 2, the call finds 1 != 2 and does nothing. A second
                    // start before the delay is over replaces the first in the same way, so only
                    // one message arrives.
                    PeerClock::After(peer->startDelay, [peer, start = ++peer->starts] {
                        if (start != peer->starts) return;  // it has been closed meanwhile
                        peer->isRunning = true;
                        peer->mailbox.push_back(R"({"type":"engine-state","result":-201})");
                    });
                    return 0;
                })
        .Method("ControlMini", [peer, answer](const std::string& command, int) { return answer(peer->Execute(command)); })
        .Method("GetJsonData",
                [peer, answer] {
                    // Each call takes one message, the oldest first; an empty text means that
                    // there is none.
                    if (peer->mailbox.empty()) return answer({});
                    std::string next = std::move(peer->mailbox.front());
                    peer->mailbox.pop_front();
                    return answer(std::move(next));
                })
        .Method("CloseTarnMini", [peer] {
            // Without this a start still waiting would set the engine running again after it was
            // closed.
            ++peer->starts;
            peer->isRunning = false;
            peer->loggedIn.clear();
            peer->capturing.clear();
            peer->mailbox.clear();
            return 0;
        });
    return peer;
}

std::string VoiceChatPeer::Execute(const std::string& text)
{
    const Json command = Json::Parse(text);
    const std::string type = command.Text("type");
    const int session = command.Int("session-id");
    if (type == "login-session") loggedIn.insert(session);
    if (type == "start-capture") capturing.insert(session);
    if (type == "stop-capture") capturing.erase(session);
    // Logging out ends the capture too, so no session goes on capturing without a login.
    if (type == "logout-session") {
        loggedIn.erase(session);
        capturing.erase(session);
    }
    // Other commands, known or not, get an empty text.
    if (type != "get-speaking-list") return {};

    // Silence is an answer too: with a result below 1 the last speaker would seem to go on.
    Json list = Json::List(), energy = Json::List();
    // Both lists are filled in step: the energy at an index belongs to the speaker at the same
    // index. A session without speakers gives two empty lists.
    for (const Speaker& speaker : speakers[session]) {
        list.Add(speaker.id);
        energy.Add(speaker.energy);
    }
    return Json::Object({{"type", type}, {"result", 1}, {"list", list}, {"energy", energy}}).Write();
}

}
