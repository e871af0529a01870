#include "host/render/textures/cubemap.h"

#include "host/object/describe.h"
#include "host/render/textures/image_codec.h"

namespace host
{

void Cubemap::SetBlob(Blob panorama)
{
    size = ImageCodec::ReadHeader(std::as_bytes(std::span(panorama.bytes))).height / 2;
    memory.Set(6 * ImageSize(TextureFormat::RGBAHalf, size, size));
}

void Cubemap::Describe(TypeBuilder<Cubemap>& t)
{
    t.Name("Host.Cubemap").Base<Texture>();
}

static const Registered<Cubemap> registered;

}
