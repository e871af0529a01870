#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Load
{

/// What a developer may set on a device.
struct ExtraConfig {
    std::string luaScriptFolder;  // of plain scripts, which a debugged client reads

    static void Describe(TypeBuilder<ExtraConfig>& t);
};

class ExtraConfigLoader
{
public:
    static constexpr char CONFIG_FILE_NAME[] = "extraConfigs.json";

    static ExtraConfig& config();  // the first use reads the file
    static void Initialize();
};

}
