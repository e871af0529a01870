/*
 * Loads what came with the application, its version, branch, build number and built-in resource
 * types, from two JSON files whose paths UpdateConfig gives. LoadAppVersionInfo awaits one load
 * after the other; a failed fetch or a JsonError is logged and ends just that load. Callers read
 * the results from the singleton's members afterwards.
 */
#include "update/version_manager.h"

#include "core/game_log.h"
#include "host/net/http_fetch.h"
#include "host/object/json.h"
#include "update/update_config.h"

namespace Draxen::Update
{

using DZ::Utils::GameLog;

namespace
{

/// The branch of desktop builds goes by the name of the one it follows.
std::string BranchName(std::string_view name)
{
    return std::string(name == "release_win" ? "release" : name);
}

}

Routine VersionManager::LoadAppVersionInfo()
{
    co_await LoadAppVersion();
    co_await LoadAppBuiltinResTypes();
}

Routine VersionManager::LoadAppVersion()
{
    // Cleared before the fetch, so after a failed load the version is empty and not a stale one.
    // Branch name and build number keep their former values then.
    AppVersion.reset();
    const std::string& file = UpdateConfig::Instance().AppVersionFile;
    const auto fetch = Make<HttpFetch>(file);
    fetch->Send();
    co_await fetch;
    if (fetch->result != HttpFetch::Result::Success) {
        GameLog::Error("WebRequestError: {0}\n{1}", file, fetch->error);
        co_return;
    }
    try {
        const Json info = Json::Parse(fetch->data);
        AppVersion = Version::Create(info.Text("version"));
        AppBranchName = BranchName(info.Text("branch_name"));
        AppBuildNumber = info.Text("build_number");
    } catch (const JsonError& error) {
        GameLog::Error("ParseException: {0}\n{1}", file, error.what());
    }
}

Routine VersionManager::LoadAppBuiltinResTypes()
{
    builtinResTypes = {"base"};
    const std::string& path = UpdateConfig::Instance().AppBuiltinResTypeFile;
    const auto fetch = Make<HttpFetch>(path);
    fetch->Send();
    co_await fetch;
    if (fetch->result != HttpFetch::Result::Success) {
        GameLog::DevError("LoadAppBuiltinResTypes not exists {0}", path);
        co_return;
    }
    try {
        const Json file = Json::Parse(fetch->data);
        // Filled aside and moved in after the last item, so a JsonError halfway leaves just
        // "base". A good file replaces the whole set, and "base" then stays only if it is listed.
        std::set<std::string, std::less<>> types;
        for (const Json& item : file["res_types"].Items()) types.insert(item.Text("res_type"));
        builtinResTypes = std::move(types);
    } catch (const JsonError&) {
        GameLog::DevError("LoadAppBuiltinResTypes invalid content {0}", fetch->data);
    }
}

std::optional<Version> VersionManager::GetResVersion(std::string_view resType) const
{
    const auto found = resVersions.find(resType);
    return found == resVersions.end() ? std::nullopt : std::optional(found->second);
}

}
