#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Records, sends and plays voice messages.
class KrVoiceManager : public DZ::Core::BaseMonoManager
{
public:
    static void Describe(TypeBuilder<KrVoiceManager>& t);
};

}
