/*
 * Copies pictures between the device and main memory and turns encoded bytes into textures. Device
 * pixels are drawn to a temporary target and read back from whichever target is active. Encoded
 * bytes take one of two ways: Decode does the whole work at once on the caller's thread, while
 * DecodeApart lets a worker unpack them and Load then puts the finished pixels into a texture.
 */
#include "net/pictures/pictures.h"

#include "core/file_util.h"
#include "host/object/finally.h"
#include "host/render/graphics.h"
#include "host/render/textures/image_codec.h"
#include "host/render/textures/render_texture.h"

namespace Draxen::Pictures
{

namespace
{

// Reads from the target that is active at the time, so the caller must hold an ActiveTargetScope
// around the call. The new texture gets the size of the area, not of the target.
Ref<Texture2D> ReadActive(const Rect& area, TextureFormat format)
{
    const Ref<Texture2D> texture = New<Texture2D>(Mathx::ToInt(area.width), Mathx::ToInt(area.height), format, false, true);
    texture->wrapMode = TextureWrap::Clamp;
    texture->ReadPixels(area, 0, 0);
    texture->Apply();
    return texture;
}

}

Ref<Texture2D> DrawAndRead(Texture& source, int width, int height, const Rect& area, TextureFormat format, Material* material)
{
    const auto target = RenderTexture::GetTemporary(width, height, 0, RenderTextureFormat::Default, true);
    // Declared before the scope below, and so destroyed after it: the former target is active
    // again before this one is released.
    const Finally release([target] { RenderTexture::ReleaseTemporary(target.Get()); });
    const ActiveTargetScope active(target.Get());
    Graphics::Blit(&source, target.Get(), material);
    return ReadActive(area, format);
}

Ref<Texture2D> DrawAndRead(Texture& source, TextureFormat format, Material* material)
{
    const Rect whole{0, 0, static_cast<float>(source.width()), static_cast<float>(source.height())};
    return DrawAndRead(source, source.width(), source.height(), whole, format, material);
}

Ref<Texture2D> ReadScreen(const Rect& area)
{
    const ActiveTargetScope screen(nullptr);
    return ReadActive(area, TextureFormat::RGB24);
}

// A copy is already due for destruction, so use it within the frame and don't keep it.
Ref<Texture2D> Readable(Texture2D& picture)
{
    if (picture.isReadable()) return &picture;
    const Ref<Texture2D> copy = DrawAndRead(picture, TextureFormat::RGBA32);
    DestroyLater(copy.Get());
    return copy;
}

Ref<Texture2D> FromFile(const std::string& path, std::string_view name)
{
    const auto bytes = Utility::FileUtil::ReadFile(path);
    if (!bytes) return nullptr;
    // The 2 x 2 size is a placeholder until the picture is decoded into the texture.
    const Ref<Texture2D> texture = New<Texture2D>(2, 2, TextureFormat::ARGB32, false, true);
    texture->name = name;
    texture->wrapMode = TextureWrap::Clamp;
    if (Decode(*texture, *bytes, false)) return texture;
    DestroyNow(texture.Get());
    return nullptr;
}

bool Decode(Texture2D& texture, std::string_view bytes, bool markNonReadable)
{
    return texture.LoadImage(std::as_bytes(std::span(bytes)), markNonReadable);
}

int64_t CountPixels(std::string_view bytes)
{
    const DecodedImage header = ImageCodec::ReadHeader(std::as_bytes(std::span(bytes)));
    // Widened before multiplying: 65536 x 65536 gives 4294967296, which a 32-bit int can't hold.
    return int64_t{header.width} * header.height;
}

static PixelImage DecodeOnWorker(std::string_view bytes)
{
    constexpr int64_t MostPixels = 4096 * 4096;
    // Judged by the header, before memory is taken for the pixels. Exactly 4096 x 4096 still
    // passes, and one more row gives an empty image, which Load answers with false.
    if (CountPixels(bytes) > MostPixels) return {};
    DecodedImage picture = ImageCodec::Decode(std::as_bytes(std::span(bytes)));
    if (picture.channels != 4) return {TextureFormat::RGB24, picture.width, picture.height, std::move(picture.pixels)};
    std::vector<std::byte> argb(picture.pixels.size());
    // Reordered here on the worker, so that Load has only to copy. The last argument counts
    // pixels: 400 bytes are 100 of them.
    CopyPixels(TextureFormat::RGBA32, picture.pixels.data(), TextureFormat::ARGB32, argb.data(), argb.size() / 4);
    return {TextureFormat::ARGB32, picture.width, picture.height, std::move(argb)};
}

Decoding DecodeApart(std::string bytes)
{
    // The job owns the bytes, since DecodeOnWorker merely views them while it runs.
    return Decoding([bytes = std::move(bytes)] { return DecodeOnWorker(bytes); });
}

bool Load(Texture2D& texture, const PixelImage& decoded, bool markNonReadable)
{
    // The texture is left as it was, and the caller still has to dispose of it.
    if (decoded.bytes.empty()) return false;
    // Size and format must match the raw bytes before these are loaded.
    texture.Resize(decoded.width, decoded.height, decoded.format, false);
    texture.LoadRawData(decoded.bytes);
    texture.Apply(false, markNonReadable);
    return true;
}

}
