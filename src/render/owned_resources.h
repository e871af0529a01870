#pragma once

#include "core/names.h"
#include "host/render/textures/render_texture.h"

// Ways to let go of what a field holds. All ignore null, and leave the field null.

namespace Draxen
{

inline void ReturnToPool(Ref<RenderTexture>& temporary)
{
    RenderTexture::ReleaseTemporary(std::exchange(temporary, nullptr).Get());
}

template <class T>
void DestroyOwned(Ref<T>& object)
{
    if constexpr (std::is_same_v<T, RenderTexture>) {
        if (object) object->Release();
    }
    DestroyLater(std::exchange(object, nullptr).Get());
}

}
