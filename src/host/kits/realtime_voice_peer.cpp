/*
 * Plays the voice kit: its Java methods change the peer's state and answer with messages to the
 * object that the game named, while sound goes to the observer in frames. A join is completed
 * later through PeerClock, so a leave can come in between. MakeDueFrames schedules itself again
 * while there is an observer; for a due frame it fills the samples, lets the observer change them
 * and then writes them to the stream's file. With ownThread that work runs in a future, so a
 * change of format or observer goes through FinishFrames first.
 */
#include "host/kits/realtime_voice_peer.h"

#include "host/kits/host_messages.h"
#include "host/kits/peer_clock.h"
#include "host/scene/time.h"
#include "host/sound/sound_data.h"
#include "host/sound/voice_mixer.h"

namespace host
{

namespace
{

constexpr double FrameLength = 0.01;  // seconds
constexpr int BadArgument = -1;

/// The classes of a frame, as the kit's observer sees them. Formats and buffers are read from the fields.
struct FrameClasses {
    std::shared_ptr<JavaSubstitute> frame =
        std::make_shared<JavaSubstitute>("com.kerrow.lumex.kallix.sdk.audio.KALLIXAudioFrame");
    std::shared_ptr<JavaSubstitute> format =
        std::make_shared<JavaSubstitute>("com.kerrow.lumex.kallix.sdk.audio.KALLIXAudioFormat");
    std::shared_ptr<JavaSubstitute> type = std::make_shared<JavaSubstitute>("com.kerrow.lumex.kallix.sdk.audio.KALLIXAudioType");
    std::shared_ptr<JavaSubstitute> buffer = std::make_shared<JavaSubstitute>("java.nio.Buffer");

    FrameClasses()
    {
        // The getters read the fields when they are called, so a frame object that is used again
        // shows what MakeFrame set last.
        frame->Method("getFormat", [](JavaInstance& self) { return self.fields["format"]; });
        frame->Method("getData", [](JavaInstance& self) { return self.fields["data"]; });
        format->Method("getType", [](JavaInstance& self) { return self.fields["type"]; });
        format->Method("getChannels", [](JavaInstance& self) { return self.fields["channels"]; });
        format->Method("getSampleRate", [](JavaInstance& self) { return self.fields["sampleRate"]; });
        format->Method("getBytesPerSample", [](JavaInstance&) { return static_cast<int>(sizeof(int16_t)); });
        format->Method("getSamplesPerChannel", [](JavaInstance& self) { return self.fields["samplesPerChannel"]; });
        type->Method("ordinal", [](JavaInstance&) { return 0; });  // 16-bit samples
        buffer->Method("limit", [](JavaInstance& self) { return self.fields["limit"]; });
        // A stream has a hundred frames a second, so calls to these getters are kept out of the
        // record.
        for (JavaSubstitute* substitute : {frame.get(), format.get(), type.get(), buffer.get()}) substitute->Unrecorded();
    }

