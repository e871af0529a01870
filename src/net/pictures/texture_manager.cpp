/*
 * Delivers textures by address from memory, cache files or the web, and drops them when they are
 * no longer used. GetTexture answers at once when it can. Otherwise OnDownloaded decodes a small
 * picture directly and queues a large one in largePictures, where a coroutine has a worker decode
 * one at a time. Both ways end in Deliver, which caches, saves and answers. cachePool holds the
 * textures, textureRefs counts their deliveries under the same keys, and cacheSize_ estimates
 * their bytes: AddTextureToCache adds to it and Free subtracts.
 */
#include "net/pictures/texture_manager.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "net/http_manager.h"
#include "net/pictures/pictures.h"
#include "net/save_file.h"

namespace Draxen::Manager
{

using DraXen::Http::WebResultBase;

namespace
{

constexpr int64_t BigTextureSize = 102400;  // from here on a texture goes with its last reference
constexpr int64_t LargePixels = 1 << 20;    // from here on a picture takes too long for one frame

constexpr int64_t MostBytes = 432 << 20;  // that pictures from the web may take together with a further large one

int64_t GetTextureMemory(const Texture2D& texture)
{
    const int64_t width = texture.width(), height = texture.height();
    // This format stores blocks of 8 x 8 pixels in 16 bytes each, and a partial block counts as a
    // whole one: 100 x 50 pixels take 13 * 7 * 16 = 1456 bytes.
    if (texture.format() == TextureFormat::ASTC_8x8) return ((width + 7) / 8) * ((height + 7) / 8) * 16;
    return width * height * (texture.format() == TextureFormat::RGB24 ? 3 : 4);
}

/// Whoever sends a picture may have put anything behind it.
bool IsWorthKeeping(std::string_view picture)
{
    constexpr int64_t MostExtras = 256 << 10;  // such as a colour profile
    // Allows four bytes a pixel plus the extras: a picture of 100 x 100 may have up to 40000 +
    // 262144 bytes. A larger one can still be shown, but isn't kept as a file.
    return std::ssize(picture) <= Pictures::CountPixels(picture) * 4 + MostExtras;
}

int ReviewStatusOf(const WebResultBase& result)
{
    constexpr int verifying = static_cast<int>(ReviewStatusCode::VERIFYING);
    // A failed request, an answer that can't be parsed and one that is no object all count as
    // still verifying, so trouble on the way doesn't pass for approval.
    if (!result.isSuccess || !result.json) return verifying;
    try {
        const Json answer = Json::Parse(*result.json);
        if (answer.kind() != Json::Kind::Object) return verifying;
        const Json* status = answer.Find("review_status");
        // An object without the field gives 0, the value of PASSED.
        return status ? status->AsInt() : 0;
    } catch (const JsonError&) {
        return verifying;
    }
}

}

std::vector<const Type*> TextureManager::GetDeps()
{
    return {&typeOf<HttpManager>};
}

void TextureManager::Destroy()
{
    // The coroutine goes first, because it returns to the front of the queue after its wait and
    // must not find the queue emptied.
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->EndCoroutine(largeDecoding);
    largePictures.clear();
    ClearAllTextureCache();
}

// Answers from memory or from a file call the callback before this returns, so a caller can't
// count on having the id by then. A cache file is read whatever isCache says: that flag decides
// only whether a download is saved.
int TextureManager::GetTexture(std::string url, bool isS3, TextureCallback getCallBack, std::string roleId, bool isCache,
                               bool linear, bool markNonReadable, int size)
{
    if (url.empty()) {
        GetTexCallBack(getCallBack, url, nullptr, ReviewStatusCode::PASSED);
        return 0;
    }
    const Decoding decoding{linear, markNonReadable, IsWebAddress(url) ? 1 : size};  // from the web nothing blank is taken
    const std::optional<std::string> file = CacheFile(url, roleId);
    Ref<Texture2D> texture = Cached(url);
    if (!texture && file) {
        if (auto bytes = ReadSavedFile(*file)) {
            if (!IsWorthKeeping(*bytes)) DeleteLocalTexture(roleId, {url});
            // For a web address the file must hold a real picture, else the texture stays null and
            // the address is downloaded again. For other addresses a blank texture of the given
            // size stands in.
            texture = AddTextureToCache(url, CreateTexture2D(*bytes, url, decoding, IsWebAddress(url)));
        }
    }
    if (texture) {
        GetTexCallBack(getCallBack, url, texture, ReviewStatusCode::PASSED);
        return 0;
    }
    if (!IsWebAddress(url)) {
        if (!isS3) GetTexCallBack(getCallBack, url, nullptr, ReviewStatusCode::NONE);
        return 0;
    }
    const Download download{url, isCache ? file : std::nullopt, isS3, decoding, getCallBack};
    return AppFacade::httpManager->AsyncDownloadData(url, Call(this, &TextureManager::OnDownloaded, download));
}

void TextureManager::OnDownloaded(const Download& download, Held<WebResultBase> result)
{
    using enum ReviewStatusCode;
    const std::string bytes = result->isSuccess ? *result->result : "";
    // A picture of 1024 x 1024 has 1048576 pixels and is the smallest square one to go to the
    // worker.
    if (Pictures::CountPixels(bytes) >= LargePixels) {
        largePictures.push_back({download, bytes, result->taskId});
        // A coroutine that is still running finds the new picture by itself, since it goes on
        // until the queue is empty.
        if (largeDecoding.finished()) largeDecoding = AppFacade::coroutineManager->BeginCoroutine(DecodeLargePictures());
        return;
    }
    const Ref<Texture2D> texture = result->isSuccess ? CreateTexture2D(bytes, download.url, download.decoding, true) : nullptr;
    Deliver(download, bytes, texture, result->errorMessage == "File Is Refused" ? REFUSED : VERIFYING, result->taskId);
}

void TextureManager::Deliver(const Download& download, std::string_view bytes, Ref<Texture2D> texture, ReviewStatusCode failure,
                             int taskId)
{
    const std::string& url = download.url;
    // When two downloads of the same address overlap, the second gets the texture that the first
    // has cached, and its own is destroyed.
    texture = AddTextureToCache(url, texture);
    if (texture && download.file && IsWorthKeeping(bytes)) SaveFileToLocal(*download.file, bytes);

    // Without a callback GetTexCallBack counts nothing, and a texture without an entry in
    // textureRefs would be passed over by DestroyNoUseTexture. The entry of 0 marks it as unused,
    // while an existing count is left alone.
    if (texture && download.HasLostUser()) textureRefs.try_emplace(url, 0);  // nobody is left to release it

    const ReviewStatusCode review = texture ? ReviewStatusCode::PASSED : failure;
    GetTexCallBack(download.callback, url, texture, download.isS3 ? review : ReviewStatusCode::NONE, taskId);
}

/// One after the other: each takes much memory.
Routine TextureManager::DecodeLargePictures()
{
    while (!largePictures.empty()) {
        // The picture stays in the queue while it is decoded, so that CancelTextureTask can still
        // reach its callback. Pictures that are added at the back meanwhile don't invalidate this
        // reference.
        const std::string& bytes = largePictures.front().bytes;
        // The room is checked only when a picture's turn comes, so those delivered before it are
        // counted.
        const Pictures::Decoding decoding = Pictures::DecodeApart(FitsBesideOthers(bytes) ? bytes : "");
        co_await decoding;
        const LargePicture picture = std::move(largePictures.front());
        // Taken out before the callback runs, so whatever happens in there, the loop goes on with
        // the next picture.
        largePictures.pop_front();
        Guarded("TextureManager ", [&] {
            const Download& download = picture.download;
            Ref<Texture2D> texture = NewTexture(download.url, download.decoding);
            if (!Pictures::Load(*texture, decoding.result(), download.decoding.markNonReadable)) {
                DestroyNow(texture.Get());
                texture = nullptr;
            }
            Deliver(download, picture.bytes, texture, ReviewStatusCode::VERIFYING, picture.taskId);
        });
    }
}

// Reckons with four bytes a pixel. A picture of 4096 x 4096 needs 64 MiB, so the web pictures in
// the cache may hold up to 368 MiB beside it. Below BigTextureSize, that is under 160 x 160
// pixels, a picture is let through uncounted.
bool TextureManager::FitsBesideOthers(std::string_view picture)
{
    const int64_t own = Pictures::CountPixels(picture) * 4;
    if (own < BigTextureSize) return true;
    const auto together = [&] {
        int64_t bytes = own;
        for (const auto& [key, texture] : cachePool) {
            if (texture && IsWebAddress(key)) bytes += GetTextureMemory(*texture);
        }
        return bytes;
    };
    // Unused textures are given up first, and the sum is then taken anew, because this may have
    // made enough room.
    if (together() > MostBytes) DestroyNoUseTexture(false);
    const int64_t bytes = together();
    if (bytes > MostBytes)
        GameLog::Error("a picture is left out: with it, those from the web would take {0} MB", bytes / Megabyte);
    return bytes <= MostBytes;
}

void TextureManager::GetTexCallBack(const TextureCallback& callback, const std::string& url, Ref<Texture2D> texture,
                                    ReviewStatusCode code, int taskId)
{
    if (!callback) return;
    const auto info = Make<TextureGetInfo>();
    info->texture = texture;
    info->url = url;
    info->fileName = FileId(url);
    info->taskId = taskId;
    info->reviewCode = code;
    // Counted before the call, so a callback that releases the texture straight away brings the
    // count from 1 back to 0. Without a callback nothing is counted, as nobody would release it.
    if (texture) ++textureRefs[url];
    callback(info);
}

Ref<Texture2D> TextureManager::NewTexture(std::string_view name, const Decoding& decoding)
{
    const Ref<Texture2D> texture = New<Texture2D>(decoding.size, decoding.size, TextureFormat::RGB24, false, decoding.linear);
    texture->name = name;
    texture->wrapMode = TextureWrap::Clamp;  // else its edges show a line of the opposite ones
    return texture;
}

// With mustDecode the result is a real picture or null, and the memory limit applies. Without it,
// bytes that can't be decoded still give the blank texture, and the caller isn't told.
Ref<Texture2D> TextureManager::CreateTexture2D(std::string_view bytes, std::string_view name, const Decoding& decoding,
                                               bool mustDecode)
{
    if (mustDecode && !FitsBesideOthers(bytes)) return nullptr;
    const Ref<Texture2D> texture = NewTexture(name, decoding);
    if (Pictures::Decode(*texture, bytes, decoding.markNonReadable) || !mustDecode) return texture;
    DestroyNow(texture.Get());
    return nullptr;
}

Ref<Texture2D> TextureManager::LoadTextureFromBytes(std::optional<std::string_view> data, std::string_view name,
                                                    bool markNonReadable, bool linear, int size)
{
    return data ? CreateTexture2D(*data, name, {linear, markNonReadable, size}, false) : nullptr;
}

Ref<Texture2D> TextureManager::LoadTextureByPath(const std::string& path, bool markNonReadable, bool forceReload, bool liner,
                                                 int size)
{
    const Ref<Texture2D> cached = Cached(path);
    if (cached && !forceReload) return cached;
    try {
        const auto bytes = ReadSavedFile(path);
        // When the file can't be read, even a forced reload falls back on the cached texture, if
        // there is one.
        if (!bytes) return cached;
        const Ref<Texture2D> texture = CreateTexture2D(*bytes, path, {liner, markNonReadable, size}, false);
        // The old texture has to leave the cache first, or AddTextureToCache would keep it and
        // destroy the new one. It goes only after the new one is made, so an exception until then
        // leaves the cache as it was.
        Free(path);
        return AddTextureToCache(path, texture);
    } catch (const std::exception& error) {
        GameLog::DevError("LoadTextureByPath {0}", error.what());
        return nullptr;
    }
}

Ref<Texture2D> TextureManager::Cached(const std::string& key)
{
    const auto found = cachePool.find(key);
    if (found == cachePool.end()) return nullptr;
    if (found->second) return found->second;
    cachePool.erase(found);  // destroyed by somebody else
    return nullptr;
}

// The texture passes to the cache, and the caller must go on with the returned one. The first
// texture under a key wins, since others may already be using it.
Ref<Texture2D> TextureManager::AddTextureToCache(const std::string& key, Ref<Texture2D> texture)
{
    if (!texture) return nullptr;
    if (const Ref<Texture2D> first = Cached(key)) {
        DestroyLater(texture.Get());
        return first;
    }
    cacheSize_ += GetTextureMemory(*texture);
    return cachePool[key] = texture;
}

void TextureManager::Free(const std::string& key)
{
    const Ref<Texture2D> texture = Cached(key);
    if (!texture) return;
    cachePool.erase(key);
    cacheSize_ -= GetTextureMemory(*texture);
    DestroyLater(texture.Get());
}

// Takes one delivery off for each address, so an address listed twice is released twice. At 0 a
// large texture goes at once: 200 x 200 in RGB24 is 120000 bytes, above the 102400 of
// BigTextureSize. One of 128 x 128 with four bytes a pixel, 65536 in all, stays for the next
// request until the cache outgrows CacheMaxSize.
void TextureManager::DestroyTextureList(const std::vector<std::string>& urls)
{
    for (const std::string& url : urls) {
        const auto count = textureRefs.find(url);
        if (count == textureRefs.end() || --count->second > 0) continue;
        if (const Ref<Texture2D> texture = Cached(url); texture && GetTextureMemory(*texture) >= BigTextureSize) Free(url);
    }
    if (cacheSize_ > CacheMaxSize) DestroyNoUseTexture(true);
}

// Goes by textureRefs, so textures without an entry there, such as those that were only loaded by
// path, stay cached. Free changes cachePool alone, which keeps this loop valid, and the entries
// remain with their counts.
void TextureManager::DestroyNoUseTexture(bool warnOnEmpty)
{
    bool anyUnused = false;
    for (const auto& [key, count] : textureRefs) {
        if (count > 0) continue;
        anyUnused = true;
        Free(key);
    }
    // Getting here with the warning on means that the cache is over its limit though everything
    // counted is in use, so the counts are listed to show who holds what.
    if (anyUnused || !warnOnEmpty) return;
    GameLog::DevError("当前缓存texture大小:{0}MB", cacheSize_ / Megabyte);
    for (const auto& [key, count] : textureRefs) GameLog::DevError("texture:{0} refCount:{1}", key, count);
}

// Takes no notice of the counts: textures still on display are destroyed as well.
void TextureManager::ClearAllTextureCache()
{
    for (const auto& [key, texture] : cachePool) DestroyLater(texture.Get());
    cachePool.clear();
    textureRefs.clear();
    cacheSize_ = 0;
}

void TextureManager::CancelTextureTask(int taskId)
{
    AppFacade::httpManager->BreakRequest(taskId);
    for (LargePicture& picture : largePictures) {
        // An id of 0 stands for no download and must match nothing. The picture itself stays in
        // the queue: it is still decoded and cached, and since its user is lost, Deliver enters it
        // as unused.
        if (taskId && picture.taskId == taskId) picture.download.callback = {};
    }
}

int TextureManager::GetTextureReviewStatus(std::string url, Callback<void(int)> callBack)
{
    return AppFacade::httpManager->SendGetRequest(
        url, [callBack](Held<WebResultBase> result) { callBack(ReviewStatusOf(*result)); }, false);
}

void TextureGetInfo::Describe(TypeBuilder<TextureGetInfo>& t)
{
    t.Name("Draxen.Manager.TextureGetInfo").Base<Shared>();
    t.Constructor<>();
    t.Field("texture", &TextureGetInfo::texture);
    t.Field("url", &TextureGetInfo::url);
    t.Field("fileName", &TextureGetInfo::fileName);
    t.Field("taskId", &TextureGetInfo::taskId);
    t.Field("reviewCode", &TextureGetInfo::reviewCode);
}

// The lists of values are the defaults of the last parameters, in their order. They repeat those
// of the header, so a default that changes there must change here too, or scripts and C++ callers
// would get different ones.
void TextureManager::Describe(TypeBuilder<TextureManager>& t)
{
    const Value yes = Value::Of(true), no = Value::Of(false), empty = Value::Of(std::string()), size = Value::Of(128);
    const Value jpg = Value::Of(TextureEncodeFormat::JPG), rgb = Value::Of(TextureFormat::RGB24);
    t.Name("Draxen.Manager.TextureManager").Base<DZ::Core::BaseManager>();
    t.Method("GetTexture", &TextureManager::GetTexture, {empty, yes, yes, yes, size});
    t.Method("DestroyTexture", &TextureManager::DestroyTexture);
    t.Method("DestroyTextureList", &TextureManager::DestroyTextureList);
    t.Method("CancelTextureTask", &TextureManager::CancelTextureTask);
    t.Method("GetTextureReviewStatus", &TextureManager::GetTextureReviewStatus);
    t.Method("SetTexMaxCacheSize", &TextureManager::SetTexMaxCacheSize);
    t.Method("UploadTextureToS3", &TextureManager::UploadTextureToS3, {Value::Of(100), jpg});
    t.Method("LoadTextureFromBytes", &TextureManager::LoadTextureFromBytes, {yes, yes, size});
    t.Method("LoadTextureByPath", &TextureManager::LoadTextureByPath, {no, yes, size});
    t.Method("SaveTextureByFile", &TextureManager::SaveTextureByFile, {empty, Value::Of(90), jpg});
    t.Method("SaveTextureByPath", &TextureManager::SaveTextureByPath, {Value::Of(90), jpg});
    t.Method("DeleteLocalTexture", &TextureManager::DeleteLocalTexture);
    t.Method("EmergencyDeleteTexture", &TextureManager::EmergencyDeleteTexture);
    t.Method("DeleteAllLocalTextureDir", &TextureManager::DeleteAllLocalTextureDir);
    t.Method("ResetImageDir", &TextureManager::ResetImageDir);
    t.Method("GetAllFiles", &TextureManager::GetAllFiles);
    t.Method("GetTextureDirSize", &TextureManager::GetTextureDirSize);
    t.Method("ReadTextureConfig", &TextureManager::ReadTextureConfig);
    t.Method("WriteTextureConfig", &TextureManager::WriteTextureConfig);
    t.Method("ClipImage", &TextureManager::ClipImage, {rgb});
    t.Method("CompressTexture", &TextureManager::CompressTexture, {empty});
    t.Method("RotateTexture", &TextureManager::RotateTexture, {rgb, yes});
    t.Method("ScaleTexture", &TextureManager::ScaleTexture);
    t.Method("CoverMergeTexture", &TextureManager::CoverMergeTexture, {yes});
    t.Method("BlitTexture", &TextureManager::BlitTexture);
    t.Method("BlitTextures", &TextureManager::BlitTextures);
}

static const Registered<TextureManager, TextureGetInfo> registered;

}
