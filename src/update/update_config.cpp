/*
 * Builds the paths of the bundled version files and answers questions about the configuration,
 * with fixed answers when there is none.
 */
#include "update/update_config.h"

#include "core/utils.h"

namespace Draxen::Update
{

static constexpr int Android = 4;  // a set of platforms has a bit for each

UpdateConfig::UpdateConfig()
    : AppVersionFile(DZ::Utils::Utils::streamingAssetsUrl() + "/version.json"),
      AppBuiltinResTypeFile(DZ::Utils::Utils::streamingAssetsUrl() + "/builtin_res_type.json")
{}

bool UpdateConfig::EnableShaderBatchSetup() const
{
    // The value lists the platforms to disable: 6 has bit 4 and gives false, 3 lacks it and gives
    // true.
    return config && !(config->Int("disableShaderBatchSetup") & Android);
}

bool UpdateConfig::EnableAccountQuery() const
{
    return config && !config->Bool("disableAccountQuery");
}

bool UpdateConfig::EnableCustomManifest() const
{
    return config && !config->Bool("disableCustomManifest");
}

float UpdateConfig::GetForceLoadTimeout() const
{
    // A configuration without the key gives 0.2, none at all 2.
    return config ? static_cast<float>(config->Double("forceLoadTimeout", 0.2f)) : 2;
}

int UpdateConfig::GetForceLoadCheckCount() const
{
    return config ? config->Int("forceLoadCheckCount", 100) : 10000;
}

}
