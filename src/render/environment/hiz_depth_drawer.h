#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// On the world camera: keeps a pyramid of the scene's depth for culling.
class HizDepthDrawer : public Component
{
public:
    inline static Ref<HizDepthDrawer> main;
    inline static bool enableDepthSampling = true;

    Ref<Camera> targetCamera;

    void RefreshDepthTarget(RenderTexture* depth) {}  // TODO(render/environment): rebuild the pyramid; null is no depth
};

}
