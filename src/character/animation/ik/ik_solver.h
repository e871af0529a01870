#pragma once

#include "character/animation/ik/bone.h"
#include "host/object/callback.h"

#include <span>
#include <string>
#include <vector>

namespace Draxen::IK
{

/// Bends a chain of bones towards a target. Its owner calls `LateUpdate` each frame, after the animation.
class IKSolver : public Shared
{
public:
    using UpdateDelegate = Callback<void()>;

    bool isFixTransforms = true;  // the owner calls `FixTransforms` only while this is set
    bool isDrawDebugLine = false;
    Vector3 IKPosition;  // of the last bone, in world space
    Quaternion IKRotation;
    float IKPositionWeight = 1, IKRotationWeight = 1;
    UpdateDelegate OnPreUpdate, OnPostUpdate;

    bool initiated() const { return initiated_; }
    void Initiate(Transform* characterRoot);
    void LateUpdate();  // initiates by itself until that has succeeded once

    bool IsValid() const;
    virtual bool IsValid(std::string& message) const = 0;
    void StoreDefaultLocalState();
    void FixTransforms();
    std::span<const Bone> GetPoints() const { return bones; }
    const Point* GetPoint(const Transform* transform) const;

protected:
    explicit IKSolver(size_t boneCount) : bones(boneCount) {}
    virtual void OnInitiate() = 0;
    virtual void OnUpdate() = 0;
    bool HasAllBones() const;

    Ref<Transform> root;
    std::vector<Bone> bones;

private:
    bool initiated_ = false, firstInitiation = true;
};

}
