#pragma once

#include "app/base_manager.h"

namespace Draxen::Audio
{

/// Plays sound events and keeps the volumes.
class AudioManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<AudioManager>& t);
};

}
