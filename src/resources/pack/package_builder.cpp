/*
 * Packs folders into the package of one resource type and writes the lists by which updates know
 * its content. FindFiles settles which file stands for a path. Build then sends each file one of
 * two ways: into the package, or as a plain file into the application folder. Both kinds end up in
 * the index with their MD5 sums, while the file list names just the plain ones. The lists are
 * written after the package has been flushed, so they don't follow a failed one.
 */
#include "resources/pack/package_builder.h"

#include "core/text.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "host/logic/script_codec.h"
#include "host/object/finally.h"
#include "host/object/json.h"
#include "resources/bundles/asset_bundle_manifest_util.h"
#include "resources/pack/source_folders.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/index/md5_index.h"

#include <filesystem>
#include <map>

namespace Draxen::Pack
{

namespace fs = std::filesystem;
using Load::AssetBundles::AssetBundleManifestUtil;

namespace
{

using Files = std::map<std::string, std::string, PathOrder>;  // by their paths in the package

/// The earliest folder's file counts.
Files FindFiles(const std::vector<std::string>& folders)
{
    Files files;
    for (const std::string& folder : folders) {
        // Paths are taken relative to the folder above, so they begin with the folder's own name:
        // "out/bundles/a" goes under "bundles/a".
        const fs::path above = (fs::path(folder) / "").parent_path().parent_path();  // with or without a slash at the end
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
            const fs::path& path = entry.path();
            if (!entry.is_regular_file()) continue;
            if (path.filename() == AssetBundleManifestUtil::AssetBundleManifestBinFileName) continue;  // it goes compressed
            // An entry that is already there stays, and its file comes back for the check below.
            const std::string& same = files.emplace(path.lexically_relative(above).generic_string(), path).first->second;
            // The same path from another folder is merely passed over. Two files whose full paths
            // differ in case alone can't be told apart on some systems, so they stop the build.
            if (same != path && NoCase::Equal(same, path.string()))
                throw std::runtime_error(Format("{0} and {1} would be the same file", same, path.string()));
        }
    }
    return files;
}

/// Banks of sounds and of facial clips are read as plain files, so they lie beside the base's package.
std::vector<std::string> FoldersBeside(const std::string& resType, const std::string& applicationFolder)
{
    std::vector<std::string> folders{applicationFolder + "/FMODAssets", applicationFolder + "/FacialBanks"};
    // A folder that doesn't exist has to go, as walking through it would throw. Types other than
    // the base keep neither.
    std::erase_if(folders,
                  [&](const std::string& folder) { return resType != Update::ResType::BASE_RES || !fs::exists(folder); });
    return folders;
}

/// Whatever else the game has in "AssetsExtra", such as films, is read so, too. The grounds there are packed.
bool LiesBeside(const std::string& resType, std::string_view path)
{
    const std::string extra = Update::DzManager::ASSETS_EXTRA_DIR;
    return resType == Update::ResType::BASE_RES && path.starts_with(extra) && !path.starts_with(extra + "Voxel/");
}

}

void PackageBuilder::Build(const std::string& resType, const std::string& applicationFolder,
                           const std::vector<std::string>& folders)
{
    const Json settings = Json::Parse(ReadWholeFile(applicationFolder + "/build_settings.json").value_or("{}"));
    const std::string key = settings.Text("AES_LUA_KEY"), iv = settings.Text("AES_LUA_IV");
    const auto files = FindFiles(folders);
    const auto list = files.find(std::string("bundles/") + AssetBundleManifestUtil::AssetBundleManifestCompressBinFileName);
    // This is checked before old packages are removed, so a refused build leaves them as they
    // were.
    if (resType != Update::ResType::BASE_RES && list != files.end())
        throw std::runtime_error(
            Format("{0}: would hide the application's list of bundles. Bundle the sources of both at once, "
                   "and pack only what {1} adds, as scripts/publish_sample does",
                   list->second, resType));
    auto beside = FindFiles(FoldersBeside(resType, applicationFolder));

    const std::string base = applicationFolder + "/" + Update::DzUtil::GetDzPrefix(resType);
    // Parts are numbered from 0, and the first number without a file ends the loop.
    for (int part = 0; fs::remove(base + std::to_string(part) + ".dz"); ++part) {}
    const int package = KwolFileUtil::AddFileSystemV2(base, PackageMode::READ_WRITE);
    // The package is unmounted on the way out of an exception, too.
    const Finally unmount([package] { KwolFileUtil::RemoveFileSystemV2(package); });
    // A package takes its files from the disk, so each script is enciphered into this scratch
    // file, which the next one overwrites.
    const std::string enciphered = base + "script";
    Update::Md5Index index;  // from it, updates know what is there
    for (const auto& [path, file] : files) {
        if (LiesBeside(resType, path)) {
            // The folder's prefix is cut off for the place in the application and for the file
            // list. The index gets it back below.
            const std::string plain = path.substr(std::string_view(Update::DzManager::ASSETS_EXTRA_DIR).size());
            const fs::path target = applicationFolder / fs::path(plain);
            fs::create_directories(target.parent_path());
            fs::copy_file(file, target, fs::copy_options::overwrite_existing);
            // The sum is made further down, together with those of the banks.
            beside[plain] = file;
            continue;
        }
        std::string source = file, bytes = ReadWholeFile(file).value_or("");
        if (path.ends_with(".lua")) {
            const std::optional<std::string> packed = ScriptCodec::Pack(bytes, key, iv);
            if (!packed) throw std::runtime_error("build_settings.json: AES_LUA_KEY and AES_LUA_IV need 16 characters each");
            bytes = *packed;
            source = enciphered;
            ReplaceFile(source, bytes);
        }
        if (KwolFileUtil::AddFile(package, path, CompressType::NONE, source) != VFSConst::E_OK)
            throw std::runtime_error(file + ": can't be packed");
        // The sum is that of the bytes in the package, so for a script it is taken after
        // enciphering.
        index.Set(path, DZ::Utils::Utils::GetMD5(bytes));
    }
    // Without scripts there is no such file, which remove accepts.
    fs::remove(enciphered);
    if (KwolFileUtil::Flush(package) != VFSConst::E_OK) throw std::runtime_error(base + ": can't be written");

    std::string looseFiles;
    for (const auto& [path, file] : beside) {
        // The index has plain files under the prefix, as it would if they had been packed, but the
        // file list has them without it.
        index.Set(Update::DzManager::ASSETS_EXTRA_DIR + path, DZ::Utils::Utils::GetMD5(ReadWholeFile(file).value_or("")));
        looseFiles += path + "\n";
    }
    fs::create_directories(applicationFolder + "/index");
    index.Write(applicationFolder + "/index/" + resType + "_file_index.txt", Update::Md5Index::EmptySums::Keep);
    ReplaceFile(applicationFolder + "/index/" + resType + "_file_list.txt", looseFiles);
}

}
