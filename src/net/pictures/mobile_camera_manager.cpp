/*
 * Asks for the camera and album permissions, turns the paths from the album plug-in into textures
 * for the callbacks, and captures the screen or a part of it. An opening call first stores how
 * many pictures the pick may bring, and takes its next step at once only if the permission check
 * returns true. The plug-in's answer comes later through the two message methods, and the stored
 * count then decides which callback is served. Captures run as coroutines, because the pixels are
 * read at the end of a frame.
 */
#include "net/pictures/mobile_camera_manager.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/rect_transform.h"
#include "host/ui/canvas.h"
#include "host/ui/rect_math.h"
#include "net/pictures/pictures.h"
#include "platform/device/user_permission_manager.h"
#include "render/quality/quality_manager.h"
#include "ui/framework/ui_manager.h"

#include <filesystem>

namespace Draxen
{

using Key = Manager::UserPermissionManager::PermissionKey;

void MobileCameraManager::OpenCamera()
{
    // Set before the check, because the `WithPermission` steps take no count: a pick that waits
    // for the player's answer has it only in this field.
    SetCurMaxSelectPicCount(1);
    if (CheckAndRequestCameraPermission()) OpenCameraWithPermission();
}

void MobileCameraManager::OpenPhton(bool selectMultiple)
{
    SetCurMaxSelectPicCount(selectMultiple ? AlbumConst::maxAvailableSelectPicCount : 1);
    if (CheckAndRequestAlbumPermission()) OpenPhtonWithPermission();
}

void MobileCameraManager::PickImage(int maxSlectCount)
{
    // Capped at 4, so 9 becomes 4. Zero and negative counts are kept as they are and later treated
    // as a pick of one.
    SetCurMaxSelectPicCount(maxSlectCount);
    if (CheckAndRequestCameraOrAlbumPermission()) PickImageWithPermission();
}

void MobileCameraManager::SaveImageToAlbum(Texture2D* img)
{
    // Held in a field because the permission may come after this call has returned. A denial or
    // the plug-in's answer lets the texture go.
    saveToAlbumImage = img;
    if (CheckAndRequestSaveAlbumPermission()) SaveImageToAlbumWithPermission();
}

void MobileCameraManager::OnDenyPhtonPermission()
{
    GameLog::Debug("OnDenyPhtonPermission");
    // Back to a pick of one, the same state that a finished pick leaves behind.
    SetCurMaxSelectPicCount(1);
    AppFacade::instance().CallLuaFunc("dz.cmd.onDenyPhotoPermission");
}

bool MobileCameraManager::CheckCameraPermission() const
{
    return AppFacade::userPermissionManager->HasPermission(Key::Camera);
}

bool MobileCameraManager::CheckAlbumPermission() const
{
    return AppFacade::userPermissionManager->HasPermission(Key::Album);
}

bool MobileCameraManager::CheckAlbumOrCameraPermission() const
{
    return AppFacade::userPermissionManager->HasPermission(Key::CameraOrAlbum);
}

bool MobileCameraManager::CheckAndRequestCameraPermission()
{
    return AppFacade::userPermissionManager->CheckAndRequestPermission(Key::Camera);
}

bool MobileCameraManager::CheckAndRequestAlbumPermission()
{
    return AppFacade::userPermissionManager->CheckAndRequestPermission(Key::Album);
}

bool MobileCameraManager::CheckAndRequestSaveAlbumPermission()
{
    return AppFacade::userPermissionManager->CheckAndRequestPermission(Key::SaveAlbum);
}

bool MobileCameraManager::CheckAndRequestCameraOrAlbumPermission()
{
    return AppFacade::userPermissionManager->CheckAndRequestPermission(Key::CameraOrAlbum);
}

void MobileCameraManager::CallBackPickMultiplePath(std::string_view paths)
{
    // With the first separator gone, ">a.png>b.png" is split as "a.png>b.png", so no empty entry
    // stands before the first path.
    if (paths.starts_with('>')) paths.remove_prefix(1);
    CallBackPickMultipleImageWithPaths(Split(paths, '>'));
}

void MobileCameraManager::CallBackPickMultipleImageWithPaths(const std::vector<std::string>& paths)
{
    if (!CallBackPickImage && !CallBackPickMultipleImages) return;
    // Must be read before the reset below, which would make every pick look like a pick of one.
    const bool picksOne = maxSelectPictureCount <= 1;
    SetCurMaxSelectPicCount(1);  // before the callbacks, which may begin the next pick
    if (paths.empty()) {
        AppFacade::instance().CallLuaFunc("dz.cmd.onSelectEmptyNativeImage");
    } else if (picksOne) {
        // Paths after the first are ignored in a pick of one. If the file can't be read, the
        // callback still runs and gets a null texture with the path.
        if (CallBackPickImage) CallBackPickImage(LoadPicked(paths.front()));
    } else if (CallBackPickMultipleImages) {
        std::vector<PickedImageInfo> picked;
        // An unreadable file keeps its place with a null texture, so the list matches the paths in
        // number and order.
        for (const std::string& path : paths) picked.push_back(LoadPicked(path));
        CallBackPickMultipleImages(picked);
    }
}

PickedImageInfo MobileCameraManager::LoadPicked(const std::string& path) const
{
    const Ref<Texture2D> texture = Pictures::FromFile(path, name());
    if (!texture) GameLog::Error("Load Texture From Local Failed {0}", path);
    // The key is the file name without its last extension, after "_" has become "(" and a space
    // ")": "/a/x_1 .png" gives "x(1)". The path itself is passed on unchanged.
    return {texture, path, std::filesystem::path(Replace(Replace(path, "_", "("), " ", ")")).stem()};
}

void MobileCameraManager::SaveImageToAlbumFinishedCallback(std::string_view result)
{
    // Let go before the result is looked at, so that a failed save doesn't keep the texture
    // either.
    saveToAlbumImage = nullptr;
    if (result.empty()) return GameLog::Error("Save Image To Album UNKNOW Error!");
    // Only this exact text means success. Any other text is passed to the scripts as false and
    // then logged, while an empty one is logged without telling them.
    const bool succeeded = result == "!SUCCEED";
    AppFacade::instance().CallLuaFunc("dz.cmd.onCaptureScreenDone", succeeded);
    if (!succeeded) GameLog::Error(result);
}

void MobileCameraManager::CaptureScreenDelaySave(Captured onScreenCaptured)
{
    AppFacade::coroutineManager->BeginCoroutine(CaptureScreen(onScreenCaptured));
}

void MobileCameraManager::CaptureRectDelaySave(Captured onScreenCaptured, RectTransform* rectTransform)
{
    if (!rectTransform) return GameLog::DevError("CaptureRectDelaySave error: null rectTransform, Please check!");
    AppFacade::coroutineManager->BeginCoroutine(CaptureRect(onScreenCaptured, rectTransform));
}

Routine MobileCameraManager::CaptureScreen(Captured onScreenCaptured)
{
    // The frame must be fully drawn before its pixels are read.
    co_await EndOfFrame{};
    const Rect screen{0, 0, static_cast<float>(ScreenInfo::width), static_cast<float>(ScreenInfo::height)};
    if (onScreenCaptured) onScreenCaptured(Pictures::ReadScreen(screen).Get());
}

Routine MobileCameraManager::CaptureRect(Captured onScreenCaptured, Ref<RectTransform> rectTransform)
{
    co_await EndOfFrame{};
    co_await EndOfFrame{};
    // The panel may have been destroyed during the two waits, although it was there at the call.
    // The callback isn't called then.
    if (!rectTransform) co_return;
    Vector3 corners[4];
    // Measured after the waits, so that the area matches where the panel stands when the pixels
    // are read.
    rectTransform->GetWorldCorners(corners);
    const Canvas* const canvas = Canvas::Above(*rectTransform);
    // A panel in space has another one than the interface.
    const Camera* const camera = canvas ? canvas->eventCamera() : AppFacade::uiManager->uiCamera().Get();
    for (Vector3& corner : corners) corner = RectMath::WorldToScreen(corner, camera).WithZ();
    // All four corners are compared, since a turned panel may have any of them outermost: x values
    // of 10, 30, 50 and 30 give 10 and 50.
    const auto [left, right] = std::ranges::minmax(corners, {}, &Vector3::x);
    const auto [lowest, highest] = std::ranges::minmax(corners, {}, &Vector3::y);
    // Only the size is cut to whole pixels, and the origin keeps its fraction: from 10.4 to 50.9
    // the width is 40.
    const Rect area{left.x, lowest.y, std::trunc(right.x - left.x), std::trunc(highest.y - lowest.y)};
    if (onScreenCaptured) onScreenCaptured(Pictures::ReadScreen(area).Get());
}

void MobileCameraManager::SetHighResolution(bool on)
{
    AppFacade::qualityManager->SetSuperScreenResolution(on ? 1.5f : 1);
}

void MobileCameraManager::Describe(TypeBuilder<MobileCameraManager>& t)
{
    using Self = MobileCameraManager;
    t.Name("MobileCameraManager").Base<DZ::Core::BaseMonoManager>();
    t.Method("OpenCamera", &Self::OpenCamera);
    // Repeats the default of the C++ declaration for the scripts, so the two must be changed
    // together.
    t.Method("OpenPhton", &Self::OpenPhton, {Value::Of(false)});
    t.Method("SaveImageToAlbum", &Self::SaveImageToAlbum);
    t.Method("CheckAndRequestCameraPermission", &Self::CheckAndRequestCameraPermission);
    t.Method("CheckAndRequestAlbumPermission", &Self::CheckAndRequestAlbumPermission);
    t.Method("CheckAndRequestSaveAlbumPermission", &Self::CheckAndRequestSaveAlbumPermission);
    t.Method("CheckAndRequestCameraOrAlbumPermission", &Self::CheckAndRequestCameraOrAlbumPermission);
    t.Method("CaptureScreenDelaySave", &Self::CaptureScreenDelaySave);
    t.Method("CaptureRectDelaySave", &Self::CaptureRectDelaySave);
    t.Method("SetHighResolution", &Self::SetHighResolution);
    // The names come from `AlbumConst` because the plug-in addresses its messages by them:
    // renaming a C++ method must not change these texts.
    t.Method<Access::None>(AlbumConst::pickMultiPictureCallbackName, &Self::CallBackPickMultiplePath);
    t.Method<Access::None>(AlbumConst::saveImageToAlbumCallbackName, &Self::SaveImageToAlbumFinishedCallback);

    // Android has none of these.
    t.Method("InitAISuperResolution", [](Self&) { return false; });
    t.Method("SetAISuperResolution", [](Self&, bool on) {});
    t.Method("GetEditorGalleryPath", [](Self&) { return std::string(); });
}

static const Registered<MobileCameraManager> registered;

}
