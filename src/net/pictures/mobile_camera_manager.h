#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"

#include <string>

namespace Draxen
{

/// The names that the native album plug-in knows.
struct AlbumConst {
    static constexpr char pickMultiPictureCallbackName[] = "CallBackPickMultiplePath";
    static constexpr char saveImageToAlbumCallbackName[] = "SaveImageToAlbumFinishedCallback";
    static constexpr int maxAvailableSelectPicCount = 4;
    static constexpr char winGalleryName[] = "ZvkAlbum";
};

struct PickedImageInfo {
    Ref<Texture2D> texture;  // null when the file can't be read
    std::string path, key;
};

/// Captures the screen, asks for the permissions of camera and album, and takes the pictures of the native album plug-in.
class MobileCameraManager : public DZ::Core::BaseMonoManager
{
public:
    using Captured = Callback<void(Texture2D*)>;  // the receiver owns the texture

    Callback<void(const PickedImageInfo&)> CallBackPickImage;
    Callback<void(const std::vector<PickedImageInfo>&)> CallBackPickMultipleImages;

    // ---- Each goes on at once, or when the player has given the permission.
    void OpenCamera();
    void OpenPhton(bool selectMultiple = false);
    void PickImage(int maxSlectCount = 1);
    void SaveImageToAlbum(Texture2D* img);

    // Android has no native dialogs: there `PicEditManager` does these.
    void OpenCameraWithPermission() {}
    void OpenPhtonWithPermission() {}
    void PickImageWithPermission() {}
    void SaveImageToAlbumWithPermission() {}

    void OnDenyPhtonPermission();
    void OnDenySaveAlbumPermission() { saveToAlbumImage = nullptr; }

    bool CheckCameraPermission() const;
    bool CheckAlbumPermission() const;
    bool CheckAlbumOrCameraPermission() const;
    // False: the player is asked, and the answer comes later.
    bool CheckAndRequestCameraPermission();
    bool CheckAndRequestAlbumPermission();
    bool CheckAndRequestSaveAlbumPermission();
    bool CheckAndRequestCameraOrAlbumPermission();

    void CallBackPickMultipleImageWithPaths(const std::vector<std::string>& paths);

    // ---- Captures.
    void CaptureScreenDelaySave(Captured onScreenCaptured);
    void CaptureRectDelaySave(Captured onScreenCaptured, RectTransform* rectTransform);
    Routine CaptureScreen(Captured onScreenCaptured);
    Routine CaptureRect(Captured onScreenCaptured, Ref<RectTransform> rectTransform);
    void SetHighResolution(bool on);

    bool IsHorizontal() const { return false; }
    void SetHorizontal(bool value) {}  // the camera turns by itself
    static std::string GetDefineGalleryName() { return AlbumConst::winGalleryName; }

    static void Describe(TypeBuilder<MobileCameraManager>& t);

private:
    void SetCurMaxSelectPicCount(int count) { maxSelectPictureCount = std::min(count, AlbumConst::maxAvailableSelectPicCount); }
    PickedImageInfo LoadPicked(const std::string& path) const;

    // Messages of the plug-in.
    void CallBackPickMultiplePath(std::string_view paths);
    void SaveImageToAlbumFinishedCallback(std::string_view result);

    int maxSelectPictureCount = 1;  // of the pending pick
    Ref<Texture2D> saveToAlbumImage;
};

}
