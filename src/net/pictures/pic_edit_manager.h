#pragma once

#include "app/base_manager.h"

#include <map>
#include <string>

namespace Draxen::PicEdit
{

enum class PicType : int { ALL, IMAGE, VIDEO };
enum class PicCode : int {
    SUCCESS,
    CANCEL,
    MEMORY_NOT_ENOUGH,
    REQ_FAILED,
    INTERRUPT,
    NOT_FOUND,
    SAVE_FAILED,
    NO_W_PERM,
    NO_WR_PERM,
    NO_RESPONSE_PERM,
    UNKNOW_ERROR = 99
};
enum class PicResult : int { CANCEL, SUCCESS, ERROR };
enum PicQuality : int { ORIGIN, BAD, MID, BEST };

/// A picture or a video that the player has picked or taken.
class PicInfo : public Shared
{
public:
    PicType type = PicType::ALL;
    PicCode code = PicCode::SUCCESS;
    int index = 0;  // in the selection
    std::string path, uri, thumbnailPath, error;

    static void Describe(TypeBuilder<PicInfo>& t);
};

}

namespace Draxen::Manager
{

/// Picks, takes and saves pictures and videos through the platform kit. An answer goes to the latest callback of its kind.
class PicEditManager : public DZ::Core::BaseMonoManager
{
public:
    using AlbumCallback = Callback<void(bool success, int allNum, const std::vector<Held<PicEdit::PicInfo>>& picked)>;
    using CameraCallback = Callback<void(bool success, Held<PicEdit::PicInfo>)>;
    using SaveCallback = Callback<void(bool success)>;

    void Destroy() override;

    void OpenImageAlbum(int maxSelectCount, AlbumCallback callback, bool supportCamera = false, int quality = PicEdit::BEST,
                        bool supportGif = false, bool supportRotation = false);
    void OpenVideoAlbum(int maxSelectCount, AlbumCallback callback, bool supportCamera = false, int quality = PicEdit::BEST,
                        bool supportRotation = false, int videoMaxSelectDuration = 180, int videoMaxSelectSize = 0);
    void OpenMultiAlbum(int maxSelectImageCount, int maxSelectVideoCount, AlbumCallback callback, bool supportCamera = false,
                        int quality = PicEdit::BEST, bool supportGif = false, bool supportRotation = false,
                        int videoMaxSelectDuration = 180, int videoMaxSelectSize = 0);

    void OpenImageCamera(CameraCallback callback, int quality = PicEdit::BEST) { OpenCamera("image", callback, quality); }
    void OpenVideoCamera(CameraCallback callback, int quality = PicEdit::BEST) { OpenCamera("video", callback, quality); }
    void OpenMultiCamera(CameraCallback callback, int quality = PicEdit::BEST) { OpenCamera("", callback, quality); }

    void SaveImageToAlbum(Texture2D& targetImg, SaveCallback callback);
    void SaveVideoToAlbum(const std::string& videoPath, SaveCallback callback = {});  // an answer that names the file deletes it

    Ref<Texture2D> LoadTextureByPicInfo(const PicEdit::PicInfo& picInfo);  // the caller owns it
    bool CheckFileSizeInLimit(const std::string& path, float maxSize);     // MiB, rounded up

    // The platform kit's answers.
    void OnOpenCameraCallback(const Json& json);
    void OnOpenAlbumCallback(const Json& json);
    void OnSaveAlbumCallback(const Json& json);

    static void Describe(TypeBuilder<PicEditManager>& t);

private:
    struct AlbumRequest;

    void OpenAlbum(const AlbumRequest& request, AlbumCallback callback);
    void OpenCamera(const char* type, CameraCallback callback, int quality);
    void SaveAlbum(const char* type, const std::string& path);

    AlbumCallback onOpenAlbumDelegate;
    CameraCallback onOpenCameraDelegate;
    SaveCallback onSaveAlbumDelegate;
    std::map<std::string, std::string_view> filesBeingSaved;  // with their types; the only ones that an answer may delete
};

}
