#pragma once

#include "host/kits/java.h"
#include "host/object/json.h"
#include "host/sound/sound_sink.h"

#include <cstdint>
#include <future>
#include <memory>
#include <string>
#include <vector>

namespace host
{

class SoundData;

/// The real-time voice kit "com.kerrow.Morrin.chatroom.ChatRoomSDK". While the player is in a channel and an observer is
/// set, it makes a frame from the microphone and one to be played every 10 ms, and lets the observer mix into them.
class RealtimeVoicePeer : public std::enable_shared_from_this<RealtimeVoicePeer>
{
public:
    static std::shared_ptr<RealtimeVoicePeer> Define();  // takes the place of the one before

    enum ConnectionState : int { Disconnected = 1, Connecting = 2, Connected = 3, Reconnecting = 4, Failed = 5 };

    /// To "OnChatRoomSDKCallBack" of the object that was named. `type` without its prefix "callback_type_kallix_".
    void Send(std::string_view type, int result, const Json& data = {});
    void AddUser(int64_t uid);  // joins the channel and begins to speak
    void RemoveUser(int64_t uid);

    static constexpr int DefaultRate = 48000;

    /// 16-bit samples in the format last asked for.
    struct Stream {
        int channels = 1, sampleRate = DefaultRate;
        std::shared_ptr<const SoundData> source;  // looped; null for silence
        double rate = 0;                          // of the source; 0 for its own
        std::vector<int16_t> samples;             // of the last frame, as the observer left it; see `FinishFrames`
        std::unique_ptr<WavSink> file;            // takes all frames

        void UseTone(double frequency);

    private:
        friend class RealtimeVoicePeer;
        void Fill();
        double position = 0;
        std::vector<float> stereo;
        bool hasBegun = false;
        JavaObject frame;  // used again for every frame
    };
    Stream microphone, playback;
    std::unique_ptr<WavSink> subStreamFile;  // what the client publishes besides its voice
    int64_t subStreamSamples = 0;

    /// Makes the voice frames on a thread of its own, as the real kit does, to test how the client shares the buffers. Those that
    /// are due in one frame of the game are done when its next frame begins.
    bool ownThread = false;
    void FinishFrames();  // waits for the ones in work

    double answerDelay = 0.05;  // seconds
    int joinResult = 0;
    int connection = Disconnected;
    std::string channelName;
    int64_t uid = 0;
    std::vector<int64_t> users;

private:
    void DefineMethods();
    void SetConnection(int state);
    void Join(const std::string& channel, int64_t user);
    int Leave();
    int SetFormat(Stream& stream, int channels, int sampleRate);
    void AwaitFrames();
    void MakeDueFrames();
    void MakeFrame(Stream& stream, const char* method);
    int PushSubStream(const std::string& bytes, int sampleRate, int channels, int samples);

    std::string module;  // the object that is told
    JavaObject observer;
    double nextFrame = 0;  // its time; 0 while there is no observer
    std::future<void> framesOnTheWay;
    bool recordMuted = false, playoutMuted = false, speakerphone = false;
};

}
