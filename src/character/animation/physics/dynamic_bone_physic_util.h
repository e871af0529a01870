#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"

#include <vector>

namespace Draxen::DynamicBone
{

/// The game's settings of dynamic bones.
class DynamicBonePhysicData : public DataAsset
{
public:
    struct WindData {
        float power = 0;
    };

    std::vector<WindData> winDataArray;  // the weak global wind, then the strong one
};

class DynamicBonePhysicUtil
{
public:
    // TODO(character/animation/physics): load the settings asset once
    static Ref<DynamicBonePhysicData> GetDynamicBonePhysicData() { return nullptr; }
};

}
