#pragma once

#include "core/names.h"

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Draxen::Update
{

/// Refused: not of the developers, or no patch at all.
struct CodePatchError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// The one way in for patches of the client's own code, whether files, scripts or the debug channel bring them. A patch begins
/// with `Magic` and ends with its RSA signature. This build replaces no code: it notes the genuine ones and runs none.
class CodePatches
{
public:
    static constexpr std::string_view Magic{"KWFIX\0\0\1", 8};

    static void Load(std::string_view patch);
    static const std::vector<std::string>& noted();  // the MD5 of each, in the order of loading
};

}
