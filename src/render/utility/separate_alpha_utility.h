#pragma once

#include "core/names.h"

namespace Draxen
{

/// Has materials draw their coverage apart from their colours.
class SeparateAlphaUtility
{
public:
    static void Clear() {}  // TODO(render/utility): forget the changed materials
};

}
