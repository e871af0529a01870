#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Plays scores on instruments.
class MusicianManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<MusicianManager>& t);
};

}
