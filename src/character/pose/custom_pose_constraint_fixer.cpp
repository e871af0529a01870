/*
 * Clamps the local rotation of posed bones to per-bone angle limits. The limits come from the
 * shared script array or, if none were loaded, from the body bone table on first use. Each fix
 * reads the bone's angles, clamps two equivalent forms of them and writes back the nearer result.
 */
#include "character/pose/custom_pose_constraint_fixer.h"

#include "core/putil.h"
#include "host/scene/transform.h"
#include "script/lua_arr_access.h"

#include <cmath>

namespace Draxen::Game
{

void CustomPoseConstraintFixer::LoadConfigFromShareMem()
{
    const LuaArrAccess& slots = *Utility::PUtil::luaArrAccess;
    std::vector<CustomPoseConstraint> loaded;
    // Six slots per bone, counted from 1: the second bone starts at 7 and the last one fills 115
    // to 120.
    for (int slot = 1; slot <= 6 * BODY_BONE_TOTAL_CNT; slot += 6) {
        const auto at = [&](int i) { return static_cast<float>(slots.GetDouble(slot + i)); };
        loaded.push_back({at(0), at(1), at(2), at(3), at(4), at(5)});
    }
    boneConstraints = std::move(loaded);
}

void CustomPoseConstraintFixer::InitConstraints(bool force)
{
    // Limits loaded from scripts count as present, so only a forced call replaces them with the
    // defaults.
    if (!force && !boneConstraints.empty()) return;
    boneConstraints.clear();
    for (const BodyBone& bone : bodyBones) boneConstraints.push_back(bone.limits);
}

void CustomPoseConstraintFixer::FixCustomPoseAll() const
{
    for (int id = 1; id <= BODY_BONE_TOTAL_CNT; ++id) FixSingleBoneById(id);
}

void CustomPoseConstraintFixer::FixSingleBoneById(int id) const
{
    InitConstraints(false);
    const size_t index = BodyBoneIndex(id);
    if (const Ref<Transform>& bone = bodyBonesList[index]) FixSingleBone(*bone, boneConstraints[index]);
}

/// Two triples of angles describe each rotation. Both are clamped, and the one that turns the bone less is taken.
void CustomPoseConstraintFixer::FixSingleBone(Transform& bone, const CustomPoseConstraint& constraint)
{
    const Vector3 euler = bone.localEulerAngles();
    const Quaternion plain = Quaternion::Euler(CalClampRotate(euler, constraint));
    // These angles describe the same rotation as euler, but they clamp differently, so one form
    // may fit the limits where the other is far off.
    const Quaternion flipped = Quaternion::Euler(CalClampRotate({180 - euler.x, euler.y + 180, euler.z + 180}, constraint));
    const Quaternion now = bone.localRotation();
    bone.SetLocalRotation(Quaternion::Angle(plain, now) <= Quaternion::Angle(flipped, now) ? plain : flipped);
}

Vector3 CustomPoseConstraintFixer::CalClampRotate(Vector3 euler, const CustomPoseConstraint& constraint)
{
    return {ClampAngle(constraint.maxXAngle, constraint.minXAngle, euler.x),
            ClampAngle(constraint.maxYAngle, constraint.minYAngle, euler.y),
            ClampAngle(constraint.maxZAngle, constraint.minZAngle, euler.z)};
}

float CustomPoseConstraintFixer::ClampAngle(float max, float min, float angle)
{
    const auto clamp = [&](float value) { return std::min(max, std::max(min, value)); };
    const float positive = NormalizeAngle(angle), negative = positive - 360;
    // Takes the turn that needs the smaller correction. With limits -20 to 20, an angle of 350 is
    // 330 away as 350 but fits as -10, so the result is -10. A tie goes to the positive form.
    return std::abs(clamp(positive) - positive) <= std::abs(clamp(negative) - negative) ? clamp(positive) : clamp(negative);
}

float CustomPoseConstraintFixer::NormalizeAngle(float angle)
{
    // fmod keeps the sign of its input: -30 stays -30 and becomes 330 below.
    const float rest = std::fmod(angle, 360.0f);
    return rest < 0 ? rest + 360 : rest;
}

}
