/*
 * Reads and looks up files shipped with the game, whether they lie in a folder or inside the
 * application archive. Both calls choose the source by checking what the data path is, and turn
 * failures into an empty result or false, so callers needn't catch.
 */
#include "platform/live/streaming_assets_vfs.h"

#include "host/codecs/zip.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"

#include <algorithm>
#include <filesystem>

namespace Live::Engine::Utils
{

using namespace host;

static std::string AssetsPrefix()
{
    return HostPaths::streamingAssetsPath() + "/";
}

static bool IsArchive()
{
    return std::filesystem::is_regular_file(HostPaths::dataPath());
}

std::optional<std::string> StreamingAssetsVFS::ReadAllBytes(std::string_view fileName)
{
    // Full and relative names both work: the prefix plus "a.xml" and plain "a.xml" both read
    // "assets/a.xml" from an archive.
    if (fileName.starts_with(AssetsPrefix())) fileName.remove_prefix(AssetsPrefix().size());
    // Must follow the stripping, since it judges the relative name.
    if (!HostPaths::StaysBelow(fileName)) return std::nullopt;
    try {
        const std::string name(fileName);
        return IsArchive() ? ZipReader(HostPaths::dataPath()).Read("assets/" + name) : ReadWholeFile(AssetsPrefix() + name);
    } catch (const std::exception&) {
        return std::nullopt;
    }
}

bool StreamingAssetsVFS::Exist(std::string_view fullPath)
{
    // Unlike ReadAllBytes, this takes full paths only; a relative name gives false.
    if (!fullPath.starts_with(AssetsPrefix())) return false;
    try {
        if (!IsArchive()) return std::filesystem::is_regular_file(fullPath);
        const std::string entry = "assets/" + std::string(fullPath.substr(AssetsPrefix().size()));
        // The archive is opened anew for each question, so avoid asking every frame. The entry
        // name must match exactly, including case.
        return std::ranges::count(ZipReader(HostPaths::dataPath()).entries(), entry, &ZipReader::Entry::name) > 0;
    } catch (const std::exception&) {
        return false;
    }
}

}
