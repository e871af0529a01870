/*
 * Decides which spoken lines play, wait or are cut, by priority. AddVoiceEvent sends a new voice
 * to voiceQueue, drops it or passes it to PlayVoiceImmediately, which starts it through
 * PlayAudioAt and adds it to playingVoices. CheckAudioInstance takes out ended voices, CheckQueue
 * starts waiting ones, and CheckDeemphasize works out curPriority and lowers voices that ignore
 * priority while a prioritised one speaks. These checks need repeated calls, and all of them share
 * the two lists and curPriority.
 */
#include "app/app_facade.h"
#include "audio/audio_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/device/log.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

// A voice leaves its list before its callback runs: the callback may play and stop voices.

namespace Draxen::Audio
{

void AudioManager::ChatVoice::ShutDown(VoiceStopReason reason) const
{
    Log::Guard([&] { stopCallback(static_cast<int>(reason)); });
}

/// Runs once a second and moves by one frame's time, so a fade takes up to a minute.
void AudioManager::ChatVoice::CalcApplyVolume()
{
    if (volume == targetVolume) return;
    const auto [low, high] = std::minmax(sourceVolume, targetVolume);
    // From 1 to 0.4 with a frame of 0.02 seconds, one step is -0.012. The clamp stops the last
    // step at the target, whichever way the fade goes.
    volume = Mathx::Clamp(volume + (targetVolume - sourceVolume) * Time::unscaledDeltaTime, low, high);
    instance->setVolume(volume);
}

/// Returns them, the latest first.
template <class Test>
std::vector<AudioManager::ChatVoice> AudioManager::TakePlayingVoices(Test test)
{
    std::vector<ChatVoice> taken;
    // Going backwards, erase returns the element after the removed one, so the next decrement
    // lands on the one before it and none is skipped.
    for (auto voice = playingVoices.end(); voice != playingVoices.begin();) {
        if (!test(*--voice)) continue;
        taken.push_back(std::move(*voice));
        voice = playingVoices.erase(voice);
    }
    return taken;
}

/// Silences the playing voices that pass the test. Returns them, followed by all that were waiting.
template <class Test>
std::vector<AudioManager::ChatVoice> AudioManager::CutVoices(Test test)
{
    std::vector<ChatVoice> cut = TakePlayingVoices(test);
    // Must come before the waiting voices are appended, since those have no instance yet.
    for (const ChatVoice& voice : cut) voice.instance->stop(StopMode::IMMEDIATE);
    std::ranges::move(voiceQueue, std::back_inserter(cut));
    voiceQueue.clear();
    return cut;
}

void AudioManager::PlayVoice(int mode, int priority, uint32_t entId, bool recovery, float volume, std::string_view path,
                             int paramCnt, Callback<void(int)> callback)
{
    // The parameters are copied now, because the shared arrays may hold other values by the time a
    // queued voice starts.
    AddVoiceEvent({mode, priority, entId, recovery, volume, std::string(path), ReadParams(paramCnt), std::move(callback)});
}

void AudioManager::AddVoiceEvent(ChatVoice voice)
{
    if (!voice.IgnorePriority()) {
        // Voices that have ended must be taken out first, or they would still count towards the
        // highest priority.
        CheckAudioInstance();
        // Of those that speak or wait: between two lines nobody speaks. Priority 0 counts only until the next pass.
        int highest = SILENCE;
        for (const ChatVoice& playing : playingVoices) highest = std::max(highest, std::min(playing.priority, curPriority));
        for (const ChatVoice& waiting : voiceQueue) highest = std::max(highest, waiting.priority);
        // If the highest is 3, a voice of 5 interrupts, one of 2 waits, and another 3 does what
        // its own mode says.
        const int choice = voice.priority > highest ? VoiceModeInterrupt : voice.priority < highest ? VoiceModeQueue : voice.mode;
        if (choice == VoiceModeQueue) return voiceQueue.push_back(std::move(voice));
        if (choice == VoiceModeDrop) return voice.ShutDown(VoiceStopReason::VOICE_MODE_NOT_PLAY);
        // An interruption also empties the whole queue, and those voices get the same reason.
        // Their callbacks run before the new voice starts.
        for (const ChatVoice& cut : CutVoices([&](const ChatVoice& other) { return other.PriorityLower(voice.priority); }))
            cut.ShutDown(VoiceStopReason::BREAK_BY_HIGH_PRIORITY);
    }
    PlayVoiceImmediately(std::move(voice));
}

void AudioManager::PlayVoiceImmediately(ChatVoice voice)
{
    const Transform* place = AudioUtils::PlaceOfEntity(voice.entId);
    if (!place && AppFacade::me()) place = AppFacade::me()->positionAgent.Get();
    // No parameters are passed here, as the shared arrays no longer belong to this voice; its own
    // copy is set below.
    if (place && !voice.path.empty())
        voice.instance = GetEventById(PlayAudioAt(voice.path, place->position(), 0, nullptr, SE_TYPE_VOICE));
    if (!voice.instance) return voice.ShutDown(VoiceStopReason::WRONG_AUDIO_CONFIG);

    AudioUtils::SetParameter(voice.instance, voice.param);
    // Starting while others are lowered, the voice begins at its ducked volume. Equal source and
    // target mean there is nothing to fade.
    if (voice.IgnorePriority() && curDeemphasize) voice.volume = voice.sourceVolume = voice.targetVolume = voice.duckedVolume;
    voice.instance->setVolume(voice.volume);
    // Raised at once, so that CheckQueue already compares the next waiting voice with this one.
    curPriority = std::max(curPriority, voice.priority);
    playingVoices.push_back(std::move(voice));
}

void AudioManager::StopVoice()
{
    for (const ChatVoice& cut : CutVoices([](const ChatVoice&) { return true; })) cut.ShutDown(VoiceStopReason::ALL_VOICE_STOP);
}

void AudioManager::CheckAudioInstance()
{
    const auto hasEnded = [](const ChatVoice& voice) { return !AudioUtils::IsPlaying(voice.instance); };
    for (const ChatVoice& ended : TakePlayingVoices(hasEnded)) {
        const EventInstanceProxy& event = *ended.instance;
        const bool neverCame = event.IsRemoteEvent() ? !event.isValid() : !event.InstIsValid();  // its file, or its bank
        ended.ShutDown(neverCame ? VoiceStopReason::WRONG_AUDIO_CONFIG : VoiceStopReason::PLAY_TO_END);
    }
}

void AudioManager::CheckQueue()
{
    // What callbacks add meanwhile waits for the next pass.
    for (size_t waiting = voiceQueue.size(); waiting > 0 && !voiceQueue.empty(); --waiting) {
        // Only the front is looked at: while it has to wait, those behind it wait too.
        if (voiceQueue.front().PriorityLower(curPriority)) return;
        ChatVoice next = std::move(voiceQueue.front());
        voiceQueue.pop_front();
        PlayVoiceImmediately(std::move(next));
    }
}

void AudioManager::CheckDeemphasize()
{
    curPriority = SILENCE;
    bool recovery = false;
    for (const ChatVoice& voice : playingVoices) {
        if (voice.priority < 1) continue;
        recovery |= voice.recovery;
        curPriority = std::max(curPriority, voice.priority);
    }
    const bool ducks = curPriority > 0, hasChanged = std::exchange(curDeemphasize, ducks) != ducks;
    for (ChatVoice& voice : playingVoices) {
        if (!voice.IgnorePriority()) continue;
        // Volumes always go down when a prioritised voice begins, but come back up only if
        // curRecovery allows it. That flag is from the previous pass, because the voice that asked
        // for recovery has left the list by now.
        if (hasChanged && (ducks || curRecovery)) {
            voice.sourceVolume = ducks ? 1 : voice.duckedVolume;
            voice.targetVolume = ducks ? voice.duckedVolume : 1;
        }
        voice.CalcApplyVolume();
    }
    curRecovery = recovery;
}

}
