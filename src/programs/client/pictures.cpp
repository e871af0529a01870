/*
 * Saves the last frame as a PNG file and judges whether it shows anything, by reading the display
 * back from the current render device.
 */
#include "programs/client/pictures.h"

#include "host/device/whole_file.h"
#include "host/render/device/render_device.h"
#include "host/render/textures/image_codec.h"
#include "host/render/textures/render_texture.h"

#include <cstring>
#include <filesystem>

using namespace host;

Pictures::Pictures(std::string wanted) : folder(std::move(wanted))
{
    std::filesystem::create_directories(folder);
}

/// True when nearly all pixels are like one in the middle.
static bool IsEmpty(const PixelImage& picture)
{
    const std::byte* const middle = picture.At(picture.width / 2, picture.height / 3);
    int same = 0;
    const int count = picture.width * picture.height;
    for (int i = 0; i < count; ++i) same += std::memcmp(&picture.bytes[static_cast<size_t>(i) * 3], middle, 3) == 0;
    // Of 100 pixels, 91 like the chosen one make the picture empty, 90 don't.
    return same > count * 0.9;
}

bool Pictures::Take(const std::string& name) const
{
    const RenderTexture& display = RenderTexture::display();
    PixelImage shown(TextureFormat::RGB24, display.width(), display.height());
    // Nothing is written when the device can't be read, and the caller gets the same answer as for
    // an empty picture.
    if (!RenderDevice::current().Read(display, {0, 0, 0, 0}, shown)) return false;
    // Has to come before the bytes are moved out of `shown`. An empty picture is still written.
    const bool isEmpty = IsEmpty(shown);
    const DecodedImage picture{shown.width, shown.height, 3, std::move(shown.bytes)};
    const std::vector<std::byte> png = ImageCodec::EncodePng(picture);
    ReplaceFile(folder + "/" + name + ".png", {reinterpret_cast<const char*>(png.data()), png.size()});
    return !isEmpty;
}
