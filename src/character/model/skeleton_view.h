#pragma once

#include "entities/names.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

/// Finds the bones of one model.
class SkeletonView : public Shared
{
public:
    // TODO(character/model): search the sub-skeletons too
    Ref<Transform> GetBone(std::string_view boneName) const { return skeletonRoot ? skeletonRoot->Indexed(boneName) : nullptr; }
    Ref<Transform> GetNearestHitPosition() const { return hitBone; }

    // TODO(character/model): scale the bone, and remember its first scale to restore it
    void AddBoneScaleInfo(std::string_view boneName, float scale_x, float scale_y, float scale_z) {}
    void RemoveBoneScaleInfo(std::string_view boneName) {}

    Ref<Transform> skeletonRoot, headNode, footBottomNode, hitBone;
};

}