    // Only links the objects to each other. Channels, rate, limit and address are missing until
    // MakeFrame sets them.
    JavaObject NewFrame() const
    {
        JavaObject made(Make<JavaInstance>(frame)), itsFormat(Make<JavaInstance>(format));
        itsFormat.Set("type", JavaObject(Make<JavaInstance>(type)));
        made.Set("format", itsFormat);
        made.Set("data", JavaObject(Make<JavaInstance>(buffer)));
        return made;
    }
};

}

std::shared_ptr<RealtimeVoicePeer> RealtimeVoicePeer::Define()
{
    const auto peer = std::make_shared<RealtimeVoicePeer>();
    // Not possible in a constructor: shared_from_this works only once a shared_ptr owns the peer.
    peer->DefineMethods();
    return peer;
}

void RealtimeVoicePeer::DefineMethods()
{
    // The handlers share ownership, so the peer lives on with them even when the caller of Define
    // drops its pointer.
    const auto peer = shared_from_this();
    JavaHost::Define("com.kerrow.Morrin.chatroom.ChatRoomSDK")
        .AcceptAll()  // the other settings are only recorded, and succeed
        .Method("kallix_setCallbackModule", [peer](const std::string& name) { peer->module = name; })
        .Method("kallix_joinChannel",
                [peer](const std::string&, const std::string& channel, int64_t user) {
                    // Connecting is told at once and the outcome only after answerDelay. The 0
                    // returned here says nothing about joinResult.
                    peer->SetConnection(Connecting);
                    PeerClock::After(peer->answerDelay, [peer, channel, user] { peer->Join(channel, user); });
                    return 0;
                })
        .Method("kallix_leaveChannel", [peer] { return peer->Leave(); })
        .Method("kallix_release", [peer] { peer->Leave(); })
        .Method("kallix_getConnectionState", [peer] { return peer->connection; })
        .Method("kallix_setClientRole",
                [peer](int role) {
                    peer->Send("on_client_role_change", 0, Json::Object({{"role", role}}));
                    return 0;
                })
        .Method("kallix_setRecordDeviceMute", [peer](bool mute) { return peer->recordMuted = mute, 0; })
        .Method("kallix_setPlayoutDeviceMute", [peer](bool mute) { return peer->playoutMuted = mute, 0; })
        .Method("kallix_setSeakerphoneOn", [peer](bool on) { return peer->speakerphone = on, 0; })
        .Method("kallix_isRecordDeviceMute", [peer] { return peer->recordMuted; })
        .Method("kallix_isPlayoutDeviceMute", [peer] { return peer->playoutMuted; })
        .Method("kallix_isSpeakerphoneOn", [peer] { return peer->speakerphone; })
        .Method("kallix_setAudioFrameObserver",
                [peer](const JavaObject& newObserver) {
                    // Frames in work still call the old observer, so they must end before it is
                    // replaced.
                    peer->FinishFrames();
                    peer->observer = newObserver;
                    // Above 0, a call is already waiting in PeerClock, and a second chain of calls
                    // would compete with it.
                    if (peer->nextFrame > 0) return 0;
                    peer->nextFrame = Time::realtimeSinceStartup() + FrameLength;
                    peer->AwaitFrames();
                    return 0;
                })
        .Method("kallix_setRecordingAudioFrameParameters",
                [peer](int channels, int rate, int) { return peer->SetFormat(peer->microphone, channels, rate); })
        .Method("kallix_setPlaybackAudioFrameParameters",
                [peer](int channels, int rate, int) { return peer->SetFormat(peer->playback, channels, rate); })
        .Method("kallix_resetRecordingAudioFrameParameters", [peer] { return peer->SetFormat(peer->microphone, 1, DefaultRate); })
        .Method("kallix_resetPlaybackAudioFrameParameters", [peer] { return peer->SetFormat(peer->playback, 1, DefaultRate); })
        .Method("kallix_pushExternalSubStreamAudioFrame",  // byte arrays travel as text
                [peer](const std::string& bytes, int rate, int channels, int samples, int64_t) {
                    return peer->PushSubStream(bytes, rate, channels, samples);
                });
}

void RealtimeVoicePeer::Send(std::string_view type, int result, const Json& data)
{
    // Without a named object there is no receiver, and the message is dropped.
    if (module.empty()) return;
    // "join_channel" goes out with the key "callback_type_kallix_join_channel".
    Json message = Json::Object({{"key", "callback_type_kallix_" + std::string(type)}, {"result", result}});
    if (!data.IsNull()) message.Set("data", data);
    HostMessages::Post(module, "OnChatRoomSDKCallBack", message.Write());
}

void RealtimeVoicePeer::SetConnection(int state)
{
    connection = state;
    Send("on_connection_state_changed", 0, Json::Object({{"state", state}}));
}

void RealtimeVoicePeer::Join(const std::string& channel, int64_t user)
{
    if (connection != Connecting) return;  // it has left meanwhile
    // The new state is told before "join_channel". After a failed join channelName and uid stay as
    // they were.
    SetConnection(joinResult == 0 ? Connected : Failed);
    if (joinResult == 0) {
        channelName = channel;
        uid = user;
    }
    Send("join_channel", joinResult, Json::Object({{"channelName", channel}, {"uid", user}}));
}

int RealtimeVoicePeer::Leave()
{
    // Makes a repeated leave harmless: when a release follows a leave, the messages aren't sent
    // twice.
    if (connection == Disconnected) return 0;
    SetConnection(Disconnected);
    // Before the name is cleared, since the message carries it.
    Send("leave_channel", 0, Json::Object({{"channelName", channelName}}));
    channelName.clear();
    users.clear();
    return 0;
}

void RealtimeVoicePeer::AddUser(int64_t user)
{
    users.push_back(user);
    const Json data = Json::Object({{"uid", user}});
    Send("on_user_joined", 0, data);
    Send("on_user_audio_start", 0, data);
}

void RealtimeVoicePeer::RemoveUser(int64_t user)
{
    std::erase(users, user);
    // The reverse of AddUser: the sound stops before the user leaves.
    const Json data = Json::Object({{"uid", user}});
    Send("on_user_audio_stop", 0, data);
    Send("on_user_leave", 0, data);
}

void RealtimeVoicePeer::AwaitFrames()
{
    // Held weakly, so that a waiting call doesn't keep alive a peer that is otherwise gone.
    PeerClock::At(nextFrame, [weak = weak_from_this()] {
        if (const auto peer = weak.lock()) peer->MakeDueFrames();
    });
}

void RealtimeVoicePeer::MakeDueFrames()
{
    // Ends the chain of calls. With nextFrame back at 0, the next observer starts it again.
    if (!observer) {
        nextFrame = 0;
        return;
    }
    constexpr double MostBehind = 1;  // seconds, after a pause of the whole program
    constexpr double Rounding = 1e-9;
    const double now = Time::realtimeSinceStartup() + Rounding;
    int due = 0;
    // With nextFrame at 2.00 and the clock at 2.035, the frames at 2.00, 2.01, 2.02 and 2.03 are
    // due: due is 4 and nextFrame moves on to 2.04. After a long pause the count starts one second
    // back, which limits it to about 100 frames.
    for (nextFrame = std::max(nextFrame, now - MostBehind); nextFrame <= now; nextFrame += FrameLength) ++due;
    // Before the check of the connection, so the rhythm goes on outside a channel; the frames due
    // then are left out.
    AwaitFrames();

    // The batch before uses the same streams, so it has to end before this one touches them.
    FinishFrames();
    if (connection != Connected) return;
    static const FrameClasses classes;
    for (Stream* stream : {&microphone, &playback}) {
        if (!stream->frame) stream->frame = classes.NewFrame();
    }
    const auto make = [this, due] {
        for (int i = 0; i < due; ++i) {
            MakeFrame(microphone, "onRecordFrame");
            MakeFrame(playback, "onPlaybackFrame");
        }
    };
    if (ownThread)
        framesOnTheWay = std::async(std::launch::async, make);
    else
        make();
}

void RealtimeVoicePeer::FinishFrames()
{
    // Rethrows what the thread threw. It also leaves the future invalid, so calling this again
    // returns at once.
    if (framesOnTheWay.valid()) framesOnTheWay.get();
}

void RealtimeVoicePeer::MakeFrame(Stream& stream, const char* method)
{
    stream.Fill();
    // Per channel: 480 at 48000 Hz, for one channel as for two.
    const int samples = static_cast<int>(stream.samples.size()) / stream.channels;
    auto format = stream.frame.Get<JavaObject>("format"), data = stream.frame.Get<JavaObject>("data");
    format.Set("channels", stream.channels);
    format.Set("sampleRate", stream.sampleRate);
    format.Set("samplesPerChannel", samples);
    // In bytes over all channels: two channels at 48000 Hz have 960 samples, so the limit is 1920.
    data.Set("limit", static_cast<int>(stream.samples.size() * sizeof(int16_t)));
    // Set for each frame, because Fill may have moved the samples in memory. The observer works on
    // them in place, and the file below gets what it leaves.
    data.Set("address", static_cast<int64_t>(reinterpret_cast<intptr_t>(stream.samples.data())));
    observer.Call(method, stream.frame);

    if (!stream.file) return;
    // The file takes the format of the first frame that reaches it.
    if (!std::exchange(stream.hasBegun, true)) stream.file->Begin(stream.sampleRate, stream.channels);
    stream.file->Write(stream.samples.data(), samples);
}

int RealtimeVoicePeer::PushSubStream(const std::string& bytes, int sampleRate, int channels, int samples)
{
    if (channels < 1 || samples < 0) return BadArgument;
    // 480 samples in two channels need 2 * 2 * 480 = 1920 bytes. Shorter data is refused, and what
    // goes beyond is not written.
    const size_t size = sizeof(int16_t) * channels * samples;
    if (bytes.size() < size) return BadArgument;
    if (subStreamFile) {
        if (subStreamSamples == 0) subStreamFile->Begin(sampleRate, channels);
        subStreamFile->Write(std::string_view(bytes).substr(0, size));
    }
    // Counted per channel, and also when there is no file.
    subStreamSamples += samples;
    return 0;
}

int RealtimeVoicePeer::SetFormat(Stream& stream, int channels, int sampleRate)
{
    // A refused format leaves the stream with the one it had.
    if (channels < 1 || channels > 2 || sampleRate < 8000 || sampleRate > 192000) return BadArgument;
    // Frames in work read the format, so it may change only after them.
    FinishFrames();
    stream.channels = channels;
    stream.sampleRate = sampleRate;
    return 0;
}

void RealtimeVoicePeer::Stream::UseTone(double frequency)
{
    source = SoundData::Sine();
    // The sine is passed through frequency times as fast as at its own rate: 440 makes the step in
    // Fill 440 times as large.
    rate = source->rate * frequency;
}

void RealtimeVoicePeer::Stream::Fill()
{
    // Rounded to whole samples: 441 at 44100 Hz, but 110 for the 110.25 at 11025 Hz.
    const int count = static_cast<int>(std::lround(sampleRate * FrameLength));
    // The zeros are the silence that stays when there is no source.
    samples.assign(static_cast<size_t>(count) * channels, 0);
    if (!source) return;
    // How far the source advances for one sample of output: 0.5 when a rate of 24000 is played at
    // 48000.
    const double step = (rate > 0 ? rate : source->rate) / sampleRate;
    stereo.assign(static_cast<size_t>(count) * 2, 0);
    VoiceBlock{position, step, true, {}, {}}.AddTo(stereo.data(), count, *source);
    // Kept for the next frame, so the sound continues where this one ends; fmod leads it back to
    // the start of the loop.
    position = std::fmod(position + step * count, static_cast<double>(source->frames));
    for (int i = 0; i < count; ++i) {
        // The block is mixed in two channels, and c & 1 picks from them: one channel gets the
        // first, two get both. The conversion cuts off the fraction, so 0.5 becomes 16383.
        for (int c = 0; c < channels; ++c) samples[i * channels + c] = static_cast<int16_t>(stereo[i * 2 + (c & 1)] * 32767);
    }
}

}
