#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Gives a panel a blurred copy of the screen behind it.
class UIBkgCapture : public Component
{
public:
    inline static bool uiBkgBlurEnabled = false;  // by the quality settings

    // TODO(ui/effects): count as a user of `UILitManager`'s capture, and show it
};

}
