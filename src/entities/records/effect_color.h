#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <string>
#include <vector>

namespace Draxen::Entites
{

/// The colours of the effect that comes with a body or a hair.
struct EffectColor {
    Vector4 mainColor, addColor, fresnelColor;

    void Inflate();
};

/// The particle systems of that effect which take the colours.
struct NameList {
    static constexpr int MaxCount = 9;

    std::vector<std::string> names;

    int nameCount() const { return static_cast<int>(names.size()); }

    void Inflate();
};

}
