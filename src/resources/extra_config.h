#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Load
{

/// What a developer may set on a device.
struct ExtraConfig {
    std::string luaScriptFolder;  // of loose scripts, which the native library then reads

    static void Describe(TypeBuilder<ExtraConfig>& t);
};

class ExtraConfigLoader
{
public:
    static constexpr char CONFIG_FILE_NAME[] = "extraConfigs.json";

    static const ExtraConfig& config();  // the first use reads the file
    static void Initialize();
};

}
