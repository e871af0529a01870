#pragma once

#include <cstdint>

namespace Draxen::Game
{

enum class EffectMountType : int {
    Local,
    FollowBone,
    FollowPosition,
    FollowPositionAndRotation,
    World,
    Camera,
    FollowBoneHeight,
    Link,
    FollowCenter,
    FollowTail,
    FollowRotationAndBoneHeight,
    FollowBonePosition,
};

/// What a mount type does with an effect's instance.
struct EffectMount {
    enum class Parent : uint8_t { Node, OwnerRoot, PositionRoot, Provider, WorldRoot, Camera };  // node: the bone or its parent
    enum class Follows : uint8_t { Nothing, BoneHeight, CenterHeight, BonePosition, LinkEnds, Tail, View };

    Parent parent;
    Follows follows;  // each frame, beyond what the parent does
    bool isHiddenInRebuild;
    bool takesSkillDirection;

    bool KeepsOnlyHeight() const { return follows == Follows::BoneHeight || follows == Follows::CenterHeight; }
    bool IsOnBody() const { return parent == Parent::Node || parent == Parent::Provider; }

    static const EffectMount& Of(EffectMountType type);  // an unknown type stays on its node
};

}
