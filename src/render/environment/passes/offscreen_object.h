#pragma once

#include "host/scene/component.h"
#include "render/environment/passes/offscreen_render_manager.h"

namespace Draxen
{

/// Hands the first renderer at or below its object to the off-screen pass, or to the pass right after the sky.
class OffscreenObject : public Component
{
public:
    enum class OffscreenState : int { NO_OFFSCREEN, OFFSCREEN, PRE_OFFSCREEN };

    OffscreenState offScreenState = OffscreenState::NO_OFFSCREEN;  // a change takes effect within two frames
    int offscreenRenderQueue = OffscreenRenderManager::INTENDED;

    static void Describe(TypeBuilder<OffscreenObject>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    void Join(OffscreenState pass);

    Held<RendererWithOrder> rwo;
    OffscreenState joined = OffscreenState::NO_OFFSCREEN;
};

}
