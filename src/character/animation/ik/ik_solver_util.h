#pragma once

#include "character/animation/ik/foot_ik_data.h"
#include "character/animation/names.h"

namespace Draxen::IK
{

/// The geometry that the solvers share, and the set-up of legs from their data.
struct IKSolverUtil {
    static Vector3 GetLocalEuler(Vector3 localEuler, bool withoutShrin);  // in (-180, 180] unless `withoutShrin`
    /// Whether the name of the playing clip contains a filter. True without filters or without a clip.
    static bool IsInCurAnimatonByFilter(const Game::AnimatorView* animatorView, std::span<const std::string> filters);

    static Ref<Transform> ContainsDuplicateBone(std::span<const Bone> bones);
    static float CalculateBoneLengthAndAxis(std::span<Bone> bones);  // returns the length of the chain
    static void RotateAroundPoint(std::span<Bone> bones, size_t index, Vector3 point, const Quaternion& rotation);
    static void SolveTrigonometric(std::span<Bone> bones, size_t first, size_t second, size_t third, Vector3 targetPosition,
                                   Vector3 bendNormal, float weight);
    static Vector3 GetDirectionToBendPoint(Vector3 direction, float directionMag, Vector3 bendDirection, float sqrMag1,
                                           float sqrMag2);
    static Vector3 GetBendNormal(Vector3 first, Vector3 second, Vector3 third);
    static Quaternion FromToRotation(const Quaternion& from, const Quaternion& to);

    static void InitSolverLeg(Transform* rootTran, const Transform& findTranRoot, IKSolverLeg& legSolver,
                              const FootIKData::LegData& legData, IKSolverLeg::BendUpdateMode bendUpdateMode);
    static void UpdateSolverLegPara(IKSolverLeg& legSolver, const FootIKData::LegData& legData);
    static bool IsReadyToInitiateLegs(std::span<const Held<IKSolverLeg>> ikComponents);  // logs why not
    static Ref<IKSettingData> GetIKSettingData();                                        // null when it can't be loaded
};

}
