#pragma once

#include "core/singleton.h"
#include "host/object/json.h"
#include "host/object/no_case.h"

#include <optional>
#include <string>

namespace Draxen::Update
{

/// Where the update's files lie, and what its configuration allows.
class UpdateConfig : public Utility::TSingleton<UpdateConfig>
{
public:
    const std::string AppVersionFile, AppBuiltinResTypeFile;

    UpdateConfig();

    // All are false without a configuration.
    bool EnableShaderBatchSetup() const;
    bool EnableAccountQuery() const;
    bool EnableCustomManifest() const;

    // How long a load within a call waits for a file that is on its way: seconds, and polls between two looks at the clock.
    float GetForceLoadTimeout() const;
    int GetForceLoadCheckCount() const;

    void SetUrl(std::string_view urlName, std::string_view url) { urlCache.insert_or_assign(std::string(urlName), url); }

private:
    std::optional<Json> config;
    NoCaseMap<std::string> urlCache;
};

}
