#pragma once

#include "core/names.h"
#include "host/jobs/frame_system.h"
#include "host/maths/values.h"

namespace Draxen::JobStream
{

class StreamManager;

/// Measures the assets of the layers that are due against the streaming centre, and has the state machine act on the results.
class PositionSystem : public FrameSystem
{
public:
    // Ranges are scaled when a scene is built: a change shows in the next scene.
    static inline float sceneViewScale = 1, downgradeScale = 1, totalScale = 1;
    static void ScaleChanged() { totalScale = sceneViewScale * downgradeScale; }

    PositionSystem() : FrameSystem(FramePoint::Update, 0) {}
    void OnUpdate() override;

    static void Evaluate(StreamManager& stream, Vector3 center);
};

}
