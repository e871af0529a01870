/*
 * Gives the skeleton the extra bones that a part's mesh needs and takes them away again.
 * AddBoneToSkeleton clears the last part's bones, then picks a way by key: hair with its own root
 * brings its whole tree, other hair gets a copy of the hair centre, a face brings its eyeballs,
 * and the remaining bones come from a configured list. Each cloned root passes through Add, which
 * records it and registers it with the skeleton. ClearPreAddTransformList undoes just what was
 * recorded, so a bone added by another path would outlive its part.
 */
#include "character/model/body/part_bones.h"

#include "character/animation/physics/dynamic_bone_type.h"
#include "character/appearance/character_data.h"
#include "character/appearance/character_util.h"
#include "character/model/body/part_tasks.h"
#include "character/model/lod_view.h"
#include "character/model/model_nodes.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/engine/transform_ex.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/skinned_mesh_renderer.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Game
{

using DynamicBone::DYNAMIC_BONE_TYPE;

namespace
{

constexpr std::string_view HairRootName = CharacterUtil::BN_HAIR_ROOT_NAME;

// The name is set by hand because bones are matched by name later on, and a copy under another
// name wouldn't be found.
Transform& CloneNode(Transform& source, Transform* parent, bool keepWorld, std::string_view name)
{
    const auto copy = Manager::ResourcesManager::ResInstantiate(Ref(&source.gameObject()), parent, keepWorld);
    copy->name = name;
    return copy->transform();
}

/// Removes from the copy of a bone what was attached to the original: ornaments and effects.
void RemoveGuests(Transform& copy, const Transform& original, const SkeletonView& skeleton)
{
    // Copy and original are walked in step by index, which holds only while their children line
    // up. Going backwards keeps it so: of children 0, 1 and 2, removing the copy's 1 leaves 0
    // where it was.
    for (int i = original.childCount() - 1; i >= 0; --i) {
        const Transform& child = *original.Child(i);
        // Compares the object and not just the name, so an ornament that shares a bone's name
        // still counts as a guest.
        if (skeleton.GetBoneInMainRoot(child.name()).Get() == &child)
            RemoveGuests(*copy.Child(i), child, skeleton);
        else
            DetachAndDestroy(*copy.Child(i));
    }
}

// Null means that nothing is configured, be it the data, the physique or the model, and the caller
// then adds no bones. The last branch stands for the beard, because only hair, body and beard are
// sent here.
const CharacterData::PrefabSkeletonData* ConfiguredBones(const AvatarPartModelLoadTask& task, LODType lodType)
{
    const Ref<CharacterData> data = CharacterUtil::GetCharacterData();
    if (!data) return nullptr;
    const auto& configs = data->additionBoneConfig;
    const auto config = std::ranges::find(configs, task.physiqueId, &CharacterData::AdditionBoneByPhysiqueIdData::physiqueId);
    if (config == configs.end()) return nullptr;
    if (task.key == "hair") return config->GetHairSkeletonData(task.modelId, lodType == LODType::HDLod);
    return task.key == "body" ? config->GetBodySkeletonData(task.modelId) : config->GetBeardSkeletonData(task.modelId);
}

}

bool PartBones::AddBoneToSkeleton(ModelView& model, const AvatarPartModelLoadTask& task, const SkinnedMeshRenderer& sourceSkin,
                                  SkinnedMeshRenderer& skin)
{
    // Done before any check, so the old part's bones go even when the new one adds none.
    ClearPreAddTransformList(model);
    if (!model.skeletonView->skeletonRoot) return false;

    if (task.key == "hair" && model.skeletonView->hairCenterNode) {
        const Ref<Transform> root = sourceSkin.rootBone;
        // A root without children has no bones to bring, so such hair is handled like hair without
        // a root.
        if (root && root->NameContains(HairRootName) && root->childCount() > 0) {
            AddOwnHairBones(model, *root, skin);
            return true;
        }
        // Falls through to the configured bones and returns false, which makes the caller bind
        // what is left to the skeleton.
        AddHairCenter(model, skin);
    }
    if (task.key == "face")
        AddFaceBones(model, task.modelObj->transform());
    else if (task.key == "hair" || task.key == "body" || task.key == "beard")
        AddConfiguredBones(model, task, skin);
    return false;
}

void PartBones::AddOwnHairBones(ModelView& model, Transform& sourceRoot, SkinnedMeshRenderer& skin)
{
    Transform& center = *model.skeletonView->hairCenterNode;
    Transform& root = CloneNode(sourceRoot, &center, true, sourceRoot.name());
    // The clone was placed by its world pose, so it is reset here to sit exactly on the hair
    // centre.
    TransformEx::ResetValue(root);

    // The hair's own colliders only stood in for those of the skeleton.
    model.RelocateDynamicBoneCollider(&root);
    // Must follow the relocation above, as it destroys the colliders that the hair's chains came
    // with.
    for (const auto& collider : ComponentsBelow<DynamicBoneCollider>(root.gameObject(), Search::Active))
        DetachAndDestroy(collider->transform());
    skin.rootBone = &root;
    AddHairRoot(model, root, skin);
}

// Makes a hair root for hair that has none, by cloning the skeleton's hair centre next to the
// original.
void PartBones::AddHairCenter(ModelView& model, SkinnedMeshRenderer& skin)
{
    Transform& center = *model.skeletonView->hairCenterNode;
    Transform& root = CloneNode(center, center.parent(), true, HairRootName);
    // The centre may be moved by an animation right now, so the copy takes the stored rest pose
    // and not the current one.
    root.SetLocalPosition(model.skeletonView->hairCenterAtRest.first);
    root.SetLocalRotation(model.skeletonView->hairCenterAtRest.second);
    root.SetLocalScale(Vector3::One);
    RemoveGuests(root, center, *model.skeletonView);
    model.RelocateDynamicBoneCollider(&root);
    // Only a skin that was rooted at a bone of this very name is moved over; others keep their
    // root.
    if (skin.rootBone && skin.rootBone->NameEquals(HairRootName)) skin.rootBone = &root;
    AddHairRoot(model, root, skin);
}

// The shared end of both hair paths. The assignment to chains loses nothing, since
// AddBoneToSkeleton has emptied the list, but it must run before AddConfiguredBones appends to it.
void PartBones::AddHairRoot(ModelView& model, Transform& root, SkinnedMeshRenderer& skin)
{
    Add(model, root);
    skin.RebindBones(root);
    chains = ComponentsBelow<DynamicBoneBuiltin>(root.gameObject(), Search::All);
    model.UpdateHairDynamicBoneList(chains);
}

void PartBones::AddFaceBones(ModelView& model, Transform& source)
{
    const SkeletonView& skeleton = *model.skeletonView;
    const Ref<Transform> sourceHead = source.Indexed(SkeletonView::HeadBonesRoot);
    // The head's existing bones take over the values of the new face; only the eyeballs are
    // cloned.
    if (sourceHead && skeleton.headBnRoot) skeleton.headBnRoot->CopySameNamed(*sourceHead);

    const Ref<Transform> eyes[] = {source.Indexed("Avatar_Eye_Eyeball_L"), source.Indexed("Avatar_Eye_Eyeball_R")};
    const Ref<Transform> head = skeleton.GetBoneInMainRoot(SkeletonView::HEAD_BONE_NAME);
    // Both eyes or none: with one missing, neither is added.
    if (!eyes[0] || !eyes[1] || !head) return;
    for (const Ref<Transform>& eye : eyes) Add(model, CloneNode(*eye, head.Get(), false, eye->name()));
}

void PartBones::AddConfiguredBones(ModelView& model, const AvatarPartModelLoadTask& task, SkinnedMeshRenderer& skin)
{
    const CharacterData::PrefabSkeletonData* bones = ConfiguredBones(task, model.lodView->lodType);
    if (!bones) return;

    Transform& source = task.modelObj->transform();
    source.BuildNameIndex();
    // The five lists are read side by side, so the shortest one sets the limit: with four names
    // but three scales, the fourth bone is left out.
    const size_t count = std::min({bones->tranName.size(), bones->parentName.size(), bones->localPos.size(),
                                   bones->localRotate.size(), bones->localScale.size()});
    for (size_t i = 0; i < count; ++i) {
        const std::string& name = bones->tranName[i];
        // A name listed twice, or one already added as the hair root, would otherwise be cloned
        // again.
        if (std::ranges::any_of(added, [&](const Ref<Transform>& bone) { return bone && bone->NameEquals(name); })) continue;
        const Ref<Transform> parent = model.skeletonView->GetBone(bones->parentName[i]);
        const Ref<Transform> original = source.Indexed(name);
        // An entry without a parent on the skeleton or an original in the template is passed over,
        // and the others still apply.
        if (!parent || !original) continue;

        Transform& bone = CloneNode(*original, parent.Get(), true, name);
        model.RelocateDynamicBoneCollider(&bone);
        AddChain(model, task.key, bone);
        // The configured pose replaces the one that the clone brought along from the template.
        bone.SetLocalPosition(bones->localPos[i]);
        bone.SetLocalRotation(bones->localRotate[i]);
        bone.SetLocalScale(bones->localScale[i]);
        Add(model, bone);
        skin.RebindBones(bone);
    }
    // The index is needed only for the lookups in the loop. The early return above comes before it
    // is built, so nothing is left to clear there.
    source.ClearNameIndex();
}

void PartBones::AddChain(ModelView& model, std::string_view key, const Transform& bone)
{
    const auto found = ComponentsBelow<DynamicBoneBuiltin>(bone.gameObject(), Search::Active);
    if (found.empty()) return;

    // Only the first chain found below the bone is registered and remembered.
    const Ref<DynamicBoneBuiltin> chain = found.front();
    // A beard ends as HEAD. For the body the chain's name decides: one that contains "Pelvis" is
    // LOWER_BODY, any other UPPER_BODY.
    int type = key == "hair" ? DYNAMIC_BONE_TYPE::HAIR : DYNAMIC_BONE_TYPE::HEAD;
    if (key == "body") type = chain->NameContains("Pelvis") ? DYNAMIC_BONE_TYPE::LOWER_BODY : DYNAMIC_BONE_TYPE::UPPER_BODY;
    model.AddDyanmicBoneByType(chain.Get(), type);
    chains.push_back(chain);
}

void PartBones::Add(ModelView& model, Transform& bone)
{
    added.push_back(&bone);
    model.skeletonView->RegisterSkeleton(&bone);
}

void PartBones::ClearPreAddTransformList(ModelView& model)
{
    // The list is emptied before the loop, so a second call finds nothing to do. Bones that have
    // been destroyed meanwhile are skipped, the others are unregistered before they are destroyed.
    for (const Ref<Transform>& bone : std::exchange(added, {})) {
        if (!bone) continue;
        model.skeletonView->UnregisterSkeleton(bone.Get());
        DetachAndDestroy(*bone);
    }
    // The type of a chain isn't remembered, so it is removed from all types.
    for (const auto& chain : std::exchange(chains, {})) model.RemoveDynamicBoneFromDic(chain.Get(), DYNAMIC_BONE_TYPE::ALL);
}

}
