#pragma once

#include "host/object/callback.h"
#include "host/render/textures/pixel_format.h"

#include <span>

namespace host
{

class ComputeBuffer;
class Texture;

/// Pixels or numbers on their way back from the device. They arrive in a later frame; `data` is valid during the call only.
struct Readback {
    bool hasError = false;
    int tag = 0;
    int width = 0, height = 0;
    TextureFormat format = TextureFormat::RGBA32;
    std::span<const std::byte> data;

    using Done = Callback<void(const Readback&)>;
    static void Request(const Texture* texture, int tag, Done done);  // in the texture's own format
    static void Request(const Texture* texture, TextureFormat format, int tag, Done done);
    static void Request(const ComputeBuffer* buffer, int tag, Done done);

    /// Delivers what was requested before the call. The frame does it at its start.
    static void Pump();
};

}
