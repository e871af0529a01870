/*
 * Tells people and callers what state the bundles are in. One method checks that a bundle and its
 * dependencies are open, another writes the lists of LoadedAssetBundle and the sessions to a text
 * file, and a third hands out a shared log stream that is opened on demand and closed by
 * UnInitialize.
 */
#include "core/date.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "host/device/whole_file.h"
#include "host/scene/time.h"
#include "resources/bundles/loaded_asset_bundle.h"
#include "tools/log/client_log.h"

#include <fstream>

namespace Draxen::Load::AssetBundles
{

using Location = AssetBundleManager::AssetBundleLocation;

static std::unique_ptr<std::ofstream> missingLogWriter;

static std::string_view NameOf(Location location)
{
    // The order must be that of AssetBundleLocation, as its value is the index: Cache is 3 and
    // gives the fourth name. A new location needs its name at the same place.
    static constexpr std::string_view names[] = {"None",        "Error",        "Loaded",      "Cache",
                                                 "UnloadQueue", "AsyncRequest", "AsyncLoading"};
    return names[static_cast<size_t>(location)];
}

bool AssetBundleManager::IsAssetBundleValidForLoadAsset(std::string_view assetBundleName, bool verbose)
{
    // Returns false whether or not it logs, so a check can report and fail in one expression.
    const auto report = [verbose](std::string_view pattern, const auto&... values) {
        if (verbose) GameLog::Error(pattern, values...);
        return false;
    };
    const Ref<LoadedAssetBundle> bundle = LoadedAssetBundle::Find(assetBundleName);
    const Location location = bundle ? bundle->location : Location::None;
    // A bundle that isn't known has the location None and leaves here, so the pointer is there for
    // all that follows.
    if (location != Location::Loaded)
        return report("IsAssetBundleValidForLoadAsset Error, assetBundle location error {0} location {1}", assetBundleName,
                      NameOf(location));

    if (!bundle->holdsDependencies) {  // open only because others depend on it
        // The manifest is asked because this bundle holds none of its dependencies itself. With
        // none listed it is valid; with two listed it fails, even if both happen to be open for
        // others.
        const size_t count = GetAllDependencies(bundle->name).size();
        return count == 0 ||
               report("IsAssetBundleValidForLoadAsset Error, assetBundle deps missing {0} deps {1}", assetBundleName, count);
    }
    bool isValid = true;
    for (const Held<LoadedAssetBundle>& item : bundle->dependencies) {
        // The loop goes on after a failure, so that each missing dependency is logged and not just
        // the first.
        if (item->location == Location::Loaded) continue;
        isValid = report("IsAssetBundleValidForLoadAsset Error, assetBundle location error {0} item {1} location {2}",
                         assetBundleName, item->name, NameOf(item->location));
    }
    return isValid;
}

void AssetBundleManager::DebugBundleInfo()
{
    std::string text;
    const auto section = [&text](std::string_view title) { text.append(text.empty() ? "" : "\n\n").append(title) += '\n'; };
    const auto counts = [&](std::string_view title, Location location, int least) {
        section(title);
        for (const LoadedAssetBundle* bundle : LoadedAssetBundle::In(location)) {
            // A least count of 0 lists all bundles of the location, and 1 only those in use.
            if (bundle->referencedCount >= least) text += Format("{0} {1}\n", bundle->name, bundle->referencedCount);
        }
    };
    const auto names = [&](std::string_view title, Location location) {
        section(title);
        for (const LoadedAssetBundle* bundle : LoadedAssetBundle::In(location)) text += bundle->name + '\n';
    };

    counts("Loaded Bundles", Location::Loaded, 0);
    counts("Loaded Bundles refCount > 0", Location::Loaded, 1);
    counts("Bundle Cache", Location::Cache, 0);
    counts("Bundle Cache refCount > 0", Location::Cache, 1);
    section("Dependencies");
    for (const LoadedAssetBundle* bundle : LoadedAssetBundle::In(Location::Loaded)) {
        if (!bundle->holdsDependencies) continue;
        text += bundle->name + '\n';
        for (const Held<LoadedAssetBundle>& dependency : bundle->dependencies) text += "\t\t" + dependency->name + '\n';
    }
    // The titles differ from the location names: this one lists UnloadQueue, while the one called
    // UnloadQueue further down lists Cache.
    names("UnloadBucket", Location::UnloadQueue);
    names("LoadingErrors", Location::Error);
    section("Load Sessions");
    for (const auto& [sessionKey, assets] : loadSessions) {
        text += Format("{0}\n", sessionKey);
        for (const int id : assets) text += Format("\t\t{0}\n", id);
    }
    names("UnloadQueue", Location::Cache);  // the one that is closed next comes first
    // The name is exact to the second, so two calls within one second write to the same file.
    ReplaceFile(Format("bundleInfo_{0}.txt", FormatDate(Clock::Now(), "yyyyMMddHHmmss")), text);
}

std::ostream& AssetBundleManager::GetAssetBundleMissingLogWriter()
{
    if (!missingLogWriter) {
        const std::string path = Game::ClientLog::GetLogPath() + "ab_missing/ab_missing_" +
                                 FormatDate(Clock::Now(), "yyyy_MM_dd_HH_mm_ss_fff") + ".log";
        // Opening the stream creates no folders, so they must exist before it.
        Utility::FileUtil::CreateParentDirectory(path);
        missingLogWriter = std::make_unique<std::ofstream>(path);
        *missingLogWriter << std::unitbuf;  // each line reaches the file at once
    }
    return *missingLogWriter;
}

void AssetBundleManager::UnInitialize()
{
    // Closes the file and ends the stream, so a reference handed out earlier must not be used
    // after this. A later request would open a new file.
    missingLogWriter.reset();
}

}
