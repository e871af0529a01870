#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace host
{

/// Fills "yyyy", "MM", "dd", "HH", "mm", "ss" and "fff" in; everything else stays. Ticks are those of `Clock`.
std::string FormatDate(int64_t ticks, std::string_view pattern);

}
