#pragma once

#include "render/environment/helpers.h"
#include "render/postprocess/drawing/post_process_render_context.h"

// Shader values for the effects that find positions from the scene's depth.

namespace Draxen::PostProcessing
{

/// Scale and offset from texture coordinates to view space, at a depth of 1.
inline Vector4 UVToView(const Camera& camera)
{
    const Matrix4 projection = camera.projectionMatrix();
    return {2 / projection(0, 0), 2 / projection(1, 1), -1 / projection(0, 0), -1 / projection(1, 1)};
}

/// Makes up for the half pixel by which a target of half the size is off.
inline Vector4 TargetScale(Vector2 size, bool isHalved)
{
    return isHalved ? Vector4{(size.x + 0.5f) / size.x, (size.y + 0.5f) / size.y, 1, 1} : Vector4::One;
}

}
