/*
 * Holds, for each physique id, the bones to scale, their scales and the root's height offset;
 * lookups take the first entry with a matching id.
 */
#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

namespace Draxen::Game
{

/// The proportions of each physique's skeleton.
class SkeletonScaleData : public DataAsset
{
public:
    struct PhysiqueScaleData {
        int physiqueId = 0;
        std::vector<std::string> scaleBone;
        std::vector<Vector3> scaleValue;  // parallel to the names
        float rootYOffset = 0;

        static void Describe(TypeBuilder<PhysiqueScaleData>& t);
    };

    std::vector<PhysiqueScaleData> scaleDatas;
    // While this is false, CanInitScale refuses every physique.
    bool enableScale = false;

    static void Describe(TypeBuilder<SkeletonScaleData>& t);
};

}
