#pragma once

#include "core/names.h"

namespace Draxen::GUIs
{

/// Shows a character inside the interface.
class UIAvatar
{
public:
    static bool SupportSeparateAlpha() { return true; }  // TODO(ui/avatar): ask the device for the target's format
    static void ClearStaticAssets() {}                   // TODO(ui/avatar): release what all avatars share
};

}
