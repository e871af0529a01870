#pragma once

#include <string>
#include <string_view>

namespace host
{

/// The system's texts have 16-bit units, which matters where it counts or cuts them. A wrong byte becomes U+FFFD.
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);

}
