#pragma once

#include "app/base_manager.h"

namespace Draxen::Audio
{

/// Chooses and fades the background music.
class BgmManager : public DZ::Core::BaseManager
{
public:
    void KillBgm() {}  // TODO(audio): stop the music at once

    static void Describe(TypeBuilder<BgmManager>& t);
};

}
