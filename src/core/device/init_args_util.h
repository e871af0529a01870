#pragma once

#include "core/names.h"

#include <string>
#include <string_view>

namespace Draxen::Utility
{

/// The arguments that the engine reads before any code of the game runs. What is set here applies at the next start.
class InitArgsUtil
{
public:
    static void LoadArgs();
    static void SaveArgs();
    static std::string Get(std::string_view key);  // empty for an unknown one
    static void Set(std::string_view key, std::string_view value, bool save);
};

}
