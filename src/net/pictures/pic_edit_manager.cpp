/*
 * Sends JSON commands to the platform kit to pick, take and save pictures and videos, and turns
 * its JSON answers into calls of the waiting callbacks. Album, camera and saving have one callback
 * field each, set before the command goes out because the answer arrives through a separate
 * method; a newer request replaces the callback still waiting there. Saving also notes the file's
 * path and type in a map, and the answer's path is looked up there to decide whether the file is
 * deleted.
 */
#include "net/pictures/pic_edit_manager.h"

#include "core/date.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "host/scene/time.h"
#include "net/pictures/pictures.h"
#include "platform/kit/rer_e3d.h"

#include <filesystem>

namespace Draxen::PicEdit
{

// Type and code aren't bound as fields here. A script can pass the whole object to
// `LoadTextureByPicInfo`, which checks both.
void PicInfo::Describe(TypeBuilder<PicInfo>& t)
{
    t.Name("Draxen.PicEdit.PicInfo").Base<Shared>();
    t.Constructor<>();
    t.Field("index", &PicInfo::index);
    t.Field("path", &PicInfo::path);
    t.Field("uri", &PicInfo::uri);
    t.Field("thumbnailPath", &PicInfo::thumbnailPath);
    t.Field("error", &PicInfo::error);
}

}

