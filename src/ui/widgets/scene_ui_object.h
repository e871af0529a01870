#pragma once

#include "core/names.h"

namespace Draxen::SceneUI
{

/// Shows an object of the world in front of a panel.
class SceneUIObject
{
public:
    static void ClearStaticAssets() {}  // TODO(ui/widgets): release what all of them share
};

}
