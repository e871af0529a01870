#pragma once

#include "app/base_manager.h"

namespace Draxen::StaticScene
{

/// Saves power by drawing a still picture while nothing moves.
class StaticRenderManager : public DZ::Core::BaseManager
{
public:
    enum class FPSState { FPS_ST_NORMAL = 1, FPS_ST_LOW, FPS_ST_LOWEST };
    void BackToNormalState() {}  // TODO(render/pipeline): leave the still picture
    void ChangeFPS(FPSState newState) { state = newState; }

    static void Describe(TypeBuilder<StaticRenderManager>& t);

private:
    FPSState state = FPSState::FPS_ST_NORMAL;
};

}
