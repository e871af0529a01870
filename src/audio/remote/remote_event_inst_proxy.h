/*
 * Declares an event instance that has a local file and a channel in place of an FMOD event.
 * Whoever creates it must report the end of the download, and until then a start is only
 * remembered. Volume, place, pause and position are kept and reach the sound; the remaining
 * setters drop their values, and the matching getters give fixed answers.
 */
#pragma once

#include "audio/event_instance_proxy.h"

namespace Draxen::Audio
{

/// An event that is a downloaded file. It keeps what is asked of it, and plays once the file is there.
/// Pitch, properties and parameters mean nothing to it. It belongs to the main thread.
class RemoteEventInstProxy final : public EventInstanceProxy
{
public:
    RemoteEventInstProxy(std::string_view path, std::string localResPath);

    // Has to be called also when the file already exists, as nothing else makes it `Ready`.
    void OnRemoteResDownloadFinish(bool success);

    SoundResult getVolume(float& value, float* finalValue) const override { return Answer(volume, value, finalValue); }
    SoundResult setVolume(float value) override;
    SoundResult get3DAttributes(Attributes3D& attributes) const override;
    SoundResult set3DAttributes(const Attributes3D& attributes) override;
    SoundResult getPaused(bool& paused) const override;
    SoundResult setPaused(bool paused) override;
    SoundResult getTimelinePosition(int& milliseconds) const override;  // as it was set
    SoundResult setTimelinePosition(int milliseconds) override;
    SoundResult getPlaybackState(PlaybackState& state) const override;
    SoundResult start() override;
    SoundResult stop(StopMode mode) override;

    SoundResult getDescription(EventDescription& description) const override;
    SoundResult getPitch(float& pitch, float* finalPitch) const override { return Answer(1, pitch, finalPitch); }
    // In FMOD -1 stands for a property that hasn't been overridden.
    SoundResult getProperty(EventProperty, float& value) const override { return Answer(-1, value, nullptr); }
    SoundResult getParameterByName(std::string_view, float& value, float* last) const override { return Answer(0, value, last); }
    // The value is dropped: after `setPitch(2)` the pitch still reads 1.
    SoundResult setPitch(float) override { return Later; }
    SoundResult setProperty(EventProperty, float) override { return Later; }
    SoundResult setParameterByID(ParameterId, float) override { return Later; }
    SoundResult setParameterByName(std::string_view, float) override { return Later; }
    SoundResult setCallback(EventCallback, uint32_t) override { return Later; }
    // Leaves the channel alone, so a sound that has begun goes on.
    SoundResult release() override { return Later; }

    // A sound that has played to its end stays valid and can be started again; only a failed file
    // ends the event.
    bool isValid() const override { return file != File::Failed; }
    bool HasEnded() const override { return !isValid(); }
    EventInstance inst() const override { return {}; }
    bool IsRemoteEvent() const override { return true; }
    void InitInstance(EventInstance instance) override;

private:
    // `Ready` can still turn into `Failed`, when no channel can be started for the file.
    enum class File : uint8_t { Awaited, Ready, Failed };

    PlaybackState State() const;
    void PlayLocalSound();

    const std::string localResPath;
    File file = File::Awaited;
    bool isStarted = false, isPaused = false;
    int position = 0;  // ms
    float volume = 1;
    Attributes3D place{{}, {}, {}, {}};
    // Empty until the first sound. The handle stays after a stop or the sound's end, which `State`
    // uses to tell an ended sound from one that hasn't begun.
    Channel channel;
};

}
