#pragma once

#include "core/names.h"
#include "host/render/textures/pixel_image.h"
#include "host/render/textures/texture.h"
#include "update/background_job.h"

#include <string>

/// What the picture services share. New textures belong to the caller, unless said otherwise, and have no mipmaps.
namespace Draxen::Pictures
{

/// Draws `source` over a temporary target of the given size and reads `area` of it back, in pixels from the bottom left.
Ref<Texture2D> DrawAndRead(Texture& source, int width, int height, const Rect& area, TextureFormat format,
                           Material* material = nullptr);
Ref<Texture2D> DrawAndRead(Texture& source, TextureFormat format, Material* material = nullptr);  // at its own size
Ref<Texture2D> ReadScreen(const Rect& area);

/// The picture itself, or for one whose pixels are only on the device a copy that lives until the end of the frame.
Ref<Texture2D> Readable(Texture2D& picture);

/// A readable texture; null when the file can't be read or holds no whole picture.
Ref<Texture2D> FromFile(const std::string& path, std::string_view name);
bool Decode(Texture2D& texture, std::string_view bytes, bool markNonReadable);
int64_t CountPixels(std::string_view bytes);  // before they are decoded: a small file may hold very many

/// A worker decodes the picture of a server or a stranger, so that no frame waits. Too large a one gives none.
using Decoding = Update::BackgroundJob<PixelImage>;
Decoding DecodeApart(std::string bytes);
bool Load(Texture2D& texture, const PixelImage& decoded, bool markNonReadable);  // false for none

inline std::string AsText(const std::vector<std::byte>& bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}
