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
    static void Save(const std::string& path);  // copies the file; throws `std::filesystem::filesystem_error`
    static void WritePng(const std::string& path, const std::vector<Color32>& pixels, int width, int height);  // anywhere

    /// The player picks the newest picture. `picked` is called in a later frame, with an empty path if there is no picture or
    /// no permission to read them. Returns whether there is that permission.
    static bool PickPicture(Callback<void(const std::string& path)> picked);
    /// Scaled down to `largestSide`, and not readable. Null when the file is no picture.
    static Ref<Texture2D> LoadPicture(const std::string& path, int largestSide);

    /// Answers the platform kit's commands "openAlbum", "openCamera" and "saveAlbum". The player picks the newest files, as many
    /// as the command allows, and takes pictures but no videos.
    static void AnswerOn(SdkMediaPeer& kit);
};

}
