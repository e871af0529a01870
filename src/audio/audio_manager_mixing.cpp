/*
 * Keeps the wanted volumes, mutes and interruptions of the audio buses and writes the resulting
 * values to RuntimeManager. A volume or pressed rate goes through Change, which either hands it to
 * Apply at once or queues a fade that UpdateFadeRequest moves on with Time::time at each pass.
 * Apply is where a category's own volume and its rates become one bus volume. The wanted values
 * are stored apart from what the buses get, so lifting a mute or leaving a cutscene can restore
 * them. Bus locks, profile numbers and the method table for callers by name are handled here too.
 */
#include "app/const/res_const.h"
#include "audio/audio_manager.h"
#include "audio/capture/dsp_capture.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Audio
{

// The volume is stored even while the bus is held at 0. That lets MuteBackgroundAudio and OnFocus
// call this again with mainVolume_ to bring the old level back.
void AudioManager::SetVolumeMain(float volume)
{
    // NaN or infinity would otherwise be stored and sent to the bus again at every later focus or
    // mute change.
    if (!std::isfinite(volume)) return;
    mainVolume_ = volume;
    RuntimeManager::SetBusVolume(ResAudioConst::AUDIO_MAIN_BUS, isMuteByBgAudioMute() ? 0 : volume);
}

// The flag has to be set before the volume is applied again, because SetVolumeMain chooses between
// 0 and the stored volume at the moment of the call.
void AudioManager::MuteBackgroundAudio(bool isMute)
{
    backgroundAudioMute = isMute;
    SetVolumeMain(mainVolume_);
}

void AudioManager::OnFocus(bool focus)
{
    isApplicationFocus = focus;
    SetVolumeMain(mainVolume_);
}

// An empty source means the category's own volume, otherwise the pressed rate of that source. The
// request keeps a pointer to the category, which must outlive the fade.
void AudioManager::Change(Category& category, FadeSource source, float value, bool fade, float fadeTime)
{
    if (!std::isfinite(value)) return;
    // A newer request replaces a running fade of the same value, which would otherwise go on
    // overwriting it. The new fade starts from the value reached so far, so there is no jump.
    std::erase_if(fadeRequestList, [&](const FadeRequestInfo& old) { return old.category == &category && old.source == source; });
    // A duration of zero or less applies at once, which also keeps UpdateFadeRequest from dividing
    // by zero.
    if (fade && fadeTime > 0)
        fadeRequestList.push_back({&category, source, ValueOf(category, source), value, fadeTime});
    else
        Apply(category, source, value);
}

// A source without an entry counts as 1, the neutral rate, which matches how Apply drops entries
// that are about 1.
float AudioManager::ValueOf(const Category& category, FadeSource source)
{
    if (!source) return category.volume;
    const auto found = std::ranges::find(category.pressedRates, *source, &std::pair<int, float>::first);
    return found == category.pressedRates.end() ? 1 : found->second;
}

void AudioManager::Apply(Category& category, FadeSource source, float value)
{
    if (source) {
        // Removing the old entry first keeps one entry per source. A rate of about 1 is not
        // stored, and if there was none before, nothing has changed and the bus is left alone.
        const bool hadRate = std::erase_if(category.pressedRates, [&](const auto& rate) { return rate.first == source; });
        if (!Mathx::Approximately(value, 1))
            category.pressedRates.emplace_back(*source, value);
        else if (!hadRate)
            return;
    } else {
        category.volume = value;
    }

    // Starting from 1 means that a rate above 1 cannot make the bus louder than the category's
    // volume.
    float factor = 1;
    for (const auto& [anySource, rate] : category.pressedRates) factor = std::min(factor, rate);
    RuntimeManager::SetBusVolume(category.bus, category.volume * factor);
    if (!category.storyBus.empty()) RuntimeManager::SetBusVolume(category.storyBus, category.volume * factor);
}

void AudioManager::UpdateFadeRequest()
{
    const double before = std::exchange(lastFadeUpdateTime, Time::time);
    // With a stored time of 0 there is no earlier pass to measure from, so this one only records
    // the time.
    if (before == 0) return;
    // Apply changes the category and its buses but must not touch fadeRequestList, which is being
    // walked here.
    std::erase_if(fadeRequestList, [passed = Time::time - before](const FadeRequestInfo& fade) {
        const float way = fade.to - fade.from;
        // From 1 to 0.2 in 2 seconds, way is -0.8, so a pass after 0.5 seconds moves the value by
        // -0.2 to 0.8.
        const float moved = ValueOf(*fade.category, fade.source) + passed * way / fade.duration;
        // Once the distance from the start reaches the whole way, the exact target is taken. This
        // prevents overshoot in both directions and makes the comparison below true, which ends
        // the request.
        const float next = std::fabs(moved - fade.from) >= std::fabs(way) ? fade.to : moved;
        Apply(*fade.category, fade.source, next);
        return next == fade.to;
    });
}

// category.mute holds only what the caller asked for. Cutscene silence is added on the way to the
// main bus, while the story bus follows the request alone and so stays audible in cutscenes.
void AudioManager::Mute(Category& category, bool isMute)
{
    category.mute = isMute;
    RuntimeManager::SetBusMute(category.bus, isMute || (cutsceneMode_ && category.isMutedInCutscenes));
    if (!category.storyBus.empty()) RuntimeManager::SetBusMute(category.storyBus, isMute);
}

void AudioManager::SetCutsceneMode(bool isOn)
{
    cutsceneMode_ = isOn;
    // Passing each stored mute back leaves the request as it was and only works out the buses
    // anew, now that cutsceneMode_ has changed.
    for (Category* category : {&music, &musician, &sound}) Mute(*category, category->mute);
}

void AudioManager::SystemAudioSessionCallBack(bool isInterrupted)
{
    GameLog::Debug("SystemAudioSessionCallBack: {0}, {1}", isInterrupted, isInterruptedBySystem);
    if (std::exchange(isInterruptedBySystem, isInterrupted) != isInterrupted) UpdateIosAudioSessionState();
}

void AudioManager::OtherAppAudioSessionCallBack(bool isInterrupted)
{
    GameLog::Debug("OtherAppAudioSessionCallBack: {0}, {1}", isInterrupted, isInterruptedByOtherApp);
    if (std::exchange(isInterruptedByOtherApp, isInterrupted) != isInterrupted) UpdateIosAudioSessionState();
}

// Pauses when the first of the two interruptions begins and resumes when both are over. If the
// system's ends while the other app's lasts, the combined state stays true and nothing is sent.
void AudioManager::UpdateIosAudioSessionState()
{
    GameLog::Debug("UpdateIosAudioSessionState: {0}, {1}, {2}", isInterruptedByOtherApp, isInterruptedBySystem,
                   isSessionInterrupted);
    const bool isInterrupted = isInterruptedByOtherApp || isInterruptedBySystem;
    if (std::exchange(isSessionInterrupted, isInterrupted) != isInterrupted) RuntimeManager::SpecialAudioPause(isInterrupted);
}

// A locked bus keeps its channel group even when no event plays through it. False means either an
// unknown path or a refused lock, and the log tells which.
bool AudioManager::LockBus(std::string_view busPath)
{
    const Bus bus = RuntimeManager::GetBus(busPath);
    if (!bus.HasHandle()) {
        GameLog::DevError("FMOD LockBus can not find '{0}'", busPath);
        return false;
    }
    const SoundResult result = bus.LockChannelGroup();
    if (result != SoundResult::OK) GameLog::DevError("FMOD LockBus '{0}' error: {1}", busPath, ResultText(result));
    return result == SoundResult::OK;
}

bool AudioManager::UnLockBus(std::string_view busPath)
{
    const Bus bus = RuntimeManager::GetBus(busPath);
    if (!bus.HasHandle()) {
        GameLog::DevError("FMOD UnLockBus can not find '{0}'", busPath);
        return false;
    }
    const SoundResult result = bus.UnlockChannelGroup();
    if (result != SoundResult::OK) GameLog::DevError("FMOD LockUnLockBusBus '{0}' error: {1}", busPath, ResultText(result));
    return result == SoundResult::OK;
}

// FMOD Studio queues its calls, and a flush waits until they have been carried out, so it can hold
// up the calling thread.
void AudioManager::FmodCmdFlush()
{
    if (SoundSystem* const system = RuntimeManager::StudioSystem()) system->FlushCommands();
}

int AudioManager::GetFmodSampleRate() const
{
    return DspCapture::getSampleRate();
}

void AudioManager::SetSkillVolumeConfig(float speedValue, float volumeValue)
{
    skillVolumeDownSpeedValue = speedValue;
    skillVolumeValueInSpeedUp = volumeValue;
}

void AudioManager::SetProfileState(bool isProfile)
{
    // One assignment sets both flags, so that sampling in RuntimeManager and the copying in
    // CheckProfile go on and off together.
    isProfiling = RuntimeManager::Instance()->enableUpdateProfileSample = isProfile;
}

void AudioManager::CheckProfile()
{
    // Copies the numbers only when more than a second has passed since the last copy, however
    // often this is called.
    if (!isProfiling || Clock::Now() - lastProfileTime <= Clock::TicksPerSecond) return;
    lastProfileTime = Clock::Now();

    FmodProfileData data;
    RuntimeManager::GetProfileData(data);
    curMemAlloc = data.curMemAlloc;
    maxMemAlloc = data.maxMemAlloc;
    attachedInstCnt = data.attachedInstCnt;
    totalInstCnt = data.totalInstCnt;
    updateTime = data.updateTime;
    bufferCmdQueueCapacity = data.buffUsage.commandQueue.capacity;
    bufferCmdQueueCurUsage = data.buffUsage.commandQueue.current;
    bufferCmdQueuePeakUsage = data.buffUsage.commandQueue.peak;
    bufferHandleCapacity = data.buffUsage.handles.capacity;
    bufferHandleCurUsage = data.buffUsage.handles.current;
    bufferHandlePeakUsage = data.buffUsage.handles.peak;
}

void AudioManager::DescribeMixing(TypeBuilder<AudioManager>& t)
{
    // Defaults for the last two arguments. Given to Change as fade and fadeTime, either of them is
    // enough to apply the value without a fade.
    const std::initializer_list<Value> atOnce = {Value::Of(false), Value::Of(-1.0f)};
    t.Method("SetVolumeMain", &AudioManager::SetVolumeMain);
    t.Method("SetMusicVolume", &AudioManager::SetMusicVolume, atOnce);
    t.Method("SetSoundVolume", &AudioManager::SetSoundVolume, atOnce);
    t.Method("SetMusicianVolume", &AudioManager::SetMusicianVolume, atOnce);
    t.Method("SetChatVoiceVolume", &AudioManager::SetChatVoiceVolume, atOnce);
    t.Method("SetMusicPressedRate", &AudioManager::SetMusicPressedRate, atOnce);
    t.Method("SetSoundPressedRate", &AudioManager::SetSoundPressedRate, atOnce);
    t.Method("SetMusicianPressedRate", &AudioManager::SetMusicianPressedRate, atOnce);
    t.Method("SetChatVoicePressedRate", &AudioManager::SetChatVoicePressedRate, atOnce);
    t.Method("MuteMusic", &AudioManager::MuteMusic);
    t.Method("MuteSound", &AudioManager::MuteSound);
    t.Method("MuteMusician", &AudioManager::MuteMusician);
    t.Method("MuteChatVoice", &AudioManager::MuteChatVoice);
    t.Method("MuteBackgroundAudio", &AudioManager::MuteBackgroundAudio);
    t.Method("OnEnterCutscene", &AudioManager::OnEnterCutscene);
    t.Method("OnExitCutscene", &AudioManager::OnExitCutscene);
    t.Method("LockBus", &AudioManager::LockBus);
    t.Method("UnLockBus", &AudioManager::UnLockBus);
    t.Method("FmodCmdFlush", &AudioManager::FmodCmdFlush);
    t.Method("SetProfileState", &AudioManager::SetProfileState);
    t.Method("SetSkillVolumeConfig", &AudioManager::SetSkillVolumeConfig);
    t.Method("SetDubLanguage", &AudioManager::SetDubLanguage);
    // These two names can be called but do nothing.
    t.Method("SetIosAudioSessionCategoryPlayback", [](AudioManager&) {});
    t.Method("SetIosAudioSessionCategoryAmbient", [](AudioManager&) {});

    t.Field("curMemAlloc", &AudioManager::curMemAlloc);
    t.Field("maxMemAlloc", &AudioManager::maxMemAlloc);
    t.Field("attachedInstCnt", &AudioManager::attachedInstCnt);
    t.Field("totalInstCnt", &AudioManager::totalInstCnt);
    t.Field("bufferCmdQueueCapacity", &AudioManager::bufferCmdQueueCapacity);
    t.Field("bufferCmdQueueCurUsage", &AudioManager::bufferCmdQueueCurUsage);
    t.Field("bufferCmdQueuePeakUsage", &AudioManager::bufferCmdQueuePeakUsage);
    t.Field("bufferHandleCapacity", &AudioManager::bufferHandleCapacity);
    t.Field("bufferHandleCurUsage", &AudioManager::bufferHandleCurUsage);
    t.Field("bufferHandlePeakUsage", &AudioManager::bufferHandlePeakUsage);
    t.Field("updateTime", &AudioManager::updateTime);
    t.Field("cpuDspUsage", &AudioManager::cpuDspUsage);
    t.Field("cpuStreamUsag", &AudioManager::cpuStreamUsag);
    t.Field("cpuGeometryUsage", &AudioManager::cpuGeometryUsage);
    t.Field("cpuUpdateUsage", &AudioManager::cpuUpdateUsage);
    t.Field("cpuStudioUsage", &AudioManager::cpuStudioUsage);
}

}
