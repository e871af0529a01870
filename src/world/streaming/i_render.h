#pragma once

#include "core/names.h"
#include "host/render/renderer.h"

namespace Draxen
{

/// A renderer as the streamed world handles it. Each handle counts as one user of the lightmap that was applied through it.
class IRender final : public Shared
{
public:
    const Ref<Renderer> target;
    const bool originalReceiveShadow;  // without it, no shader level receives shadows

    explicit IRender(Renderer* renderer, bool receivesShadows = true) : target(renderer), originalReceiveShadow(receivesShadows)
    {}

    bool valid() const { return static_cast<bool>(target); }
    int lightmapIndex() const { return target ? target->lightmapIndex : -1; }

    void SetReceiveShadows(bool receives)
    {
        if (target) target->receiveShadows = receives && originalReceiveShadow;
    }
};

}
