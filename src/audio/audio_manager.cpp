/*
 * Holds the start, the end and the frame update of the sound manager. `CommonUpdate` moves fades
 * and the visualizer every frame but looks at sounds and voices about once a second. `Destroy`
 * undoes changes to the mix before it stops what still plays. `Describe` gathers the methods of
 * mixing, playback and voices under one name.
 */
#include "audio/audio_manager.h"

#include "audio/raw_type_audio_player.h"
#include "audio/spectrum/audio_visualize_manager.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

#include <numeric>

namespace Draxen::Audio
{

constexpr int MostAudioIds = 128;
constexpr float UPDATE_INTERVAL = 1;  // seconds

// Ids 0 to 127 wait in the pool; 128 is the first one beyond it.
AudioManager::AudioManager() : idPool(MostAudioIds), nextNewId(MostAudioIds)
{
    std::iota(idPool.begin(), idPool.end(), 0);
}

/// The scripts end too: nobody is left to call back, to stop what they play, or to give back what they have muted, turned down
/// and measured.
void AudioManager::Destroy()
{
    // Dropped first, so that no fade still under way works against the values restored below.
    fadeRequestList.clear();
    if (cutsceneMode_) SetCutsceneMode(false);
    for (Category* category : {&music, &sound, &musician, &chatVoice}) {
        if (category->mute) Mute(*category, false);
        // The plain volume is applied again only if some source had turned the category down.
        if (!std::exchange(category->pressedRates, {}).empty()) Apply(*category, {}, category->volume);
    }
    visualizeMgr().StopAll();

    for (auto& [id, audio] : audios) {
        // Cleared before the stop, so that it can't call back into the scripts.
        audio.startCallback = audio.stopCallback = nullptr;
        audio.instance->stop(StopMode::ALLOWFADEOUT);
    }
    RawTypeAudioPlayer::StopAll();
    voiceQueue.clear();
    playingVoices.clear();
    paramKeys = paramValues = nullptr;
}

void AudioManager::CommonUpdate()
{
    if (Time::time > lastUpdateTime + UPDATE_INTERVAL) {
        lastUpdateTime = Time::time;
        CheckAudioInstance();
        CheckQueue();
        CheckDeemphasize();
        CheckAudioData();
        CheckAudioHeight();
        CheckProfile();
    }
    UpdateFadeRequest();
    visualizeMgr().CommonUpdate();
}

AudioVisualizeManager& AudioManager::visualizeMgr()
{
    return AudioVisualizeManager::Inst();
}

void AudioManager::Describe(TypeBuilder<AudioManager>& t)
{
    t.Name("Draxen.Audio.AudioManager").Base<DZ::Core::BaseManager>();
    t.Property("visualizeMgr", [](const AudioManager&) { return Ref(&visualizeMgr()); }, nullptr);
    DescribeMixing(t);
    DescribePlayback(t);
    t.Method("PlayVoice", &AudioManager::PlayVoice, {Value()});
    t.Method("StopVoice", &AudioManager::StopVoice);
}

static const Registered<AudioManager> registered;

}
