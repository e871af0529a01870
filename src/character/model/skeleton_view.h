#pragma once

#include "entities/names.h"
#include "host/object/event.h"
#include "host/scene/transform.h"

#include <array>
#include <map>
#include <optional>

namespace Draxen::Game
{

/// Finds the bones of one model by name: those of its body, and those of the pieces that registered theirs.
class SkeletonView : public Shared
{
public:
    static constexpr std::string_view CAMERA_TARGET_NAME = "HP_camera_target";
    static constexpr std::string_view CAMERA_TOP_NAME = "Top_camera_target", CAMERA_BOTTOM_NAME = "Bottom_camera_target";
    static constexpr std::string_view NECK_BONE_NAME = "Bip001 Neck", HEAD_BONE_NAME = "Bip001 Head";
    static constexpr std::string_view FOOT_L_NAME = "Bip001 L Foot", FOOT_R_NAME = "Bip001 R Foot";
    static constexpr std::string_view BOSOM_L_NAME = "Bosom L01", BOSOM_R_NAME = "Bosom R01";
    static constexpr std::string_view PELVIS_BONE_NAME = "Bip001 Pelvis";
    static constexpr std::string_view HAIR_NAME = "Hair", HAIR_CENTER_BONE_NAME = "HP_Hair_Center";
    static constexpr std::string_view HEAD_NODE_NAME = "HP_head1", FOOT_BOTTOM_NODE_NAME = "HP_foot_bottom";
    static constexpr std::string_view REBORN_BONE = "HP_reborn", WING_BONE = "HP_back";
    static constexpr std::string_view HIT_BONE_1 = "Bip001 Spine1", HIT_BONE_2 = "biped Spine";
    static constexpr std::string_view HeadBonesRoot = "Bn_Head_Center";

    using EyeRotations = std::array<Quaternion, 2>;  // left, right

    explicit SkeletonView(Transform* modelRoot) : transform(modelRoot) {}

    void Init(Transform* root);
    void Clear();

    // ---- Bones. Null when there is none of that name, or no body.
    Ref<Transform> GetBone(std::string_view boneName) const;  // the body's first
    Ref<Transform> GetNode(std::string_view name) const;      // also clothes and hair, which come after the bones are listed
    Ref<Transform> GetBoneInMainRoot(std::string_view boneName) const;
    Ref<Transform> GetBoneInSpecificSubBone(Transform* subBoneTran, std::string_view boneName) const;
    Ref<Transform> GetNearestHitPosition() const { return hitBone; }
    Ref<Transform> GetEyeBallBone(bool isLeft) const;
    float GetWingBoneDelta() const;  // the height of the wings' hang point above the root; 0 without one

    // ---- The skeletons of attached pieces
    void RegisterSkeleton(Transform* skeleton);
    void UnregisterSkeleton(Transform* skeleton);
    const std::vector<Ref<Transform>>& GetAllSubBone() const { return subBoneTree; }

    void RefreshEyeballDefaultRotation();
    const std::optional<EyeRotations>& GetEyeballDefaultRotation() const { return defaultEyeBallRotation; }

    // ---- Scales that override those of the body's bones
    void AddBoneScaleInfo(std::string_view boneName, float scale_x, float scale_y, float scale_z);
    void RemoveBoneScaleInfo(std::string_view boneName);
    void ClearBoneScaleInfo();

    static void Describe(TypeBuilder<SkeletonView>& t);

    const Ref<Transform> transform;  // the model root
    Ref<Transform> skeletonRoot, headNode, rebornNode, footBottomNode, headBnRoot, hitBone, hairCenterNode;
    std::pair<Vector3, Quaternion> hairCenterAtRest;  // below the head; clips may move it
    Ref<SkinnedMeshRenderer> effectReplaceMesh;       // effects copy its mesh and materials
    Event<bool> eventSkeletonChanged;                 // true: it was cleared

private:
    bool IsRegistered(Transform* skeleton) const;

    std::vector<Ref<Transform>> subBoneTree;
    std::optional<EyeRotations> defaultEyeBallRotation;
    std::map<std::string, Vector3, std::less<>> boneScaleMap;  // the scales before their overrides
};

}
