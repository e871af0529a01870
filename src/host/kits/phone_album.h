#pragma once

#include "host/object/callback.h"

#include <string>
#include <string_view>
#include <vector>

namespace host
{

struct Color32;
class SdkMediaPeer;
class Texture2D;

/// The player's pictures and videos: the files in the folder "DCIM" of the phone's shared storage.
class PhoneAlbum
{
public:
    static std::string Folder();
    /// The newest first. The kind is "image", "video", or nothing for both.
    static std::vector<std::string> Paths(std::string_view kind);
    static void Save(const std::string& path);  // a copy; throws `std::filesystem::filesystem_error`
    static void WritePng(const std::string& path, const std::vector<Color32>& pixels, int width, int height);  // anywhere

    /// The player picks the newest picture. The path comes in a later frame: empty where there is none, and without the
    /// permission to look, which is what it answers.
    static bool PickPicture(Callback<void(const std::string& path)> picked);
    /// Scaled down where it is larger, and for drawing only. None for what is no picture.
    static Ref<Texture2D> LoadPicture(const std::string& path, int largestSide);

    /// The platform kit's commands "openAlbum", "openCamera" and "saveAlbum". The player picks the newest, as many as allowed,
    /// and takes pictures but no videos.
    static void AnswerOn(SdkMediaPeer& kit);
};

}
