/*
 * Runs the cloth simulation of one body part: a root cloth on the part's object and further cloths
 * on cloned simulation objects. SetUp takes them over when a part is bound, BindBones ties their
 * skins to the part's bones, and Forget drops them when the part goes. RefreshClothSimEnable
 * decides from the soft cloth switch, the player and the detail level whether they run. The other
 * methods tune the materials, stability and colliders of the simulation cloths, which they fetch
 * through SimCloths on each call; the root cloth isn't among those.
 */
#include "character/model/body/part_cloth.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/appearance/character_util.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/body/avatar_part_model_loader.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace Draxen::Game
{

namespace
{

constexpr float MaterialBlendSeconds = 0.2f;
constexpr int StrongestStability = 2;

// The references are acquired before the cloth is marked dirty, so they are up to date when it is
// next processed.
void Rebuild(Cloth& cloth)
{
    cloth.AcquireReferences();
    cloth.MarkDirty();
}

template <class Collider>
bool IsOnBone(const Collider& collider, std::string_view boneName)
{
    // A collider without a transform belongs to no bone. DisableAllCubeColliders relies on this:
    // while its cubes are off, the methods that search by bone pass them over.
    return collider.transform && collider.boneName == boneName;
}

}

void PartCloth::SetUp(const SimObjects& cloned)
{
    const Ref<Cloth> root = part->modelObj->GetComponent<Cloth>();
    if (!root) return;
    // Nothing has been stored yet, so with soft cloth off the part is left without any cloth to
    // simulate and the later calls find empty lists.
    if (!enableSoftCloth()) return DestroyLater(root.Get());

    rootCloth = root;
    clothSimObjs = cloned;
    const ModelView& model = *part->modelView;
    for (const Ref<Cloth>& cloth : SimCloths()) {
        // These cloths are measured from the skeleton's root, whereas the root cloth below uses
        // its own transform.
        cloth->referenceRoot = model.skeletonView->skeletonRoot;
        Rebuild(*cloth);
    }
    // Waits until the simulation cloths are stored and rebuilt, and comes before the root cloth
    // is.
    if (model.rideFlyModel) model.rideFlyModel->AppendAllClothCollidersToBody();

    root->referenceRoot = &root->transform();
    Rebuild(*root);
    root->SetEnabled(false);
    root->SetEnabled(true);
}

// Reads the root bone's name from the template, because the clone's skin doesn't say which
// skeleton bone is meant. The bones are then swapped for those of the same name in the part's
// skin, which must therefore be bound already. It works on the list passed in, so it also serves
// when SetUp has kept nothing.
void PartCloth::BindBones(const SimObjects& cloned, const Transform& source) const
{
    const std::vector<Ref<Transform>>& partBones = part->skinnedMeshRenderer->bones;
    for (const Ref<GameObject>& simObj : cloned) {
        const auto skin = simObj->GetComponent<SkinnedMeshRenderer>();
        const Ref<Transform> original = source.Find(simObj->name);
        const auto originalSkin = original ? original->gameObject().GetComponent<SkinnedMeshRenderer>() : nullptr;
        if (!skin || !originalSkin || !originalSkin->rootBone) continue;
        const Ref<Transform> rootBone = part->modelView->skeletonView->GetBone(originalSkin->rootBone->name());
        // Without a matching root bone the skin is left wholly as it was, not half bound.
        if (!rootBone) continue;

        skin->rootBone = rootBone;
        for (Ref<Transform>& bone : skin->bones) {
            if (!bone) continue;
            const auto same = std::ranges::find_if(partBones, [&](const auto& b) { return b && b->NameEquals(bone->name()); });
            // A bone that the part's skin lacks stays the one it was.
            if (same != partBones.end()) bone = *same;
        }
    }
}

void PartCloth::Forget()
{
    rootCloth = nullptr;
    clothSimObjs.clear();
    cubeColliderCache.clear();
    // Equal indexes mean that no material change is pending for the next part.
    oldClothMatIndex = newClothMatIndex = 0;
}

// Builds a new list on each call and leaves out objects that are gone or carry no Cloth.
std::vector<Ref<Cloth>> PartCloth::SimCloths(std::string_view nameSuffix) const
{
    std::vector<Ref<Cloth>> cloths;
    for (const Ref<GameObject>& simObj : clothSimObjs) {
        if (!simObj || !simObj->NameEndsWith(nameSuffix)) continue;
        if (const auto cloth = simObj->GetComponent<Cloth>()) cloths.push_back(cloth);
    }
    return cloths;
}

bool PartCloth::enableSoftCloth()
{
    // The script is asked once and its answer is shared by the cloth of all parts.
    if (!softCloth) softCloth = AppFacade::instance().InvokeLua<bool>("clientUtils.checkEnableSoftCloth");
    return *softCloth;
}

void PartCloth::ForceSetWarpClothEnable(bool enable, bool forceSetToServerConfig, bool autoRefreshEnable)
{
    softCloth = enable;
    // Comes after the assignment, so it has the last word over `enable`.
    if (forceSetToServerConfig) ForgetSoftCloth();
    // Only this part is refreshed; others take up the shared switch when they are refreshed
    // themselves.
    if (autoRefreshEnable) RefreshClothSimEnable(false);
}

bool PartCloth::CheckClothSimEnable(bool ignoreMainPlayer) const
{
    // Near means HD or level 0. At any other level the cloth rests, even for the main player.
    const bool isNear = part->currentLODLevel == LODLevel::LODLevelHD || part->currentLODLevel == LODLevel::LODLevel0;
    return enableSoftCloth() && (ignoreMainPlayer || part->modelView->isMainPlayer) && isNear;
}

void PartCloth::RefreshClothSimEnable(bool oneFrameDelay)
{
    if (!part->modelView) return;
    const bool enable = CheckClothSimEnable(false);
    // Only switching on is put off by a frame; switching off takes effect at once.
    if (enable && oneFrameDelay)
        AppFacade::coroutineManager->BeginCoroutine(EnableSimclothOneFrame());
    else
        SetClothSimEnable(enable);
}

Routine PartCloth::EnableSimclothOneFrame()
{
    co_await NextFrame{};
    // The part or its model may have gone during the frame.
    if (part && part->modelView) SetClothSimEnable(true);
}

void PartCloth::SetClothSimEnable(bool enable)
{
    for (const Ref<GameObject>& simObj : clothSimObjs) {
        if (simObj) simObj->SetActive(enable);
    }
    if (rootCloth) {
        // A cloth that was off is rebuilt before it starts again, while one that is already
        // running isn't disturbed.
        if (enable && !rootCloth->enabled()) Rebuild(*rootCloth);
        rootCloth->SetEnabled(enable);
    }
    const auto& dynamicBones = part->modelView->dynamicBoneView;
    // Passes true when the cloth is off or the body has no root cloth, so the dynamic bones learn
    // whether a cloth is at work. Other parts don't report, as they would overrule the body's
    // answer.
    if (part->modelPart == ModelPart::Body && dynamicBones) dynamicBones->RefreshDynamicBoneStateByCloth(!enable || !rootCloth);
    for (const Ref<Material>& material : part->RuntimeMaterials())
        material->SetFloat(CharacterUtil::FUR_NORMAL_MAP_SWITCH, enable ? 1 : 0);
}

void PartCloth::SetClothMaterialByIndex(int index, bool autoUpdate, bool forceSetMat)
{
    newClothMatIndex = index;
    // Makes the comparison in UpdateClothMaterialByIndex fail: with old and new both 2, the
    // material would count as set already, but -1 against 2 applies it again.
    if (forceSetMat) oldClothMatIndex = -1;
    if (autoUpdate || forceSetMat) UpdateClothMaterialByIndex();
}

void PartCloth::UpdateClothMaterialByIndex()
{
    if (oldClothMatIndex == newClothMatIndex) return;
    // Stored before the loop, so an index that no cloth accepts isn't tried again on the next
    // call.
    oldClothMatIndex = newClothMatIndex;
    for (const Ref<Cloth>& cloth : SimCloths()) {
        // Each cloth is checked on its own: with 3 materials it takes 0 to 2, and one with fewer
        // keeps what it has.
        if (!cloth->physics || newClothMatIndex < 0 || newClothMatIndex >= cloth->physics->materialCount) continue;
        cloth->physics->activeMaterial = newClothMatIndex;
        cloth->physics->blendTime = MaterialBlendSeconds;
    }
}

void PartCloth::SetClothStableLevel(int level)
{
    // Only 0 to 2 are accepted; any other level changes nothing.
    if (level < 0 || level > StrongestStability) return;
    for (const Ref<Cloth>& cloth : SimCloths()) {
        if (cloth->physics) cloth->physics->stabilityLevel = level;
    }
}

void PartCloth::AppendAttachedColliders(std::span<const Ref<ClothCollider>> colliders)
{
    RemoveAttachedColliders(colliders);  // each counts once
    for (const Ref<Cloth>& cloth : SimCloths()) {
        if (cloth->physics) std::ranges::copy(colliders, std::back_inserter(cloth->physics->attachedColliders));
    }
}

void PartCloth::RemoveAttachedColliders(std::span<const Ref<ClothCollider>> colliders)
{
    for (const Ref<Cloth>& cloth : SimCloths()) {
        if (!cloth->physics) continue;
        for (const Ref<ClothCollider>& collider : colliders) std::erase(cloth->physics->attachedColliders, collider);
    }
}

void PartCloth::AdjustCubeColliderParamByBoneName(std::string_view boneName, Vector3 center, Vector3 size, Vector3 rotate,
                                                  float frictionScale, std::string_view simNodeNameSubfix)
{
    for (const Ref<Cloth>& cloth : SimCloths(simNodeNameSubfix)) {
        for (ClothCubeCollider& cube : cloth->cubeColliders) {
            if (!IsOnBone(cube, boneName)) continue;
            cube.center = center;
            cube.size = size;
            cube.rotation = rotate;
            cube.frictionScale = frictionScale;
        }
    }
}

void PartCloth::AdjustSphereColliderParamByBoneName(std::string_view boneName, Vector3 center, float radius, int priority,
                                                    float pinchRadius, std::string_view simNodeNameSubfix)
{
    for (const Ref<Cloth>& cloth : SimCloths(simNodeNameSubfix)) {
        for (size_t i = 0; i < cloth->sphereColliders.size(); ++i) {
            ClothSphereCollider& sphere = cloth->sphereColliders[i];
            if (!IsOnBone(sphere, boneName)) continue;
            const auto isThis = [&](const SavedSphere& saved) { return saved.cloth == cloth && saved.index == i; };
            // The values are saved only before the first change. If a radius goes from 0.1 to 0.2
            // and then to 0.3, the cache still holds 0.1. A sphere is known by its cloth and its
            // index, so the list mustn't be reordered while the cache is in use.
            if (std::ranges::none_of(sphereColliderCache, isThis)) sphereColliderCache.push_back({cloth, i, sphere});
            sphere.center = center;
            sphere.radius = radius;
            sphere.priority = priority;
            sphere.pinchRadius = pinchRadius;
        }
    }
}

void PartCloth::DisableColliderByBoneName(std::string_view boneName, std::string_view simNodeNameSubfix)
{
    for (const Ref<Cloth>& cloth : SimCloths(simNodeNameSubfix)) {
        for (ClothCubeCollider& cube : cloth->cubeColliders) {
            // Shrunk to nothing and not erased, which keeps the positions of the other colliders;
            // the saved spheres are found by theirs.
            if (IsOnBone(cube, boneName)) cube.size = Vector3::Zero;
        }
        for (ClothSphereCollider& sphere : cloth->sphereColliders) {
            if (IsOnBone(sphere, boneName)) sphere.radius = 0;
        }
    }
}

void PartCloth::DisableAllCubeColliders()
{
    // A second call in a row would find only empty transforms, so only the first one saves them.
    const bool isFirst = cubeColliderCache.empty();
    for (const Ref<Cloth>& cloth : SimCloths()) {
        SavedCubes saved{cloth, {}};
        for (ClothCubeCollider& cube : cloth->cubeColliders) saved.transforms.push_back(std::exchange(cube.transform, nullptr));
        if (isFirst) cubeColliderCache.push_back(std::move(saved));
    }
}

void PartCloth::RecoverAllCubeColliders()
{
    for (const auto& [cloth, transforms] : std::exchange(cubeColliderCache, {})) {
        // With fewer transforms saved than there are cubes now, the saved ones no longer match,
        // and that cloth is skipped.
        if (!cloth || transforms.size() < cloth->cubeColliders.size()) continue;
        for (size_t i = 0; i < cloth->cubeColliders.size(); ++i) cloth->cubeColliders[i].transform = transforms[i];
    }
}

void PartCloth::RecoverAllSphereColliders()
{
    // Puts back the whole collider and empties the cache, so the next adjustment saves afresh. A
    // cloth that is gone or an index past the end is skipped.
    for (const auto& [cloth, index, collider] : std::exchange(sphereColliderCache, {})) {
        if (cloth && index < cloth->sphereColliders.size()) cloth->sphereColliders[index] = collider;
    }
}

void PartCloth::RecoverAllSimObjWarpCloth()
{
    for (const Ref<Cloth>& cloth : SimCloths()) Rebuild(*cloth);
}

void PartCloth::CheckClothSimComponentAndRelocateColliders(Cloth& cloth) const
{
    for (ClothSphereCollider& sphere : cloth.sphereColliders) {
        // The bone is looked up by the name of the current transform, so a sphere on the
        // template's bone moves to its namesake on the skeleton.
        if (sphere.transform) sphere.transform = part->modelView->skeletonView->GetBone(sphere.transform->name());
    }
}

}
