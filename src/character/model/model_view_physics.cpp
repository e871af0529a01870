/*
 * Manages the dynamic bones of a model and the simulated cloth of its body and hair.
 * CreateDynamicBoneView builds the bone view from the skeleton and registers it with the manager;
 * pieces that bring their own bones come through the same method first, so the view is made when
 * it is first needed. Two conditions compete for the lower body: a carried character has those
 * bones switched off, and the cloth has its say after most switches. Nearly all calls do nothing
 * without a view, and most cloth calls do nothing unless the cloth is simulating.
 */
#include "character/model/model_view.h"

#include "app/app_facade.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/animation/physics/dynamic_physic_manager.h"
#include "character/appearance/character_util.h"
#include "character/appearance/npc_combine_view.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/part_cloth.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/lod_view.h"
#include "character/model/model_nodes.h"
#include "character/model/skeleton_view.h"
#include "entities/movable/movable_entity.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/skinned_mesh_renderer.h"

namespace Draxen::Game
{

using DynamicBone::DYNAMIC_BONE_TYPE;

// ---- The view of the dynamic bones

void ModelView::SetUsePhysic(bool dynamicBones, bool)
{
    // Allowing the bones doesn't create the view; a later CreateDynamicBoneView does. Forbidding
    // them destroys it at once.
    isCreatePhysicDynamicBone = dynamicBones;
    if (!dynamicBones) DestroyDynamicBoneView();
}

void ModelView::DestroyDynamicBoneView()
{
    // The member is emptied before the view is torn down, so anything that looks at it meanwhile
    // finds no view.
    if (const auto view = std::exchange(dynamicBoneView, nullptr)) view->DestroyView();
}

void ModelView::CreateDynamicBoneView(bool isForceCreate)
{
    const Ref<Manager::DynamicPhysicManager> manager = AppFacade::dynamicPhysicManager;
    // Returns at once for a view that is already initialised, so the methods that add bones can
    // call this each time. A view that exists but isn't initialised goes through the whole setup.
    if (!isCreatePhysicDynamicBone || (dynamicBoneView && dynamicBoneView->isInitiliaze)) return;
    if (!skeletonView || !skeletonView->skeletonRoot || !manager) return;

    const GameObject& skeleton = skeletonView->skeletonRoot->gameObject();
    const auto bones = ComponentsBelow<DynamicBoneBuiltin>(skeleton, Search::All);
    // Without bones there is nothing to simulate, so an old view is unregistered first and then
    // destroyed. A forced call goes on with an empty list, because the caller is about to add
    // bones of its own.
    if (bones.empty() && !isForceCreate) {
        manager->UnregistDynamicBone(instanceId());
        return DestroyDynamicBoneView();
    }
    if (!dynamicBoneView) dynamicBoneView = Make<DynamicBone::DynamicBoneView>();
    // A model without an entity ID is treated as one shown in the UI.
    const bool isInUI = showInUI || entityId == 0;
    dynamicBoneView->SetInUIState(isInUI);
    // The roots are set before Initialize, so that they are in place when it runs.
    SetDynamicBoneRenderRoots();
    dynamicBoneView->Initialize(modelRoot.Get(), bones, ComponentsBelow<DynamicBoneCollider>(skeleton, Search::All));
    // Comes after Initialize, once the view has the bones to switch off.
    if (IsCarried()) dynamicBoneView->SetDynamicBoneEnableByState(false, DYNAMIC_BONE_TYPE::LOWER_BODY);
    if (bodyModifyView) ScaleCollidersWithBody();
    DelayUpdateDynamicBoneState(DYNAMIC_BONE_TYPE::ALL);
    manager->RegistDynamicBone(instanceId(), dynamicBoneView.Get());
    const bool highCollision = manager->IsEnableDynamicBoneHighCollision();
    // Switching high collision off needs no budget, and the main player and UI models get it
    // regardless of the limit. Other models get it only while the manager has room for one more.
    if (!highCollision || isMainPlayer || isInUI || manager->CanCreateMoreDynamicBoneHighCollision())
        dynamicBoneView->SetHighCollision(highCollision);  // without a budget it keeps its setting until budgets are handed out

    // Comes after the setup, as LoadDynamicBoneProperty uses the view without a check. An NPC's
    // properties go by its physique and body; 0 is passed for the hair.
    if (const auto npc = npcCombineView ? npcCombineView->GetCurNPCData() : nullptr)
        LoadDynamicBoneProperty(npc->physicId, npc->bodyResID, 0);
    if (const auto owner = entity()) owner->RefreshBones();
}

void ModelView::SetDynamicBoneRenderRoots()
{
    const PhysiqueModelLoader& whole = *physiqueModel;
    // Three cases: a whole model with all three meshes gives each its own root, a model of parts
    // uses those loaded so far, and any other model has its root stand for the body.
    if (whole.faceSkinMesh && whole.bodySkinMesh && whole.hairSkinMesh) {
        dynamicBoneView->SetHeadTransform(&whole.faceSkinMesh->transform());
        dynamicBoneView->SetBodyTransform(&whole.bodySkinMesh->transform());
        dynamicBoneView->SetHairTransform(&whole.hairSkinMesh->transform());
    } else if (isMainPlayer || showInUI || bodyPartModel) {
        dynamicBoneView->SetNeedAllThreeTypeTransform(isInLoading);  // parts that still load bring theirs
        if (const auto face = GetFacePartSkinnedMeshRenderer()) dynamicBoneView->SetHeadTransform(&face->transform());
        // While parts are loading, a missing body is left open, as its loader will bring it. Once
        // loading is over, the model's root takes its place.
        if (const auto body = GetBodyPartSkinnedMeshRenderer())
            dynamicBoneView->SetBodyTransform(&body->transform());
        else if (!isInLoading)
            dynamicBoneView->SetBodyTransform(modelRoot.Get());
        if (hairPartModel && hairPartModel->modelObj) dynamicBoneView->SetHairTransform(&hairPartModel->modelObj->transform());
    } else {
        dynamicBoneView->SetBodyTransform(modelRoot.Get());
    }
}

void ModelView::LoadDynamicBoneProperty(int physique, int bodyId, int hairId)
{
    CharacterUtil::GetBodyModelIDAndSubID(physique, bodyId);
    dynamicBoneView->LoadDynamicBoneProperty(physique, bodyId, hairId, skeletonView.Get());
    // Again, as it depends on the outfit whether its chains rest on a mount.
    if (IsCarried()) dynamicBoneView->SetDynamicBoneEnableByState(false, DYNAMIC_BONE_TYPE::LOWER_BODY);
}

// ---- The bones that pieces bring

void ModelView::DelayUpdateDynamicBoneState(int type)
{
    if (!dynamicBoneView) return;
    // Used after bones of the given type have changed: their update is put off, then they get the
    // current level of detail, and the cloth decides about the lower body last.
    dynamicBoneView->DelayUpdateDynamicBone(true, type);
    dynamicBoneView->UpdateLODState(lodView->lodLevel, lodView->lodType, type);
    OnClothEnableChangeCallBack();
}

void ModelView::OnClothEnableChangeCallBack()
{
    // The switches below call this at their end, so that the cloth's setting for the lower body is
    // applied after theirs.
    if (dynamicBoneView) dynamicBoneView->SetDynamicBoneEnableByCloth(true, DYNAMIC_BONE_TYPE::LOWER_BODY);
}

void ModelView::UpdateHairDynamicBoneList(const std::vector<Ref<DynamicBoneBuiltin>>& bones)
{
    // Hair without bones is no reason to create a view.
    if (bones.empty()) return;
    // Forced, since the skeleton may have no bones of its own. The view can still be missing
    // afterwards, for example if physics is switched off or there is no manager, hence the check
    // on the next line.
    CreateDynamicBoneView(true);
    if (dynamicBoneView) dynamicBoneView->UpdateHairDynamicList(bones);
}

void ModelView::AddDyanmicBoneByType(DynamicBoneBuiltin* bone, int type)
{
    if (!bone) return;
    CreateDynamicBoneView(true);
    if (dynamicBoneView) dynamicBoneView->AddDynamicBoneToDic(bone, type);
}

void ModelView::AddDyanmicBoneByType(Transform* root, int type)
{
    if (!root) return;
    // Creates the view once before the loop, even if no bones are found below the root. The calls
    // in the loop try again, but return early as soon as the view is initialised.
    CreateDynamicBoneView(true);
    for (const auto& bone : ComponentsBelow<DynamicBoneBuiltin>(root->gameObject(), Search::All))
        AddDyanmicBoneByType(bone.Get(), type);
}

void ModelView::RemoveDynamicBoneFromDic(DynamicBoneBuiltin* bone, int type)
{
    // Unlike adding, removing never creates a view.
    if (bone && dynamicBoneView) dynamicBoneView->RemoveDynamicBoneFromDic(bone, type);
}

void ModelView::RelocateDynamicBoneCollider(Transform* root)
{
    DynamicBone::DynamicBoneView::RelocateDynamicBoneCollider(root, skeletonView->skeletonRoot.Get());
}

void ModelView::AddOrRemoveColliderToPhysic(Transform* root, bool isAdd)
{
    if (!dynamicBoneView) return;
    // Added and removed under the same type, so that a removal finds what was added.
    if (isAdd)
        dynamicBoneView->AddCollider(root, {DYNAMIC_BONE_TYPE::ADDON});
    else
        dynamicBoneView->RemoveCollider(root, {DYNAMIC_BONE_TYPE::ADDON});
}

// ---- Switches

void ModelView::SetDynamicBoneActiveWithQuality(bool isActive)
{
    // Enabling everything includes the lower body, so for a carried character it is switched off
    // again right after.
    if (dynamicBoneView) dynamicBoneView->SetAllDynamicBoneEnable(isActive);
    if (dynamicBoneView && isActive && IsCarried())
        dynamicBoneView->SetDynamicBoneEnableByState(false, DYNAMIC_BONE_TYPE::LOWER_BODY);
    OnClothEnableChangeCallBack();
}

void ModelView::SetDynamicBoneActiveWithQuality(bool isActive, int type)
{
    // Switches a single type, without the extra step for carried characters that the overload
    // above takes.
    if (dynamicBoneView) dynamicBoneView->SetDynamicBoneEnableByState(isActive, type);
    OnClothEnableChangeCallBack();
}

void ModelView::SetDynamicBoneActiveIgnoreQuality(bool isActive)
{
    if (dynamicBoneView) dynamicBoneView->SetDynamicBoneEnableIgnoreQuality(isActive);
    OnClothEnableChangeCallBack();
}

void ModelView::SetDynamicBoneHairActive(bool isActive)
{
    // Hair doesn't affect the lower body, so the cloth isn't asked afterwards.
    if (dynamicBoneView) dynamicBoneView->SetDynamicBoneEnableByState(isActive, DYNAMIC_BONE_TYPE::HAIR);
}

void ModelView::SetDynamicBoneInWater(bool inWater)
{
    if (dynamicBoneView) dynamicBoneView->SetInWater(inWater, false);
}

void ModelView::SetDynamicBoneInDance(bool inDance)
{
    if (dynamicBoneView) dynamicBoneView->SetInDance(inDance);
}

void ModelView::SetDynamicBoneForceLinkeCollision(bool enable)
{
    if (dynamicBoneView) dynamicBoneView->SetEnableLinkCollision(enable);
}

void ModelView::SetDynamicBoneSkipFrame(int skipFrame)
{
    // OnLODChanged also sets this from the level of detail, so a value set elsewhere may last only
    // until the next level change.
    if (dynamicBoneView) dynamicBoneView->SetAllDynamicBoneSkipFrame(skipFrame);
}

void ModelView::SetAllDynamicBoneGlobalWindEnable(bool enable)
{
    // Both ends are included, so the types must be consecutive numbers with TYPE_END as the last
    // one to switch.
    for (int type = DYNAMIC_BONE_TYPE::TYPE_START; type <= DYNAMIC_BONE_TYPE::TYPE_END; ++type)
        SetDynamicBoneGlobalWindEnable(enable, type);
}

void ModelView::SetDynamicBoneGlobalWindEnable(bool enable, int type)
{
    if (dynamicBoneView) dynamicBoneView->SetDynamicBoneGlobalWindEnableByType(enable, type);
}

void ModelView::ResetDynamicSimulation()
{
    // Only puts off the update of all bones; unlike DelayUpdateDynamicBoneState, it leaves their
    // level and the cloth's setting alone.
    if (dynamicBoneView) dynamicBoneView->DelayUpdateDynamicBone(true, DYNAMIC_BONE_TYPE::ALL);
}

// ---- Cloth

static PartCloth* SimulatedCloth(const Held<AvatarPartModelLoader>& part, bool ignoreMainplayerCheck)
{
    // Folds two cases into one null result, a part that isn't there and a cloth that isn't
    // simulating, so callers need a single test. The part keeps ownership of the cloth, and a
    // loaded part is expected to have one.
    return part && part->cloth->CheckClothSimEnable(ignoreMainplayerCheck) ? part->cloth.Get() : nullptr;
}

void ModelView::ForceSetWarpClothEnable(bool enable, bool forceSetToServerConfig, bool autoRefresh)
{
    // Goes straight to the cloth and not through SimulatedCloth, because a cloth that is off must
    // be reachable to be switched on.
    if (bodyPartModel) bodyPartModel->cloth->ForceSetWarpClothEnable(enable, forceSetToServerConfig, autoRefresh);
    if (hairPartModel) hairPartModel->cloth->ForceSetWarpClothEnable(enable, forceSetToServerConfig, autoRefresh);
}

void ModelView::SetWarpClothMaterialByIndex(int index, bool ignoreMainplayerCheck, bool autoUpdate, bool forceSetMat)
{
    // Body and hair are tested separately, so one can take the material while the other isn't
    // simulating.
    if (PartCloth* body = SimulatedCloth(bodyPartModel, ignoreMainplayerCheck))
        body->SetClothMaterialByIndex(index, autoUpdate, forceSetMat);
    if (PartCloth* hair = SimulatedCloth(hairPartModel, ignoreMainplayerCheck))
        hair->SetClothMaterialByIndex(index, autoUpdate, forceSetMat);
}

void ModelView::SetWarpClothStableLevel(int level, bool ignoreMainplayerCheck)
{
    if (PartCloth* body = SimulatedCloth(bodyPartModel, ignoreMainplayerCheck)) body->SetClothStableLevel(level);
    if (PartCloth* hair = SimulatedCloth(hairPartModel, ignoreMainplayerCheck)) hair->SetClothStableLevel(level);
}

void ModelView::AdjustCubeColliderParamByBoneName(std::string_view boneName, Vector3 center, Vector3 size, Vector3 rotate,
                                                  float frictionScale, std::string_view simName, bool ignoreMainplayerCheck)
{
    // Colliders are adjusted on the body's cloth only; the hair's cloth keeps its own. This holds
    // for all collider methods from here on.
    if (PartCloth* body = SimulatedCloth(bodyPartModel, ignoreMainplayerCheck))
        body->AdjustCubeColliderParamByBoneName(boneName, center, size, rotate, frictionScale, simName);
}

void ModelView::AdjustSphereColliderParamByBoneName(std::string_view boneName, Vector3 center, float radius, int priority,
                                                    float pinchRadius, std::string_view simName, bool ignoreMainplayerCheck)
{
    if (PartCloth* body = SimulatedCloth(bodyPartModel, ignoreMainplayerCheck))
        body->AdjustSphereColliderParamByBoneName(boneName, center, radius, priority, pinchRadius, simName);
}

void ModelView::DisableColliderByBoneName(std::string_view boneName, std::string_view simName, bool ignoreMainplayerCheck)
{
    // If the body isn't simulating, the request is dropped, not saved for when it starts.
    if (PartCloth* body = SimulatedCloth(bodyPartModel, ignoreMainplayerCheck))
        body->DisableColliderByBoneName(boneName, simName);
}

void ModelView::DisableAllCubeColliders(bool ignoreMainplayerCheck)
{
    if (PartCloth* body = SimulatedCloth(bodyPartModel, ignoreMainplayerCheck)) body->DisableAllCubeColliders();
}

void ModelView::RecoverAllCubeColliders(bool ignoreMainplayerCheck)
{
    // Like the disabling call, this reaches the cloth only while it passes the simulation check,
    // so both should be made with the same ignoreMainplayerCheck.
    if (PartCloth* body = SimulatedCloth(bodyPartModel, ignoreMainplayerCheck)) body->RecoverAllCubeColliders();
}

void ModelView::RecoverAllSphereColliders(bool ignoreMainplayerCheck)
{
    if (PartCloth* body = SimulatedCloth(bodyPartModel, ignoreMainplayerCheck)) body->RecoverAllSphereColliders();
}

void ModelView::RecoverAllSimObjWarpCloth(bool ignoreMainplayerCheck)
{
    // Leaves the hair's simulation as it is, unlike ForceSetWarpClothEnable, which reaches both
    // parts.
    if (PartCloth* body = SimulatedCloth(bodyPartModel, ignoreMainplayerCheck)) body->RecoverAllSimObjWarpCloth();
}

}
