#pragma once

#include "host/render/materials/property_values.h"
#include "host/render/textures/render_texture.h"

namespace host
{

enum class LoadAction : uint8_t { Load, Clear, DontCare };
enum class StoreAction : uint8_t { Store, Resolve, DontCare };

/// A texture as a command means it: a texture, a temporary by its property id, or one that is known when the command runs.
struct TargetId {
    enum Kind : uint8_t { None, CameraTarget, Current, DisplayColor, DisplayDepth, OfTexture, Temporary };

    Kind kind = None;
    bool isDepth = false;  // the depth of a render texture
    uint8_t mip = 0;
    int16_t slice = 0;  // also the face of a cube
    PropertyId id = 0;
    Ref<Texture> texture;

    TargetId() = default;
    TargetId(Kind kind) : kind(kind) {}
    TargetId(std::nullptr_t) {}
    TargetId(PropertyId temporary, int mip = 0) : kind(Temporary), mip(static_cast<uint8_t>(mip)), id(temporary) {}
    TargetId(Texture* texture, int mip = 0, int slice = 0)
        : kind(texture ? OfTexture : None), mip(static_cast<uint8_t>(mip)), slice(static_cast<int16_t>(slice)), texture(texture)
    {}
    template <class T>
    TargetId(const Ref<T>& texture) : TargetId(static_cast<Texture*>(texture.Get()))
    {}
    TargetId(const RenderBuffer& buffer) : TargetId(buffer.texture) { isDepth = buffer.isDepth; }

    friend bool operator==(const TargetId& a, const TargetId& b)
    {
        return a.kind == b.kind && a.isDepth == b.isDepth && a.mip == b.mip && a.slice == b.slice && a.id == b.id &&
               a.texture == b.texture;
    }
};

}
