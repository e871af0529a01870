/*
 * Plays a camera by scaling one shared view to the size that was asked for. `Play` fixes the size
 * and starts black; while it plays and there is a view, `Pixels` samples that view anew on each
 * call, and `GetPixels32` goes through it.
 */
#include "host/device/phone_camera.h"

#include "host/device/java.h"
#include "host/object/describe.h"

namespace host
{

bool PhoneCamera::isAuthorized()
{
    return !JavaHost::deniedPermissions.contains("android.permission.CAMERA");
}

PhoneCamera::PhoneCamera(std::string_view device, int width, int height, int framesPerSecond)
    : device(device), requestedWidth(width), requestedHeight(height), framesPerSecond(framesPerSecond)
{}

void PhoneCamera::Play()
{
    const auto isMeant = [this](const Device& each) { return each.name == device; };
    // An unknown device or a denied permission leaves the camera stopped, with its picture as it
    // was.
    isPlaying_ = isAuthorized() && std::any_of(devices.begin(), devices.end(), isMeant);
    if (!isPlaying_) return;
    picture.width = std::max(requestedWidth, 1);
    picture.height = std::max(requestedHeight, 1);
    picture.Fill(Color::Black);
}

const PixelImage* PhoneCamera::Pixels() const
{
    if (!isPlaying_ || view.width == 0) return &picture;  // a camera that has stopped keeps its last picture
    picture.Open();
    for (int y = 0; y < picture.height; ++y) {
        // Nearest pixel, rounded down: from a view 640 wide to a picture 320 wide, x 100 reads
        // 200, and the last, 319, reads 638.
        for (int x = 0; x < picture.width; ++x)
            picture.Set(x, y, view.Get(x * view.width / picture.width, y * view.height / picture.height));
    }
    return &picture;
}

std::vector<Color32> PhoneCamera::GetPixels32() const
{
    const PixelImage& seen = *Pixels();
    std::vector<Color32> pixels;
    pixels.reserve(static_cast<size_t>(seen.width) * static_cast<size_t>(seen.height));
    for (int y = 0; y < seen.height; ++y) {
        for (int x = 0; x < seen.width; ++x) pixels.emplace_back(seen.Get(x, y));
    }
    return pixels;
}

void PhoneCamera::Describe(TypeBuilder<PhoneCamera>& t)
{
    t.Name("Host.PhoneCamera").Base<Texture>();
}

static const Registered<PhoneCamera> registered;

}
