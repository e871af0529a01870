#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/scene/routine.h"

#include <string>

namespace Draxen::Utility
{

/// A list of shaders to compile before they are needed.
class ShaderVariantsCollectionAsset
{
public:
    /// Tells success and progress, 0 to 1.
    static Routine WarmUp(std::string path, Callback<void(bool, float)> callback);
};

}
