#pragma once

#include "entities/names.h"
#include "host/object/data_asset.h"
#include "host/object/object.h"
#include "host/object/values.h"

#include <vector>

namespace Draxen::NPC
{

/// The look of one NPC that is combined from parts.
class NPCRenderData : public DataAsset
{
public:
    struct FacialAnimationConstraintData {
        int avatrID = 0;
        bool isLeft = false;
        Matrix4 localToHeadRootMatrix;
    };

    uint16_t physicId = 0, baseFaceId = 0;
    int faceResID = 0, bodyResID = 0, hairResID = 0, eyeballResID = 0;
    Color skinColor;
    float skinSpecIntensity = 0;
    Vector3 leftEyeRotateOffset, rightEyeRotateOffset;
    std::vector<FacialAnimationConstraintData> facialAnimationConstraints;
};

}
