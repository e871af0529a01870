#pragma once

#include "host/object/data_asset.h"
#include "host/render/textures/image_codec.h"

namespace host
{

/// Picture files that workers decode before anybody looks at them.
struct DecodedAhead {
    /// The same bytes. They are decoded while somebody keeps them.
    static Blob Begin(const Blob& file);
    /// What a worker has made of them. Waits for one that has begun; what none has begun is decoded here.
    static DecodedImage Take(const Blob& file);
};

}
