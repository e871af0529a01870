#pragma once

#include "core/names.h"

namespace Draxen::GUIs
{

/// Shows a character inside the interface.
class UIAvatar
{
public:
    static void ClearStaticAssets() {}  // TODO(ui/avatar): release what all avatars share
};

}
