/*
 * Places effect instances in the world, on the camera, on a character or between two link ends,
 * and moves those that must follow something. The table in EffectMount::Of decides for each mount
 * type which parent is used and what is followed: UpdateEffectTransform mounts by it, and
 * FollowMount then keeps the instance in place. A model rebuild is framed by OnChangeModelBegin,
 * which takes effects off the bones and hangs them on posSyncTransform, and OnChangeModelEnd,
 * which looks the bones up again and binds the effects to them.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/model/attachments/secondary_weapon_view.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/engine/transform_ex.h"
#include "core/game_log.h"
#include "core/text.h"
#include "effects/components/screen/screen_effect_auto_adjust.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "entities/movable/movable_entity.h"
#include "entities/records/effect_item_info.h"
#include "host/physics/collision_scene.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Game
{

using Entites::EffectItemInfo;
using Follows = EffectMount::Follows;
using Parent = EffectMount::Parent;
namespace EffectMemId = Entites::EffectMemId;

const EffectMount& EffectMount::Of(EffectMountType type)
{
    // The enum value is the row number, so the rows must stay in the order of the enumerators, and
    // a new mount type needs its row at the matching place.
    static constexpr EffectMount mounts[] = {
        // parent, follows each frame, hidden in a rebuild, takes the skill's direction
        {Parent::OwnerRoot, Follows::Nothing, false, true},           // Local
        {Parent::Node, Follows::Nothing, true, true},                 // FollowBone
        {Parent::PositionRoot, Follows::Nothing, true, true},         // FollowPosition
        {Parent::Provider, Follows::Nothing, true, true},             // FollowPositionAndRotation
        {Parent::WorldRoot, Follows::Nothing, false, false},          // World
        {Parent::Camera, Follows::View, false, false},                // Camera
        {Parent::PositionRoot, Follows::BoneHeight, false, true},     // FollowBoneHeight
        {Parent::OwnerRoot, Follows::LinkEnds, false, false},         // Link
        {Parent::PositionRoot, Follows::CenterHeight, false, false},  // FollowCenter
        {Parent::OwnerRoot, Follows::Tail, false, false},             // FollowTail
        {Parent::Provider, Follows::BoneHeight, false, false},        // FollowRotationAndBoneHeight
        {Parent::Node, Follows::BonePosition, true, true},            // FollowBonePosition
    };
    static constexpr EffectMount unknown{Parent::Node, Follows::Nothing, false, false};
    // A negative value becomes a huge one in this cast, so the single check below catches it as
    // well. With 12 rows, 11 is the last that has its own; 12 and above get the unknown row.
    const auto row = static_cast<size_t>(type);
    return row < std::size(mounts) ? mounts[row] : unknown;
}

static bool IsOnBone(EffectMountType type)
{
    // These are the two rows with Parent::Node. The unknown row has that parent too, but such a
    // type does not count as on a bone here.
    return type == EffectMountType::FollowBone || type == EffectMountType::FollowBonePosition;
}

// ---- Mounting

void EffectGenerator::UpdateEffectTransform(EffectData& effect)
{
    const EffectMount& mount = EffectMount::Of(effect.mountType);
    Transform& instance = *effect.effectTrans;
    if (mount.parent == Parent::WorldRoot) return UpdateEffectTransformAtPosition(*effect.effectInfo, instance);
    if (mount.parent == Parent::Camera) return UpdateEffectTransformOnCamera(*effect.effectInfo, instance);
    if (mount.follows != Follows::LinkEnds && mount.follows != Follows::Tail) return UpdateEffectTransformOnCharacter(effect);

    // The link's ends and lengths must be set before FollowMount, which stretches the instance
    // with them at once.
    if (mount.follows == Follows::LinkEnds) BindLink(effect);
    // As a sibling of positionRoot, the instance is not carried along by the owner's movement;
    // FollowMount alone places it.
    if (positionRoot) instance.SetParent(positionRoot->parent(), false);
    FollowMount(effect);
}

void EffectGenerator::UpdateEffectTransformAtPosition(const EffectItemInfo& info, Transform& instance) const
{
    // Position and rotation are tested separately, so an effect can appear where the owner stands
    // and still have a rotation of its own.
    const auto takesOwners = [&](Vector3 given) { return given == EffectItemInfo::IVALID_POS_OR_ROTATITON && posSyncTransform; };
    instance.SetParent(AppFacade::effectManager->worldEffectRoot.Get(), false);
    instance.SetPositionAndRotation(takesOwners(info.position) ? posSyncTransform->position() : info.position,
                                    takesOwners(info.rotation) ? posSyncTransform->rotation() : Quaternion::Euler(info.rotation));
    instance.SetLocalScale(info.scale);
}

void EffectGenerator::UpdateEffectTransformOnCamera(const EffectItemInfo& info, Transform& instance)
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (camera) instance.SetParent(&camera->transform(), false);
    instance.SetLocalEulerAngles(info.rotation);
    // A fitted effect doesn't take the record's position and scale. FollowMount repeats the fit
    // later under the same flag.
    if (camera && info.Flag(EffectMemId::screenAutoAdjust)) return ScreenEffectAutoAdjust::FitToView(instance, *camera);
    instance.SetLocalPosition(info.position);
    instance.SetLocalScale(info.scale);
}

Ref<Transform> EffectGenerator::FindBone(std::string_view bone, const EffectItemInfo* effect) const
{
    constexpr int OfSkeleton = -1, FirstWeapon = 1000, LastWeapon = 1999;
    if (!effect) return nullptr;
    // The id tells where to look: -1 is the skeleton, 1000 to 1999 are weapons, and other values
    // are decorations. An id of 1002 asks for weapon 2.
    const int appearanceId = effect->Int(EffectMemId::appearanceId);
    if (appearanceId >= FirstWeapon && appearanceId <= LastWeapon) {
        const Ref<Transform> weapon = modelView ? modelView->GetWeaponTransform(appearanceId - FirstWeapon) : nullptr;
        // For a weapon, an empty bone name means the weapon itself. For the skeleton and
        // decorations it finds nothing.
        return !weapon || bone.empty() ? weapon : TransformEx::FindRecursive(weapon.Get(), bone);
    }
    if (bone.empty() || !skeletonView) return nullptr;
    if (appearanceId == OfSkeleton) return skeletonView->GetBone(bone);
    const Ref<Transform> decoration = modelView ? modelView->GetDecorationTransform(appearanceId) : nullptr;
    return decoration ? skeletonView->GetBoneInSpecificSubBone(decoration.Get(), bone) : nullptr;
}

static Ref<Transform> FindInAddons(const ModelView& model, std::string_view bone)
{
    // When several addons have a bone of this name, the lowest slot wins.
    for (int slot = 0; slot < model.GetAddonCount(); ++slot) {
        const Ref<Transform> addon = model.GetAddonTrans(slot);
        if (const auto found = addon ? TransformEx::FindRecursive(addon.Get(), bone) : nullptr) return found;
    }
    return nullptr;
}

Ref<Transform> EffectGenerator::FindAttachmentNode(EffectData& effect) const
{
    const EffectItemInfo& info = *effect.effectInfo;
    // Null tells the callers to use posSyncTransform instead of a node.
    if (!skeletonView || info.Flag(EffectMemId::useHitBone)) return nullptr;
    if (info.useRideTrans) return info.rideTrans;

    const bool isOnRide = info.Flag(EffectMemId::flyRideAppendEffect);
    if (isOnRide || info.Flag(EffectMemId::addonAppendEffect)) {
        if (info.bone.empty()) return nullptr;
        Ref<Transform> found;
        if (modelView && !isOnRide)
            found = FindInAddons(*modelView, info.bone);
        else if (const auto ride = modelView ? modelView->GetFlyRideTransform() : nullptr)
            found = skeletonView->GetBoneInSpecificSubBone(ride.Get(), info.bone);
        // A bone that the addon or ride doesn't have is looked up once more in the way of ordinary
        // effects, by the record's appearanceId.
        return found ? found : FindBone(info.bone, &info);
    }

    const Ref<Transform> bone = FindBone(info.bone, &info);
    effect.posSyncBone = bone;  // null when it was taken off, since others may wear it now
    if (!bone || effect.mountType != EffectMountType::FollowBonePosition) return bone;
    // This mount type takes the bone's position but not its rotation. The instance therefore hangs
    // on the bone's parent, and FollowMount copies the position from posSyncBone. A bone without a
    // parent serves as the node itself.
    return bone->parent() ? bone->parent() : bone;
}

static void TurnOnCharacter(EffectData& effect)
{
    EffectItemInfo& info = *effect.effectInfo;
    Transform& instance = *effect.effectTrans;
    const bool facesSource = info.Flag(EffectMemId::faceToSource);
    if (facesSource) {
        // Otherwise AdjustSkillYDir would replace the facing set here with an angle based on
        // recordRotation.
        effect.needAdjustYDir = false;
        // With the source at the instance's own height, LookAt turns it about the vertical axis
        // and doesn't tilt it. The changed height stays in the record.
        info.sourcePosition.y = instance.position().y;
        instance.LookAt(info.sourcePosition);
    }
    if (info.rotation != Vector3::Zero)
        instance.SetLocalEulerAngles(facesSource ? instance.localEulerAngles() + info.rotation : info.rotation);
    // The turn is added after the others. An angle of 30 turns the instance by 30 degrees, while
    // anything up to 0.5 either way is ignored.
    if (const float yaw = info.Float(EffectMemId::hitRandomRotate); std::abs(yaw) > 0.5f)
        instance.SetLocalEulerAngles(instance.localEulerAngles() + Vector3{0, yaw, 0});
}

void EffectGenerator::UpdateEffectTransformOnCharacter(EffectData& effect)
{
    // An exception while placing one effect is logged with its key and goes no further, so the
    // caller can carry on with its other effects.
    try {
        PlaceOnCharacter(effect);
        const EffectItemInfo& info = *effect.effectInfo;
        if (info.Flag(EffectMemId::useModelSize)) {
            // Mounting keeps the size in the world, which takes the parent's scale out of the
            // local one. Setting the local scale again lets an effect on a bone grow with it.
            // Elsewhere the model's x scale is multiplied in for all three axes: a scale of 2 on a
            // model at 1.5 gives 3.
            if (IsOnBone(effect.mountType))
                effect.effectTrans->SetLocalScale(info.scale);
            else if (modelView)
                effect.effectTrans->SetLocalScale(info.scale * modelView->transform().localScale().x);
        }
        // Comes last because LookAt needs the final position, and PlaceOnCharacter may reset the
        // rotation.
        TurnOnCharacter(effect);
    } catch (const std::exception& error) {
        GameLog::DevError("EffectGenerator.UpdateEffectTransformOnCharacter {0}: {1}", effect.key, error.what());
    }
}

/// Puts the instance on the bone, for its position and size, and then below the parent that its mount type asks for.
void EffectGenerator::PlaceOnCharacter(EffectData& effect)
{
    const EffectItemInfo& info = *effect.effectInfo;
    Transform& instance = *effect.effectTrans;
    const Ref<Transform> node = FindAttachmentNode(effect);
    const bool keepsWorld = info.Flag(EffectMemId::keepWorldPos);

    instance.SetLocalScale(info.scale);
    // Changing the parent while keeping the world placement rewrites the local rotation, so it is
    // saved here and put back afterwards.
    const Quaternion localRotation = instance.localRotation();
    // With keepWorldPos, the record's position is a point in the world and has to be set before
    // the instance gets its parent. Without it, the position is an offset from the node and is set
    // afterwards.
    if (keepsWorld) instance.SetPosition(info.position);
    instance.SetParent(node ? node.Get() : &*posSyncTransform, true);
    if (info.useRideTrans) {
        instance.SetRotation(posSyncTransform->rotation());
        // On a ride the rotation comes from posSyncTransform, and the skill's pitch must not
        // replace it later.
        effect.needAdjustYDir = false;
    } else {
        instance.SetLocalRotation(localRotation);
    }
    if (!keepsWorld) instance.SetLocalPosition(info.position);

    const EffectMount& mount = EffectMount::Of(effect.mountType);
    // Here the instance keeps the place it got at the node but no longer moves with it. The next
    // two parents carry over the local values unless keepWorldPos is set, so the record's position
    // becomes an offset from the new parent. Parent::Node matches none of the three and stays on
    // the node.
    if (mount.parent == Parent::OwnerRoot) instance.SetParent(positionRoot->parent(), true);
    if (mount.parent == Parent::PositionRoot) instance.SetParent(&*positionRoot, keepsWorld);
    if (mount.parent == Parent::Provider) instance.SetParent(&*posSyncTransform, keepsWorld);
    if (mount.follows != Follows::Nothing) instance.SetLocalRotation(Quaternion::Identity);
    if (mount.KeepsOnlyHeight()) instance.SetLocalPosition({0, instance.localPosition().y, 0});
    // The instance hangs on the bone's parent, so it is moved to the bone now and not just at the
    // next FollowMount.
    if (mount.follows == Follows::BonePosition && effect.posSyncBone) instance.SetPosition(effect.posSyncBone->position());
}

// ---- Links

void EffectGenerator::BindLink(EffectData& effect)
{
    const EffectItemInfo& info = *effect.effectInfo;
    // Without a bone name the caller gives the start node, and the record's position serves as an
    // offset from it. That node may be null, and the link then starts at the owner.
    if (info.bone.empty()) {
        effect.linkStartTrans = info.linkStartTrans;
        effect.offset = info.position;
    } else {
        effect.linkStartTrans = FindBone(info.bone, &info);
    }
    effect.linkEndTrans = info.linkEndTrans;
    effect.linkEndOffset = info.Vector(EffectMemId::linkEndOffsetX);
    effect.linkChangeLength = info.Float(EffectMemId::linkChangeLength);
    // UpdateEffectLinkTransform divides by linkLength, so a 0 is reported and not stored.
    if (const float length = info.Float(EffectMemId::linkLength); length != 0)
        effect.linkLength = length;
    else
        GameLog::DevError("EffectGenerator: the link {0} has a linkLength of 0", effect.key);
}

float EffectGenerator::GetEffectVoxelHeight(Vector3 position)
{
    constexpr float Reach = 10;
    constexpr uint32_t GroundLayers = 1 << 0 | 1 << 10;
    const float height = AppFacade::voxelManager->GetVoxelHeight(position, position.y);
    // The voxel height counts only within 10 of the given one. At y 5, a voxel height of 7 is
    // returned, but 40 is too far off, so a ray goes from 6 down to -4 instead. If that hits
    // nothing either, y comes back unchanged.
    if (std::abs(height - position.y) <= Reach) return height;
    RayHit hit;
    return CollisionScene::CastRay({position + Vector3::Up, Vector3::Down}, hit, Reach, GroundLayers) ? hit.point.y : position.y;
}

static Vector3 LinkPoint(const EffectData& effect, const Transform& node, Vector3 offset)
{
    Vector3 point = node.position();
    // The point goes to the ground before the offset is added, so the offset's y is a height above
    // the ground.
    if (effect.linkParallelWithFloor) point.y = EffectGenerator::GetEffectVoxelHeight(point);
    return point + offset;
}

/// Above the owner's feet by the offset's y, and ahead of him towards the end by its z.
static Vector3 LinkStartAtOwner(Vector3 feet, Vector3 offset, Vector3 end)
{
    const Vector3 start = feet + Vector3{0, offset.y, 0};
    const float distance = Vector3::Distance(start, end);
    // At nearly no distance there is no direction to move in, and the division below would fail.
    if (offset.z == 0 || distance < 1e-5f) return start;
    // Measured back from the end. With a distance of 10 and a z of 2, the start lies 8 before the
    // end and so 2 ahead of the owner. A z of 10 or more would reach the end or pass it, so the
    // start then stays 0.1 before it.
    return end + (start - end) / distance * (offset.z < distance ? distance - offset.z : 0.1f);
}

static void ShowLinkForLength(EffectData& effect, float length)
{
    // The instance can have children named "1" for a long link and "2" for a short one. With a
    // linkChangeLength of 5, a length of 6 shows "1", and exactly 5 shows "2".
    const int status = length > effect.linkChangeLength ? 1 : 2;
    // The children are looked up only when the form changes, not at each update.
    if (std::exchange(effect.linkChangeStatus, status) == status) return;
    for (const int form : {1, 2}) {
        const Ref<Transform> child = effect.effectTrans->Find(ToText(form));
        if (!child) continue;
        child->gameObject().SetActive(form == status);
    }
}

void EffectGenerator::UpdateEffectLinkTransform(EffectData& effect) const
{
    if (!effect.linkEndTrans || !positionRoot || !effect.effectTrans) {
        effect.durationTime = 0;
        return;
    }
    const Vector3 end = LinkPoint(effect, *effect.linkEndTrans, effect.linkEndOffset);
    // The start is the given node if there is one. Otherwise it is the owner, either on the ground
    // below him or above his feet and ahead of him.
    const Vector3 start = effect.linkStartTrans          ? LinkPoint(effect, *effect.linkStartTrans, effect.offset)
                          : effect.linkParallelWithFloor ? LinkPoint(effect, *positionRoot, effect.offset)
                                                         : LinkStartAtOwner(positionRoot->position(), effect.offset, end);
    const float length = Vector3::Distance(start, end);
    // A linkChangeLength of about 0 means that the link has no second form.
    if (effect.linkChangeLength > 0.001f) ShowLinkForLength(effect, length);

    const Vector3 scale = effect.effectInfo->scale;
    // The instance sits halfway and looks at the end, so stretching it along z reaches both
    // points. With start and end in one place there is no direction, and the rotation stays
    // neutral.
    effect.effectTrans->SetPositionAndRotation((start + end) / 2,
                                               length > 1e-5f ? Quaternion::LookRotation(end - start) : Quaternion::Identity);
    // linkLength is how long the instance is at a z scale of 1: a link of 6 with a linkLength of 3
    // gets twice the record's z scale.
    effect.effectTrans->SetLocalScale({scale.x, scale.y, length * scale.z / effect.linkLength});
}

// ---- Following

void EffectGenerator::UpdateFollowTailTransform(Transform& instance) const
{
    // An owner of another kind gives null here, and the instance stays where it is.
    if (const auto entity = owner().As<Entites::MovableEntity>()) SecondaryWeaponView::UpdatePosition(entity.Get(), &instance);
}

void EffectGenerator::FollowMount(EffectData& effect)
{
    const Follows follows = EffectMount::Of(effect.mountType).follows;
    if (follows == Follows::Nothing) return;
    // Links come before the check of the instance, because UpdateEffectLinkTransform handles a
    // missing one itself by setting durationTime to 0.
    if (follows == Follows::LinkEnds) return UpdateEffectLinkTransform(effect);
    Transform* const instance = effect.effectTrans.Get();
    // A dropped effect stays where it was let go, except on the tail mount, which keeps following.
    if (!instance || (effect.isDropped && follows != Follows::Tail)) return;

    if (follows == Follows::View) {  // its lens may change
        const auto camera =
            effect.effectInfo->Flag(EffectMemId::screenAutoAdjust) ? Manager::CameraManager::worldCamera() : nullptr;
        if (camera) ScreenEffectAutoAdjust::FitToView(*instance, *camera);
        return;
    }
    // Turns a height in the world into a local position above positionRoot. A height of 12 over a
    // root at 10, with an offset of 0.5 in y, gives 2.5. positionRoot must not be null, so the
    // branches that use this check it first.
    const auto raisedTo = [&](float height) { return effect.offset + Vector3{0, height - positionRoot->position().y, 0}; };
    if (follows == Follows::Tail) {
        UpdateFollowTailTransform(*instance);
    } else if (follows == Follows::BonePosition) {
        if (effect.posSyncBone) instance->SetPosition(effect.posSyncBone->position());
    } else if (follows == Follows::CenterHeight) {
        const auto entity = modelView && positionRoot ? owner() : nullptr;
        if (entity) instance->SetLocalPosition(raisedTo(entity->GetLockedCenterHeight()));
    } else if (!effect.bone.empty() && skeletonView && positionRoot && posSyncTransform) {
        // The bone is looked up on each call and not kept, so this mount finds the new bone after
        // a rebuild without being bound again.
        const Ref<Transform> bone = FindBone(effect.bone, effect.effectInfo.Get());
        // The point goes through posSyncTransform, so the x and z of the offset turn with the
        // character.
        if (bone) instance->SetPosition(posSyncTransform->TransformPoint(raisedTo(bone->position().y)));
    }
}

void EffectGenerator::AdjustSkillYDir(const EffectData& effect)
{
    if (!effect.needAdjustYDir || !effect.effectTrans || !EffectMount::Of(effect.mountType).takesSkillDirection) return;
    // The angle is built from recordRotation each time, so repeated calls don't add up. A yDir of
    // 30 with a skillYDirOffset of 10 pitches the effect by 20.
    const Vector3 pitch{effect.yDir - effect.skillYDirOffset, 0, 0};
    effect.effectTrans->SetLocalEulerAngles(effect.effectInfo->recordRotation + pitch);
}

void EffectGenerator::SetEffectSkillYDir(uint32_t entId, float yDir, int versionId)
{
    ForEachEffect([&](EffectData& effect) {
        const EffectItemInfo& info = *effect.effectInfo;
        // Entity and version must both match, so a new direction doesn't turn effects that belong
        // to another version of it.
        if (info.entId != entId || info.skillYDirVersionId != versionId) return;
        if (!effect.needAdjustYDir || std::abs(effect.yDir - yDir) < 0.001f) return;
        effect.yDir = yDir;
        // This only marks the change; the instance is turned when AdjustSkillYDir is called.
        effect.yDirChanged = true;
    });
}

// ---- Leaving the bones

static bool HangsOnBone(const EffectData& effect)
{
    return IsOnBone(effect.mountType) && !effect.isDropped;
}

void EffectGenerator::Drop(EffectData& effect) const
{
    // Set even if there is no instance to move, so that FollowMount and the rebuild methods treat
    // the effect as dropped from now on.
    effect.isDropped = true;
    if (!effect.effectTrans || !positionRoot) return;
    // Keeping the world placement leaves the instance where it was in that moment, beside the
    // owner's root and not below it.
    effect.effectTrans->SetParent(positionRoot->parent(), true);
    PutOnOwnLayer(effect);
}

void EffectGenerator::DropEffect(std::string_view key)
{
    ForEachEffect([&](EffectData& effect) {
        // Several effects can have the same key, and all of them are dropped.
        if (effect.key == key) Drop(effect);
    });
}

void EffectGenerator::DropEffectById(int id)
{
    ForEachEffect([&](EffectData& effect) {
        if (effect.effectId == id) Drop(effect);
    });
}

void EffectGenerator::OnChangeModelBegin()
{
    ForEachEffect([this](EffectData& effect) {
        if (IsEffectNeedHide(effect.mountType)) SetEffectVisibleByKey(effect, false, EffectVisibleKey::EffectView);
    });
    // Objects go away together with their parent, so effects must be off the old bones before
    // these are removed. posSyncTransform holds them until OnChangeModelEnd.
    ReparentEffectsDependingOnBones(posSyncTransform.Get());
}

void EffectGenerator::OnChangeModelEnd()
{
    ForEachEffect([this](EffectData& effect) {
        // The visibility key must be the one used in OnChangeModelBegin, or the effects would stay
        // hidden.
        if (IsEffectNeedHide(effect.mountType)) SetEffectVisibleByKey(effect, true, EffectVisibleKey::EffectView);
    });
    BindEffectsToNewBones();
}

void EffectGenerator::ReparentEffectsDependingOnBones(Transform* root)
{
    ForEachEffect([&](EffectData& effect) {
        if (!effect.IsValid() || !effect.effectTrans || effect.effectInfo->bone.empty()) return;
        if (effect.mountType == EffectMountType::Link) {
            // The bone is about to go, so the link starts from the substitute root until
            // BindEffectsToNewBones finds the new one.
            effect.linkStartTrans = root;
            UpdateEffectLinkTransform(effect);
        } else if (HangsOnBone(effect) && skeletonView && !effect.effectInfo->Flag(EffectMemId::useHitBone)) {
            const bool keepsWorld = effect.effectInfo->Flag(EffectMemId::keepWorldPos);
            // Unless keepWorldPos is set, the local values are carried over. The instance may jump
            // in the world, but its rotation relative to the bone survives for
            // BindEffectsToNewBones.
            if (effect.effectTrans->parent() != root) effect.effectTrans->SetParent(root, keepsWorld);
        }
    });
}

void EffectGenerator::BindEffectsToNewBones()
{
    ForEachEffect([this](EffectData& effect) {
        if (!effect.IsValid() || !effect.effectTrans) return;
        const EffectItemInfo& info = *effect.effectInfo;
        if (HangsOnBone(effect)) {
            // The lookup also renews posSyncBone, which FollowMount reads for FollowBonePosition.
            const Ref<Transform> node = FindAttachmentNode(effect), parent = effect.effectTrans->parent();
            // A null node stands for posSyncTransform, as in PlaceOnCharacter. An effect that
            // already hangs in the right place is not mounted again.
            if (parent == (node ? node : posSyncTransform)) return;
            // Such an effect just changes its parent. Mounting it again would put it back at the
            // record's position.
            if (info.Flag(EffectMemId::keepWorldPos))
                return effect.effectTrans->SetParent(node ? node.Get() : &*posSyncTransform, true);
            if (parent != posSyncTransform) {  // the piece that it hung on was taken off, and it stayed as it was in the world
                effect.effectTrans->SetLocalEulerAngles(info.recordRotation);
                AdjustSkillYDir(effect);
            }
            const Quaternion localRotation = effect.effectTrans->localRotation();
            UpdateEffectTransformOnCharacter(effect);
            // Mounting again sets the rotation from the record, so the saved one is put back.
            // Effects on a ride or facing a source keep what the mounting has just worked out.
            if (!info.useRideTrans && !info.Flag(EffectMemId::faceToSource))
                effect.effectTrans->SetLocalRotation(localRotation);  // as it was aimed or turned since
        } else if (effect.mountType == EffectMountType::Link && !info.bone.empty()) {
            // Replaces the substitute start that ReparentEffectsDependingOnBones gave the link,
            // and stretches it again at once.
            effect.linkStartTrans = FindBone(info.bone, &info);
            UpdateEffectLinkTransform(effect);
        }
    });
}

}
