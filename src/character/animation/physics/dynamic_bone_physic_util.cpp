/*
 * Applies the stored dynamic bone settings to the chains and colliders of a skeleton, and gathers
 * such settings from existing skeletons. The loaders take ids, look up an entry in one shared
 * settings asset, load the property or shape asset that it names, copy the values bone by bone and
 * unload that asset again. Bones come from a `SkeletonView` or, without one, from a bare
 * transform. Bones or components that are not found are skipped, so one entry can serve skeletons
 * that lack some of them.
 */
#include "character/animation/physics/dynamic_bone_physic_util.h"

#include "app/app_facade.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/appearance/character_util.h"
#include "character/model/model_nodes.h"
#include "character/model/skeleton_view.h"
#include "core/engine/transform_ex.h"
#include "core/text.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/skinned_mesh_renderer.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::DynamicBone
{

using Game::ComponentsBelow;
using Game::Search;

// Inclusive: 30000 is still looked up, 30001 is refused.
static constexpr int LastPhysiqueWithSettings = 30000;

// Gives null while there is no resource manager, so a non-null result also proves that the manager
// exists.
template <class T>
static Ref<T> Load(std::string_view path)
{
    return AppFacade::resManager ? AppFacade::resManager->LoadAsset<T>(path, -1) : nullptr;
}

// Past the end of the list the value stays as it is. With three bones and one `endLength`, only
// the first chain gets a new length.
template <class T>
static void TakeIfListed(T& value, const std::vector<T>& list, size_t index)
{
    if (index < list.size()) value = list[index];
}

// Loaded on first use and then held by the static reference. A failed load leaves it null, so the
// next call tries again.
Ref<DynamicBonePhysicData> DynamicBonePhysicUtil::GetDynamicBonePhysicData()
{
    static Ref<DynamicBonePhysicData> data;
    if (!data) data = Load<DynamicBonePhysicData>("Adapter/Prefabs/Character/DynamicBonePhysicSettingData.asset");
    return data;
}

bool DynamicBonePhysicUtil::IsDynamicBoneInRideWhiteList(int physicsID, int modelID)
{
    const auto data = GetDynamicBonePhysicData();
    return data && data->IsInRideWhiteList(physicsID, modelID);
}

Ref<DynamicBoneProperty> DynamicBonePhysicUtil::LoadPropertyByName(std::string_view name)
{
    return name.empty() ? nullptr : Load<DynamicBoneProperty>(Format("adapter/dynamic_bone_mat/{0}.dynamicboneprop", name));
}

Ref<DynamicBoneColliderData> DynamicBonePhysicUtil::LoadDynamicBoneColliderData(std::string_view name)
{
    return name.empty() ? nullptr : Load<DynamicBoneColliderData>(Format("{0}{1}.asset", COLLIDER_DATA_FOLDER, name));
}

// True means that an entry for the ids was found, even if no chain was there to change. One
// positive id is enough to search.
bool DynamicBonePhysicUtil::LoadDynamicBoneProperty(const Game::SkeletonView* skeletonView, Transform* editorTransform,
                                                    int physicID, int clothModelID, bool needUnSetData)
{
    if (physicID > LastPhysiqueWithSettings || (!skeletonView && !editorTransform) || (physicID < 1 && clothModelID < 1))
        return false;
    const auto data = GetDynamicBonePhysicData();
    const auto* setting = data ? data->GetClothPhysicData(physicID, clothModelID) : nullptr;
    if (!setting) return false;

    const auto findBone = [&](std::string_view name) {
        return skeletonView ? skeletonView->GetBone(name) : editorTransform->Indexed(name);
    };
    for (const DynamicBoneSinglePhysicSettingData& entry : setting->propertyArray) {
        Ref<DynamicBoneProperty> property = LoadPropertyByName(entry.materialPropertyInGame);
        // Without its property the whole entry is skipped, its lists included; later entries still
        // apply.
        if (!property) continue;
        for (size_t i = 0; i < entry.boneNames.size(); ++i) {
            const Ref<Transform> bone = findBone(entry.boneNames[i]);
            const auto chain = bone ? bone->gameObject().GetComponent<DynamicBoneBuiltin>() : nullptr;
            if (!chain) continue;
            chain->SetMaterialProperty(property.Get());
            // Must follow the call above: the chain is given the property first and is then left
            // with none.
            if (needUnSetData) chain->SetMaterialProperty(nullptr);
            TakeIfListed(chain->vituralParticleCount, entry.vituralParticleCounts, i);
            TakeIfListed(chain->horiVirtualDirection, entry.horiVirtualDirections, i);
            TakeIfListed(chain->horiVirtualCollisionType, entry.horiCollisionTypes, i);
            TakeIfListed(chain->horiVituralParticleWidth, entry.horiParticleWidths, i);
            TakeIfListed(chain->endLength, entry.endLength, i);
            TakeIfListed(chain->endOffset, entry.endOffset, i);
            const bool startsElsewhere = i < entry.avatarRoots.size() && !entry.avatarRoots[i].empty();
            // An empty or missing root name means the bone itself. A name that is not found leaves
            // the chain's root unchanged.
            if (const Ref<Transform> root = startsElsewhere ? findBone(entry.avatarRoots[i]) : bone) chain->root = root;
        }
        // Unloaded once per entry, after all of its bones. The manager is known to exist because
        // `property` was loaded through it.
        AppFacade::resManager->UnloadAsset(property, true, -1);
    }
    return true;
}

// Returns whether the outfit asks for link collision, not whether the setup worked.
bool DynamicBonePhysicUtil::SetupWhiteFashion(const Game::SkeletonView* skeletonView, DynamicBoneView& view, int physicID,
                                              int clothModelID)
{
    if (!skeletonView) return false;
    // Cleared before the ids are checked, so invalid ids still remove the previous outfit's
    // chains.
    view.ClearWhiteFashionDynamicBone();
    if (physicID < 1 && clothModelID < 1) return false;
    const auto data = GetDynamicBonePhysicData();
    if (!data) return false;

    // Set before the lookup: an outfit without an entry leaves the view with an enable list that
    // has no chains.
    view.SetHaveEnableList(true);
    const auto* outfit = data->GetClothEnableData(physicID, clothModelID);
    if (!outfit || !data->GetClothPhysicData(physicID, clothModelID)) return false;
    for (size_t i = 0; i < outfit->dynamicBones.size(); ++i) {
        // Created anew for each chain, so one without its own exclusions gets an empty list and
        // not the previous chain's.
        DynamicBoneExcludeBonesData excluded;
        TakeIfListed(excluded, outfit->excludeDatas, i);
        view.AddWhiteFashionDynamicBone(outfit->dynamicBones[i], std::move(excluded.excludeBones));
    }
    return outfit->enableLinkCollision && !outfit->dynamicBones.empty();
}

// An entry's name takes precedence over the default of the mapped physique. A mapped id of 3 gives
// `3_default`, or `3_default_UI` in the UI.
static std::string ColliderDataName(const DynamicBonePhysicData& data, int physicID, int clothModelID, int hairModelID,
                                    bool isInUI)
{
    if (const auto* setting = data.GetClothColliderData(physicID, clothModelID, hairModelID))
        return setting->colliderDataName + (isInUI ? "_UI" : "");
    const int mapped = Game::CharacterUtil::GetPhsyicMapID(physicID);
    return mapped < 1 ? "" : Format(isInUI ? "{0}_default_UI" : "{0}_default", mapped);
}

// Returns the name of the data in force, for the caller to pass back as `curColliderDataName`. An
// empty result means that no collider was changed.
std::string DynamicBonePhysicUtil::LoadDynamicBoneCollider(std::string_view curColliderDataName,
                                                           const Game::SkeletonView* skeletonView, Transform* editorTransform,
                                                           int physicID, int clothModelID, int hairModelID, bool isInUI)
{
    if (physicID > LastPhysiqueWithSettings || (!skeletonView && !editorTransform)) return {};
    if (physicID < 1 && clothModelID < 1 && hairModelID < 1) return {};
    const auto data = GetDynamicBonePhysicData();
    if (!data) return {};
    std::string name = ColliderDataName(*data, physicID, clothModelID, hairModelID, isInUI);
    // The same data is already applied, so loading and copying are skipped.
    if (name == curColliderDataName) return name;

    Ref<DynamicBoneColliderData> shapes = LoadDynamicBoneColliderData(name);
    // The UI variant is optional. `name` changes with the fallback, so the result tells which data
    // was really applied.
    if (!shapes && isInUI) {
        name = Replace(name, "_UI", "");
        shapes = LoadDynamicBoneColliderData(name);
    }
    if (!shapes) return {};
    for (size_t i = 0; i < shapes->boneNames.size(); ++i) {
        const std::string& boneName = shapes->boneNames[i];
        const Ref<Transform> bone =
            skeletonView ? skeletonView->GetBone(boneName) : TransformEx::FindRecursive(editorTransform, boneName);
        if (const auto collider = bone ? bone->gameObject().GetComponent<DynamicBoneCollider>() : nullptr)
            CopyDynamicBoneColliderData(*collider, *shapes, i);
    }
    AppFacade::resManager->UnloadAsset(shapes, true, -1);
    return name;
}

// Fields without a listed value keep what the collider had.
void DynamicBonePhysicUtil::CopyDynamicBoneColliderData(DynamicBoneCollider& target, const DynamicBoneColliderData& source,
                                                        size_t index)
{
    TakeIfListed(target.colliderType, source.colliderTypes, index);
    TakeIfListed(target.direction, source.directions, index);
    TakeIfListed(target.bound, source.bounds, index);
    TakeIfListed(target.center, source.centers, index);
    TakeIfListed(target.radius, source.radius, index);
    TakeIfListed(target.height, source.heights, index);
    TakeIfListed(target.radiusEnd, source.radiuEnds, index);
    if (index < source.enables.size()) target.SetEnabled(source.enables[index]);
    // Comes after the copies because it overrides them: a listed height of 0.3 becomes 0 if the
    // end radius is 0, and stays with one of 0.05.
    if (target.radiusEnd <= 0.001f) target.height = 0;
}

// Appends to both lists in step, so that an index means the same chain in each; it does not clear
// them. Only chains whose name is among the mesh's bones are taken.
void DynamicBonePhysicUtil::GetDynamicBoneEnableData(const Transform& loadSkeleton, const Transform& newSkeleton,
                                                     const SkinnedMeshRenderer& skinnedMesh,
                                                     std::vector<std::string>& enableNameList,
                                                     std::vector<DynamicBoneExcludeBonesData>& excludeDataList)
{
    std::set<std::string> skinned;
    for (const Ref<Transform>& bone : skinnedMesh.bones) {
        if (bone) skinned.insert(bone->name());
    }
    for (const auto& chain : ComponentsBelow<DynamicBoneBuiltin>(loadSkeleton.gameObject(), Search::Active)) {
        if (!skinned.contains(chain->name())) continue;
        enableNameList.push_back(chain->name());
        excludeDataList.push_back({GetDynamicBoneExcludeNames(chain->transform(), skinned)});
    }
    for (const auto& chain : ComponentsBelow<DynamicBoneBuiltin>(newSkeleton.gameObject(), Search::Active)) {
        // Chains of the new skeleton only fill gaps: a name already listed keeps its exclusions,
        // and an added one gets none.
        if (!skinned.contains(chain->name()) || std::ranges::count(enableNameList, chain->name()) > 0) continue;
        enableNameList.push_back(chain->name());
        excludeDataList.emplace_back();
    }
}

// Lists the nodes below a chain that the mesh does not use, except those close to the root.
std::vector<std::string> DynamicBonePhysicUtil::GetDynamicBoneExcludeNames(const Transform& dynamicboneRoot,
                                                                           const std::set<std::string>& boneNames)
{
    const auto isNearRoot = [&](const Transform* node) {
        // Checks the node, its parent and its grandparent. In a chain A, B, C, D with root A, C
        // still reaches A and is kept, while D stops at B and can be excluded. The comparison is
        // by name, not by identity.
        for (int level = 0; node && level < 3; ++level, node = node->parent()) {
            if (node->name() == dynamicboneRoot.name()) return true;
        }
        return false;
    };
    std::vector<std::string> names;
    for (const auto& node : ComponentsBelow<Transform>(dynamicboneRoot.gameObject(), Search::Active)) {
        if (!isNearRoot(node.Get()) && !boneNames.contains(node->name())) names.push_back(node->name());
    }
    return names;
}

}
