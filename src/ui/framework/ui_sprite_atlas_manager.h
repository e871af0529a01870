#pragma once

#include "core/singleton.h"

namespace Draxen::Manager
{

/// Loads the interface's atlases and gives up those without a sprite in use.
class UISpriteAtlasManager : public Utility::TSingleton<UISpriteAtlasManager>
{
public:
    static inline bool EnableForceRequestAtlas = false;  // the engine asks again for atlases that came late

    void UnloadAtlas() {}  // the ones whose last sprite has gone; none is loaded yet
};

}
