#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace host
{

struct Color32;

/// Square codes that cameras read. Pixels come as textures have them, the bottom row first.
class QrCode
{
public:
    /// Black on white, with `margin` modules around it. Throws `std::invalid_argument` for a text that is empty or doesn't fit.
    static std::vector<Color32> Draw(std::string_view text, int width, int height, int margin);
    static std::optional<std::string> Read(std::span<const Color32> pixels, int width, int height);
};

}
