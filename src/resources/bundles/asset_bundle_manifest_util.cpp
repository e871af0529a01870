/*
 * Keeps the dependencies of all bundles in memory, read from a binary file that ships compressed.
 * Load compares the unpacked copy with the digest in the shipped file's header, unpacks it again
 * when they differ, and parses it into the one shared manifest that GetAllDeps walks.
 * GenerateManifest writes both files; its layout and that read by Parse and Deploy must change
 * together.
 */
#include "resources/bundles/asset_bundle_manifest_util.h"

#include "core/binary.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/codecs/compression.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/object/no_case.h"
#include "resources/bundles/load_utils.h"

#include <algorithm>
#include <fstream>

namespace Draxen::Load::AssetBundles
{

using DZ::Utils::GameLog;
using DZ::Utils::Utils;
using Utility::FileUtil;

namespace
{

// The header is the digest as WriteString puts it: one byte for the length, which Deploy skips,
// then the text.
constexpr int HeaderSize = AssetBundleManifestUtil::MinCompressFileSize;

// The keys of the index are views of the names in the list, so neither the list nor a name may
// change once the index is filled. Moving the whole manifest is fine, because the strings stay
// where they are in memory.
struct Manifest {
    struct Bundle {
        std::string name;
        std::vector<uint32_t> dependencies;  // the direct ones, as places in the list
    };
    std::vector<Bundle> bundles;
    std::unordered_map<std::string_view, uint32_t, NoCase, NoCase> indices;  // only of those that have a record of their own
};

Manifest manifest;
bool valid = true;  // the unpacked file is that of the installed version

/// Of entries that take at least `size` bytes each.
uint32_t ReadCount(BinaryReader& reader, size_t size)
{
    const auto count = reader.Read<uint32_t>();
    // Stops a damaged count from causing a huge allocation. With 100 bytes left and entries of 8,
    // at most 12 are accepted. Dividing avoids the overflow that multiplying the count could
    // bring.
    if (count > reader.remaining() / size) throw std::out_of_range("the data ends early");
    return count;
}

Manifest Parse(std::string_view bytes)
{
    // Filled apart from the shared manifest, so data that fails halfway leaves the old one whole.
    Manifest read;
    BinaryReader reader(bytes);
    // At least 5 bytes each: 4 for the index and 1 for the length of the name.
    read.bundles.resize(ReadCount(reader, 5));
    for (size_t i = 0; i < read.bundles.size(); ++i) {
        const auto index = reader.Read<uint32_t>();
        // Names may come in any order, and an index outside the list throws. A place that got no
        // name is noticed only when a record uses it.
        read.bundles.at(index).name = reader.ReadString();
    }
    // Each index in a record passes through here, which is why GetAllDeps can use them without
    // checks of its own.
    const auto readNamed = [&] {
        const auto index = reader.Read<uint32_t>();
        if (read.bundles.at(index).name.empty()) throw std::out_of_range("a bundle has no name");
        return index;
    };
    // At least 8 bytes each: the index and the number of dependencies.
    const uint32_t records = ReadCount(reader, 8);
    read.indices.reserve(records);
    for (uint32_t i = 0; i < records; ++i) {
        const uint32_t index = readNamed();
        Manifest::Bundle& bundle = read.bundles[index];
        bundle.dependencies.resize(ReadCount(reader, 4));
        std::ranges::generate(bundle.dependencies, readNamed);
        // Names that differ only in case share one entry, and the later record wins.
        read.indices.insert_or_assign(bundle.name, index);
    }
    return read;
}

/// Unpacks the shipped file unless that was done before: its header tells the digest of what it holds, as a text.
template <class Read>
bool Deploy(const char* step, std::string_view header, Read readShipped)
{
    const std::string path = AssetBundleManifestUtil::GetBinFilePath();
    const std::string_view digest = header.substr(1, HeaderSize - 1);
    std::string deployed = Utils::GetFileMD5Ex(path, 3);
    if (NoCase::Equal(deployed, digest)) return true;

    GameLog::Debug("{0} invalid bin file, try update {1} != {2}", step, deployed, digest);
    // The shipped data is asked for only when the copy is out of date, so normally a loose file is
    // read no further than its header.
    const auto shipped = readShipped();
    FileUtil::WriteFile(path, Compression::FromZlib(std::string_view(shipped).substr(HeaderSize)));
    // Checked again because writing or unpacking may have gone wrong.
    deployed = Utils::GetFileMD5Ex(path, 3);
    if (NoCase::Equal(deployed, digest)) return true;
    GameLog::Error("{0} error, extract bin file error, {1} != {2}", step, deployed, digest);
    return false;
}

bool TryDeployManifestFromDz(const std::string& compressBinFilePath)
{
    const std::optional<std::string> bytes = KwolFileUtil::ReadAllBytes(compressBinFilePath);
    if (bytes && bytes->size() >= HeaderSize)
        return Deploy("TryDeployManifestFromDz", *bytes, [&] { return std::string_view(*bytes); });
    GameLog::Error("TryDeployManifestFromDz error, {0}", bytes ? Format("fileSize error {0}", bytes->size()) : " bytes null ");
    return false;
}

bool TryDeployManifestFromFile(const std::string& compressBinFilePath)
{
    const int64_t size = FileUtil::GetFileSize(compressBinFilePath);
    if (size < HeaderSize) {
        GameLog::Error("TryDeployManifestFromFile error, fileSize error {0}", size);
        return false;
    }
    std::string header(HeaderSize, '\0');
    std::ifstream(compressBinFilePath, std::ios::binary).read(header.data(), HeaderSize);
    // If the file can't be read any more, value() throws, and Load catches and logs it.
    return Deploy("TryDeployManifestFromFile", header, [&] { return ReadWholeFile(compressBinFilePath).value(); });
}

bool TryDeployManifest()
{
    constexpr const char* name = AssetBundleManifestUtil::AssetBundleManifestCompressBinFileName;
    std::string path;
    // Comes before the check for existence, so that the error can name the path.
    const bool isPacked = LoadUtils::GetBundleLoadPath(name, path);
    if (!LoadUtils::IsBundleExists(name)) {
        GameLog::Error("TryDeployManifest error, cmbin not exists {0}", path);
        return false;
    }
    return isPacked ? TryDeployManifestFromDz("bundles/" + path)
                    : TryDeployManifestFromFile(LoadUtils::FileBundleRootPath + path);
}

}

void AssetBundleManifestUtil::Load()
{
    // Stays false on each early way out. Older data may then still answer GetAllDeps, but IsReady
    // says no.
    valid = false;
    const std::string path = GetBinFilePath();
    try {
        if (!TryDeployManifest()) return;
        const std::optional<std::string> bytes = ReadWholeFile(path);
        if (!bytes) return GameLog::Error("AssetBundleDepUtil.LoadCompress error, {0} not exists", path);
        manifest = Parse(*bytes);
        valid = true;
        GameLog::Debug("AssetBundleDepUtil.LoadCompress assetBundleNames {0} assetBundleNameIndices {1} assetBundleIndexDeps {1}",
                       manifest.bundles.size(), manifest.indices.size());
    } catch (const std::exception& error) {
        GameLog::Error("AssetBundleDepUtil.LoadCompress error, {0} {1}", path, error.what());
    }
}

bool AssetBundleManifestUtil::IsReady()
{
    // The flag alone isn't enough: it starts out true, and Clear leaves it as it is. The empty
    // index covers both cases.
    return valid && !manifest.indices.empty();
}

std::vector<std::string> AssetBundleManifestUtil::GetAllDeps(std::string_view assetBundleName)
{
    const auto own = manifest.indices.find(assetBundleName);
    if (own == manifest.indices.end()) return {};

    // If A needs B and C, and B needs D, this grows from A to A, B, C, D, and the result is B, C,
    // D.
    std::vector<uint32_t> found{own->second};  // grows while it is walked: level by level
    std::vector<bool> isFound(manifest.bundles.size());
    isFound[own->second] = true;
    for (size_t i = 0; i < found.size(); ++i) {
        for (const uint32_t dependency : manifest.bundles[found[i]].dependencies) {
            // A bundle reached by several ways is listed once, at its nearest level. It also ends
            // cycles, including those that lead back to the start.
            if (isFound[dependency]) continue;
            isFound[dependency] = true;
            found.push_back(dependency);
        }
    }
    std::vector<std::string> names;
    names.reserve(found.size() - 1);
    // Starts at 1 to leave out the bundle itself. It is always in the list, so the subtraction
    // above can't go below zero.
    for (size_t i = 1; i < found.size(); ++i) names.push_back(manifest.bundles[found[i]].name);
    return names;
}

void AssetBundleManifestUtil::Clear()
{
    manifest = {};
}

std::string AssetBundleManifestUtil::GetBinFilePath()
{
    return Utility::PUtil::persistentDataPath() + "/patch_res/bundles/" + AssetBundleManifestBinFileName;
}

void AssetBundleManifestUtil::GenerateManifest(const std::string& targetDir,
                                               const std::map<std::string, std::vector<std::string>>& resDeps)
{
    std::vector<std::string_view> names;
    std::unordered_map<std::string_view, int32_t> indices;
    // Gives each name the next free number when it is first met. The views refer to the strings in
    // resDeps, which outlives them. For a needing c, and b needing c and a, the numbers are a 0, c
    // 1, b 2, and the record of b is sorted to 0, 1. Here c has a name but no record.
    const auto indexOf = [&](std::string_view name) {
        const auto [place, isNew] = indices.try_emplace(name, static_cast<int32_t>(names.size()));
        if (isNew) names.push_back(name);
        return place->second;
    };
    std::map<int32_t, std::vector<int32_t>> records;
    for (const auto& [name, dependencies] : resDeps) {
        std::vector<int32_t>& record = records[indexOf(name)];
        for (const std::string& dependency : dependencies) record.push_back(indexOf(dependency));
        std::ranges::sort(record);
    }

    BinaryWriter bin;
    bin.Write(static_cast<int32_t>(names.size()));
    for (size_t i = 0; i < names.size(); ++i) {
        bin.Write(static_cast<int32_t>(i));
        bin.WriteString(names[i]);
    }
    bin.Write(static_cast<int32_t>(records.size()));
    for (const auto& [index, dependencies] : records) {
        bin.Write(index);
        bin.Write(static_cast<int32_t>(dependencies.size()));
        for (const int32_t dependency : dependencies) bin.Write(dependency);
    }

    // Taken of the unpacked bytes, since Deploy compares it with the file it has unpacked.
    const std::string binFileMD5 = Utils::GetMD5(bin.bytes);
    BinaryWriter compressed;
    compressed.WriteString(binFileMD5);
    compressed.Write(Compression::ToZlib(bin.bytes));
    ReplaceFile(targetDir + "/" + AssetBundleManifestBinFileName, bin.bytes);
    ReplaceFile(targetDir + "/" + AssetBundleManifestCompressBinFileName, compressed.bytes);
    Log::Write(LogType::Message,
               Format("GenerateManifest binFileMD5 {0} compressBinFileMD5 {1}", binFileMD5, Utils::GetMD5(compressed.bytes)));
}

}
