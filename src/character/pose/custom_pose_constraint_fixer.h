#pragma once

#include "character/pose/body_bones.h"
#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/object/object.h"

#include <span>
#include <vector>

namespace Draxen::Game
{

/// Keeps edited poses within what a body can do. All characters share the limits.
class CustomPoseConstraintFixer
{
public:
    /// Refers to the list, which must outlive it. Missing bones are passed over.
    explicit CustomPoseConstraintFixer(std::span<const Ref<Transform>, BODY_BONE_TOTAL_CNT> bones) : bodyBonesList(bones) {}

    void FixCustomPoseAll() const;
    void FixSingleBoneById(int id) const;  // throws for an unknown id

    static void LoadConfigFromShareMem();  // a load that fails leaves the previous limits
    static void InitConstraints(bool force);

    static void FixSingleBone(Transform& bone, const CustomPoseConstraint& constraint);
    static Vector3 CalClampRotate(Vector3 euler, const CustomPoseConstraint& constraint);
    static float ClampAngle(float max, float min, float angle);
    static float NormalizeAngle(float angle);  // from 0 up to 360

private:
    static inline std::vector<CustomPoseConstraint> boneConstraints;  // by body index

    std::span<const Ref<Transform>, BODY_BONE_TOTAL_CNT> bodyBonesList;
};

}
