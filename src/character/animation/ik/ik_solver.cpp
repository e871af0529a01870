/*
 * Runs the life of a bone chain: check and set up, then solve each frame between two callbacks,
 * while the derived class supplies the check and the solving.
 */
#include "character/animation/ik/ik_solver.h"

#include "core/game_log.h"
#include "host/scene/transform.h"

#include <algorithm>

namespace Draxen::IK
{

void IKSolver::Initiate(Transform* characterRoot)
{
    root = characterRoot;
    initiated_ = false;
    if (std::string message; !IsValid(message)) {
        // initiated_ stays false, and LateUpdate tries again each frame unless an earlier call has
        // succeeded.
        GameLog::Error(message);
        return;
    }
    OnInitiate();
    StoreDefaultLocalState();
    initiated_ = true;
    firstInitiation = false;
}

void IKSolver::LateUpdate()
{
    // Called even while the chain isn't ready, whereas OnPostUpdate follows only an OnUpdate.
    OnPreUpdate();
    if (firstInitiation) Initiate(root.Get());
    if (!initiated_) return;
    OnUpdate();
    OnPostUpdate();
}

bool IKSolver::IsValid() const
{
    std::string message;
    return IsValid(message);
}

void IKSolver::StoreDefaultLocalState()
{
    for (Bone& bone : bones) bone.StoreDefaultLocalState();
}

void IKSolver::FixTransforms()
{
    if (!initiated_) return;
    for (const Bone& bone : bones) bone.FixTransform();
}

const Point* IKSolver::GetPoint(const Transform* transform) const
{
    for (const Bone& bone : bones) {
        if (bone.transform.Get() == transform) return &bone;
    }
    return nullptr;
}

bool IKSolver::HasAllBones() const
{
    return std::ranges::all_of(bones, [](const Bone& bone) { return static_cast<bool>(bone.transform); });
}

}
