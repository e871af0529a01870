#pragma once

#include "app/base_manager.h"
#include "host/render/textures/pixel_format.h"
#include "host/scene/routine.h"
#include "net/web_result_base.h"

#include <deque>
#include <map>

namespace Draxen
{
class FileInfo;
}

namespace Draxen::Manager
{

enum class ReviewStatusCode : int { PASSED, PRPASSED, VERIFYING, REFUSED, NONE };

/// The answer of `TextureManager::GetTexture`.
class TextureGetInfo : public Shared
{
public:
    Ref<Texture2D> texture;  // null on failure
    std::string url, fileName;
    int taskId = 0;  // of the download, when there was one
    ReviewStatusCode reviewCode = ReviewStatusCode::PASSED;

    static void Describe(TypeBuilder<TextureGetInfo>& t);
};

/// Turns addresses into textures, from memory, from cache files or from the web; uploads, saves and edits pictures.
class TextureManager : public DZ::Core::BaseManager
{
public:
    enum class TextureEncodeFormat : int { JPG, PNG, TGA, EXR };
    using TextureCallback = Callback<void(Held<TextureGetInfo>)>;

    std::vector<const Type*> GetDeps() override;
    void Destroy() override;

    // ---- The cache. Each texture that is delivered needs one `DestroyTexture`.
    int64_t CacheMaxSize = 10 << 20;  // bytes
    int64_t cacheSize() const { return cacheSize_; }

    /// Returns the id of the download, or 0 when there is none. `isS3` is for pictures of the file store, which are reviewed.
    int GetTexture(std::string url, bool isS3, TextureCallback getCallBack, std::string roleId = {}, bool isCache = true,
                   bool linear = true, bool markNonReadable = true, int size = 128);
    void DestroyTexture(const std::string& url) { DestroyTextureList({url}); }
    void DestroyTextureList(const std::vector<std::string>& urls);
    void DestroyNoUseTexture(bool warnOnEmpty = true);
    void ClearAllTextureCache();
    void CancelTextureTask(int taskId);
    int GetTextureReviewStatus(std::string url, Callback<void(int)> callBack);
    void SetTexMaxCacheSize(int megabytes) { CacheMaxSize = megabytes * Megabyte; }
    int GetTexMaxCacheSize() const { return static_cast<int>(CacheMaxSize / Megabyte); }

    /// Cached under its path, but not counted.
    Ref<Texture2D> LoadTextureByPath(const std::string& path, bool markNonReadable, bool forceReload = false, bool liner = true,
                                     int size = 128);
    Ref<Texture2D> LoadTextureFromBytes(std::optional<std::string_view> data, std::string_view name, bool markNonReadable = true,
                                        bool linear = true, int size = 128);

    // ---- Files and uploads. Only RGB24, RGBA32 and ARGB32 can be encoded.
    static std::optional<std::string> EncodeTextureToFormat(Texture2D* tex, int quality = 100, TextureEncodeFormat format = {});
    int UploadTextureToS3(Texture2D* tex, std::string token, DraXen::Http::ResultCallback uploadCompleted, int quality = 100,
                          TextureEncodeFormat format = {});
    void SaveTextureByFile(std::string_view fileName, Texture2D* tex, std::string_view roleId = {}, int quality = 90,
                           TextureEncodeFormat format = {});
    void SaveTextureByPath(const std::string& filePath, Texture2D* tex, int quality = 90, TextureEncodeFormat format = {});

    void DeleteLocalTexture(std::string_view roleId, const std::vector<std::string>& urls);
    void EmergencyDeleteTexture(std::string_view roleId, const std::string& url);
    void DeleteAllLocalTextureDir(std::string_view roleId);  // of all roles
    void ResetImageDir();                                    // takes over the pictures of the older layout
    std::optional<std::vector<Held<FileInfo>>> GetAllFiles(const std::string& folder);
    Held<FileInfo> GetFile(const std::string& path);
    int64_t GetTextureDirSize(const std::string& folder);  // MiB
    std::optional<std::string> ReadTextureConfig(std::string_view configName);
    void WriteTextureConfig(std::string_view configName, std::string_view config);

    // ---- Editing. The caller owns what is returned.
    Ref<Texture2D> ClipImage(Texture& source, const RectTransform& sourceTrans, const RectTransform& clipTransform,
                             TextureFormat format = TextureFormat::RGB24);
    Ref<Texture2D> CompressTexture(Texture2D& tex, int maxPixel, const std::string& path = {});  // itself when small enough
    Ref<Texture2D> RotateTexture(Texture2D& texture, float eulerAngles, TextureFormat format = TextureFormat::RGB24,
                                 bool linear = true);
    Ref<Texture2D> ScaleTexture(Texture2D& tex, int targetWidth, int targetHeight);
    Ref<Texture2D> ExchangeTextureFormat(Texture2D* tex, TextureFormat format);  // itself when it has that format
    /// `pos` is the corner that the offset counts from: 1 bottom left, 2 top left, 3 top right, else bottom right. With `cover`
    /// the background itself is changed, unless its pixels are only on the device.
    Ref<Texture2D> CoverMergeTexture(Texture2D& bgTex, Texture2D& upTex, int pos, Vector2 offset, bool cover = true);
    Ref<Texture2D> BlitTexture(Texture& src, Ref<Texture> target) { return BlitTextures(src, {target}, {{1, 1, 0, 0}}); }
    Ref<Texture2D> BlitTextures(Texture& src, const std::vector<Ref<Texture>>& targets, const std::vector<Vector4>& offsets);

    static void Describe(TypeBuilder<TextureManager>& t);

private:
    static constexpr int64_t Megabyte = 1 << 20;

    struct Decoding {
        bool linear, markNonReadable;
        int size;  // of the blank texture that stands for bytes that are no picture
    };
    struct Download {
        std::string url;
        std::optional<std::string> file;  // to save it in
        bool isS3;
        Decoding decoding;
        TextureCallback callback;
        bool hadUser = static_cast<bool>(callback);

        bool HasLostUser() const { return hadUser && !callback; }  // who ended before the picture came
    };
    struct LargePicture {
        Download download;
        std::string bytes;
        int taskId;
    };

    static bool IsWebAddress(std::string_view url) { return url.starts_with("http://") || url.starts_with("https://"); }
    static std::string FileId(std::string_view url);
    static std::optional<std::string> CacheFile(std::string_view url, std::string_view roleId);  // none outside the cache
    static Ref<Texture2D> NewTexture(std::string_view name, const Decoding& decoding);
    Ref<Texture2D> CreateTexture2D(std::string_view bytes, std::string_view name, const Decoding& decoding, bool mustDecode);

    Ref<Texture2D> Cached(const std::string& key);
    Ref<Texture2D> AddTextureToCache(const std::string& key, Ref<Texture2D> texture);  // returns the one that is kept
    void Free(const std::string& key);
    void OnDownloaded(const Download& download, Held<DraXen::Http::WebResultBase> result);
    void Deliver(const Download& download, std::string_view bytes, Ref<Texture2D> texture, ReviewStatusCode failure, int taskId);
    Routine DecodeLargePictures();
    bool FitsBesideOthers(std::string_view picture);
    void GetTexCallBack(const TextureCallback& callback, const std::string& url, Ref<Texture2D> texture, ReviewStatusCode code,
                        int taskId = 0);

    std::map<std::string, Ref<Texture2D>> cachePool;
    std::map<std::string, int> textureRefs;  // may fall below 0
    int64_t cacheSize_ = 0;                  // estimated bytes
    std::deque<LargePicture> largePictures;  // a worker decodes the first one
    RoutineRef largeDecoding;
};

}
