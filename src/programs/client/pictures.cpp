#include "programs/client/pictures.h"

#include "host/device/whole_file.h"
#include "host/render/device/render_device.h"
#include "host/render/textures/image_codec.h"
#include "host/render/textures/render_texture.h"

#include <filesystem>

using namespace host;

Pictures::Pictures(std::string wanted) : folder(std::move(wanted))
{
    std::filesystem::create_directories(folder);
}

void Pictures::Take(const std::string& name) const
{
    const RenderTexture& display = RenderTexture::display();
    PixelImage shown(TextureFormat::RGB24, display.width(), display.height());
    if (!RenderDevice::current().Read(display, {0, 0, 0, 0}, shown)) return;
    const DecodedImage picture{shown.width, shown.height, 3, std::move(shown.bytes)};
    const std::vector<std::byte> png = ImageCodec::EncodePng(picture);
    ReplaceFile(folder + "/" + name + ".png", {reinterpret_cast<const char*>(png.data()), png.size()});
}
