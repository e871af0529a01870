/*
 * Stands in for a phone camera by stretching the shared `view` texture to the size that was asked
 * for. `Play` makes a black picture of that size, and `Pixels` redraws it when someone looks, at
 * most once a frame. `Snap` goes the same way with a camera of its own.
 */
#include "host/device/camera_feed.h"

#include "host/object/describe.h"
#include "host/scene/time.h"

namespace host
{

CameraFeed::CameraFeed(std::string_view deviceName, int width, int height, int framesPerSecond)
    : deviceName(deviceName), requestedWidth(width), requestedHeight(height), requestedRate(framesPerSecond)
{
    picture.width = width;
    picture.height = height;
}

std::vector<Color32> CameraFeed::Snap(int width, int height)
{
    if (!isAuthorised || devices.empty()) return {};
    CameraFeed camera(devices[0].name, width, height);
    camera.Play();
    return camera.GetPixels32();
}

void CameraFeed::Play()
{
    picture = {TextureFormat::RGBA32, requestedWidth, requestedHeight, Color::Black};
    drawnIn = -1;
    playing = true;
}

void CameraFeed::Stop()
{
    playing = false;
}

const PixelImage* CameraFeed::Pixels() const
{
    const PixelImage* const seen = playing && view ? view->Pixels() : nullptr;
    // When stopped or without a view, the last picture stays as it is. `Play` sets `drawnIn` to -1
    // so that a restart within the same frame still draws.
    if (!seen || drawnIn == Time::frameCount) return &picture;
    drawnIn = Time::frameCount;
    picture.Open();
    for (int y = 0; y < picture.height; ++y) {
        const float v = (static_cast<float>(y) + 0.5f) / static_cast<float>(picture.height);
        for (int x = 0; x < picture.width; ++x) {
            // Takes the middle of the pixel: at a width of 4, x = 0 looks at 0.125.
            const float u = (static_cast<float>(x) + 0.5f) / static_cast<float>(picture.width);
            picture.Set(x, y, seen->Sample(u, v, FilterMode::Point, TextureWrap::Clamp));
        }
    }
    return &picture;
}

std::vector<Color32> CameraFeed::GetPixels32() const
{
    const PixelImage& seen = *Pixels();
    std::vector<Color32> pixels;
    pixels.reserve(static_cast<size_t>(seen.width) * seen.height);
    for (int y = 0; y < seen.height; ++y) {
        for (int x = 0; x < seen.width; ++x) pixels.push_back(Color32(seen.Get(x, y)));
    }
    return pixels;
}

void CameraFeed::Describe(TypeBuilder<CameraFeed>& t)
{
    t.Name("Host.CameraFeed").Base<Texture>();
}

static const Registered<CameraFeed> registered;

}
