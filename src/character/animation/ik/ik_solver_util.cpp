/*
 * Bends a chain of three joints towards a target and sets up leg solvers from foot data. The
 * geometry works on the solver positions and rotations in a span of bones, which the caller fills
 * beforehand and writes to the transforms afterwards. SolveTrigonometric finds the place of the
 * middle joint by the law of cosines and turns the bones through RotateAroundPoint, which carries
 * the later bones of the span along. Separate from this are a filter on the playing clip and the
 * cached settings asset.
 */
#include "character/animation/ik/ik_solver_util.h"

#include "app/app_facade.h"
#include "character/animation/view/animator_view.h"
#include "core/game_log.h"
#include "host/scene/transform.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::IK
{

Vector3 IKSolverUtil::GetLocalEuler(Vector3 localEuler, bool withoutShrin)
{
    if (withoutShrin) return localEuler;
    for (int i = 0; i < 3; ++i) {
        // Takes off one full turn at most: 350 becomes -10, 180 stays, and input is expected
        // within 0 to 360.
        if (localEuler[i] > 180) localEuler[i] -= 360;
    }
    return localEuler;
}

bool IKSolverUtil::IsInCurAnimatonByFilter(const Game::AnimatorView* animatorView, std::span<const std::string> filters)
{
    if (filters.empty() || !animatorView || animatorView->forceEnableIk) return true;
    std::string name = animatorView->GetOutClipStatus() != -1 ? animatorView->GetOuterClipName() : std::string();
    // The outer clip has precedence; the current state is asked only when that gives no name.
    if (name.empty()) name = animatorView->GetCurStateClipName(0).value_or("");
    return name.empty() ||
           std::ranges::any_of(filters, [&](const std::string& filter) { return name.find(filter) != name.npos; });
}

// Two empty slots would compare equal and return null, which reads as no duplicate, so
// IKSolverLeg::IsValid looks for missing bones first.
Ref<Transform> IKSolverUtil::ContainsDuplicateBone(std::span<const Bone> bones)
{
    for (size_t i = 0; i < bones.size(); ++i) {
        for (const Bone& later : bones.subspan(i + 1)) {
            if (later.transform == bones[i].transform) return later.transform;
        }
    }
    return nullptr;
}

float IKSolverUtil::CalculateBoneLengthAndAxis(std::span<Bone> bones)
{
    float sum = 0;
    for (size_t i = 0; i + 1 < bones.size(); ++i) {
        Bone& bone = bones[i];
        const Vector3 toNext = bones[i + 1].solverPosition - bone.solverPosition;
        bone.sqrMag = toNext.SquaredLength();
        bone.length = std::sqrt(bone.sqrMag);
        // In the bone's own frame and not normalised, so solverRotation * axis gives back the
        // whole offset to the next bone.
        bone.axis = bone.solverRotation.Inverse() * toNext;
        sum += bone.length;
    }
    if (!bones.empty()) bones.back().length = bones.back().sqrMag = 0;
    return sum;
}

void IKSolverUtil::RotateAroundPoint(std::span<Bone> bones, size_t index, Vector3 point, const Quaternion& rotation)
{
    for (Bone& bone : bones.subspan(index)) {
        bone.solverPosition = point + rotation * (bone.solverPosition - point);
        bone.solverRotation = rotation * bone.solverRotation;
    }
}

void IKSolverUtil::SolveTrigonometric(std::span<Bone> bones, size_t first, size_t second, size_t third, Vector3 targetPosition,
                                      Vector3 bendNormal, float weight)
{
    if (weight <= 0) return;
    // As references these follow the bones: after the first turn, middle and end hold the moved
    // positions that the second turn needs. The target is a copy and stays.
    const Vector3& start = bones[first].solverPosition;
    const Vector3& middle = bones[second].solverPosition;
    const Vector3& end = bones[third].solverPosition;
    const Vector3 target = Vector3::Lerp(end, targetPosition, weight);
    const Vector3 direction = target - start;
    // A target on the first joint gives no direction to bend along, so the pose is left as it is.
    if (direction.SquaredLength() == 0) return;

    const auto turn = [&](size_t joint, Vector3 from, Vector3 to) {
        Quaternion rotation = Quaternion::FromTo(from, to);
        if (weight < 1) rotation = Quaternion::Lerp(Quaternion::Identity, rotation, weight);
        RotateAroundPoint(bones, joint, bones[joint].solverPosition, rotation);
    };
    // The cross product points to the side where the middle joint belongs: joints at (0, 0, 0),
    // (1, 1, 0) and (2, 0, 0) have the normal (0, 0, -2), and direction (2, 0, 0) crossed with it
    // gives (0, 4, 0).
    const Vector3 toBendPoint = GetDirectionToBendPoint(direction, direction.Length(), Vector3::Cross(direction, bendNormal),
                                                        (middle - start).SquaredLength(), (end - middle).SquaredLength());
    turn(first, middle - start, toBendPoint);
    turn(second, end - middle, target - middle);
}

Vector3 IKSolverUtil::GetDirectionToBendPoint(Vector3 direction, float directionMag, Vector3 bendDirection, float sqrMag1,
                                              float sqrMag2)
{
    if (direction == Vector3::Zero) return Vector3::Zero;
    // For lengths 3 and 4 and a distance of 5, along is (25 + 9 - 16) / 2 / 5 = 1.8 and across is
    // the root of 9 - 3.24, 2.4.
    const float along = (directionMag * directionMag + sqrMag1 - sqrMag2) / 2 / directionMag;
    // Out of reach, as at a distance of 8 where along is 3.56, the difference turns negative; the
    // clamp to zero then stretches the chain straight.
    const float across = std::sqrt(std::max(sqrMag1 - along * along, 0.0f));
    return Quaternion::LookRotation(direction, bendDirection) * Vector3{0, across, along};
}

Vector3 IKSolverUtil::GetBendNormal(Vector3 first, Vector3 second, Vector3 third)
{
    // The order of the joints matters: swapping first and third flips the normal and with it the
    // bend.
    return Vector3::Cross(second - first, third - second);
}

Quaternion IKSolverUtil::FromToRotation(const Quaternion& from, const Quaternion& to)
{
    // Equal rotations give Identity itself, free of rounding, which lets ApplyRotationOffset skip
    // its work.
    return from == to ? Quaternion::Identity : to * from.Inverse();
}

void IKSolverUtil::InitSolverLeg(Transform* rootTran, const Transform& findTranRoot, IKSolverLeg& legSolver,
                                 const FootIKData::LegData& legData, IKSolverLeg::BendUpdateMode bendUpdateMode)
{
    const auto find = [&](const std::string& name) { return FindBone(findTranRoot, name).Get(); };
    legSolver.SetChain(find(legData.thigh), find(legData.calf), find(legData.foot), find(legData.toe), rootTran);
    legSolver.IKPositionWeight = legData.positionWeight;
    legSolver.bendUpdateMode = bendUpdateMode;
    // Holds the values that can be applied again later; the chain, the position weight and the
    // bend mode are set only above.
    UpdateSolverLegPara(legSolver, legData);
}

void IKSolverUtil::UpdateSolverLegPara(IKSolverLeg& legSolver, const FootIKData::LegData& legData)
{
    legSolver.IKRotationWeight = legData.rotationWeight;
    legSolver.swivelOffset = legData.swivelOffset;
    legSolver.heelPositionOffset = legData.heelOffset;
    legSolver.footPositionOffset = legData.footOffset;
    legSolver.isActiveToe = legData.isActivToe;
}

bool IKSolverUtil::IsReadyToInitiateLegs(std::span<const Held<IKSolverLeg>> ikComponents)
{
    for (const Held<IKSolverLeg>& solver : ikComponents) {
        // Stops at the first invalid solver, so only that one's message is logged. An empty span
        // counts as ready.
        if (std::string message; !solver->IsValid(message)) {
            GameLog::Error(message);
            return false;
        }
    }
    return true;
}

Ref<IKSettingData> IKSolverUtil::GetIKSettingData()
{
    static Ref<IKSettingData> settings;
    // A failed load leaves this null, so the next call tries again.
    if (!settings)
        settings = AppFacade::resManager->LoadAsset<IKSettingData>(Format("{0}Setting.asset", IKConst::FOOT_DATA_PATH), -1);
    return settings;
}

}
