#pragma once

#include <string>
#include <string_view>

namespace host
{

/// Creates the file afresh, so that only its owner may ever read or write it: for tokens. Throws `std::system_error`.
void WritePrivateFile(const std::string& path, std::string_view bytes);

}
