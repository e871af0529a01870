#pragma once

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace host
{

/// The voice-chat engine "com.kerrow.tarn.voice.TarnVoiceEngine": it takes commands as JSON and answers at once or through its
/// mailbox.
class VoiceChatPeer
{
public:
    static std::shared_ptr<VoiceChatPeer> Define();  // takes the place of the one before

    struct Speaker {
        int id, energy;
    };
    std::map<int, std::vector<Speaker>> speakers;  // by session
    double startDelay = 0.1;                       // seconds until the engine reports that it runs

    bool isRunning = false;
    std::set<int> loggedIn, capturing;  // sessions
    std::deque<std::string> mailbox;

private:
    std::string Execute(const std::string& command);

    int starts = 0;  // and ends
};

}
