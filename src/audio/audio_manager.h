#pragma once

#include "app/base_manager.h"

namespace Draxen::Audio
{

/// Plays sound events and keeps the volumes.
class AudioManager : public DZ::Core::BaseManager
{
public:
    void OnFocus(bool focus) { isApplicationFocus = focus; }

    static void Describe(TypeBuilder<AudioManager>& t);

private:
    bool isApplicationFocus = true;
};

}
