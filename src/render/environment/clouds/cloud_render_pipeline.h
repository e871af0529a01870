#pragma once

#include "core/names.h"
#include "host/object/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Draws the volumetric clouds.
class CloudRenderPipeline : public Component
{
public:
    // TODO(render/environment): know the living pipeline, and look the point up in the active volume
    static Ref<CloudRenderPipeline> instance() { return nullptr; }
    bool PointInCloud(Vector3 point) const { return false; }
};

}
