/*
 * Looks up bones by name in the body's skeleton first and then in those of attached pieces, using
 * a name index built on each root. Init builds the body's index and keeps the often used nodes;
 * Clear undoes this and forgets the pieces. Scale overrides apply to the body's bones only and
 * remember the former scale, so they must be undone while the root is still set. Listeners learn
 * through eventSkeletonChanged whether a skeleton was set or cleared.
 */
#include "character/model/skeleton_view.h"

#include "character/appearance/character_util.h"
#include "host/object/describe.h"

#include <algorithm>

namespace Draxen::Game
{

void SkeletonView::Init(Transform* root)
{
    skeletonRoot = root;
    // The lookups below read this index, so it has to be built first. The root must not be null.
    skeletonRoot->BuildNameIndex();
    headBnRoot = root->Indexed(HeadBonesRoot);
    headNode = root->Indexed(HEAD_NODE_NAME);
    rebornNode = root->Indexed(REBORN_BONE);
    footBottomNode = root->Indexed(FOOT_BOTTOM_NODE_NAME);
    hairCenterNode = root->Indexed(HAIR_CENTER_BONE_NAME);
    // Taken at once, before a clip can move the node.
    if (hairCenterNode) hairCenterAtRest = {hairCenterNode->localPosition(), hairCenterNode->localRotation()};
    hitBone = root->Indexed(HIT_BONE_1);
    // Skeletons name their spine differently; the second name is tried only if the first is
    // missing.
    if (!hitBone) hitBone = root->Indexed(HIT_BONE_2);

    RefreshEyeballDefaultRotation();
    subBoneTree.clear();
    eventSkeletonChanged.Raise(false);
}

void SkeletonView::Clear()
{
    // Comes first because restoring a scale looks the bone up through skeletonRoot and its index.
    ClearBoneScaleInfo();
    if (skeletonRoot) skeletonRoot->ClearNameIndex();
    for (const Ref<Transform>& skeleton : subBoneTree) {
        if (skeleton) skeleton->ClearNameIndex();
    }
    subBoneTree.clear();
    skeletonRoot = headNode = rebornNode = footBottomNode = nullptr;  // the others stay until the next skeleton
    eventSkeletonChanged.Raise(true);
}

Ref<Transform> SkeletonView::GetBone(std::string_view boneName) const
{
    // Without a body the attached pieces are not searched either.
    if (!skeletonRoot) return nullptr;
    // If body and piece both have a bone of this name, the body's wins; among pieces, the one
    // registered first.
    if (const Ref<Transform> bone = GetBoneInMainRoot(boneName)) return bone;
    for (const Ref<Transform>& skeleton : subBoneTree) {
        if (const Ref<Transform> bone = skeleton ? skeleton->Indexed(boneName) : nullptr) return bone;
    }
    return nullptr;
}

Ref<Transform> SkeletonView::GetNode(std::string_view name) const
{
    const Ref<Transform> bone = GetBone(name);
    // The hierarchy search is the fallback, so an indexed bone takes precedence over a later node
    // of the same name.
    return bone || !skeletonRoot ? bone : skeletonRoot->Find(name);
}

Ref<Transform> SkeletonView::GetBoneInMainRoot(std::string_view boneName) const
{
    return skeletonRoot ? skeletonRoot->Indexed(boneName) : nullptr;
}

Ref<Transform> SkeletonView::GetBoneInSpecificSubBone(Transform* subBoneTran, std::string_view boneName) const
{
    return IsRegistered(subBoneTran) ? subBoneTran->Indexed(boneName) : nullptr;
}

Ref<Transform> SkeletonView::GetEyeBallBone(bool isLeft) const
{
    return GetBone(isLeft ? CharacterUtil::BN_EYE_L : CharacterUtil::BN_EYE_R);
}

float SkeletonView::GetWingBoneDelta() const
{
    const Ref<Transform> back = GetBone(WING_BONE);
    // A bone found implies a root, since GetBone returns null without one. With the bone at height
    // 1.5 and the root at 0.2 the result is 1.3.
    return back ? back->position().y - skeletonRoot->position().y : 0;
}

bool SkeletonView::IsRegistered(Transform* skeleton) const
{
    return skeleton && std::ranges::find(subBoneTree, Ref(skeleton)) != subBoneTree.end();
}

void SkeletonView::RegisterSkeleton(Transform* skeleton)
{
    if (!skeleton) return;
    // Registering again adds no duplicate but still rebuilds the index and raises the event, which
    // suits a piece whose bones have changed.
    if (!IsRegistered(skeleton)) subBoneTree.push_back(skeleton);
    skeleton->BuildNameIndex();
    eventSkeletonChanged.Raise(false);
}

void SkeletonView::UnregisterSkeleton(Transform* skeleton)
{
    // The index is dropped only if the skeleton was registered. No event is raised here.
    if (skeleton && std::erase(subBoneTree, Ref(skeleton)) > 0) skeleton->ClearNameIndex();
}

void SkeletonView::RefreshEyeballDefaultRotation()
{
    const Ref<Transform> left = GetEyeBallBone(true), right = GetEyeBallBone(false);
    // Both eyes are needed; otherwise the former value, if there is one, stays.
    if (left && right) defaultEyeBallRotation = {left->localRotation(), right->localRotation()};
}

void SkeletonView::AddBoneScaleInfo(std::string_view boneName, float scale_x, float scale_y, float scale_z)
{
    const Ref<Transform> bone = GetBoneInMainRoot(boneName);
    if (!bone) return;
    // An existing entry is kept by emplace, so the first scale survives repeated overrides: after
    // 1, then 2, then 3, the saved value is still 1.
    boneScaleMap.emplace(boneName, bone->localScale());
    bone->SetLocalScale({scale_x, scale_y, scale_z});
}

void SkeletonView::RemoveBoneScaleInfo(std::string_view boneName)
{
    const auto saved = boneScaleMap.find(boneName);
    if (saved == boneScaleMap.end()) return;
    if (const Ref<Transform> bone = GetBoneInMainRoot(boneName)) bone->SetLocalScale(saved->second);
    // The entry goes even if its bone is no longer found, which lets ClearBoneScaleInfo's loop
    // end. That loop passes a view of this entry's key, so boneName must not be used after the
    // erase.
    boneScaleMap.erase(saved);
}

void SkeletonView::ClearBoneScaleInfo()
{
    while (!boneScaleMap.empty()) RemoveBoneScaleInfo(boneScaleMap.begin()->first);
}

void SkeletonView::Describe(TypeBuilder<SkeletonView>& t)
{
    t.Name("Draxen.Game.SkeletonView").Base<Shared>();
    t.Constructor<Transform*>();
    t.Method("GetBone", &SkeletonView::GetBone);
    t.Field("headNode", &SkeletonView::headNode);
    t.Field("skeletonRoot", &SkeletonView::skeletonRoot);
}

static const Registered<SkeletonView> registered;

}
