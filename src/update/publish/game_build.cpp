/*
 * Loads a finished game build from a folder into memory and checks it on the way. The constructor
 * reads the version file, then finds the resource types by their index files and has ReadType
 * collect the contents of each, and at last adds the binary files in compressed form. The results
 * gather in `files` by path, with type, sum and bytes. A missing file or a wrong sum throws, so no
 * half-read build comes into being.
 */
#include "update/publish/game_build.h"

#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/codecs/compression.h"
#include "host/device/whole_file.h"
#include "host/object/finally.h"
#include "update/config/json_record.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

#include <filesystem>

namespace Draxen::Pack
{

namespace fs = std::filesystem;
using namespace Update;
using DZ::Utils::Utils;

static constexpr std::string_view IndexEnding = "_file_index.txt", ListEnding = "_file_list.txt";

GameBuild::GameBuild(std::string buildFolder) : folder(std::move(buildFolder))
{
    const auto version = ParseRecord<VersionInfo>(Read("version.json"));
    if (!version) throw std::runtime_error(folder + ": its version file is empty");
    info = *version;

    for (const auto& [name, bytes] : ReadFolder("index")) {
        // The type is what precedes the ending: base_1_file_index.txt gives base_1.
        if (name.ends_with(IndexEnding)) ReadType(name.substr(0, name.size() - IndexEnding.size()));
    }
    for (const auto& [name, bytes] : ReadFolder("binary_files")) {
        // The sum is taken over the compressed bytes, as those are what is stored.
        const std::string packed = Compression::ToZlib(bytes);
        files["binary_files/" + name + ".cbin"] = {ResType::COMPRESS_BIN_PATCH, Utils::GetMD5(packed), packed};
    }
}

void GameBuild::ReadType(const std::string& resType)
{
    resTypes.push_back(resType);
    const Contents beside = BesidePackage(resType);
    Md5Index index;
    index.ReadBytes(Read(Format("index/{0}{1}", resType, IndexEnding)));

    const int package = KwolFileUtil::AddFileSystemV2(folder + "/" + DzUtil::GetDzPrefix(resType), PackageMode::READ_ONLY);
    // Unmounts the package on the way out, also when a wrong sum below throws.
    const Finally unmount([package] { KwolFileUtil::RemoveFileSystemV2(package); });
    if (package < 0) throw std::runtime_error(Format("{0}: the package of {1} can't be read", folder, resType));

    for (const auto& [path, md5] : index.entries) {
        std::optional<std::string> bytes = KwolFileUtil::ReadAllBytesV2(package, path);
        // The package is asked first and a loose file steps in when it has nothing. Loose files
        // are keyed relative to the build folder, so the assets prefix is cut from the indexed
        // path.
        if (const auto loose = beside.find(Replace(path, DzManager::ASSETS_EXTRA_DIR, "")); !bytes && loose != beside.end())
            bytes = loose->second;
        if (!bytes || Utils::GetMD5(*bytes) != md5)
            throw std::runtime_error(Format("{0}: {1} isn't as its index says", folder, path));
        files[path.ToString()] = {resType, md5.ToString(), *std::move(bytes)};
    }
}

std::string GameBuild::Read(const std::string& path) const
{
    std::optional<std::string> bytes = ReadWholeFile(folder + "/" + path);
    if (!bytes) throw std::runtime_error(Format("{0} has no {1}", folder, path));
    return *std::move(bytes);
}

// A folder that doesn't exist gives an empty result, so a build may do without binary_files. Keys
// are relative to the folder and use forward slashes on every platform.
GameBuild::Contents GameBuild::ReadFolder(const std::string& name) const
{
    Contents contents;
    const fs::path top = folder + "/" + name;
    if (!fs::is_directory(top)) return contents;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(top)) {
        const std::string path = entry.path().lexically_relative(top).generic_string();
        if (entry.is_regular_file()) contents[path] = Read(name + "/" + path);
    }
    return contents;
}

// Counts up from 0 and stops at the first gap: with parts 0, 1 and 3 on disk, 0 and 1 are
// returned.
std::vector<std::string> GameBuild::PartsOf(const std::string& resType) const
{
    std::vector<std::string> paths;
    for (int number = 0;; ++number) {
        const std::string path = DzUtil::FormatLocalResPackFileName(resType, number, FileType::DZ_FILE);
        if (!fs::exists(folder + "/" + path)) return paths;
        paths.push_back(path);
    }
}

// Returns the index and the list themselves along with the files that the list names, one per
// line. Blank lines are skipped, and a named file that is missing makes Read throw.
GameBuild::Contents GameBuild::BesidePackage(const std::string& resType) const
{
    const std::string index = Format("index/{0}{1}", resType, IndexEnding), list = Format("index/{0}{1}", resType, ListEnding);
    Contents contents{{index, Read(index)}, {list, Read(list)}};
    for (const std::string& line : Split(contents[list], '\n')) {
        if (const std::string path(Trim(line)); !path.empty()) contents[path] = Read(path);
    }
    return contents;
}

}
