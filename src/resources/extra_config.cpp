/*
 * Loads a developer's settings from a JSON file and keeps them for the whole run. `config` loads
 * them on first use and hands out the one shared object, while `Initialize` reads them anew.
 */
#include "resources/extra_config.h"

#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/object/json_fields.h"

namespace Draxen::Load
{

using Utility::PUtil;

namespace
{

std::optional<ExtraConfig> _config;

}

ExtraConfig& ExtraConfigLoader::config()
{
    if (!_config) Initialize();
    return *_config;
}

void ExtraConfigLoader::Initialize()
{
    // Defaults come first, so `config` has an object to return even if no file is found or reading
    // fails.
    _config.emplace();
    // The order is the precedence: a file in the persistent folder hides those in the streaming
    // assets.
    for (const std::string& folder :
         {PUtil::persistentDataPath(), DZ::Utils::Utils::streamingAssetsUrl(), PUtil::streamingAssetsPath()}) {
        const std::string path = folder + "/" + CONFIG_FILE_NAME;
        if (!PUtil::CheckFileExists(path)) continue;
        try {
            // Without content the text counts as JSON null, which leaves the defaults in place.
            const Json json = Json::Parse(DecodeText(ReadWholeFile(path).value_or("null")));
            if (!json.IsNull()) _config = JsonFields::Read<ExtraConfig>(json);
        } catch (const std::exception& error) {
            GameLog::DevError("{0} can't be read: {1}", path, error.what());
        }
        // The first file that exists ends the search, even one that couldn't be read.
        return;
    }
}

void ExtraConfig::Describe(TypeBuilder<ExtraConfig>& t)
{
    t.Name("Draxen.Load.ExtraConfig");
    t.Saved<Access::None>("luaScriptFolder", &ExtraConfig::luaScriptFolder);
}

static const Registered<ExtraConfig> registered;

}
