#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Listens for who speaks in the voice channels.
class TarnVoiceManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<TarnVoiceManager>& t);
};

}
