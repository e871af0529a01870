/*
 * Builds the sculpting rig on a head and resolves the face's data records into the transforms that
 * posing works with. Init instantiates a cached template at the head and binds handles,
 * constraints, expressions and eyes to it. Name lookups go through CheckDestroyIfTranIsNull, so
 * one missing node destroys the whole rig and leaves isInit false. ClearAvatar strips the rig and
 * DestroyView drops it, while the templates are shared by all views and stay until ClearAllCache.
 */
#include "character/face/sculpting/facial_adjust_view.h"

#include "app/app_facade.h"
#include "character/appearance/character_util.h"
#include "character/model/skeleton_view.h"
#include "core/game_log.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

namespace Draxen::Face
{

using Game::CharacterUtil;
using Manager::LoadSessionKey;

namespace
{

OrderedMap<int, Ref<GameObject>> loadAvatarDic;  // by physique key; a failed load stays as an empty entry

Ref<GameObject> AvatarTemplate(int physicId, int modelId)
{
    const int key = CharacterUtil::GetCharacterPhysiqueKey(physicId, modelId);
    const Ref<GameObject>* cached = loadAvatarDic.Find(key);
    // An empty reference that still has an id once held an object that is now gone, so it is
    // loaded again. One with id 0 is a failed load and is not retried.
    const bool endedWithRestart = cached && !*cached && cached->Id() != 0;
    if (cached && !endedWithRestart) return *cached;
    if (!AppFacade::resManager) return nullptr;

    // For physique 1 and model 2 the path ends in "1_2_avatar.prefab".
    const std::string path =
        Format("{0}{1}_{2}_avatar.prefab", CharacterUtil::GetCharacterPrefabPath(physicId), physicId, modelId);
    return loadAvatarDic[key] = AppFacade::resManager->LoadAsset<GameObject>(path, LoadSessionKey::InvalidKey);
}

}

void FacialAdjustView::Init(Transform* root, Game::SkeletonView* skeleton, int physicId, int modelId)
{
    if (!root) return GameLog::Warn("没有root, id = {0}", physicId);
    if (isInit || !CharacterUtil::IsPhysicIDPlayer(physicId) || !CharacterUtil::IsEnableFacialCustom(physicId, modelId)) return;

    skeletonRoot = root;
    skeletonView = skeleton;
    const Ref<GameObject> avatarTemplate = AvatarTemplate(physicId, modelId);
    const Ref<Transform> head = FindBone(CharacterUtil::BN_HEAD_ROOT_NAME);
    if (!head || !avatarTemplate) return;
    const Ref<FacialData> data = CharacterUtil::GetFacialData(physicId, modelId);
    if (!data) return;

    // The rig must exist before anything is bound, and BindAvatars must fill avatarDataDic before
    // constraints and expressions ask GetTranByBoneID for handles.
    CreateRig(avatarTemplate, *head);
    BindAvatars(*data);
    BindConstraints(*data, *head);
    BindExpressions(*data);
    BindEyeControllers();
    isInit = static_cast<bool>(rig);
}

void FacialAdjustView::CreateRig(const Ref<GameObject>& avatarTemplate, Transform& head)
{
    // After ClearAvatar the old rig still stands although isInit is false, so a second Init
    // arrives here with one to remove.
    DestroyAvatarGO();
    const Ref<GameObject> instance = Manager::ResourcesManager::ResInstantiate(avatarTemplate, head.parent(), false);
    instance->name = AVATAR_ROOT_NAME;
    rig = &instance->transform();
    rig->SetPositionAndRotation(head.position(), head.rotation());
    rig->SetLocalScale(Vector3::One);
    head.SetLocalScale(Vector3::One);
    RegisterRig();
}

void FacialAdjustView::BindAvatars(const FacialData& data)
{
    avatarDataDic.Clear();
    for (const FacialData::FacialAvatar& avatar : data.facialAvatarArray) {
        const Handle main{FindInRig(avatar.target), avatar.oriPos, avatar.oriRotation};
        const Handle mirror{avatar.r_target.empty() ? nullptr : FindInRig(avatar.r_target), avatar.r_OriPos,
                            avatar.r_OriRotation};
        // The first record of an id wins. An empty mirror name is allowed, while a named mirror
        // that can't be found ends the rig.
        avatarDataDic.TryAdd(avatar.avatarID, {main, mirror});
    }
}

void FacialAdjustView::BindConstraints(const FacialData& data, const Transform& head)
{
    constraintArray.clear();
    for (const FacialData::FacialConstraint& record : data.facialConstraintArray) {
        if (!rig) return;
        ConstraintData& constraint = constraintArray.emplace_back();
        const int child = record.targetChildID;
        // A negative child id means a lookup by name. Otherwise it is an index among the head's
        // children, and one past the end, such as 4 with four children, counts as a missing node.
        constraint.targetTran =
            child < 0 ? FindBone(record.target)
                      : CheckDestroyIfTranIsNull(child < head.childCount() ? head.Child(child) : nullptr, record.target);
        constraint.posConstraintList = InitConstraintTransform(record.posConstraintList, record.posConstrantIDArray);
        constraint.rotateConstraintList = record.rotateConstraintList.empty()
                                              ? constraint.posConstraintList
                                              : InitConstraintTransform(record.rotateConstraintList, {});
        for (const int id : record.scaleParentIDArray) constraint.scaleParentControlArray.push_back(GetTranByBoneID(id));
        constraint.posWeight = record.posWeight;
        constraint.rotateWeight = record.rotateWeight;
    }
}

/// A source that is given by its id is the handle's first child, if it has one.
FacialAdjustView::Nodes FacialAdjustView::InitConstraintTransform(const std::vector<std::string>& names,
                                                                  const std::vector<int>& ids)
{
    Nodes nodes(ids.empty() ? names.size() : ids.size());
    for (size_t i = 0; i < nodes.size(); ++i) {
        // With ids {122, 0} and names {"a", "b"}, entry 0 comes from the mirror of handle 12 and
        // entry 1 is the node "b". An unknown handle id leaves a null entry without ending the
        // rig.
        if (i < ids.size() && ids[i] > 0) {
            const Ref<Transform> handle = GetTranByBoneID(ids[i]);
            nodes[i] = handle && handle->childCount() > 0 ? handle->Child(0) : handle;
        } else if (i < names.size()) {
            nodes[i] = FindInRig(names[i]);
        }
    }
    return nodes;
}

void FacialAdjustView::BindExpressions(const FacialData& data)
{
    expressionArray.clear();
    for (const FacialData::FacialExpression& link : data.facialExpressionArray) {
        const std::vector<float>&factor = link.mulFloat, &offset = link.addFloat;
        if (factor.size() < 3 || offset.size() < 3) continue;
        expressionArray.push_back(
            {FindInRig(link.target),
             link.mulTargetAvatarID < 1 ? FindInRig(link.mulTarget) : GetTranByBoneID(link.mulTargetAvatarID),
             {factor[0], factor[1], factor[2]},
             {offset[0], offset[1], offset[2]}});
    }
}

void FacialAdjustView::BindEyeControllers()
{
    const auto bind = [this](std::string_view name) {
        const Ref<Transform> node = FindInRig(name);
        // The rest pose is taken now, before a record can have turned the eye.
        return node ? EyeController{node, LocalPose::Of(*node), {}} : EyeController();
    };
    eyeControllers = {bind("Eyeball_Rotate_L"), bind("Eyeball_Rotate_R")};
}

// ---- Finding nodes

/// Silent once an earlier miss has removed the rig.
Ref<Transform> FacialAdjustView::FindInRig(std::string_view name)
{
    return rig ? CheckDestroyIfTranIsNull(rig->Indexed(name), name) : nullptr;
}

Ref<Transform> FacialAdjustView::FindBone(std::string_view name)
{
    // The skeleton is asked first, so a rig node is returned only when no bone has the name.
    Ref<Transform> bone = skeletonView ? skeletonView->GetBone(name) : skeletonRoot->Indexed(name);
    if (!bone && rig) bone = rig->Indexed(name);
    return CheckDestroyIfTranIsNull(bone, name);
}

Ref<Transform> FacialAdjustView::CheckDestroyIfTranIsNull(const Ref<Transform>& node, std::string_view name)
{
    if (node) return node;
    GameLog::Error("错误，找不到对应的transform: {0}", name);
    DestroyAvatarGO();
    return nullptr;
}

Ref<Transform> FacialAdjustView::GetTranByBoneID(int id) const
{
    const AvatarData* avatar = avatarDataDic.Find(id / 10);
    if (!avatar) return nullptr;
    // The last digit picks the side: 120 is handle 12 itself and 122 its mirror. An unknown id
    // gives null without a log.
    return id % 10 == 0 ? avatar->main.tran : avatar->mirror.tran;
}

// ---- The rig's end

void FacialAdjustView::RegisterRig()
{
    // UnregisterRig makes the same choice, so skeletonView must not change while a rig is
    // registered.
    if (skeletonView)
        skeletonView->RegisterSkeleton(rig.Get());
    else
        rig->BuildNameIndex();
}

void FacialAdjustView::UnregisterRig()
{
    if (skeletonView)
        skeletonView->UnregisterSkeleton(rig.Get());
    else
        rig->ClearNameIndex();
}

void FacialAdjustView::ClearAvatar()
{
    if (!std::exchange(isInit, false) || !rig) return;
    // Collected first, because destroying children during the walk would change the list being
    // walked.
    std::vector<GameObject*> removed;
    for (const Transform* child : rig->children()) {
        if (!child->NameContains(EYE_BALL_GROUP_NAME)) {
            removed.push_back(&child->gameObject());
            continue;
        }
        for (const Transform* node : child->children()) {
            if (!node->NameContains(EYE_BALL_PTCON_NAME)) removed.push_back(&node->gameObject());
        }
    }
    for (GameObject* object : removed) DestroyNow(object);
    // Registering again renews the name lookup without the removed nodes.
    UnregisterRig();
    RegisterRig();
}

void FacialAdjustView::DestroyAvatarGO()
{
    isInit = false;
    if (!rig) return;
    // Needs the rig alive, so it comes before the destruction.
    UnregisterRig();
    DestroyNow(&std::exchange(rig, nullptr)->gameObject());
}

void FacialAdjustView::DestroyView()
{
    // Must precede the reset of skeletonView, or UnregisterRig would take the branch without a
    // skeleton and leave the rig registered there.
    DestroyAvatarGO();
    constraintArray.clear();
    expressionArray.clear();
    avatarDataDic.Clear();
    skeletonView = nullptr;
}

void FacialAdjustView::ClearAllCache()
{
    for (const auto& [key, avatarTemplate] : loadAvatarDic)
        CharacterUtil::ForceUnloadAsset(avatarTemplate, LoadSessionKey::InvalidKey);
    // This forgets failed loads too, so they get another try.
    loadAvatarDic.Clear();
}

}
