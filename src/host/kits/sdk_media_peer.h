#pragma once

#include "host/object/callback.h"
#include "host/object/json.h"

#include <memory>
#include <string>
#include <vector>

namespace host
{

/// The media half of the platform kit's command channel, "krExtendFunc": each command is answered by the rules for its
/// "methodId" and "func". Live streaming, voice messages and where the phone is are there from the start.
class SdkMediaPeer : public std::enable_shared_from_this<SdkMediaPeer>
{
public:
    static std::shared_ptr<SdkMediaPeer> Define();  // takes the place of the one before

    using Answer = Callback<Json(SdkMediaPeer& peer, const Json& command)>;  // null for none
    /// A rule that is added later replaces the answers of an earlier one. The delay is in seconds; without one it runs at once.
    void On(std::string_view methodId, std::string_view func, double delay, std::vector<Answer> answers);
    void Send(const Json& answer);  // without a command

    // Events that live streaming may send at any time.
    void ExpireTicket() { SendLive("ticketExpiredEvent", 1); }
    void LoseSound() { SendLive("recordAudioStateEvent", 0); }

    std::string ticket = "ticket";
    std::string voiceFolder;  // of recorded and downloaded messages; empty for the temporary folder
    std::string spokenText = "hello";
    std::vector<Json> commands;  // all that came

private:
    struct Rule {
        std::string methodId, func;
        double delay;
        std::vector<Answer> answers;
    };

    void DefineLive();
    void DefineVoice();
    void DefinePlace();
    void SendLive(std::string_view func, int state);
    void Execute(const std::string& text);
    std::string VoicePath(const std::string& file) const;

    std::vector<Rule> rules;
};

}
