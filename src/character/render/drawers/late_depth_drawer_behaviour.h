#pragma once

#include "character/render/drawers/late_depth_pass.h"
#include "character/render/materials.h"
#include "host/scene/component.h"

namespace Draxen::Game
{

/// Gives the transparent scene object that carries it a place in the depth texture.
class LateDepthDrawerBehaviour : public Component
{
public:
    static constexpr float tickInterval = 0.05f;  // seconds between refreshes

    bool active = true;

    void RefreshMaterials(const Materials& materials);

    static void Describe(TypeBuilder<LateDepthDrawerBehaviour>& t);

protected:
    void OnEnable() override;
    void Update() override;
    void OnDisable() override { pass.Release(); }

    virtual bool RefreshCommandBuffer(const Materials& materials);  // false when it may not draw

private:
    void Refresh();

    LateDepthPass pass{"LateDepthCommandBuffer "};
    Ref<Renderer> renderer;
    float tickPassed = 0;
};

/// The same for a cloud, whose depth only the sun shafts need.
class CloudDepthDrawerBehaviour : public LateDepthDrawerBehaviour
{
public:
    static void Describe(TypeBuilder<CloudDepthDrawerBehaviour>& t);

protected:
    bool RefreshCommandBuffer(const Materials& materials) override;
};

}
