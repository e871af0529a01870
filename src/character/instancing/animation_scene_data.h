#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

#include <vector>

namespace Draxen::AnimationInstancing
{

enum class ROTATE_TYPE : int { NO, X_AXIS, Y_AXIS, Z_AXIS, ROTATE_BY_WIND };
enum class FLOAT_TYPE : int { NO, POSITION, ROTATION, POSITION_ROTATION };

struct RotateControlData {
    ROTATE_TYPE rotateType = ROTATE_TYPE::NO;
    float rotateSpeed = 0;  // degrees per second

    static void Describe(TypeBuilder<RotateControlData>& t);
};

/// Each object adds up to plus or minus the random part to the value before it.
struct FloatingControlData {
    FLOAT_TYPE floatType = FLOAT_TYPE::NO;
    Vector3 positionOffset, posBeginRandom;
    Vector3 rotationOffset, rotBeginRandom;    // degrees
    float posFrequency = 0, posFreRandom = 0;  // seconds per cycle
    float rotFrequency = 0, rotFreRandom = 0;

    static void Describe(TypeBuilder<FloatingControlData>& t);
};

/// One kind of placed object in one scene.
struct prefabInstancingData {
    std::string prefabName;  // the scene instancing id
    bool isUsingInstancing = true;
    std::string animPath;  // of the bake file
    int totalCount = 0;    // how many instances one draw must hold
    float playSpeed = 1;
    RotateControlData rotateControlData;
    FloatingControlData floatControlData;

    static void Describe(TypeBuilder<prefabInstancingData>& t);
};

struct SceneData {
    std::string sceneName;
    std::vector<prefabInstancingData> prefabInstancingArray;

    static void Describe(TypeBuilder<SceneData>& t);
};

/// Says for each scene which placed objects are instanced, and how they move.
class AnimationSceneData : public DataAsset
{
public:
    bool isUsingAnimInstancing = false;
    std::vector<SceneData> sizeArray;

    static void Describe(TypeBuilder<AnimationSceneData>& t);
};

}
