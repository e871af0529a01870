#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <span>

namespace Draxen::Game
{

/// Keeps one skeleton in the proportions of its physique, against the animation that rewrites it.
class SkeletonScaleComp
{
public:
    static bool CanInitScale(int physiqueId, Transform* rootBone, Transform* skeletonRoot);
    void Init(int physiqueId, Transform* rootBone, Transform* skeletonRoot);
    void Init(Transform* rootBone, Transform* skeletonRoot, float rootYOffset, std::span<const std::string> scaleBones,
              std::span<const Vector3> scaleValue);
    void DestroyComp();  // restores the skeleton
    void LateUpdate();

    void SetBoneScaleEnable(bool enable);  // while off, the root's offset is not kept up either
    void SetBoneScale(std::string_view boneName, Vector3 scaleValue);

    void SetRootOffsetEnable(bool enable);
    void SetRootOffset(float offset) { rootYOffset = offset; }
    void UpdateRootBoneOffset();  // adds it to where the root stands
    void ResetRootOffset();

private:
    struct ScaledBone {
        Ref<Transform> bone;
        Vector3 scale;
    };

    void WriteScales(bool scaled) const;

    std::vector<ScaledBone> bones;
    Ref<Transform> root;
    Vector3 originRootLocalPos, previousRootLocalPos;
    float rootYOffset = 0, previousRootOffset = 0;
    bool rootOffsetEnable = false, rootScaleEnable = false;
};

}
