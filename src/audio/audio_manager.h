#pragma once

#include "app/base_manager.h"

namespace Draxen::Audio
{

/// Plays sound events and keeps the volumes.
class AudioManager : public DZ::Core::BaseManager
{
public:
    void OnFocus(bool focus) { isApplicationFocus = focus; }
    void SystemAudioSessionCallBack(bool isInterrupted) { isSystemInterrupted = isInterrupted; }

    static void Describe(TypeBuilder<AudioManager>& t);

private:
    bool isApplicationFocus = true;
    bool isSystemInterrupted = false;  // another application has taken the sound
};

}
