#pragma once

#include "entities/names.h"
#include "host/object/object.h"
#include "host/object/values.h"

namespace Draxen::Game
{

/// Keeps what is attached to a face in place while it is animated.
class FacialConstraintView : public Shared
{
public:
    // TODO(character/face): constrain the bones
    void Init(int physiqueId, int faceModelId, Transform* headRoot) {}
    void AddConstraintParent(int avatarId, bool isLeft, const Matrix4& localToHeadRoot) {}
    void Update() {}
    void BeginLerpToConstraint() {}
    void BeginLerpToOriginPos() {}
    void LerpToOriginPos(float percent) {}
    void ToOriginImmediate() {}
    void DestroyView() {}
};

}
