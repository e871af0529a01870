/*
 * Records which assets are asked for during a named stretch of play, and separately hands loads to
 * the collector when the uploader is enabled. Bundle and asset name become one address, which
 * waits in gamePlayResList until a flush appends it to a log file. The path of that file comes
 * from gamePlayName and gamePlayTime, so both must stay unchanged while entries are waiting.
 */
#include "app/app_facade.h"
#include "app/boot/root.h"
#include "app/common_interface.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "host/device/host_paths.h"
#include "host/object/no_case.h"
#include "host/scene/time.h"
#include "resources/collect/asset_uploader.h"
#include "resources/collect/collector_util.h"
#include "resources/resources_manager.h"
#include "update/version_interface.h"

#include <fstream>

namespace Draxen::Manager
{

using DZ::AssetCollect::AssetUploader;
using DZ::AssetCollect::CollectorUtil;
using GameState::Root;

// With 50 entries the list is flushed. If that fails it keeps growing, and the next attempt from
// CollectGamePlayRes comes at 100, not at 51.
static constexpr size_t GamePlayResCollectFlushThreshold = 50;

// "a/b" with "c" gives "a/b/c". An empty asset name, or one that equals the bundle name apart from
// case, gives just "a/b", so both ways to ask for a bundle's main asset share one address.
static std::string AddressOf(std::string_view bundleName, std::string_view assetName)
{
    std::string address(bundleName);
    if (!assetName.empty() && !NoCase::Equal(assetName, bundleName)) address.append("/").append(assetName);
    return address;
}

// The flush is part of the tested expression, so a failed write shows in the result just as a
// failed open does.
static bool Append(const std::string& path, std::string_view lines)
{
    std::ofstream file(path, std::ios::app | std::ios::binary);
    return static_cast<bool>(file << lines << std::flush);
}

void ResourcesManager::EnableGamePlayResCollect(bool enable, std::string_view name)
{
    // Must precede the changes to name and time below, or waiting entries would land in the file
    // of the new stretch.
    FlushGamePlayResCollect();  // a stretch may begin before the last one has ended
    IsGamePlayResCollectEnable = enable;
    if (!enable)
        return GameLog::Debug("Finish Collect GamePlay Res {0} > {1}", gamePlayName,
                              Root::GetEventLogFilePath(gamePlayName, gamePlayTime));
    // The name becomes part of a file path, hence the check. "boss" turns into "boss_" here, and
    // into "boss_level_" for the file with levels.
    gamePlayName = name.empty() || !HostPaths::StaysBelow(name) ? "default" : name;
    gamePlayName += '_';
    gamePlayTime = Clock::Now();
    GameLog::Debug("Start Collect GamePlay Res {0}", gamePlayName);
}

// Repeated loads are listed again, without a check for duplicates. The level is 0 while there is
// no player object.
void ResourcesManager::CollectGamePlayRes(std::string_view assetPath)
{
    if (!IsGamePlayResCollectEnable) return;
    gamePlayResList.push_back({std::string(assetPath), AppFacade::me() ? CommonInterface::Lv : 0});
    // After a failure the next attempt waits for as many again: it must not slow down every load.
    if (gamePlayResList.size() % GamePlayResCollectFlushThreshold == 0) FlushGamePlayResCollect();
}

void ResourcesManager::CollectGamePlayResWrap(std::string_view bundleName, std::string_view assetName)
{
    if (IsGamePlayResCollectEnable) CollectGamePlayRes(AddressOf(bundleName, assetName));
}

/// What can't be written stays in the list.
void ResourcesManager::FlushGamePlayResCollect()
{
    if (gamePlayResList.empty()) return;
    std::string paths, levels;
    for (const GamePlayRes& res : gamePlayResList) {
        paths += res.path + '\n';
        levels += Format("{0},{1}\n", res.path, res.level);
    }
    Guarded("FlushGamePlayResCollect ", [&] {
        const bool listsLevels = Update::VersionInterface::GetBranchName() == "trunk";
        // The file with levels goes first: if it can't be written, the other one isn't touched and
        // the entries wait for the next attempt.
        if (listsLevels && !Append(Root::GetEventLogFilePath(gamePlayName + "level_", gamePlayTime), levels)) return;
        if (Append(Root::GetEventLogFilePath(gamePlayName, gamePlayTime), paths)) gamePlayResList.clear();
    });
}

void ResourcesManager::CollectWrap(std::string_view bundleName, std::string_view assetName)
{
    if (!AssetUploader::Instance().Enable) return;
    CollectorUtil::Collect(AddressOf(bundleName, assetName));
    CollectorUtil::CollectResLevel(bundleName);
}

}
