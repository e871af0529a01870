/*
 * Keeps scores in two forms: finished ones travel as enciphered JSON to and from a file service,
 * with a local cache for loading, while unfinished ones lie as plain text in the same cache
 * folder. Saving builds the record, enciphers it and uploads it without touching the cache.
 * Loading tries the cached file first and downloads only when that yields no score. Downloaded
 * bytes are cached still enciphered, so both sources go through the same deciphering.
 */
#include "app/app_facade.h"
#include "app/const/services.h"
#include "audio/local_files.h"
#include "audio/music/musician_manager.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/object/json.h"
#include "net/http_manager.h"
#include "net/save_file.h"
#include "update/config/update_config.h"

namespace Draxen::Manager
{

using DraXen::Http::WebResultBase;
using Utility::FileUtil;

namespace
{

// LoadMusic neither reads nor writes the cache for an address whose last segment starts with this,
// so a download can't replace an unfinished score or be answered from one.
constexpr std::string_view QuickSavePrefix = "quick_save_";

/// A score as the file service and the cache keep it: JSON, enciphered with the key that all clients share.
struct MusicTextJson {
    float length;  // seconds
    std::string text;
    int instrumentId;
    int64_t creatorGbId;

    std::string Encipher() const
    {
        const Json json = Json::Object({{"length", static_cast<double>(length)},
                                        {"text", text},
                                        {"instrumentId", instrumentId},
                                        {"creatorGbId", creatorGbId}});
        return FileUtil::AESEncrypt(json.Write(), GameConst::MUSICIAN_AES_KEY, GameConst::MUSICIAN_AES_IV);
    }

    /// None for bytes that are no score.
    static std::optional<MusicTextJson> Decipher(std::string_view bytes)
    {
        // Whatever decrypting, parsing or reading a field throws ends as no score. A damaged cache
        // file thus leads to a download, and a damaged download to cbFailed.
        try {
            const Json json = Json::Parse(FileUtil::AESDecrypt(bytes, GameConst::MUSICIAN_AES_KEY, GameConst::MUSICIAN_AES_IV));
            if (json.kind() != Json::Kind::Object) return std::nullopt;
            return MusicTextJson{static_cast<float>(json.Double("length")), json.Text("text"), json.Int("instrumentId"),
                                 json.Long("creatorGbId")};
        } catch (const std::exception&) {
            return std::nullopt;
        }
    }

    void HandTo(const MusicianManager::ScoreCallback& callback) const { callback(text, instrumentId, length, creatorGbId); }
};

// None when FileBelow gives no path for the name. Callers then go without the file: LoadMusic
// downloads but doesn't cache, and LoadTempText returns an empty text.
std::optional<std::string> CacheFile(std::string_view name)
{
    return Audio::FileBelow(Utility::PUtil::persistentDataPath() + "/MusicianCache", name);
}

std::optional<std::string> QuickSaveFile(std::string_view gbId)
{
    return CacheFile(Format("{0}{1}", QuickSavePrefix, gbId));
}

}

void MusicianManager::SaveMusic(std::string_view, std::string_view content, int instId, std::string token, float length,
                                int64_t creatorGbId, Callback<void(int, std::string)> callback)
{
    // Only a negative length costs a measurement of the whole score; 0 is taken as given.
    const MusicTextJson score{length < 0 ? GetMMLInfo(content)->duration : length, std::string(content), instId, creatorGbId};
    const auto onUploaded = [callback](Held<WebResultBase> result) {
        if (result->isSuccess)
            callback(RESULT_OK, result->json.value_or(""));
        else
            callback(RESULT_ERR, result->errorMessage.value_or(""));
    };
    const std::string fileStore = Update::UpdateConfig::Instance().GetUrl(Update::UpdateConfig::UrlType::FileStore);
    AppFacade::httpManager->AsyncUploadDate(fileStore, std::move(token), score.Encipher(), onUploaded);
}

void MusicianManager::LoadMusic(const std::string& url, ScoreCallback cbSuccess, Callback<void()> cbFailed)
{
    const std::string fileName(Audio::LastSegment(url));
    const auto cacheFile = fileName.starts_with(QuickSavePrefix) ? std::nullopt : CacheFile(fileName);
    if (cacheFile) {
        const std::optional<std::string> cached = ReadSavedFile(*cacheFile);
        if (const auto score = cached ? MusicTextJson::Decipher(*cached) : std::nullopt) return score->HandTo(cbSuccess);
    }

    AppFacade::httpManager->AsyncDownloadData(url, [=](Held<WebResultBase> result) {
        // With no taker for the score, a successful download is dropped before it is deciphered or
        // cached. A failed one still reaches cbFailed.
        if (result->isSuccess && !cbSuccess) return;
        const auto score = result->isSuccess ? MusicTextJson::Decipher(result->result.value_or("")) : std::nullopt;
        if (!score) {
            GameLog::Warn("{0}download failed", fileName);
            return cbFailed();
        }
        // Written only after the bytes have proved to be a score, so that a broken answer isn't
        // kept for the next load.
        if (cacheFile) SaveFileToLocal(*cacheFile, *result->result);
        score->HandTo(cbSuccess);
    });
}

void MusicianManager::SaveTempText(std::string_view gbId, std::string_view text)
{
    if (const auto file = QuickSaveFile(gbId))
        FileUtil::WriteText(*file, text);
    else
        GameLog::Error("{0} is no id of a player", gbId);
}

std::string MusicianManager::LoadTempText(std::string_view gbId) const
{
    const auto file = QuickSaveFile(gbId);
    return file ? FileUtil::ReadText(*file).value_or("") : "";
}

void MusicianManager::ClearTempText(std::string_view gbId)
{
    if (const auto file = QuickSaveFile(gbId)) Utility::PUtil::DeleteFile(*file);
}

}
