#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <array>
#include <vector>

namespace Draxen::Entites
{

/// The colours through which one dye area cycles.
struct OneAreaColorfulColor {
    int dyeArea = 0;
    float speed = 0;
    int lerpType = 0;
    std::vector<Color> colorList;

    int colorCount() const { return static_cast<int>(colorList.size()); }

    void Inflate();
};

/// Animated colour cycling of the body's or the hair's dye areas.
struct ColorfulColor {
    static constexpr int AreaCount = 7;

    std::array<bool, AreaCount> isEnable{};
    std::vector<OneAreaColorfulColor> allAreaColorfulColor;

    void Inflate();  // the switches only
    void AddOneAreaColorfulColor();
    void ClearAllAreaColor() { allAreaColorfulColor.clear(); }
};

}
