#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <string_view>

// Small steps in handing values to shaders.

namespace Draxen
{

constexpr Vector4 AsVector4(Vector3 v)
{
    return {v.x, v.y, v.z, 0};
}

/// For whatever has keywords: materials, renderers, compute shaders.
template <class T>
void SwitchKeyword(T& owner, std::string_view keyword, bool on)
{
    on ? owner.EnableKeyword(keyword) : owner.DisableKeyword(keyword);
}

}
