#pragma once

#include "core/names.h"
#include "host/sound/sound_handles.h"

#include <memory>
#include <mutex>
#include <string>
#include <utility>

namespace Draxen::Audio
{

/// A sound event as the game holds it. The answer `ERR_PROXY_INST_NOT_EXIST` means that a call is kept for later: the
/// event's bank may still be loading, or its file be on the way. Handles may be made on any thread, by `std::shared_ptr`.
class EventInstanceProxy
{
public:
    virtual ~EventInstanceProxy() = default;

    const std::string& eventPath() const { return path; }  // empty for a handle made around an existing instance

    virtual SoundResult getDescription(EventDescription& description) const = 0;

    // The second value is the effective one.
    virtual SoundResult getVolume(float& volume, float* finalVolume = nullptr) const = 0;
    virtual SoundResult setVolume(float volume) = 0;
    virtual SoundResult getPitch(float& pitch, float* finalPitch = nullptr) const = 0;
    virtual SoundResult setPitch(float pitch) = 0;
    virtual SoundResult get3DAttributes(Attributes3D& attributes) const = 0;
    virtual SoundResult set3DAttributes(const Attributes3D& attributes) = 0;
    virtual SoundResult getProperty(EventProperty property, float& value) const = 0;
    virtual SoundResult setProperty(EventProperty property, float value) = 0;
    virtual SoundResult getPaused(bool& paused) const = 0;
    virtual SoundResult setPaused(bool paused) = 0;
    virtual SoundResult getTimelinePosition(int& milliseconds) const = 0;
    virtual SoundResult setTimelinePosition(int milliseconds) = 0;
    virtual SoundResult setParameterByID(ParameterId id, float value) = 0;
    virtual SoundResult getParameterByName(std::string_view name, float& value, float* finalValue = nullptr) const = 0;
    virtual SoundResult setParameterByName(std::string_view name, float value) = 0;
    virtual SoundResult setCallback(EventCallback callback, uint32_t mask) = 0;

    virtual SoundResult getPlaybackState(PlaybackState& state) const = 0;
    virtual SoundResult start() = 0;
    virtual SoundResult stop(StopMode mode) = 0;
    virtual SoundResult release() = 0;
    // The same from a worker thread.
    SoundResult startMultiThread() { return start(); }
    SoundResult stopMultiThread(StopMode mode) { return stop(mode); }

    virtual bool isValid() const = 0;   // the sound system knows it
    virtual bool HasEnded() const = 0;  // it can never sound again; false while it waits for its bank or file
    virtual EventInstance inst() const = 0;
    bool InstIsValid() const { return inst().HasHandle(); }  // it has got its instance, which may have ended since
    virtual bool IsRemoteEvent() const = 0;
    virtual void InitInstance(EventInstance instance) = 0;

protected:
    static constexpr SoundResult Later = SoundResult::ERR_PROXY_INST_NOT_EXIST;

    explicit EventInstanceProxy(std::string path) : path(std::move(path)) {}
    static SoundResult Answer(float value, float& result, float* finalResult);  // returns `Later`

    std::string path;
};

using EventInst = std::shared_ptr<EventInstanceProxy>;

/// An event of a bank. What is asked of it before its instance comes is recorded, and then done in a fixed order.
/// A worker may use it while the main thread gives it its instance.
class LocalEventInstProxy final : public EventInstanceProxy
{
public:
    explicit LocalEventInstProxy(std::string_view path);
    explicit LocalEventInstProxy(EventInstance instance);
    ~LocalEventInstProxy() override;

    SoundResult getDescription(EventDescription& description) const override;
    SoundResult getVolume(float& volume, float* finalVolume) const override;
    SoundResult setVolume(float volume) override;
    SoundResult getPitch(float& pitch, float* finalPitch) const override;
    SoundResult setPitch(float pitch) override;
    SoundResult get3DAttributes(Attributes3D& attributes) const override;
    SoundResult set3DAttributes(const Attributes3D& attributes) override;
    SoundResult getProperty(EventProperty property, float& value) const override;
    SoundResult setProperty(EventProperty property, float value) override;
    SoundResult getPaused(bool& paused) const override;
    SoundResult setPaused(bool paused) override;
    SoundResult getTimelinePosition(int& milliseconds) const override;
    SoundResult setTimelinePosition(int milliseconds) override;
    SoundResult setParameterByID(ParameterId id, float value) override;
    SoundResult getParameterByName(std::string_view name, float& value, float* finalValue) const override;
    SoundResult setParameterByName(std::string_view name, float value) override;
    SoundResult setCallback(EventCallback callback, uint32_t mask) override;
    SoundResult getPlaybackState(PlaybackState& state) const override;
    SoundResult start() override;
    SoundResult stop(StopMode mode) override;
    SoundResult release() override;
    bool isValid() const override { return inst().IsValid(); }
    bool HasEnded() const override;
    EventInstance inst() const override;
    bool IsRemoteEvent() const override { return false; }
    void InitInstance(EventInstance instance) override;
    void Abandon();  // no instance will come: it counts as stopped from now on

private:
    struct Recording;
    template <class F>
    SoundResult Record(F set);
    const Recording& recorded() const;  // the defaults while there is nothing

    mutable std::mutex lock;
    EventInstance inst_;
    bool isAbandoned = false;
    std::unique_ptr<Recording> recording;
};

}
