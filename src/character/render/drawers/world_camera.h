#pragma once

#include "core/names.h"

namespace Draxen::Game
{

/// What the drawers of characters ask of the world camera's other components. Those are looked up once per camera.
struct WorldCamera {
    static Ref<RenderTexture> depthTarget();
    static Ref<RenderTexture> depthTargetForShaders();
    static int msaaSamples();
    static bool hasDepthOfField();
};

}
