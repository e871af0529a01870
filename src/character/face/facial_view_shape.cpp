/*
 * Keeps the sculpted bone values and blend shape weights of a face and brings them onto its
 * skeleton and mesh. The bone setters only write records into facialInfo.boneDic and raise
 * shape.isBoneChange; ApplyBoneChange takes that flag up later, once the renderers are ready,
 * moves the handles and tells the listeners. Blend shape weights take no such detour and go to the
 * mesh as soon as they are set. Both kinds stay recorded in facialInfo, so they can be applied
 * again to another mesh or a rebuilt adjust view.
 */
#include "character/face/facial_view.h"

#include "character/appearance/character_util.h"
#include "character/face/sculpting/facial_adjust_view.h"
#include "character/face/sculpting/facial_constraint_view.h"
#include "character/model/skeleton_view.h"
#include "core/text.h"
#include "host/render/skinned_mesh_renderer.h"
#include "script/lua_arr_access.h"

namespace Draxen::Game
{

using Face::FacialAdjustView;

// ---- Bones

int FacialView::GetFacialViewBoneID(int boneID, int type, uint16_t side)
{
    // Each part has its own decimal digits: bone 12, type 1, side 2 gives 1212. Type and side must
    // stay below 10, or different records would share a key.
    return static_cast<int>(uint32_t(boneID) * 100 + uint32_t(type) * 10 + side);  // wraps
}

void FacialView::SetBoneWithBoneID(int boneID, int type, Vector3 value, uint16_t leftRightType)
{
    const int key = GetFacialViewBoneID(boneID, type, leftRightType);
    const FacialBone* stored = facialInfo.boneDic.Find(key);
    // An equal value leaves the flag alone, so sending the same face again doesn't make
    // ApplyBoneChange redo its work.
    if (stored && stored->value == value) return;
    facialInfo.boneDic.Set(key, {boneID, static_cast<uint16_t>(type), leftRightType, value});
    shape.isBoneChange = true;
}

void FacialView::SetAllBoneWithBoneIDKey(const LuaCSMemory::LuaArrAccess* keys, const LuaCSMemory::LuaArrAccess* values,
                                         int count)
{
    // Tested before the arrays are, so they may be null when there is nothing to set.
    if (count == 0) return facialInfo.boneDic.Clear();
    // A record takes one key and three values, so 10 records need 10 keys and 30 values. Ruling
    // out a negative count first makes the unsigned comparison valid.
    if (count < 0 || !keys || !values || uint32_t(count) > std::min(keys->GetArrayCapacity(), values->GetArrayCapacity() / 3))
        throw std::out_of_range(Format("SetAllBoneWithBoneIDKey: the arrays don't hold {0} records", count));

    const auto number = [&](int slot) { return static_cast<float>(values->GetDouble(slot)); };
    // Lua arrays start at 1: record 1 reads the values 1 to 3, record 2 the values 4 to 6. Records
    // whose keys aren't in the list stay as they were.
    for (int i = 1; i <= count; ++i) {
        const int key = keys->GetInt(i);
        // Undoes GetFacialViewBoneID: 1212 becomes bone 12, type 1, side 2.
        SetBoneWithBoneID(key / 100, key / 10 % 10, {number(3 * i - 2), number(3 * i - 1), number(3 * i)},
                          static_cast<uint16_t>(key % 10));
    }
}

void FacialView::ApplyBoneChange()
{
    // When one of these conditions fails, the flag stays raised and a later call picks the change
    // up.
    if (!shape.isBoneChange || facialInfo.boneDic.IsEmpty() || !IsInitRender(true) || !IsInitRender(false)) return;
    shape.isBoneChange = false;
    if (isDefaultBone) return facialAdjustView->ClearAvatar();

    if (!facialAdjustView->isInit) {
        InitAdjustView();
        if (!facialAdjustView->isInit) return;
    }
    MoveHandles();

    // The eyes' rest rotation is taken while their controllers don't look anywhere.
    facialAdjustView->RecordAndRestoreEyeballController();
    // The rest rotation has to be read after the forced update, so that it belongs to the new
    // handle values, and before the controllers get their state back.
    facialAdjustView->ForceUpdate();
    skeletonView->RefreshEyeballDefaultRotation();
    facialAdjustView->RestoreEyeballControllerToCur();

    RefreshConstraints();
    OnBoneDataChange.Raise();
    // Outside facial mode the handles are only needed to bring the values over.
    // shape.isClearAvatar keeps them from being cleared on each change; InitAdjustView lowers it
    // again.
    if (isFacialMode || shape.isClearAvatar) return;
    facialAdjustView->ClearAvatar();
    shape.isClearAvatar = true;
}

void FacialView::InitAdjustView()
{
    // May be called without a skeleton view; the root is null then, and the caller looks at isInit
    // to learn whether it worked.
    facialAdjustView->Init(skeletonView ? skeletonView->skeletonRoot.Get() : nullptr, skeletonView.Get(), physiqueId, modelId);
    shape.isClearAvatar = false;
}

/// The scales come first, because a move is measured through the scale of the handle's parent.
void FacialView::MoveHandles()
{
    for (const auto& [key, bone] : facialInfo.boneDic) {
        if (bone.type == CharacterUtil::FACIAL_SCALE_KEY)
            facialAdjustView->ScaleAvatar(bone.boneID, bone.value, bone.leftRightType);
    }
    // Visits all records again. The last branch takes whatever is neither a rotation nor a
    // position, so scales are passed a second time with the same value.
    for (const auto& [key, bone] : facialInfo.boneDic) {
        if (bone.type == CharacterUtil::FACIAL_ROTATE_KEY)
            facialAdjustView->RotateAvatar(bone.boneID, bone.value, bone.leftRightType);
        else if (bone.type == CharacterUtil::FACIAL_POS_KEY)
            facialAdjustView->MoveAvatar(bone.boneID, bone.value, bone.leftRightType);
        else
            facialAdjustView->ScaleAvatar(bone.boneID, bone.value, bone.leftRightType);
    }
}

void FacialView::RefreshConstraints()
{
    if (!constrainView) return;
    for (const auto& [avatarId, avatar] : facialAdjustView->avatarDataDic) {
        // The constraint hangs on the parent of the handle, not on the handle itself. True stands
        // for the main handle and false for its mirror; either may be missing.
        if (avatar.main.tran) constrainView->AddConstraintParent(avatarId, true, avatar.main.tran->parent());
        if (avatar.mirror.tran) constrainView->AddConstraintParent(avatarId, false, avatar.mirror.tran->parent());
    }
    constrainView->RefreshConstraintParnetDic(false);
}

void FacialView::GetEyeBallRotateOffset(Vector3& left, Vector3& right) const
{
    const auto rotation = [this](int avatarId, uint16_t side) {
        const auto find = [&](uint16_t which) {
            return facialInfo.boneDic.Find(GetFacialViewBoneID(avatarId, CharacterUtil::FACIAL_ROTATE_KEY, which));
        };
        // A record for the middle wins over the one of the asked side. With neither, the rotation
        // counts as zero.
        const FacialBone* bone = find(CharacterUtil::FACIAL_MIDDLE_TYPE);
        if (!bone) bone = find(side);
        return bone ? bone->value : Vector3::Zero;
    };
    const auto offset = [&](uint16_t side) {
        const Vector3 eyeball = rotation(CharacterUtil::FACIAL_AVATAR_EYEBALL_KEY, side);
        const Vector3 group = rotation(CharacterUtil::FACIAL_AVATAR_EYEGROUP_KEY, side);
        // The eyeball turns the other way about x than its group: eyeball (10, 5, 0) and group (2,
        // 1, 0) add up to (-8, 6, 0) before the conversion.
        return FacialAdjustView::GetRotationConvert(Vector3::Scale(eyeball, {-1, 1, 1}) + group);
    };
    left = offset(CharacterUtil::FACIAL_LEFT_TYPE);
    // The right eye mirrors the left, so y and z change sign after the conversion while x stays.
    right = Vector3::Scale(offset(CharacterUtil::FACIAL_RIGHT_TYPE), {1, -1, -1});
}

void FacialView::RegisterFaceBoneChange(Callback<void()> callback)
{
    // Removing it first keeps a callback that registers twice from being called twice. It has to
    // happen before the move empties the argument.
    UnregisterFaceBoneChange(callback);
    OnBoneDataChange.Add(std::move(callback));
}

// ---- Blend shapes

void FacialView::SetBlendShapeController(std::string_view name, float weight)
{
    // The weight is recorded even when there is no renderer yet; a later refresh brings it onto
    // the mesh.
    facialInfo.blendShapeWeightDic.Set(std::string(name), weight);
    RefreshBlendShapeController(faceRenderer.Get());
}

void FacialView::RefreshBlendShapeController(SkinnedMeshRenderer* face)
{
    const Mesh* mesh = face ? face->mesh() : nullptr;
    if (!mesh || facialInfo.blendShapeWeightDic.IsEmpty()) return;
    const int count = static_cast<int>(mesh->blendShapes.size());

    // The meshes of the levels of detail may have their shapes in another order.
    for (const auto& [name, index] : std::exchange(shape.blendShapeIndexDic, {})) {
        // A shape that moved from index 5 to 3 has 5 set to zero here and 3 set below. Without
        // this, the old weight would stay on an unrelated shape. An index past the end can't be
        // set on this mesh, but the listeners still hear of it.
        if (index < count && mesh->blendShapes[index].name == name) continue;
        if (index < count) face->SetBlendShapeWeight(index, 0);
        OnBlendShapeChange.Raise(index, 0);
    }
    // Only shapes with one of these two marks in their names are driven; the others keep the
    // weights they have.
    for (int index = 0; index < count; ++index) {
        const std::string& name = mesh->blendShapes[index].name;
        if (name.find(CharacterUtil::BLEND_SHAPE_AVATAR_NAME) != std::string::npos ||
            name.find(CharacterUtil::BLEND_SHAPE_BLINK_NAME) != std::string::npos)
            shape.blendShapeIndexDic.Set(name, index);
    }
    for (const auto& [name, index] : shape.blendShapeIndexDic) {
        const float weight = facialInfo.blendShapeWeightDic.Get(name);
        face->SetBlendShapeWeight(index, weight);
        // Listeners are told each index on every refresh, also when its weight is unchanged.
        OnBlendShapeChange.Raise(index, weight);
    }
}

void FacialView::RegisterBlendShapeChange(Callback<void(int, float)> callback)
{
    UnregisterBlendShapeChange(callback);
    OnBlendShapeChange.Add(std::move(callback));
}

}
