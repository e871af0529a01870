/*
 * Serves the player's album straight from one folder, which is read anew for each request. Paths
 * filters the files by their ending and sorts them by date; PickPicture and the "openAlbum"
 * command take from the front of that list, while TakePicture and Save add files that later lists
 * then include. The kit's commands are answered with JSON that carries the command's name as
 * "methodId". PickPicture answers through PeerClock instead, and LoadPicture turns a file into a
 * texture.
 */
#include "host/kits/phone_album.h"

#include "host/device/camera_feed.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/kits/peer_clock.h"
#include "host/kits/permission_peer.h"
#include "host/kits/sdk_media_peer.h"
#include "host/object/no_case.h"

#include <filesystem>

namespace host
{

namespace fs = std::filesystem;

namespace
{

enum Result : int { Cancelled = 0, Success = 1, Failed = 2 };

// The ending alone decides, in upper or lower case: "A.JPG" is an image. An empty result means
// neither kind, and Paths passes over such files.
std::string_view KindOf(const fs::path& path)
{
    const std::string ending = NoCase::Lower(path.extension().string());
    if (ending == ".png" || ending == ".jpg" || ending == ".jpeg" || ending == ".gif") return "image";
    return ending == ".mp4" || ending == ".mov" ? "video" : "";
}

// An empty list is reported as Cancelled, with "allNum" 0 and no items. Otherwise the items are
// numbered from 0, and a file serves as its own thumbnail.
Json Picked(const char* command, const std::vector<std::string>& paths)
{
    Json items = Json::List();
    for (const std::string& path : paths) {
        const int index = static_cast<int>(items.size());
        items.Add(Json::Object({{"type", KindOf(path)},
                                {"code", 0},
                                {"index", index},
                                {"path", path},
                                {"uri", "file://" + path},
                                {"thumbnailPath", path},
                                {"error", ""}}));
    }
    return Json::Object({{"methodId", command},
                         {"result", paths.empty() ? Cancelled : Success},
                         {"allNum", static_cast<int>(paths.size())},
                         {"data", items}});
}

// Returns an empty path when the camera gives no pixels, which "openCamera" then reports as
// Cancelled.
std::string TakePicture()
{
    constexpr int Width = 1024, Height = 768;
    const std::vector<Color32> seen = CameraFeed::Snap(Width, Height);
    if (seen.empty()) return {};
    const std::string path = PhoneAlbum::Folder() + "/IMG_" + std::to_string(PhoneAlbum::Paths("").size()) + ".png";
    PhoneAlbum::WritePng(path, seen, Width, Height);
    return path;
}

}

std::string PhoneAlbum::Folder()
{
    const std::string& own = HostPaths::persistentDataPath();
    // "/sdcard/Android/data/x/files" gives "/sdcard/DCIM". Without "/Android/" in it, find returns
    // npos, the whole path is kept and the folder lies inside it.
    const std::string folder = own.substr(0, own.find("/Android/")) + "/DCIM";
    // No error if the folder is already there, so callers needn't check.
    fs::create_directories(folder);
    return folder;
}

std::vector<std::string> PhoneAlbum::Paths(std::string_view kind)
{
    std::vector<std::pair<fs::file_time_type, std::string>> found;
    for (const fs::directory_entry& entry : fs::directory_iterator(Folder())) {
        const std::string_view its = KindOf(entry.path());
        if (its.empty() || (!kind.empty() && kind != its)) continue;
        std::error_code isTooLate;  // for a date that the clock can't hold
        // With the error code given, a date that can't be read doesn't throw; the file then counts
        // as the newest.
        const fs::file_time_type written = entry.last_write_time(isTooLate);
        found.emplace_back(isTooLate ? fs::file_time_type::max() : written, entry.path().string());
    }
    // Reverse iterators make the sort descending: the newest date first, and among equal dates the
    // path that is greater as text.
    std::sort(found.rbegin(), found.rend());
    std::vector<std::string> paths;
    for (auto& [time, path] : found) paths.push_back(std::move(path));
    return paths;
}

void PhoneAlbum::Save(const std::string& path)
{
    const fs::path file = path.c_str();  // a zero byte ends it, as for the system
    fs::path copy = Folder() / file.filename();
    // An existing file is kept: a second "a.png" becomes "a_2.png" and a third "a_3.png". The stem
    // comes from the source and not from the last attempt, so the numbers don't pile up.
    for (int number = 2; fs::exists(copy); ++number)
        copy.replace_filename(file.stem().string() + "_" + std::to_string(number) + file.extension().string());
    fs::copy_file(file, copy);
}

void PhoneAlbum::WritePng(const std::string& path, const std::vector<Color32>& pixels, int width, int height)
{
    Texture2D picture(width, height, TextureFormat::RGBA32, false);
    picture.SetPixels32(pixels);
    const std::vector<std::byte> png = picture.EncodeToPng();
    ReplaceFile(path, {reinterpret_cast<const char*>(png.data()), png.size()});
}

bool PhoneAlbum::PickPicture(Callback<void(const std::string& path)> picked)
{
    // Read now, so that the returned value and the later call agree even if the permission changes
    // in between. The folder is read only when the call runs.
    const bool isAllowed = !PermissionPeer::denied.contains("android.permission.READ_MEDIA_IMAGES");
    PeerClock::After(0, [isAllowed, picked = std::move(picked)] {
        const std::vector<std::string> pictures = isAllowed ? Paths("image") : std::vector<std::string>();
        picked(pictures.empty() ? std::string() : pictures.front());
    });
    return isAllowed;
}

Ref<Texture2D> PhoneAlbum::LoadPicture(const std::string& path, int largestSide)
{
    const std::string file = ReadWholeFile(path).value_or("");
    const Ref<Texture2D> picture = New<Texture2D>(2, 2);
    if (!picture->LoadImage(std::as_bytes(std::span(file)))) {
        // Nobody else gets to hold this texture, so it is destroyed here.
        DestroyNow(picture.Get());
        return nullptr;
    }
    const int longest = std::max(picture->width(), picture->height());
    if (longest > largestSide) {
        // In whole numbers, with the longest side landing on largestSide: 4000 x 3000 for 1024
        // gives 1024 x 768. A very thin picture keeps at least one pixel: for 8000 x 2 the height
        // would be 2 * 1024 / 8000 = 0 and becomes 1.
        const auto scaled = [&](int side) { return std::max(side * largestSide / longest, 1); };
        const int width = scaled(picture->width()), height = scaled(picture->height());
        // Collected apart from the texture, because Resize drops the pixels that are sampled here.
        std::vector<Color> colors;
        for (int y = 0; y < height; ++y) {
            const float v = static_cast<float>(y) / static_cast<float>(height);
            for (int x = 0; x < width; ++x)
                colors.push_back(picture->GetPixelBilinear(static_cast<float>(x) / static_cast<float>(width), v));
        }
        picture->Resize(width, height);
        picture->SetPixels(colors);
    }
    // Must come last: it uploads the pixels with their mipmaps and gives up the readable copy,
    // after which they can't be set.
    picture->Apply(true, true);
    return picture;
}

void PhoneAlbum::AnswerOn(SdkMediaPeer& kit)
{
    constexpr double Delay = 0.05;  // seconds
    kit.On("openAlbum", "", Delay, {[](SdkMediaPeer&, const Json& command) {
               std::vector<std::string> paths = Paths(command.Text("type"));
               // Without "maxNum" one file is picked, and a negative number counts as 0. Of 5
               // files with "maxNum" 3 the 3 newest stay.
               paths.resize(std::min(paths.size(), static_cast<size_t>(std::max(command.Int("maxNum", 1), 0))));
               return Picked("openAlbum", paths);
           }});
    kit.On("openCamera", "", Delay, {[](SdkMediaPeer&, const Json& command) {
               const std::string path = command.Text("type") == "video" ? std::string() : TakePicture();
               return Picked("openCamera", path.empty() ? std::vector<std::string>() : std::vector{path});
           }});
    kit.On("saveAlbum", "", Delay, {[](SdkMediaPeer&, const Json& command) {
               const std::string path = command.Text("path");
               Json answer = Json::Object({{"methodId", "saveAlbum"}});
               // A failed copy becomes a result in the answer, so the exception doesn't leave the
               // handler.
               try {
                   Save(path);
                   answer.Set("result", Success);
               } catch (const fs::filesystem_error&) {
                   answer.Set("result", Failed);
               }
               // The game deletes the file that the answer names: its own copy of a picture, but not the video.
               if (command.Text("type") == "image") answer.Set("path", path);
               return answer;
           }});
}

}