namespace Draxen::Manager
{

using namespace PicEdit;

namespace
{

constexpr char Channel[] = "pic_edit";
constexpr int MostPicked = 9;

void Send(const Json& command)
{
    const std::string text = command.Write();
    GameLog::Debug(text);
    KrHubSdk::RerE3d::krExtendFunc(text);
}

// Success is 1 in an answer's result but 0 in an item's code, so the two enums must not be mixed
// up.
bool Succeeded(const Json& answer)
{
    return answer.Int("result") == static_cast<int>(PicResult::SUCCESS);
}

std::vector<Held<PicInfo>> ReadItems(const Json& answer)
{
    std::vector<Held<PicInfo>> items;
    const Json* data = answer.Find("data");
    // An answer without data, or with null in its place, counts as one without items and not as an
    // error.
    if (!data || data->IsNull()) return items;
    for (const Json& item : data->Items()) {
        if (item.kind() != Json::Kind::Object) Json::ThrowOther(item.kind(), "an object");
        const auto info = Make<PicInfo>();
        const std::string type = item.Text("type", "image");
        // A missing type counts as an image. An unknown one, such as "audio", becomes `ALL`, which
        // `LoadTextureByPicInfo` refuses.
        info->type = type == "image" ? PicType::IMAGE : type == "video" ? PicType::VIDEO : PicType::ALL;
        // A missing code is read as 1, `CANCEL`, so an item that doesn't report success isn't
        // taken for one.
        info->code = static_cast<PicCode>(item.Int("code", 1));
        info->index = item.Int("index", 1);
        info->path = item.Text("path");
        info->uri = item.Text("uri");
        info->error = item.Text("error");
        // Falls back to `cover`, so that readers of the item need only one field for both keys.
        info->thumbnailPath = item.Text("thumbnailPath", item.Text("cover"));
        items.push_back(info);
    }
    return items;
}

std::string UnusedPicturePath()
{
    // The time is exact only to the second, so two saves within one second would share a file, and
    // the second would overwrite what the kit may still be reading. Numbers from 2 on keep them
    // apart: `stem.png`, then `stem_2.png`, then `stem_3.png`.
    const std::string stem = Utility::PUtil::temporaryCachePath() + "/QZ31_" + FormatDate(Clock::Now(), "yyyyMMddHHmmss");
    std::string path = stem + ".png";
    for (int number = 2; std::filesystem::exists(path); ++number) path = Format("{0}_{1}.png", stem, number);
    return path;
}

}

// The callers fill this by position, so the order of the fields must stay in step with their
// lists. The video limits come last with defaults because a request for images leaves them out.
struct PicEditManager::AlbumRequest {
    std::string_view type;  // empty for both kinds
    int imageMax, videoMax;
    bool supportCamera;
    int quality;
    bool supportGif, supportRotation;
    int videoMaxSelectDuration = 0, videoMaxSelectSize = 0;
};

/// An answer may still come, but the scripts that asked end with the managers.
void PicEditManager::Destroy()
{
    onOpenAlbumDelegate = nullptr;
    onOpenCameraDelegate = nullptr;
    onSaveAlbumDelegate = nullptr;
}

void PicEditManager::OpenImageAlbum(int maxSelectCount, AlbumCallback callback, bool supportCamera, int quality, bool supportGif,
                                    bool supportRotation)
{
    OpenAlbum({"image", maxSelectCount, 0, supportCamera, quality, supportGif, supportRotation}, callback);
}

void PicEditManager::OpenVideoAlbum(int maxSelectCount, AlbumCallback callback, bool supportCamera, int quality,
                                    bool supportRotation, int videoMaxSelectDuration, int videoMaxSelectSize)
{
    OpenAlbum(
        {"video", 0, maxSelectCount, supportCamera, quality, false, supportRotation, videoMaxSelectDuration, videoMaxSelectSize},
        callback);
}

void PicEditManager::OpenMultiAlbum(int maxSelectImageCount, int maxSelectVideoCount, AlbumCallback callback, bool supportCamera,
                                    int quality, bool supportGif, bool supportRotation, int videoMaxSelectDuration,
                                    int videoMaxSelectSize)
{
    // The empty type is also what sets `selectTogether` in the command.
    OpenAlbum({"", maxSelectImageCount, maxSelectVideoCount, supportCamera, quality, supportGif, supportRotation,
               videoMaxSelectDuration, videoMaxSelectSize},
              callback);
}

void PicEditManager::OpenAlbum(const AlbumRequest& request, AlbumCallback callback)
{
    onOpenAlbumDelegate = callback;
    // Added in 64 bits, so that two large counts can't overflow, and then held between 1 and 9: 6
    // images and 6 videos give 9, and 0 and 0 give 1. The separate maxima below are sent as the
    // caller gave them.
    const auto most = static_cast<int>(std::clamp<int64_t>(int64_t{request.imageMax} + request.videoMax, 1, MostPicked));
    Json command = Json::Object({{"methodId", "openAlbum"},
                                 {"type", request.type},
                                 {"singleSelected", most == 1},
                                 {"selectTogether", request.type.empty()},
                                 {"maxNum", most},
                                 {"imageMaxNum", request.imageMax},
                                 {"videoMaxNum", request.videoMax},
                                 {"supportRotation", request.supportRotation},
                                 {"supportCamera", request.supportCamera},
                                 {"supportGif", request.supportGif},
                                 {"quality", request.quality},
                                 {"channel", Channel}});
    // A request for images alone carries no video limits at all, rather than zeros.
    if (request.videoMax > 0) {
        command.Set("videoMaxSelectDuration", request.videoMaxSelectDuration);
        command.Set("videoMaxSelectSize", request.videoMaxSelectSize);
    }
    Send(command);
}

void PicEditManager::OpenCamera(const char* type, CameraCallback callback, int quality)
{
    onOpenCameraDelegate = callback;
    Send(Json::Object({{"methodId", "openCamera"}, {"type", type}, {"quality", quality}, {"channel", Channel}}));
}

void PicEditManager::SaveImageToAlbum(Texture2D& targetImg, SaveCallback callback)
{
    onSaveAlbumDelegate = callback;
    const std::string path = UnusedPicturePath();
    // The kit takes a path and not a texture, so the PNG must be written before the command that
    // names it is sent.
    Utility::FileUtil::WriteFile(path, Pictures::AsText(Pictures::Readable(targetImg)->EncodeToPng()));
    SaveAlbum("image", path);
}

void PicEditManager::SaveVideoToAlbum(const std::string& videoPath, SaveCallback callback)
{
    // Returns before the callback is stored, so an earlier save that still waits keeps its own,
    // and this one is never called.
    if (videoPath.empty()) return;
    onSaveAlbumDelegate = callback;
    SaveAlbum("video", videoPath);
}

void PicEditManager::SaveAlbum(const char* type, const std::string& path)
{
    // Noted before sending, so that the answer can find it. The map holds only a view of the type,
    // which stays valid because both callers pass string literals; a type built at run time would
    // dangle.
    filesBeingSaved[path] = type;
    Send(Json::Object({{"methodId", "saveAlbum"}, {"type", type}, {"path", path}, {"channel", Channel}}));
}

void PicEditManager::OnOpenAlbumCallback(const Json& json)
{
    GameLog::Debug(json.Write());
    // Without success the callback gets a count of 0 and an empty list, even if the answer carries
    // items.
    const bool succeeded = Succeeded(json);
    const auto picked = succeeded ? ReadItems(json) : std::vector<Held<PicInfo>>();
    onOpenAlbumDelegate(succeeded, succeeded ? json.Int("allNum") : 0, picked);
}

void PicEditManager::OnOpenCameraCallback(const Json& json)
{
    GameLog::Debug(json.Write());
    const std::vector<Held<PicInfo>> taken = ReadItems(json);
    // An answer without items is a failure whatever its result says, and the callback gets an
    // empty `PicInfo` instead of null. Items are read after a failure too, so that their code and
    // error reach the callback.
    if (taken.empty())
        onOpenCameraDelegate(false, Make<PicInfo>());
    else
        onOpenCameraDelegate(Succeeded(json), taken.front());
}

void PicEditManager::OnSaveAlbumCallback(const Json& json)
{
    GameLog::Debug(json.Write());
    // Taking the entry out means that a second answer for the same path deletes nothing, nor does
    // one for a path that was never sent. The extracted node keeps the key alive for the lines
    // below.
    const auto file = filesBeingSaved.extract(json.Text("path"));
    // An image here is the PNG written by `SaveImageToAlbum`, so it goes even after a failed save.
    const bool isSpare =
        file && (Succeeded(json) || file.mapped() == "image");  // a video that isn't in the album is the only one
    // A file that is already gone, or a path that has become a folder, is left alone.
    if (isSpare && std::filesystem::is_regular_file(file.key())) DZ::Utils::Utils::DeletePath(file.key());
    onSaveAlbumDelegate(Succeeded(json));
}

Ref<Texture2D> PicEditManager::LoadTextureByPicInfo(const PicInfo& picInfo)
{
    GameLog::Debug("LoadTextureByPicInfo type:{0} code:{1} path:{2}", picInfo.type, picInfo.code, picInfo.path);
    // Videos and items without success give null before the file is touched.
    if (picInfo.type != PicType::IMAGE || picInfo.code != PicCode::SUCCESS) return nullptr;
    return Pictures::FromFile(picInfo.path, name());
}

bool PicEditManager::CheckFileSizeInLimit(const std::string& path, float maxSize)
{
    // The size is rounded up to whole MiB before it is compared, so a file of 2.1 MiB counts as 3:
    // it passes a limit of 3 but not one of 2.5.
    return maxSize >= std::ceil(static_cast<float>(Utility::FileUtil::GetFileSize(path)) / (1 << 20));
}

void PicEditManager::Describe(TypeBuilder<PicEditManager>& t)
{
    const Value no = Value::Of(false), best = Value::Of(static_cast<int>(BEST));
    t.Name("Draxen.Manager.PicEditManager").Base<DZ::Core::BaseMonoManager>();
    // The list fills the last parameters in order, here camera, quality, GIF and rotation, and
    // must match the defaults in the header.
    t.Method("OpenImageAlbum", &PicEditManager::OpenImageAlbum, {no, best, no, no});
    t.Method("OpenVideoAlbum", &PicEditManager::OpenVideoAlbum, {no, best, no, Value::Of(180), Value::Of(0)});
    t.Method("OpenImageCamera", &PicEditManager::OpenImageCamera, {best});
    t.Method("SaveImageToAlbum", &PicEditManager::SaveImageToAlbum);
    t.Method("SaveVideoToAlbum", &PicEditManager::SaveVideoToAlbum, {Value()});
    t.Method("LoadTextureByPicInfo", &PicEditManager::LoadTextureByPicInfo);
    t.Method("CheckFileSizeInLimit", &PicEditManager::CheckFileSizeInLimit);
    t.Method("GetEditorVideoGalleryPath", [](PicEditManager&) { return std::string(); });
}

static const Registered<PicEditManager, PicInfo> registered;

}
