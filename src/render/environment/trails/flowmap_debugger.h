#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <array>

namespace Draxen
{

/// A developer's panel with the red and the green channel of the trail.
class FlowmapDebugger : public Component
{
public:
    static void OpenFlowmapDebugger();  // another panel each time; it outlives scenes

    static void Describe(TypeBuilder<FlowmapDebugger>& t);

protected:
    void Start() override;
    void Update() override;
    void OnGui() override;
    void OnDestroy() override;

private:
    Ref<Material> material();

    Ref<Material> material_;
    bool loadShaderFailed = false;
    std::array<Ref<RenderTexture>, 2> channels;  // each drawn by the pass of its index
};

}
