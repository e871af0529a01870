#pragma once

#include "host/maths/curve.h"

#include <vector>

namespace Draxen
{

/// An opaque gradient with the colours at equal distances. Scripts give their channels from 0 to 255.
inline host::Gradient EvenGradient(const std::vector<host::Color>& colors)
{
    host::Gradient gradient;
    for (size_t i = 0; i < colors.size(); ++i) {
        const float time = i == 0 ? 0 : static_cast<float>(i) / static_cast<float>(colors.size() - 1);
        gradient.colorKeys.push_back({{colors[i].r / 255, colors[i].g / 255, colors[i].b / 255}, time});
        gradient.alphaKeys.push_back({1, time});
    }
    return gradient;
}

}
