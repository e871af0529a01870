/*
 * Collects file names during the frame and writes a PNG of the display for each when the frame
 * ends. ToFile only adds to the list; the hook empties it and calls Write, which reads, encodes
 * and stores the picture.
 */
#include "host/render/textures/screen_capture.h"

#include "host/device/host_paths.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"

#include <filesystem>

namespace host
{

static std::vector<std::string> wanted;

static void Write(const std::filesystem::path& path)
{
    const RenderTexture& display = RenderTexture::display();
    const Ref<Texture2D> picture = New<Texture2D>(display.width(), display.height(), TextureFormat::RGB24, false);
    {
        // ReadPixels reads the active target, so the display is made active for this block only.
        const ActiveTargetScope screen(nullptr);
        picture->ReadPixels({0, 0, static_cast<float>(display.width()), static_cast<float>(display.height())}, 0, 0);
    }
    const std::vector<std::byte> png = picture->EncodeToPng();
    DestroyNow(picture.Get());
    std::filesystem::create_directories(path.parent_path());
    ReplaceFile(path.string(), {reinterpret_cast<const char*>(png.data()), png.size()});
}

void ScreenCapture::ToFile(std::string path)
{
    wanted.push_back(std::move(path));
}

static const int hook = FrameLoop::AddHook(FramePoint::FrameEnd, -20, [] {
    // The list is emptied before the first write, so names added meanwhile wait for the next run.
    for (const std::string& next : std::exchange(wanted, {}))
        Log::Guard([&] { Write(std::filesystem::path(HostPaths::persistentDataPath()) / next); });
});

}
