#include "audio/audio_manager.h"
#include "audio/runtime_utils.h"
#include "entities/player/entity_main_player.h"

// These sounds are frequent and short: they have no ids, and their instances are started again and again.

namespace Draxen::Audio
{

namespace
{

constexpr auto& FootstepParameters = Entites::EntityMainPlayer::FOOTSTEP_PARAM_NAMES;

/// The event of the first call is kept and played again, whatever path later calls pass.
void PlayKept(EventInst& kept, std::string_view path, Vector3 position, const NameMap<float>& params)
{
    if (!kept || kept->HasEnded()) kept = AudioUtils::CreateEvent(path, position);
    if (!kept) return;
    AudioUtils::SetParameter(kept, params);
    kept->set3DAttributes(RuntimeUtils::To3DAttributes(position));
    kept->start();
}

}

/// The oldest idle instance of that key, or a new one. Idle instances of other keys go.
EventInst AudioManager::GetFootstepInstance(int key, Vector3 position)
{
    EventInst idle;
    std::erase_if(footStepList, [&](const FootStepData& step) {
        if (AudioUtils::IsPlaying(step.instance)) return false;
        if (step.key == key && !step.instance->HasEnded()) {
            if (!idle) idle = step.instance;
            return false;
        }
        step.instance->release();
        return true;
    });
    if (idle) {
        idle->set3DAttributes(RuntimeUtils::To3DAttributes(position));
        return idle;
    }
    const EventInst made = AudioUtils::CreateEvent(AudioUtils::GetFootstepEventName(key), position);
    if (made) footStepList.push_back({key, made});
    return made;
}

void AudioManager::PlayFootstepSound(int key, Vector3 position, std::span<const float> values)
{
    const EventInst step = GetFootstepInstance(key, position);
    if (!step) return;
    // By name: an event whose bank is still loading has no ids to ask for.
    for (size_t i = 0; i < std::min(values.size(), std::size(FootstepParameters)); ++i)
        step->setParameterByName(FootstepParameters[i], values[i]);
    step->start();
}

void AudioManager::PlayJumpSound(int key, Vector3 pos, const NameMap<float>& audioParams)
{
    PlayKept(jumpInstance, AudioUtils::GetJumpEventName(key), pos, audioParams);
}

void AudioManager::PlayFallSound(int key, Vector3 pos, const NameMap<float>& audioParams)
{
    PlayKept(fallInstance, AudioUtils::GetFallEventName(key), pos, audioParams);
}

void AudioManager::ClearFootstepInstance()
{
    for (const FootStepData& step : footStepList) {
        step.instance->stop(StopMode::ALLOWFADEOUT);
        step.instance->release();
    }
    footStepList.clear();
}

}
