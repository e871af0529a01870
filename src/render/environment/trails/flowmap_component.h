#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen
{

/// Leaves a glowing trail in the grass behind the main player.
class FlowmapComponent : public Shared
{
public:
    // TODO(render/environment): keep the one instance, and draw its trail; without a transform it follows the main player
    static Held<FlowmapComponent> GetInstanceOrCreate(Transform* follows) { return Make<FlowmapComponent>(); }
    void Update() {}

    static Ref<FlowmapComponent> TryGetInstance() { return nullptr; }  // TODO(render/environment): the one instance

    // What the grab command buffer draws a step with.
    bool calculateFlowmap = false;
    Ref<RenderTexture> flowmapSrc, flowmapDst;
    Ref<Material> flowmapMaterial;

    void OnDestroy() {}  // TODO(render/environment): release its effect and its textures
};

}
