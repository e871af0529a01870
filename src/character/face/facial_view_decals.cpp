/*
 * Records decals, eyebrows and eyelashes and writes them to the face's materials, for a single
 * face and for a merge of several. The setters store values in facialInfo; a separate application
 * step writes them, though the single face's setters also write at once when the face is ready.
 * Merged faces go through the same writing functions as the single one, with a PropertySet
 * choosing the shader properties. Textures are written before placement, because the placement
 * step looks at the normal map already on the material. Merge operations need
 * SetIsInFacialMerge(true) first; switching it off brings back the single face's look.
 */
#include "character/face/facial_view.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_shader_util.h"
#include "character/appearance/character_util.h"
#include "character/face/facial_merge_tex_view.h"
#include "character/render/shader_view.h"
#include "core/text.h"
#include "host/device/log.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/time.h"
#include "render/shader_values.h"

#include <algorithm>

// Decals, and the merge of faces, which has a second set of them.

namespace Draxen::Game
{

namespace
{

/// The properties of one face on the skin and eyelash shaders.
struct PropertySet {
    PropertyKey eyebrowMask, eyebrowHSV, eyelash;
    PropertyKey decalTex, decalNormalTex, decalType, decalColor, decalTransform;
};

/// All faces after the first share the second set.
const PropertySet& SetOfFace(size_t index)
{
    using Ids = CharacterUtil;
    // The values follow the order of the fields in PropertySet. All fields have the same type, so
    // a swapped pair would compile and write to the wrong property.
    static const PropertySet sets[] = {
        {Ids::FACE_EYEBROW_MASK, Ids::FACE_EYEBROW_HSV, Ids::SHADER_MAIN_TEX, Ids::DECAL_TEX, Ids::FACE_DECAL_NORMAL_TEX,
         Ids::FACE_DECAL_TYPE_PARA, Ids::FACE_DECAL_COLOR, Ids::DECAL_TRANSFORM},
        {Ids::FACE_EYEBROW_MASK2, Ids::FACE_EYEBROW_HSV2, Ids::SHADER_MAIN_TEX2, Ids::DECAL_TEX2, Ids::FACE_DECAL_NORMAL_TEX2,
         Ids::FACE_DECAL_TYPE_PARA2, Ids::FACE_DECAL_COLOR2, Ids::DECAL_TRANSFORM2}};
    return sets[index == 0 ? 0 : 1];
}

float NormalMode(bool hasNormalMap)
{
    return hasNormalMap ? CharacterUtil::FACIAL_DECAL_NORMAL_TEX : CharacterUtil::FACIAL_DECAL_NONORMAL_TEX;
}

void WriteDecalTextures(Material& skin, const PropertySet& set, const FacialDecal& decal, Texture* albedo, Texture* normal)
{
    skin.SetTexture(set.decalTex, albedo);
    // Without a normal path the slot keeps its earlier texture. The z channel of decalType then
    // carries the mode for no normal map.
    if (!decal.normalPath.empty()) skin.SetTexture(set.decalNormalTex, normal);
}

/// A decal with a normal map keeps its own colours. One without a size yet keeps the material's placement.
void WriteDecalPlacement(Material& skin, const PropertySet& set, const FacialDecal& decal)
{
    const bool wantsNormal = !decal.normalPath.empty();
    // Read, changed and written back, so that x and w keep the material's values.
    Vector4 type = skin.GetVector(set.decalType);
    type.y =
        wantsNormal || decal.isStaticColor ? CharacterUtil::FACIAL_DECAL_CONST_COLOR : CharacterUtil::FACIAL_DECAL_CHANGE_COLOR;
    // Asks the material for the texture as well as the record for the path, so a normal map that
    // did not load selects the mode without one. WriteDecalTextures therefore has to come first.
    type.z = NormalMode(wantsNormal && skin.GetTexture(set.decalNormalTex));
    skin.SetVector(set.decalType, type);
    skin.SetColor(set.decalColor, decal.curColor);

    // curRotate counts whole turns: 0.25 gives an angle of half pi, and so a sine of 1 and a
    // cosine of about 0.
    const float angle = decal.curRotate * 2 * Mathx::Pi;
    skin.SetVector(set.decalTransform, {std::sin(angle), std::cos(angle), decal.curRotate, 0});
    // A scale of 0 would divide by zero below. The colour, type and rotation have been written by
    // then.
    if (decal.curScale == 0) return;
    // Tiling is the inverse of the scale, and the offset takes in half of what the scale leaves
    // over. A scale of 0.5 at position (0.1, 0) gives an offset of (0.35, 0.25) and a tiling of 2.
    skin.SetTextureOffset(set.decalTex, decal.curPos + Vector2::One * ((1 - decal.curScale) / 2));
    skin.SetTextureScale(set.decalTex, Vector2::One / decal.curScale);
}

void RecordPlacement(FacialDecal& decal, Vector2 pos, float scale, float rotate, const Vector4& color, bool isStaticColor)
{
    decal.curPos = pos;
    decal.curScale = scale;
    decal.curRotate = rotate;
    decal.curColor = {color.x, color.y, color.z, color.w};
    decal.isStaticColor = isStaticColor;
}

FacialDecal& Ensure(std::optional<FacialDecal>& decal)
{
    return decal ? *decal : decal.emplace();
}

/// Grows the list as far as needed.
template <class T>
T& EntryOfFace(std::vector<T>& list, int index)
{
    if (index < 0 || index >= FacialView::MaxMergedFaces)
        throw std::out_of_range(Format("no merged face has the index {0}", index));
    // Index 2 on an empty list makes three entries, the first two with default values. Growing may
    // move the elements, so a reference from an earlier call must not be kept across this one.
    if (std::ssize(list) <= index) list.resize(index + 1);
    return list[index];
}

}

// ---- The single face's decal

void FacialView::RecordDecalPaths(FacialDecal& decal, std::string_view texturePath, std::string_view normalPath) const
{
    ReplacePath(decal.path, texturePath);
    ReplacePath(decal.normalPath, normalPath);
}

void FacialView::SetDecalTexture(std::string_view texturePath, std::string_view normalPath)
{
    // The record is made before the readiness check, so a decal set too early is kept and
    // RefreshDecal can write it later.
    FacialDecal& decal = Ensure(facialInfo.facialDecalData);
    RecordDecalPaths(decal, texturePath, normalPath);
    if (!IsInitRender(true) || !hasFaceMaterials()) return;

    // An empty path means no decal. Switching the keyword off is enough here; the texture slots
    // are left as they are.
    if (decal.path.empty()) {
        for (const Ref<Material>& material : faceMaterials()) material->DisableKeyword(ShaderConfigData::DECAL_KEYWORLD);
        return ShowFaceChanges();
    }
    const PropertySet& set = SetOfFace(0);
    Texture* const albedo = LoadTexture(decal.path);
    Texture* const normal = LoadTexture(decal.normalPath);
    for (const Ref<Material>& skin : skinMaterials()) {
        skin->EnableKeyword(ShaderConfigData::DECAL_KEYWORLD);
        WriteDecalTextures(*skin, set, decal, albedo, normal);
        // Changes z alone, so a new texture shows with the right normal mode even if no placement
        // follows.
        SetChannel(*skin, set.decalType, &Vector4::z, NormalMode(!decal.normalPath.empty()));
    }
    ShowFaceChanges();
}

/// Also on the copies by which a half transparent face is drawn.
void FacialView::ShowFaceChanges() const
{
    // Uses faceRenderer and shaderView without a check: call it only after IsInitRender(true) and
    // hasFaceMaterials() have both held.
    ShowMaterialChanges(*faceRenderer);
    shaderView->RefreshTransparentMaterials();
}

void FacialView::SetDecalPara(Vector2 pos, float scale, float rotate, const Vector4& color, bool isStaticColor)
{
    RecordPlacement(Ensure(facialInfo.facialDecalData), pos, scale, rotate, color, isStaticColor);
    PlaceDecal();
}

void FacialView::PlaceDecal()
{
    if (!IsInitRender(true) || !hasFaceMaterials()) return;
    // Needs a decal record to exist. SetDecalPara creates one first, and RefreshDecal returns
    // early without one.
    for (const Ref<Material>& skin : skinMaterials()) WriteDecalPlacement(*skin, SetOfFace(0), *facialInfo.facialDecalData);
    ShowFaceChanges();
}

void FacialView::RefreshDecal()
{
    const std::optional<FacialDecal>& decal = facialInfo.facialDecalData;
    if (!decal) return;
    // The arguments are views of the record's own strings, so in ReplacePath the old and the new
    // path share the same memory.
    SetDecalTexture(decal->path, decal->normalPath);
    if (!decal->path.empty()) PlaceDecal();
}

// ---- The merge of faces

void FacialView::SetIsInFacialMerge(bool on)
{
    // Switching on changes just the flag and the keyword. Switching off also undoes what the merge
    // wrote: the decal keyword goes off, and eyebrow and eyelash textures with no record of their
    // own return to those of the material's asset.
    merge.isOn = on;
    for (const Ref<Material>& material : faceMaterials()) {
        SwitchKeyword(*material, ShaderConfigData::FACIAL_MERGE_KEYWORD, on);
        if (on) continue;
        material->DisableKeyword(ShaderConfigData::DECAL_KEYWORLD);  // the single face may have no decal, eyebrows or eyelashes
        const auto restore = [&](MAKE_UP_TYPE kind, PropertyKey texture) {
            const Ref<Material> asset = shaderView->AssetOf(material);
            if (asset && !facialInfo.textureDic.Find(kind)) material->SetTexture(texture, asset->GetTexture(texture).Get());
        };
        if (IsSkinMaterial(material)) restore(MAKE_UP_TYPE::EYEBROW, CharacterUtil::FACE_EYEBROW_MASK);
        if (IsEyelashMaterial(material)) restore(MAKE_UP_TYPE::EYELASH, CharacterUtil::SHADER_MAIN_TEX);
    }
    if (on) return;
    // Has to follow the loop, which switched the decal keyword off on each material; this switches
    // it on again on the skin if a decal is recorded.
    RefreshDecal();
    ApplyColorAndTextureChange();
}

bool FacialView::CheckIsInFacialMerge(std::string_view operation) const
{
    if (!merge.isOn) Log::Write(LogType::Error, Format("facialView设置脸融合参数前未先开启脸融合开关({0})", operation));
    // Callers return when this is false, so a value set before the merge is switched on is logged
    // and dropped, not kept for later.
    return merge.isOn;
}

void FacialView::SetTextureMergeWeights(std::vector<float> weights)
{
    merge.weights = std::move(weights);
    facialMergeFactorTarget.clear();
    // A face is a target when its weight is above the even share. Weights of 0.7 and 0.3 against a
    // share of 0.5 give targets 1 and 0; two equal weights give 0 and 0. An empty list never
    // reaches the division.
    for (const float weight : merge.weights)
        facialMergeFactorTarget.push_back(weight > 1 / static_cast<float>(merge.weights.size()) ? 1 : 0);
}

void FacialView::RefreshTextureMergeWeights()
{
    // One factor blends the texture layers, so just the second face's weight is passed on.
    if (merge.weights.size() > 1 && facialMergeTexView && facialMergeTexView->layers)
        facialMergeTexView->layers->SetFloat("_InterpolateFactor", merge.weights[1]);
}

void FacialView::UpdateFacialMergeFactor()
{
    if (!merge.isOn) return;
    const auto materials = RuntimeMaterials(faceRenderer.Get());
    if (materials.empty()) return;

    // The share of the full range covered in this update. A transition time of 0 or less gives 1,
    // which jumps straight to the target.
    const float step = facialMergeFactorTransitionTime > 0 ? Time::deltaTime / facialMergeFactorTransitionTime : 1;
    // A target of 1 adds the step and a target of 0 subtracts it, with the clamp stopping at
    // either end. At 0.05 seconds an update and a transition of 0.2, the step is 0.25, so 0
    // reaches 1 in four updates. The lists can differ in length, as SetTextureMergeWeights resizes
    // the targets alone.
    for (size_t i = 0; i < std::min(facialMergeFactor.size(), facialMergeFactorTarget.size()); ++i)
        facialMergeFactor[i] = Mathx::Clamp01(facialMergeFactor[i] + (2 * facialMergeFactorTarget[i] - 1) * step);

    if (facialMergeFactor.size() < 2) return;
    // The copies for transparent drawing get the same factor, or they would lag behind the face.
    // Both lists may have empty slots, hence the check inside.
    for (const auto shown : {materials, std::span(shaderView->GetTransparentMaterials(faceRenderer.Get()))}) {
        for (const Ref<Material>& material : shown) {
            if (material) material->SetFloat(CharacterUtil::FACIAL_MERGE_FACTOR, facialMergeFactor[1]);
        }
    }
}

void FacialView::SetFacialMergeDecalTexture(int index, std::string_view texturePath, std::string_view normalPath)
{
    // With facialMergeIncludeDecal off the call is dropped silently; the log entry is for a merge
    // that has not been switched on.
    if (!facialMergeIncludeDecal || !CheckIsInFacialMerge("SetFacialMergeDecalTexture")) return;
    RecordDecalPaths(Ensure(EntryOfFace(facialInfo.mergeFacialDecals, index)), texturePath, normalPath);
}

void FacialView::SetFacialMergeDecalPara(int index, Vector2 pos, float scale, float rotate, const Vector4& color,
                                         bool isStaticColor)
{
    if (!facialMergeIncludeDecal || !CheckIsInFacialMerge("SetFacialMergeDecalPara")) return;
    RecordPlacement(Ensure(EntryOfFace(facialInfo.mergeFacialDecals, index)), pos, scale, rotate, color, isStaticColor);
}

void FacialView::ApplyFacialMergeDecal()
{
    if (!facialMergeIncludeDecal || !CheckIsInFacialMerge("ApplyFacialMergeDecal")) return;
    const auto& decals = facialInfo.mergeFacialDecals;
    if (!IsInitRender(true) || !hasFaceMaterials() || decals.empty()) return;

    // Entries can be empty because the list grows up to the highest index used. The keyword goes
    // by whether at least one decal has a path.
    const bool hasAny = std::ranges::any_of(decals, [](const auto& decal) { return decal && !decal->path.empty(); });
    for (const Ref<Material>& material : faceMaterials()) SwitchKeyword(*material, ShaderConfigData::DECAL_KEYWORLD, hasAny);
    if (!hasAny) return;

    // Later faces write over earlier ones in the second property set, so from a third decal on,
    // the order of the list decides what shows.
    for (size_t face = 0; face < decals.size(); ++face) {
        if (!decals[face]) continue;
        const FacialDecal& decal = *decals[face];
        for (const Ref<Material>& skin : skinMaterials()) {
            WriteDecalTextures(*skin, SetOfFace(face), decal, LoadTexture(decal.path), LoadTexture(decal.normalPath));
            WriteDecalPlacement(*skin, SetOfFace(face), decal);
        }
    }
    ShowFaceChanges();
}

void FacialView::SetFacialMergeMakeupByMakeupType(int index, MAKE_UP_TYPE type, std::string_view texturePath,
                                                  const Vector4& color)
{
    if (!CheckIsInFacialMerge("SetFacialMergeByMakeupType")) return;
    if (type == MAKE_UP_TYPE::EYELASH) {
        ReplacePath(EntryOfFace(facialInfo.mergeEyelashTexPaths, index), texturePath);
    } else if (type == MAKE_UP_TYPE::EYEBROW) {
        ReplacePath(EntryOfFace(facialInfo.mergeEyebrowTexPaths, index), texturePath);
        // Eyebrow paths and colours are two lists that grow by the same index and stay equally
        // long. An eyelash has no colour list, so its colour is ignored.
        EntryOfFace(facialInfo.mergeEyebrowHSVs, index) = color;
    } else {
        Log::Write(LogType::Error, Format("facialView设置了不需要融合的妆容: {0}", type));
    }
}

void FacialView::ApplyFacialMergeMakeup()
{
    if (!CheckIsInFacialMerge("ApplyFacialMergeMakeup") || !IsInitRender(true)) return;
    // The pointer to member names the property to write, so one loop serves both eyebrows and
    // eyelashes and SetOfFace picks the set for each face.
    const auto writeTextures = [this](Material& material, PropertyKey PropertySet::* property, const auto& paths) {
        for (size_t face = 0; face < paths.size(); ++face)
            material.SetTexture(SetOfFace(face).*property, LoadTexture(paths[face]));
    };
    for (const Ref<Material>& material : faceMaterials()) {
        if (IsSkinMaterial(material)) {
            writeTextures(*material, &PropertySet::eyebrowMask, facialInfo.mergeEyebrowTexPaths);
            size_t face = 0;
            for (const Vector4& hsva : facialInfo.mergeEyebrowHSVs)
                material->SetColor(SetOfFace(face++).eyebrowHSV, {hsva.x, hsva.y, hsva.z, hsva.w});
        } else if (IsEyelashMaterial(material)) {
            writeTextures(*material, &PropertySet::eyelash, facialInfo.mergeEyelashTexPaths);
        }
    }
}

}
