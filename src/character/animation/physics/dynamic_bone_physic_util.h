#pragma once

#include "character/animation/physics/dynamic_bone_physic_data.h"
#include "entities/names.h"

namespace Draxen::DynamicBone
{

class DynamicBoneView;

/// Writes the game's settings onto a skeleton's chains and colliders. What is missing is passed over.
/// Bones are found by the skeleton view or, without one, below `editorTransform`.
class DynamicBonePhysicUtil
{
public:
    static constexpr std::string_view COLLIDER_DATA_FOLDER = "Adapter/dynamic_bone_mat/ColliderData/";

    static Ref<DynamicBonePhysicData> GetDynamicBonePhysicData();  // null when it can't be loaded
    static bool IsDynamicBoneInRideWhiteList(int physicsID, int modelID);

    /// Returns whether the outfit has settings. With `needUnSetData` the chains keep no reference to their properties.
    static bool LoadDynamicBoneProperty(const Game::SkeletonView* skeletonView, Transform* editorTransform, int physicID,
                                        int clothModelID, bool needUnSetData);
    /// Gives the view the outfit's white list. Returns whether the outfit asks for link collision.
    static bool SetupWhiteFashion(const Game::SkeletonView* skeletonView, DynamicBoneView& view, int physicID, int clothModelID);
    /// Returns the name of the collider data that is now applied, or an empty one.
    static std::string LoadDynamicBoneCollider(std::string_view curColliderDataName, const Game::SkeletonView* skeletonView,
                                               Transform* editorTransform, int physicID, int clothModelID, int hairModelID,
                                               bool isInUI);
    static void CopyDynamicBoneColliderData(DynamicBoneCollider& target, const DynamicBoneColliderData& source, size_t index);

    // The caller unloads what these return.
    static Ref<DynamicBoneProperty> LoadPropertyByName(std::string_view name);
    static Ref<DynamicBoneColliderData> LoadDynamicBoneColliderData(std::string_view name);

    // ---- Authoring
    /// Appends the chains that move the mesh, and for each the bones to leave out.
    static void GetDynamicBoneEnableData(const Transform& loadSkeleton, const Transform& newSkeleton,
                                         const SkinnedMeshRenderer& skinnedMesh, std::vector<std::string>& enableNameList,
                                         std::vector<DynamicBoneExcludeBonesData>& excludeDataList);
    /// The nodes three or more levels below the chain's root that aren't among the skinned bones.
    static std::vector<std::string> GetDynamicBoneExcludeNames(const Transform& dynamicboneRoot,
                                                               const std::set<std::string>& boneNames);
};

}
