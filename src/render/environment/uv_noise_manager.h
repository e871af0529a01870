#pragma once

#include "core/names.h"

namespace Draxen
{

/// Knows what distorts the picture behind it.
class UVnoiseManager
{
public:
    static void ClearStaticAssets() {}  // TODO(render/environment): release the shared assets
};

}
