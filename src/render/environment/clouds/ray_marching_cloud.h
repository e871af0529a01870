#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// On the world camera: the sea of clouds, which the grab command buffer draws off screen.
class RayMarchingCloud : public Component
{
public:
    // TODO(render/environment): make and fill them
    Ref<Mesh> GetCustomQuad() { return {}; }
    Ref<Material> cloudMaterial() { return {}; }
};

}
