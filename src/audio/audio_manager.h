#pragma once

#include "app/base_manager.h"
#include "host/object/name_map.h"
#include "host/object/vectors.h"

#include <span>

namespace Draxen::Audio
{

/// Plays sound events and keeps the volumes.
class AudioManager : public DZ::Core::BaseManager
{
public:
    static constexpr int SE_TYPE_NORMAL = 0, SE_TYPE_MAIN_PLAYER = 1, SE_TYPE_UI = 2, SE_TYPE_VOICE = 3;

    // TODO(audio): play a sound that follows the transform and return its id
    int PlayAudioBind(std::string_view key, Transform* transform, int audioParamCnt, const Callback<void()>& startCallback,
                      int type)
    {
        return -1;
    }

    // TODO(audio): play a sound at the position and return its id
    int PlayAudioAt(std::string_view audio, Vector3 position, int audioParamCnt, const Callback<void()>& startCallback, int type)
    {
        return -1;
    }

    // TODO(audio): keep one volume factor for each source that asks
    void SetMusicPressedRate(float value, int source, bool fade, float fadeTime) {}
    void SetSoundPressedRate(float value, int source, bool fade, float fadeTime) {}
    void SetMusicianPressedRate(float value, int source, bool fade, float fadeTime) {}

    // TODO(audio): fade a sound out, and play the jump and fall events of a weight class
    void StopAudio(int id) {}
    void PlayFootstepSound(int key, Vector3 pos, std::span<const float> values) {}
    void ClearFootstepInstance() {}
    void PlayJumpSound(int key, Vector3 pos, const NameMap<float>& audioParams) {}
    void PlayFallSound(int key, Vector3 pos, const NameMap<float>& audioParams) {}

    void OnFocus(bool focus) { isApplicationFocus = focus; }
    void SystemAudioSessionCallBack(bool isInterrupted) { isSystemInterrupted = isInterrupted; }

    static void Describe(TypeBuilder<AudioManager>& t);

private:
    bool isApplicationFocus = true;
    bool isSystemInterrupted = false;  // another application has taken the sound
};

}
