/*
 * Applies one physique's fat and slim types to a face, a body and up to four prosthesis meshes,
 * and shifts ribbon bones to match. `Init` must find the physique first; until then scales and
 * offsets have no effect. Choosing a type only records its scales and offsets, `RefreshBoneScale`
 * writes the scales to the meshes, and `RefreshRibboneOffset` moves the bones. The bones are
 * shared with the animation, so each pass is framed by `PutBack` before it and a refresh after it.
 */
#include "character/physique/body_modify_view.h"

#include "character/appearance/character_util.h"
#include "core/game_log.h"
#include "core/math_util.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/transform.h"

#include <algorithm>

namespace Draxen::Game
{

using Utility::MathUtil;

bool BodyModifyView::Init(int physiqueID)
{
    // A view that is already set up gets no data here and so returns false; `DestroyView` makes it
    // ready again.
    const Ref<BodyModifyData> data = avatar ? nullptr : CharacterUtil::GetBodyModifyData();
    if (!data) return false;
    const auto found =
        std::ranges::find(data->avatarModifyDataArray, physiqueID, &BodyModifyData::AvatarBodyModyfiyData::physicqueID);
    if (found == data->avatarModifyDataArray.end()) return false;
    // A copy, so the view doesn't depend on the asset afterwards.
    avatar = *found;
    boneScales.Clear();
    return true;
}

void BodyModifyView::DestroyView()
{
    // This goes through `skins`, so it must come before they are cleared.
    UseSelfScale(false);
    ClearRibbones();
    skins = {};
    boneScales.Clear();
    avatar.reset();
}

// ---- Meshes

bool BodyModifyView::Skin::Bind(SkinnedMeshRenderer* renderer, bool withExtremities)
{
    if (!renderer) {
        if (mesh) mesh->useSelfScale = false;
        *this = {};
        return false;
    }
    // The same mesh again, or one without bones, leaves the present binding as it is.
    if (renderer == mesh.Get() || renderer->bones.empty()) return false;

    mesh = renderer;
    boneIndices.clear();
    for (size_t i = 0; i < renderer->bones.size(); ++i) {
        const Transform* bone = renderer->bones[i].Get();
        if (!bone || !bone->NameContains("Bip001")) continue;
        // Feet, fingers and toes are left out for the body and the prostheses, so a scale set for
        // them has no effect there.
        const bool isExtremity = bone->NameContains("Foot") || bone->NameContains("Finger") || bone->NameContains("Toe");
        if (withExtremities || !isExtremity) boneIndices[bone->name()] = static_cast<int>(i);
    }
    return true;
}

void BodyModifyView::SetFaceSkinnedMesh(SkinnedMeshRenderer* faceSkinMesh)
{
    if (skins[Face].Bind(faceSkinMesh, true)) RefreshBoneScale();
}

void BodyModifyView::SetBodySkinnedMesh(SkinnedMeshRenderer* bodySkinMesh)
{
    if (!bodySkinMesh) ClearRibbones();
    if (skins[Body].Bind(bodySkinMesh, false)) RefreshBoneScale();
}

void BodyModifyView::SetProsthesisSkinnedMesh(std::span<const Ref<SkinnedMeshRenderer>> meshes)
{
    // Slots beyond the given meshes keep theirs: with two meshes, the last two slots are
    // untouched. A null entry is needed to unbind one.
    for (size_t i = 0; i < std::min(meshes.size(), maxProsthesisCount); ++i)
        skins[FirstProsthesis + i].Bind(meshes[i].Get(), false);
    RefreshBoneScale();
}

// ---- Scales

const BodyModifyData::ModyfiyData* BodyModifyView::GetCurBoneScaleData() const
{
    if (!avatar || curIndex < 0 || curIndex >= std::ssize(avatar->bodyModifyDataList)) return nullptr;
    return &avatar->bodyModifyDataList[static_cast<size_t>(curIndex)];
}

/// Bones that the type does not list keep the scale they have.
void BodyModifyView::SetBoneScaleByType(int index)
{
    // Kept even before `Init`, so that a later refresh applies the type chosen early.
    curIndex = index;
    if (!avatar) return;
    const BodyModifyData::ModyfiyData* type = GetCurBoneScaleData();
    if (!type) return GameLog::Error("胖瘦的类型超过配置，尚未配置该胖瘦{0}", index);
    // More scales than names are harmless, but fewer would read past the end of the list below.
    if (type->boneScaleList.size() < type->boneNameList.size())
        return GameLog::Error("body type {0} of physique {1} has fewer scales than bones", index, avatar->physicqueID);

    // Set directly, without moving any bone; that waits for the next `RefreshRibboneOffset`.
    ribbonOffset = type->ribbonOffset;
    addBoneOffset = type->addBoneOffset;
    for (size_t i = 0; i < type->boneNameList.size(); ++i) boneScales.Set(type->boneNameList[i], type->boneScaleList[i]);
}

void BodyModifyView::RefreshBoneScale()
{
    if (!avatar) return;
    // Writes the type's scales again, so a value from `SetBoneScale` survives only for bones that
    // the type doesn't list.
    SetBoneScaleByType(curIndex);
    bool isScaled = false;
    for (const auto& [name, scale] : boneScales) isScaled |= !MathUtil::Approximately(scale, Vector3::One);
    if (!isScaled) return UseSelfScale(false);
    // Scales of one are written too, as the mesh may still have an earlier value for that bone.
    for (const auto& [name, scale] : boneScales) SetBoneScaleByNameInner(name, scale);
}

void BodyModifyView::SetBoneScale(const std::string& boneName, Vector3 scaleValue)
{
    if (!avatar) return;
    boneScales.Set(boneName, scaleValue);
    SetBoneScaleByNameInner(boneName, scaleValue);
}

void BodyModifyView::SetBoneScaleByNameInner(const std::string& boneName, Vector3 scale)
{
    // A scale of one doesn't switch this off, because other bones may still be scaled.
    if (scale != Vector3::One) UseSelfScale(true);
    for (const Skin& skin : skins) {
        const auto index = skin.boneIndices.find(boneName);
        if (skin.mesh && index != skin.boneIndices.end()) skin.mesh->SetSelfScale(index->second, scale);
    }
}

void BodyModifyView::UseSelfScale(bool use)
{
    for (const Skin& skin : skins) {
        if (skin.mesh) skin.mesh->useSelfScale = use;
    }
}

// ---- Ribbons

void BodyModifyView::ClearRibbones()
{
    // The bones must go back while the list still knows where they belong.
    PutBack();
    ribbons.clear();
}

void BodyModifyView::AddRibbones(Transform* bone)
{
    // A ribbon added after an additional bone counts as additional too, and so moves by
    // `addBoneOffset`.
    const bool followsAddition = !ribbons.empty() && ribbons.back().isAddition;
    if (bone) ribbons.push_back({bone, followsAddition, {bone->localPosition(), bone->localPosition()}});
}

void BodyModifyView::AddAdditionBone(Transform* bone)
{
    if (bone) ribbons.push_back({bone, true, {bone->localPosition(), bone->localPosition()}});
}

void BodyModifyView::PutBack()
{
    for (auto& [bone, isAddition, place] : ribbons) {
        if (bone) bone->SetLocalPosition(place.Unsolved(bone->localPosition()));
    }
}

void BodyModifyView::RefreshRibboneOffset()
{
    if (!avatar) return;
    // Every refresh starts from the places without offset; otherwise the offsets would add up from
    // call to call.
    PutBack();
    for (auto& [bone, isAddition, place] : ribbons) {
        const float offset = isAddition ? addBoneOffset : ribbonOffset;
        if (!bone || offset == 0) continue;
        // Starting from the animated place, a bone listed twice with an offset of 0.02 ends 0.02
        // away, not 0.04.
        bone->SetLocalPosition(place.animated);  // several names may mean the same bone
        // The shift is made in world space, so the scale of the parents doesn't change its length.
        bone->SetPosition(bone->position() + bone->up() * offset);
        // Remembered so that `PutBack` can tell this shifted place from one that the animation has
        // set.
        place.solved = bone->localPosition();
    }
}

void BodyModifyView::SetRibbonOffset(float offset)
{
    // The exchange yields the old value, so the bones are moved only when the offset really
    // changes.
    if (std::exchange(ribbonOffset, offset) != offset) RefreshRibboneOffset();
}

void BodyModifyView::SetAddBoneOffset(float offset)
{
    if (std::exchange(addBoneOffset, offset) != offset) RefreshRibboneOffset();
}

}
