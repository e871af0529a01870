#pragma once

#include "host/object/data_asset.h"
#include "host/render/textures/image_codec.h"

#include <functional>

namespace host
{

/// Pictures that workers decode before anybody looks at them.
struct DecodedAhead {
    using Decoder = std::function<DecodedImage(std::span<const std::byte>)>;
    static constexpr size_t MostBytes = 128 << 20;  // of pictures that nobody has taken yet: the oldest go, and are decoded again

    /// The same bytes. They are decoded while somebody keeps them.
    static Blob Begin(const Blob& file, Decoder decode = ImageCodec::Decode);
    /// What a worker has made of them. Waits for one that has begun; what none has made is decoded here.
    static DecodedImage Take(const Blob& file);
};

}
