/*
 * Keeps a number for each path and writes them to text files for the upload. A derived class sends
 * its own kind of record to `Add`, where its `Merge` settles repeats, and leaves the others to the
 * base, which remembers the user. Threads add while the main thread flushes, so the map and the
 * user are touched under the mutex, but files are written outside it.
 */
#include "resources/collect/path_serializers.h"

#include "app/app_facade.h"
#include "app/const/services.h"
#include "app/game_manager.h"
#include "core/file_util.h"
#include "core/text.h"
#include "host/device/whole_file.h"
#include "resources/collect/collector_util.h"

#include <filesystem>
#include <unordered_set>

namespace DZ::AssetCollect::Serialize
{

using Draxen::Manager::GameManager;

void PathSerializer::Serialize(const CollectInfo& info)
{
    const auto* user = std::get_if<UserCollectInfo>(&info);
    if (!user) return;
    const std::lock_guard lock(mutex);
    // The paths gathered so far stay, and the next flush writes them under this user.
    currentUser = *user;
}

void PathSerializer::Add(const std::string& path, int value)
{
    const std::lock_guard lock(mutex);
    // An existing number isn't overwritten here but merged below: a count of 3 and another 1
    // become 4, levels 12 and 8 become 8.
    const auto [number, isNew] = numbers.try_emplace(path, value);
    if (!isNew) number->second = Merge(number->second, value);
}

void PathSerializer::Clear()
{
    const std::lock_guard lock(mutex);
    numbers.clear();
}

void PathSerializer::Close()
{
    std::unique_lock lock(mutex);
    const UserCollectInfo user = currentUser.value_or(UserCollectInfo());
    // `Flush` locks the same mutex, which can't be locked twice by one thread. The copied user
    // keeps the server's text alive for that call.
    lock.unlock();
    Flush(user.server, user.level);
}

void PathSerializer::Flush(std::string_view server, int level)
{
    std::unique_lock lock(mutex);
    // With no paths there is no file, and the stored server and level stay as they were.
    if (numbers.empty()) return;
    // Stored as well, so that a later `Close` flushes with the latest server and level.
    if (currentUser) currentUser->server = server, currentUser->level = level;
    const std::optional<UserCollectInfo> user = currentUser;
    // Takes the whole map in one step. What threads add from here on belongs to the next file.
    const host::NoCaseMap<int> paths = std::exchange(numbers, {});
    lock.unlock();  // others are gathered meanwhile

    std::string text;
    // The first line names the user and is left out if none is known. Each line after it holds a
    // path and its number, such as "ui/a.png|3".
    if (user) text = Format("{0}|{1}|{2}|{3}|{4}|{5}\n", user->udid, user->branch, user->platform, user->account, server, level);
    for (const auto& [path, number] : paths) text += Format("{0}|{1}\n", path, number);
    const std::string file = NewFile();
    try {
        Draxen::Utility::FileUtil::CreateParentDirectory(file);
        ReplaceFile(file, text);
    } catch (const std::exception&) {
        // Put back one by one, since threads may have added the same paths meanwhile: 3 taken out
        // and 2 new ones make 5 again. Assigning the old map would lose the new ones.
        for (const auto& [path, number] : paths) Add(path, number);
        throw;
    }
    if (AppFacade::gameManager) AppFacade::gameManager->UploadAssetCollectFile({file});
}

/// Two flushes may come within one second, and the first file may be on its way to the service.
std::string PathSerializer::NewFile() const
{
    // Shared by all serializers and kept for the whole run, so a name isn't used again even if its
    // file is gone. It has no lock, which relies on flushes staying on the main thread.
    static std::unordered_set<std::string> taken;
    const std::string name = fileStart + GameManager::ServerDateTime("yyyyMMddHHmmss") + "_" + fileNamePrefix;
    std::string file = name + ".txt";
    // Tries the plain name, then "_2", "_3" and so on. A name is noted as taken only if no such
    // file exists.
    for (int i = 2; std::filesystem::exists(file) || !taken.insert(file).second; ++i) file = Format("{0}_{1}.txt", name, i);
    return file;
}

AssetPathFileSerializer::AssetPathFileSerializer(std::string fileNamePrefix)
    : PathSerializer(CollectorUtil::GetSerializeFileFolder() + "/" + GameConst::ASSET_UPLOAD_COLLECT_FILE_PREFIX,
                     std::move(fileNamePrefix))
{}

void AssetPathFileSerializer::Serialize(const CollectInfo& info)
{
    const auto* asset = std::get_if<AssetPathCollectInfo>(&info);
    // Each record counts as one use, and `Merge` adds it to the sum.
    asset ? Add(asset->path, 1) : PathSerializer::Serialize(info);
}

AssetPathLevelSerializer::AssetPathLevelSerializer(std::string fileNamePrefix)
    : PathSerializer(CollectorUtil::GetAssetResLevelFileFolder() + "/" + GameConst::ASSET_RES_LEVEL_UPLOAD_COLLECT_FILE_PREFIX,
                     std::move(fileNamePrefix))
{}

void AssetPathLevelSerializer::Serialize(const CollectInfo& info)
{
    const auto* asset = std::get_if<AssetPathLevelCollectInfo>(&info);
    // The level itself is the number, of which `Merge` keeps the smaller.
    asset ? Add(asset->path, asset->level) : PathSerializer::Serialize(info);
}

}
