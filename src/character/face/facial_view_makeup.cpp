/*
 * Puts the recorded makeup of facialInfo onto the face's materials. ApplyColorAndTextureChange
 * requests the recorded textures and counts them in; when the last has arrived and the merger is
 * initialised, OnFinishMakeupTextureCallBack fills the merger's layers, writes what the materials
 * show directly, and blits the merged result into the skin. SetMakeUpTextureInner carries one kind
 * of makeup to both places. The merge's inputs may be released afterwards, which
 * makeup.isClearMakeupCount marks by falling below zero; a change that needs them then has to run
 * the whole apply again. The default makeup skips the merger and shows the bare textures.
 */
#include "character/face/facial_view.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_shader_util.h"
#include "character/appearance/character_util.h"
#include "character/face/facial_merge_tex_view.h"
#include "character/render/shader_view.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "render/shader_values.h"

#include <algorithm>
#include <optional>

namespace Draxen::Game
{

using enum MAKE_UP_TYPE;
using Merger = Face::FacialMergeTexView;

namespace
{

// Each apply starts isClearMakeupCount at this value. A negative count is read as "the merge's
// inputs have been released".
constexpr int UpdatesBeforeRelease = 2;
// The sum must exceed this: a change of 0.25 in each channel gives 0.75 and counts as large, while
// 0.1 in each gives 0.3 and does not.
constexpr float LargeSkinChange = 0.6f;  // summed over red, green and blue

/// Where a mask goes in the merger, for the first and the second face.
struct Slot {
    const char *mask, *secondFace;
};
// A kind without a right slot has one mask for the whole face.
struct KindSlots {
    MAKE_UP_TYPE kind;
    Slot left;
    std::optional<Slot> right = {};
};
// Blusher and beard name the same masks, so WriteToMerger has to let only one of them through.
// FACE_SHAPE has no row because its two textures are albedo and normal, not left and right.
constexpr KindSlots MergerSlots[] = {
    {EYEMAKEUP, {"_EyeMakeUpMask", "_EyeMakeUpMask2"}, Slot{"_EyeMakeUpRightMask", "_EyeMakeUpRightMask2"}},
    {EYE_LINE, {"_EyeLineMask", "_EyeLineMask2"}, Slot{"_EyeLineRightMask", "_EyeLineRightMask2"}},
    {BLUSHER, {"_BlushMask", "_BlushMask2"}},
    {BEARD, {"_BlushMask", "_BlushMask2"}},
    {LIPSTICK, {"_LipMask", "_LipMask2"}},
    {EYELID, {"_EyeLidNormalTex", "_EyeLidNormalTex2"}}};

/// These take their first texture from the single face even while faces are merged.
constexpr MAKE_UP_TYPE SingleFaceKinds[] = {DEFAULT, EYEBROW, PUPIL, EYELASH, FACE_DECAL, MOUTH_NORMAL, MOUTH_ADD};

struct SparkProperties {
    PropertyKey parameters, color;
};

/// Keeps x. Without a record only the density is switched off.
void WriteSpark(Material& skin, const SparkProperties& properties, const FacialSpark* spark, bool isRight = false)
{
    // The colour stays as it was; a density of 0 is enough to hide the sparkle.
    if (!spark) return SetChannel(skin, properties.parameters, &Vector4::y, 0);
    const auto [size, intensity, density] = isRight ? spark->sparkRightPara : spark->sparkPara;
    skin.SetColor(properties.color, isRight ? spark->sparkRightColor : spark->sparkColor);
    // The record holds size, intensity, density, but the shader vector wants them reversed after
    // x. A record of (2, 0.5, 30) that is not dark gives y = 30, z = 0.5, w = 2.
    skin.SetVector(properties.parameters,
                   {skin.GetVector(properties.parameters).x, spark->isDark() ? 0 : density, intensity, size});
}

}

// ---- The whole face

void FacialView::ApplyColorAndTextureChange()
{
    // Only the single face's record is tested, so merged textures alone do not start an apply.
    if (!IsInitRender(true) || facialInfo.textureDic.IsEmpty()) return;
    if (isDefaultMakeup) return ApplyDefaultMakeup();

    // Ends the wait of an earlier apply, so that its count does not mix with the one set below.
    makeup.textures.Finish();
    // Must be reset before textures arrive: with a negative count OnMakeupTextureArrived would
    // release them instead of merging them.
    makeup.isClearMakeupCount = UpdatesBeforeRelease;
    isFaceAsyncReady = false;
    // The merger reports to the same method as the textures do, because the makeup can be written
    // only when both are there.
    if (!facialMergeTexView->isInit()) {
        facialMergeTexView->Init(instanceID, physiqueId, modelId, combineTextureSize, isFacialMode, isHighFacial, isForceSync);
        facialMergeTexView->RegistInitCallback(Call(this, &FacialView::OnFinishMakeupTextureCallBack));
    }

    std::vector<std::string> paths;
    for (const FacialTexture* entry : makeupTextures()) paths.insert(paths.end(), {entry->path, entry->path2});
    // Empty paths get no request and so no callback; counting them would leave the wait
    // unfinished. Two entries with the paths a, b, c and an empty one make a count of 3. A path
    // recorded twice stays twice, as each request brings its own callback.
    std::erase(paths, "");

    // Here everything is loaded on the spot, or there is nothing to load, so the direct call below
    // stands for the single expected arrival.
    if (isForceSync || paths.empty()) {
        for (const std::string& path : paths) LoadTexture(path);
        makeup.textures.Expect(1);
        return OnFinishMakeupTextureCallBack();
    }
    // Set before the first request, so that a callback that comes at once is already counted.
    makeup.textures.Expect(static_cast<int>(paths.size()));
    for (const std::string& path : paths)
        CharacterUtil::GetTextureByIDAsync(instanceID, path, Call(this, &FacialView::OnMakeupTextureArrived, path));
}

void FacialView::ApplyDefaultMakeup()
{
    makeup.textures.Finish();  // recorded makeup that is still loading would paint over this
    if (!facialMergeTexView->isInit()) facialMergeTexView->DestroyView();
    // isDefaultMakeup makes this choose the unmerged case, where the shader applies the skin
    // colour itself.
    RefreshSkinColorColor(false);
    RefreshDecal();
    for (const Ref<Material>& skin : skinMaterials()) {
        CharacterShaderUtil::SetLipSmoothnessFromNormal(*skin, 0);
        skin->SetVector(CharacterUtil::FACE_EYEBROW_HSV, facialInfo.eyebrowHSV);
        skin->DisableKeyword(ShaderConfigData::SPARK_KEYWORD);
    }
    // Only kinds that a material shows directly are written. The others reach the face through the
    // merger, which the default makeup does not use.
    for (const auto& [kind, entry] : facialInfo.textureDic) {
        if (kind == DEFAULT || kind == EYEBROW || kind == EYELASH) SetMakeUpTextureInner(kind);
    }
    shaderView->RefreshTransparentMaterials();
}

/// A texture may arrive after its face has gone or wears another, or after the merge has loaded and released it by itself.
void FacialView::OnMakeupTextureArrived(const std::string& path, Ref<Object>)
{
    // A replaced path still counts as wanted, since a material may show it until the next makeup
    // is written; ReleaseReplacedTextures lets go of it later.
    const bool isRecorded = std::ranges::count(recordedPaths(), path) || std::ranges::count(makeup.replacedPaths, path);
    if (!faceRenderer || !isRecorded) ReleaseTexture(path);
    if (!faceRenderer) return;
    if (makeup.isClearMakeupCount < 0 && !isDefaultMakeup) return ReleaseMergedTextures();
    // A texture that was just released as unrecorded is counted too, because the wait expects one
    // arrival for each request. The texture itself is not passed on: it is looked up again by its
    // path.
    OnFinishMakeupTextureCallBack();
}

void FacialView::OnFinishMakeupTextureCallBack()
{
    // Arrive comes first in the condition so that an arrival is counted even while the merger is
    // not ready.
    if (!makeup.textures.Arrive() || !facialMergeTexView || !facialMergeTexView->isInit()) return;  // the merger calls again
    makeup.textures.Finish();

    RefreshDecal();
    RefreshFacialCombineView();
    // No blit here, because BlitAndSet below renders the layers once, after the decals, colours
    // and masks are all in place.
    RefreshSkinColorColor(false);
    SetEyeballsColorAndTex();
    // Hands the recorded values back to the setter, which writes them to the skin materials. This
    // also covers values set before the renderer was ready.
    SetLipParams(facialInfo.lipSmoothness, facialInfo.lipCubeIntensity, facialInfo.lipNormalAddIntensity);
    RefreshTextureMergeWeights();
    if (merge.isOn) {
        ApplyFacialMergeDecal();
        ApplyFacialMergeMakeup();
    }
    // Only now do the materials show the new textures, so the ones they replaced can go.
    ReleaseReplacedTextures();

    // Without face materials there is nothing to blit into, and isFaceAsyncReady stays false.
    if (!hasFaceMaterials()) return;
    for (const Ref<Material>& skin : skinMaterials()) facialMergeTexView->BlitAndSet(*skin);
    shaderView->RefreshTransparentMaterials();
    isFaceAsyncReady = true;
    Huawei::HuaweiRTCore::needRefreshFace = true;
}

void FacialView::RefreshFacialCombineView()
{
    if (!IsInitRender(true)) return;
    // The second loop is needed for kinds recorded only for merged faces. A kind in both
    // dictionaries is written twice with the same result.
    for (const auto& [kind, entry] : facialInfo.textureDic) SetMakeUpTextureInner(kind);
    for (const auto& [kind, faces] : facialInfo.mergeTextureDic) SetMakeUpTextureInner(kind);

    if (facialMergeTexView->isInit()) {
        Material& layers = *facialMergeTexView->layers;
        layers.SetFloat("_FaceShapeAlbedoDepth", facialInfo.faceShapeAlbedoIntensity);
        layers.SetFloat("_FaceShapeNormalDepth", facialInfo.faceShapeNormalIntensity);
        layers.SetVector("_EyeMakeUpHSV", facialInfo.eyemakeupHSV);
        layers.SetVector("_EyeMakeUpRightHSV", facialInfo.eyemakeupRightHSV);
        layers.SetColor("_EyeLineColor", facialInfo.eyelineColor);
        layers.SetColor("_EyeLineRightColor", facialInfo.eyelineRightColor);
        layers.SetVector("_LipHSV", facialInfo.lipHSV);
        layers.SetColor("_BlushColor", facialInfo.blusherColor);
        layers.SetVector("_BeardHSV", facialInfo.beardHSV);
    }
    const Vector4& brow = facialInfo.eyebrowHSV;
    for (const Ref<Material>& skin : skinMaterials()) {
        skin->SetColor(CharacterUtil::FACE_EYEBROW_HSV, {brow.x, brow.y, brow.z, brow.w});
        WriteSparkle(*skin);
    }
}

void FacialView::SetFacialTextureCombineSetting(bool isNeedNormal)
{
    if (!facialMergeTexView) return;
    // Read before the call below, which may drop the merged normal map that this looks for.
    const bool losesMergedNormals = !isNeedNormal && facialMergeTexView->RTs[1];
    facialMergeTexView->SetIsNeedNormal(isNeedNormal);
    if (losesMergedNormals) RestoreNormalMap();
}

// ---- One kind

void FacialView::SetMakeUpTextureInner(MAKE_UP_TYPE maskType)
{
    // The first texture comes from merged face 0 if the kind has one, otherwise from the single
    // face. Kinds in SingleFaceKinds skip the merged face.
    const FacialTexture* entry = std::ranges::count(SingleFaceKinds, maskType) ? nullptr : FindMergeEntry(maskType, 0);
    if (!entry) entry = facialInfo.textureDic.Find(maskType);
    if (!entry || !IsInitRender(true) || !hasFaceMaterials()) return;

    Texture* const texture = LoadTexture(entry->path);
    Texture* const texture2 = LoadTexture(entry->path2);
    WriteToFace(maskType, texture, texture2);
    if (maskType == PUPIL) SetEyeballsColorAndTex();

    // Without the merger's layers only the direct writes above take place.
    if (!facialMergeTexView->layers) return;
    // True as soon as any kind is merged, since the keyword applies to all layers. A kind without
    // a second face then passes its own entry as the second: with only the eye makeup merged, the
    // lipstick goes into both _LipMask and _LipMask2, so blending the faces does not fade it.
    const bool hasTwoFaces = !facialInfo.mergeTextureDic.IsEmpty();
    const FacialTexture* secondFace = FindMergeEntry(maskType, 1);
    SwitchKeyword(*facialMergeTexView->layers, Merger::SHADER_MERGE_TWO_FACE, hasTwoFaces);
    WriteToMerger(entry->maskType, texture, texture2, hasTwoFaces && !secondFace ? entry : secondFace);
}

const FacialTexture* FacialView::FindMergeEntry(MAKE_UP_TYPE maskType, size_t face) const
{
    const std::vector<FacialTexture>* faces = facialInfo.mergeTextureDic.Find(maskType);
    // Null if the kind is not merged or has fewer faces. The pointer leads into the recorded
    // vector and ends with the next change to it.
    return faces && face < faces->size() ? &(*faces)[face] : nullptr;
}

bool FacialView::HasTexturePath(MAKE_UP_TYPE maskType) const
{
    // Looks at the single face only; merged entries play no part in the choice between blusher and
    // beard.
    const FacialTexture* entry = facialInfo.textureDic.Find(maskType);
    return entry && !entry->path.empty();
}

/// While faces are merged, `ApplyFacialMergeMakeup` writes the eyebrows and eyelashes.
void FacialView::WriteToFace(MAKE_UP_TYPE maskType, Texture* texture, Texture* texture2)
{
    // For DEFAULT the first path is the diffuse map and the second the normal map. Kinds not named
    // here change nothing on the materials.
    for (const Ref<Material>& material : faceMaterials()) {
        if (maskType == DEFAULT && IsSkinMaterial(material)) {
            material->SetTexture(CharacterUtil::SHADER_MAIN_TEX, texture);
            material->SetTexture(CharacterUtil::SHADER_BUMP_TEX, texture2);
        } else if (maskType == EYEBROW && !merge.isOn && IsSkinMaterial(material)) {
            material->SetTexture(CharacterUtil::FACE_EYEBROW_MASK, texture);
        } else if (maskType == EYELASH && !merge.isOn && IsEyelashMaterial(material)) {
            material->SetTexture(CharacterUtil::SHADER_MAIN_TEX, texture);
        }
    }
}

void FacialView::WriteToMerger(MAKE_UP_TYPE kind, Texture* texture, Texture* texture2, const FacialTexture* secondFace)
{
    Material& layers = *facialMergeTexView->layers;
    Texture* const target = secondFace ? LoadTexture(secondFace->path) : nullptr;
    Texture* const target2 = secondFace ? LoadTexture(secondFace->path2) : nullptr;

    if (kind == FACE_SHAPE) {
        layers.SetTexture("_FaceShapeAlbedoTex", texture);
        layers.SetTexture("_FaceShapeNormalTex", texture2);
        if (secondFace) layers.SetTexture("_FaceShapeAlbedoTex2", target);
        if (secondFace) layers.SetTexture("_FaceShapeNormalTex2", target2);
        return;
    }

    // Blusher and beard share a slot, and each gives way to the other.
    if ((kind == BLUSHER && HasTexturePath(BEARD)) || (kind == BEARD && HasTexturePath(BLUSHER))) return;
    // Reached only when the single face has no path for the other of the two. So an emptied
    // blusher entry cannot overwrite the beard's mask or switch its keyword off.
    if (kind == BLUSHER || kind == BEARD) SwitchKeyword(layers, Merger::SHADER_BEARD_KEYWORD, kind == BEARD && texture);

    const KindSlots* slots = std::ranges::find(MergerSlots, kind, &KindSlots::kind);
    // Kinds without a row, such as EYEBROW or PUPIL, are not part of the merge.
    if (slots == std::end(MergerSlots)) return;
    const auto fill = [&](const Slot& slot, Texture* first, Texture* second) {
        layers.SetTexture(slot.mask, first);
        if (secondFace) layers.SetTexture(slot.secondFace, second);
    };
    fill(slots->left, texture, target);
    if (!slots->right) return;
    if (texture2) layers.EnableKeyword(Merger::SHADER_LEFT_RIGHT_KEYWORD);
    // Without a right texture of its own, the right side repeats the left one, for the first and
    // the second face alike.
    fill(*slots->right, texture2 ? texture2 : texture, texture2 ? target2 : target);
}

// ---- Sparkle, lips, eyes and skin

void FacialView::WriteSparkle(Material& skin) const
{
    const FacialSpark* eyes = facialInfo.sparkDic.Find(EYEMAKEUP);
    const FacialSpark* cheeks = facialInfo.sparkDic.Find(BLUSHER);
    const FacialSpark* lips = facialInfo.sparkDic.Find(LIPSTICK);
    const bool hasSparkle =
        (eyes && !eyes->isDark()) || (cheeks && cheeks->sparkColor != Color::Clear) || (lips && lips->sparkColor != Color::Clear);
    // Sparkle also needs its texture on the material. Eyes are judged by isDark, cheeks and lips
    // by a colour other than clear.
    const bool isOn = hasSparkle && skin.GetTexture(CharacterUtil::SPARK_TEX);
    SwitchKeyword(skin, ShaderConfigData::SPARK_KEYWORD, isOn);
    if (!isOn) return;

    using Ids = CharacterUtil;
    WriteSpark(skin, {Ids::SPARK_EYE_PARA, Ids::SPARK_EYE_COLOR}, eyes);
    WriteSpark(skin, {Ids::SPARK_EYE_RIGHT_PARA, Ids::SPARK_EYE_RIGHT_COLOR}, eyes, true);
    // With no separate right side, the right eye takes the parameters just written for the left.
    // The colour needs no copy: the middle form of SetSparkColorByMakeupType stores it for both
    // sides.
    if (eyes && !eyes->haveRight) skin.SetVector(Ids::SPARK_EYE_RIGHT_PARA, skin.GetVector(Ids::SPARK_EYE_PARA));
    WriteSpark(skin, {Ids::SPARK_BLUSHER_PARA, Ids::SPARK_BLUSHER_COLOR}, cheeks);
    WriteSpark(skin, {Ids::SPARK_LIP_PARA, Ids::SPARK_LIP_COLOR}, lips);
}

void FacialView::SetLipParams(float lipsmoothess, float lipCubeIntensity, float lipNormalAddIntensity)
{
    // Recorded before the renderer is checked, so values set early are applied when the makeup
    // finishes. The normal intensity is only recorded here.
    facialInfo.lipSmoothness = lipsmoothess;
    facialInfo.lipCubeIntensity = lipCubeIntensity;
    facialInfo.lipNormalAddIntensity = lipNormalAddIntensity;
    if (!IsInitRender(true)) return;
    for (const Ref<Material>& skin : skinMaterials()) {
        CharacterShaderUtil::SetLipSmoothnessFromNormal(*skin, 1);
        CharacterShaderUtil::SetLipSmoothness(*skin, lipsmoothess);
        skin->SetFloat(CharacterUtil::FACE_LIP_CUBE_INTENSITY, lipCubeIntensity);
    }
    shaderView->RefreshTransparentMaterials();
}

void FacialView::SetEyeballsColorAndTex()
{
    const FacialInfo& info = facialInfo;
    const FacialTexture* pupil = info.textureDic.Find(PUPIL);
    // Until pupils are recorded the eyes keep what they have, sizes and light included.
    if (!pupil || !IsInitRender(false)) return;
    const auto materials = RuntimeMaterials(eyeballRenderer.Get());
    CharacterUtil::RefreshEyeballMaterial(materials, LoadTexture(pupil->path), LoadTexture(pupil->path2), info.pupilColor,
                                          info.pupilRightColor, info.eyeballLightIntensity);
    CharacterUtil::RefreshEyeballIrisDiatMaterial(materials, info.eyeIrisSize, info.eyeDialtSize, info.eyeRightIrisSize,
                                                  info.eyeRightDialtSize);
}

void FacialView::SetPupilIrisByScale(float scale)
{
    if (!IsInitRender(false)) return;
    for (const Ref<Material>& material : RuntimeMaterials(eyeballRenderer.Get())) {
        // Scales the recorded size without changing it, so calls do not add up: a size of 0.5 with
        // a scale of 1.2 gives 0.6 however often it is called.
        if (material) SetChannel(*material, CharacterUtil::EYE_COMBINED_PROPS0, &Vector4::x, facialInfo.eyeIrisSize * scale);
    }
}

void FacialView::SetSkinColor(const Color& newSkinColor)
{
    // Stores the new colour and subtracts the old one in a single step, so the colour is kept even
    // if there is no renderer yet. Channels can come out negative, hence the absolute values
    // below.
    const Color change = newSkinColor - std::exchange(makeup.skinColor, newSkinColor);
    if (!IsInitRender(true)) return;
    const bool hasChanged = change != Color::Clear;
    if (hasChanged)
        Huawei::HuaweiRTCore::skinColorChanged = std::abs(change.r) + std::abs(change.g) + std::abs(change.b) > LargeSkinChange;

    // A new blit would lack its masks, so the whole apply loads them again. While they are still
    // there, blitting the diffuse texture is enough.
    if (hasChanged && makeup.isClearMakeupCount < 0)  // the merge's inputs are gone
        ApplyColorAndTextureChange();
    else
        RefreshSkinColorColor(hasChanged);
}

/// A merged face has the skin colour in its texture, so the shader must not apply it again.
void FacialView::RefreshSkinColorColor(bool needBlit)
{
    const bool isMerged = !isDefaultMakeup && facialMergeTexView && facialMergeTexView->RTs[0];
    // Has to be set before the blit below, which bakes this colour into the diffuse texture. The
    // normal map does not depend on it and is not blitted.
    if (isMerged && facialMergeTexView->layers) facialMergeTexView->layers->SetColor("_MainColor", makeup.skinColor);
    for (const Ref<Material>& skin : skinMaterials()) {
        CharacterShaderUtil::SetBlockMainColor(
            *skin, isMerged ? CharacterShaderUtil::SHADER_MAIN_COLOR_BLOCK : CharacterShaderUtil::SHADER_MAIN_COLOR_NOT_BLOCK);
        if (needBlit && isMerged) facialMergeTexView->BlitDiffuseAndSet(*skin);
    }
}

}
