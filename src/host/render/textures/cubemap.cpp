/*
 * Takes a panorama from content and decodes it when its pixels are first asked for. SetBlob reads
 * only the header, for the size, and drops the old image; Pixels unpacks the file and keeps the
 * result.
 */
#include "host/render/textures/cubemap.h"

#include "host/object/describe.h"
#include "host/render/textures/image_codec.h"

namespace host
{

void Cubemap::SetBlob(Blob panorama)
{
    // A panorama 1024 high gives sides of 512.
    size = ImageCodec::ReadHeader(panorama.AsBytes()).height / 2;
    memory.Set(6 * ImageSize(TextureFormat::RGBAHalf, size, size));
    file = std::move(panorama);
    image = {};
    NoteWritten();
}

const PixelImage* Cubemap::Pixels() const
{
    // Emptied at the first call, so later ones return the kept image, even after a failed
    // decoding.
    const Blob panorama = std::exchange(file, {});
    const std::span<const std::byte> bytes = panorama.AsBytes();
    if (const std::vector<float> pixels = ImageCodec::DecodeExr(bytes); !pixels.empty()) {
        const DecodedImage header = ImageCodec::ReadHeader(bytes);
        const std::span<const std::byte> data = std::as_bytes(std::span(pixels));
        image = {TextureFormat::RGBAFloat, header.width, header.height, {data.begin(), data.end()}};
    }
    return &image;
}

void Cubemap::Describe(TypeBuilder<Cubemap>& t)
{
    t.Name("Host.Cubemap").Base<Texture>();
}

static const Registered<Cubemap> registered;

}
