/*
 * Keeps song texts and vocals in local files and moves song texts to and from a server. A song is
 * named by a bare name that becomes a path below one of two folders, one for songs saved on the
 * device and one that caches downloads, while a vocal is named by its whole path. Local calls
 * answer by their return value, remote ones through callbacks.
 */
#include "app/app_facade.h"
#include "audio/local_files.h"
#include "audio/music/singing/singer_manager.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/codecs/crypto.h"
#include "net/http_manager.h"
#include "net/save_file.h"

namespace Draxen::Manager
{

using Utility::FileUtil;

// Callers take an empty result to mean that the name has no path: saving then returns false,
// deleting does nothing and loading gives an empty text.
static std::optional<std::string> SongFile(const char* folder, std::string_view name)
{
    return Audio::FileBelow(Utility::PUtil::persistentDataPath() + folder, std::string(name) + ".song");
}

static std::optional<std::string> LocalSongFile(std::string_view name)
{
    return SongFile("/SongLocal/", name);
}

bool SingerManager::SaveSongLocal(std::string_view fileName, std::string_view content)
{
    const auto file = LocalSongFile(fileName);
    return file && FileUtil::WriteText(*file, content);
}

void SingerManager::DeleteSongLocal(std::string_view fileName)
{
    if (const auto file = LocalSongFile(fileName)) DZ::Utils::Utils::DeletePath(*file);
}

std::string SingerManager::LoadSongLocal(std::string_view fileName) const
{
    const auto file = LocalSongFile(fileName);
    return file ? FileUtil::ReadText(*file).value_or("") : "";
}

void SingerManager::SaveSongRemote(std::string token, std::string content, DraXen::Http::ResultCallback onComplete,
                                   DraXen::Http::ProgressCallback onProgress)
{
    AppFacade::httpManager->AsyncUploadTextToS3(std::move(token), std::move(content), onComplete, onProgress);
}

void SingerManager::LoadSongRemote(const std::string& url, bool force, Callback<void(const std::string&)> onComplete,
                                   DraXen::Http::ProgressCallback onProgress)
{
    // The cached file is named after the last segment of the address alone, so a text that changed
    // under the same name is seen only with `force`.
    const auto file = SongFile("/SongRemote/", Audio::LastSegment(url));
    // A cached file that is empty or can't be read counts as missing and leads to a download.
    if (const std::string cached = file && !force ? FileUtil::ReadText(*file).value_or("") : ""; !cached.empty()) {
        onComplete(cached);
        onProgress(100);
        return;
    }
    // Captured by value, because the download may end after this method has returned.
    const auto keep = [file, onComplete](const std::string& song) {
        if (file && !song.empty()) SaveFileToLocal(*file, song);  // a failure is an empty text too
        onComplete(song);
    };
    AppFacade::httpManager->AsyncDownloadText(url, keep, onProgress);
}

// The content comes as Base64 and the file gets the decoded bytes; `LoadVocalLocal` encodes them
// again.
bool SingerManager::SaveVocalLocal(const std::string& path, std::string_view content)
{
    return FileUtil::WriteFile(path, Crypto::FromBase64(content));
}

std::string SingerManager::LoadVocalLocal(const std::string& path) const
{
    return Crypto::ToBase64(FileUtil::ReadFile(path).value_or(""));
}

}
