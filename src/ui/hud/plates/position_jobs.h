#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"

// The records of a plate's row in the `EntityStore`. Plates have rows only while `TopLogoManager::enableEcs` is on.

namespace Draxen::TopLogos
{

struct ToplogoBaseConfig {
    int index1, index2;  // the plate's set, and its slot there
    uint32_t entId;
    float forceHideDis;
    bool visibleInFar;
};

struct ToplogoVibisleStatusData {
    bool visible, missing, occlusion;
};

struct ToplogoUpdatePositionData {
    Vector3 pos;     // in the world
    int updateTick;  // the frame in which it was taken
    float dis2Player, outputScale;
    Vector3 outputUiPos;
};

}
