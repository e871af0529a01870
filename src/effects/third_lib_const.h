#pragma once

namespace Draxen
{

/// Layers for the effects that come from outside the client.
struct ThirdLibConst {
    static inline int LAYER_DEFAULT = 0, LAYER_TRANSPARENT_FX = 1, LAYER_WATER = 17;
};

}
