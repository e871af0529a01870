#pragma once

#include "core/names.h"

namespace Draxen::Update
{

/// Hands the patches of the client's own code that an update brought to `CodePatches`.
class InjectFixManager
{
public:
    static void LoadBytesPatch();
};

}
