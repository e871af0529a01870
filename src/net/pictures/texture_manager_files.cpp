/*
 * Keeps pictures as files: CacheFile turns a web address or name into a path, and saving and
 * deleting by name both go through it, so they meet at the same file. Saving encodes the texture,
 * checks the free space and only then writes. The role id merely chooses between the common folder
 * and one images folder that all roles share, which also holds the configuration file. Folders
 * from an earlier layout are merged into it by ResetImageDir.
 */
#include "net/pictures/texture_manager.h"

#include "app/app_facade.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "net/file_info.h"
#include "net/http_manager.h"
#include "net/pictures/pictures.h"
#include "net/save_file.h"

namespace Draxen::Manager
{

namespace fs = std::filesystem;
using DZ::Utils::Utils;
using Utility::FileUtil;
using Utility::PUtil;

namespace
{

std::string RoleFolder()
{
    return PUtil::persistentDataPath() + "/images";
}

std::string ConfigFile()
{
    return RoleFolder() + "/datas.json";
}

}

// Hashing turns an address, with its slashes and query, into a plain file name. Other names stay
// as they are, so CacheFile has to check them.
std::string TextureManager::FileId(std::string_view url)
{
    return IsWebAddress(url) ? Utils::GetMD5(url) : std::string(url);
}

// Gives no path for a name that would lead out of the folder. The ending is .jpg whatever the
// encoding, so loading can't tell the format from the name.
std::optional<std::string> TextureManager::CacheFile(std::string_view url, std::string_view roleId)
{
    const std::string name = FileId(url) + ".jpg";
    // A null character would cut the name short in system calls. Normalizing resolves inner steps
    // first: "a/../b" stays inside and passes, while "a/../../b" begins with ".." and is refused.
    // The "./" in front makes a name with a leading slash relative for this test.
    if (name.find('\0') != name.npos || *fs::path("./" + name).lexically_normal().begin() == "..") return std::nullopt;
    return (roleId.empty() ? PUtil::persistentDataPath() + "/commonTexture" : RoleFolder()) + "/" + name;
}

std::optional<std::string> TextureManager::EncodeTextureToFormat(Texture2D* tex, int quality, TextureEncodeFormat format)
{
    if (!tex) {
        GameLog::Error("attempt to encode null texture");
        return std::nullopt;
    }
    using enum TextureFormat;
    // Tests the original's format, before Readable may replace it with a copy.
    if (tex->format() != RGBA32 && tex->format() != RGB24 && tex->format() != ARGB32) {
        GameLog::Error("图片格式异常{0}{1}", FormatName(tex->format()), tex->name);
        return std::nullopt;
    }
    const Ref<Texture2D> picture = Pictures::Readable(*tex);
    std::vector<std::byte> bytes;
    switch (format) {
        case TextureEncodeFormat::PNG: bytes = picture->EncodeToPng(); break;
        case TextureEncodeFormat::TGA: bytes = picture->EncodeToTga(); break;
        case TextureEncodeFormat::EXR: bytes = picture->EncodeToExr(); break;
        // Only JPG uses the quality; a value outside the enumeration also ends up here.
        default: bytes = picture->EncodeToJpg(quality);
    }
    if (bytes.empty()) return std::nullopt;
    return Pictures::AsText(bytes);
}

int TextureManager::UploadTextureToS3(Texture2D* tex, std::string token, DraXen::Http::ResultCallback uploadCompleted,
                                      int quality, TextureEncodeFormat format)
{
    if (!tex) {
        // The callback runs before this method returns, with a fresh result whose isSuccess is
        // false.
        uploadCompleted(Make<DraXen::Http::WebResultBase>());
        return 0;
    }
    auto bytes = EncodeTextureToFormat(tex, quality, format);
    return bytes ? AppFacade::httpManager->UploadDataToS3(std::move(*bytes), token, uploadCompleted) : 0;
}

void TextureManager::SaveTextureByFile(std::string_view fileName, Texture2D* tex, std::string_view roleId, int quality,
                                       TextureEncodeFormat format)
{
    if (const auto file = CacheFile(fileName, roleId)) SaveTextureByPath(*file, tex, quality, format);
}

void TextureManager::SaveTextureByPath(const std::string& filePath, Texture2D* tex, int quality, TextureEncodeFormat format)
{
    if (!tex) return;
    const auto bytes = EncodeTextureToFormat(tex, quality, format);
    // HasRoomFor compares whole units of 2^20 bytes: 3,500,000 bytes count as 3, and the free
    // space must be more than that.
    if (bytes && HasRoomFor(filePath, bytes->size())) FileUtil::WriteFile(filePath, *bytes);
}

// The role id must be empty or not just as it was when saving, or the path points to the other
// folder.
void TextureManager::DeleteLocalTexture(std::string_view roleId, const std::vector<std::string>& urls)
{
    for (const std::string& url : urls) {
        if (const auto file = CacheFile(url, roleId)) Utils::DeletePath(*file);
    }
}

void TextureManager::EmergencyDeleteTexture(std::string_view roleId, const std::string& url)
{
    Free(url);
    DeleteLocalTexture(roleId, {url});
}

// The role id is ignored: this removes the pictures of all roles and datas.json with them, but not
// commonTexture.
void TextureManager::DeleteAllLocalTextureDir(std::string_view)
{
    Utils::DeletePath(RoleFolder());
}

void TextureManager::ResetImageDir()
{
    const fs::path newPath = RoleFolder();
    // The new folder doubles as the sign that the move is done.
    if (exists(newPath)) return;
    // The folders are gathered first, because it is unspecified whether a running
    // directory_iterator notices entries that are added or removed.
    std::vector<fs::path> oldFolders;
    for (const auto& entry : fs::directory_iterator(PUtil::persistentDataPath())) {
        if (entry.is_directory() && entry.path().string().find("downloadTexture") != std::string::npos)
            oldFolders.push_back(entry.path());
    }
    for (const fs::path& folder : oldFolders) {
        create_directories(newPath);
        for (const auto& entry : fs::directory_iterator(folder)) {
            // Files of the same name from several old folders overwrite each other, and the last
            // folder visited wins.
            if (entry.is_regular_file())
                copy_file(entry.path(), newPath / entry.path().filename(), fs::copy_options::overwrite_existing);
        }
        remove_all(folder);
    }
}

// None means that there is no such folder; an empty folder gives an empty list. Subfolders aren't
// entered.
std::optional<std::vector<Held<FileInfo>>> TextureManager::GetAllFiles(const std::string& folder)
{
    if (!fs::is_directory(folder)) return std::nullopt;
    std::vector<Held<FileInfo>> files;
    for (const auto& entry : fs::directory_iterator(folder)) {
        if (entry.is_regular_file()) files.push_back(Make<FileInfo>(entry.path()));
    }
    // directory_iterator promises no order, so sorting by path makes the result repeatable.
    std::ranges::sort(files, {}, [](const Held<FileInfo>& file) { return file->path; });
    return files;
}

Held<FileInfo> TextureManager::GetFile(const std::string& path)
{
    return fs::is_regular_file(path) ? Make<FileInfo>(path) : nullptr;
}

int64_t TextureManager::GetTextureDirSize(const std::string& folder)
{
    // The fraction is dropped, so a folder below one megabyte counts as 0.
    return FileUtil::GetDirectoryLength(folder) / Megabyte;
}

// The role id is ignored here and in WriteTextureConfig: one file serves all roles.
std::optional<std::string> TextureManager::ReadTextureConfig(std::string_view)
{
    return FileUtil::ReadText(ConfigFile());
}

void TextureManager::WriteTextureConfig(std::string_view, std::string_view config)
{
    FileUtil::WriteFile(ConfigFile(), config);
}

}
