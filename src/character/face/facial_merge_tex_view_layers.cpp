/*
 * Writes the makeup layers of a merged face and remembers them. The setters go through `Write` or
 * `Switch`, which change `renderMat` and store the same value in `paramCache`, so that
 * `ApplyToMaterial` can later repeat the state on another material. Nothing is queued: while there
 * is no `renderMat`, a setting is dropped from both places. `RefreshTextureAlphaIfNone` then
 * silences layers whose mask is missing, and a few setters add conditions or keywords of their
 * own.
 */
#include "character/face/facial_merge_tex_view.h"

#include "host/render/materials/material.h"
#include "host/render/textures/texture.h"
#include "render/shader_values.h"

namespace Draxen::Face
{

namespace
{

// The merge shader's properties, a layer a line. Those that end in 2 belong to the second face.
const PropertyKey MainTex("_MainTex"), MainTex2("_MainTex2"), MainColor("_MainColor"), BumpMap("_BumpMap"), BumpMap2("_BumpMap2");
const PropertyKey EyeMakeUpMask("_EyeMakeUpMask"), EyeMakeUpMask2("_EyeMakeUpMask2"), EyeMakeUpHSV("_EyeMakeUpHSV");
const PropertyKey EyeMakeUpRightMask("_EyeMakeUpRightMask"), EyeMakeUpRightMask2("_EyeMakeUpRightMask2"),
    EyeMakeUpRightHSV("_EyeMakeUpRightHSV");
const PropertyKey EyeLineMask("_EyeLineMask"), EyeLineMask2("_EyeLineMask2"), EyeLineColor("_EyeLineColor");
const PropertyKey EyeLineRightMask("_EyeLineRightMask"), EyeLineRightMask2("_EyeLineRightMask2"),
    EyeLineRightColor("_EyeLineRightColor");
const PropertyKey BlushMask("_BlushMask"), BlushMask2("_BlushMask2"), BlushColor("_BlushColor"), BeardHSV("_BeardHSV");
const PropertyKey LipMask("_LipMask"), LipMask2("_LipMask2"), LipHSV("_LipHSV");
const PropertyKey EyeLidNormalTex("_EyeLidNormalTex"), EyeLidNormalTex2("_EyeLidNormalTex2"), EyeLidDepth("_EyeLidDepth");
const PropertyKey FaceShapeAlbedoTex("_FaceShapeAlbedoTex"), FaceShapeAlbedoTex2("_FaceShapeAlbedoTex2"),
    FaceShapeAlbedoDepth("_FaceShapeAlbedoDepth");
const PropertyKey FaceShapeNormalTex("_FaceShapeNormalTex"), FaceShapeNormalTex2("_FaceShapeNormalTex2"),
    FaceShapeNormalDepth("_FaceShapeNormalDepth");
const PropertyKey LipNormalTex("_LipNormalTex"), LipNormalTex2("_LipNormalTex2"), LipNormalDepth("_LipNormalDepth");
const PropertyKey LipNormalAddTex("_LipNormalAddTex"), LipNormalAddTex2("_LipNormalAddTex2"),
    LipNormalAddDepth("_LipNormalAddDepth");
const PropertyKey DecalTex("_DecalTex"), EyeIrisMask("_EyeIrisMask"), EyeIrisColor("_EyeIrisColor"),
    InterpolateFactor("_InterpolateFactor");

// These four lists decide what `ApplyToMaterial` carries over. `Write` stores any property, but
// one that isn't listed here stays in the cache; a new layer that must be carried over needs an
// entry in the list of its type.
const PropertyKey MirroredTextures[] = {
    MainTex,      BumpMap,          DecalTex,          EyeIrisMask,   EyeLidNormalTex,    EyeLidNormalTex2,   EyeLineMask,
    EyeLineMask2, EyeLineRightMask, EyeLineRightMask2, EyeMakeUpMask, EyeMakeUpMask2,     EyeMakeUpRightMask, EyeMakeUpRightMask2,
    BlushMask,    BlushMask2,       LipMask,           LipMask2,      FaceShapeAlbedoTex, FaceShapeNormalTex};
const PropertyKey MirroredColors[] = {MainColor, EyeLineColor, EyeLineRightColor, BlushColor, EyeIrisColor};
// Kept apart from the colours because they are stored and read as vectors: hue, saturation, value
// and strength.
const PropertyKey MirroredVectors[] = {EyeMakeUpHSV, EyeMakeUpRightHSV, BeardHSV, LipHSV};
const PropertyKey MirroredFloats[] = {FaceShapeAlbedoDepth, FaceShapeNormalDepth, EyeLidDepth};

}

void FacialMergeTexView::MaterialParamsCache::ApplyToMaterial(Material* material) const
{
    if (!material) return;
    // Each keyword is switched on or off explicitly, so one left over on the given material
    // doesn't survive.
    for (const std::string_view keyword : {SHADER_NPC_KEYWORD, SHADER_BEARD_KEYWORD, SHADER_DECAL_KEYWORD,
                                           SHADER_LOW_MODE_KEYWORD, SHADER_MOUTH_NORMAL_ADD_KEYWORD, SHADER_LEFT_RIGHT_KEYWORD})
        SwitchKeyword(*material, keyword, keywords.Has(keyword));
    // Writes every listed property, even one that was never set. The material's earlier value is
    // then replaced by what the cache returns for it.
    for (const PropertyKey property : MirroredTextures) material->SetTexture(property, values.GetTexture(property).Get());
    for (const PropertyKey property : MirroredColors) material->SetColor(property, values.GetColor(property));
    for (const PropertyKey property : MirroredVectors) material->SetVector(property, values.GetVector(property));
    for (const PropertyKey property : MirroredFloats) material->SetFloat(property, values.GetFloat(property));
}

// Material and cache change together or not at all. A keyword set directly on `renderMat` would be
// unknown to the cache and be lost in `ApplyToMaterial`.
void FacialMergeTexView::Switch(std::string_view keyword, bool on)
{
    if (!renderMat) return;
    SwitchKeyword(*renderMat, keyword, on);
    paramCache.keywords.Set(keyword, on);
}

// Null is a valid texture here and clears the property in both places; `RefreshTextureAlphaIfNone`
// looks for such gaps.
void FacialMergeTexView::Write(PropertyKey property, Texture* texture)
{
    if (!renderMat) return;
    renderMat->SetTexture(property, texture);
    paramCache.values.SetTexture(property, texture);
}

// HSV layers must arrive as `Vector4`, since the overload picks the part of the cache that is
// written, and the mirrored lists read each property back by that same type.
void FacialMergeTexView::Write(PropertyKey property, const Vector4& vector)
{
    if (!renderMat) return;
    renderMat->SetVector(property, vector);
    paramCache.values.SetVector(property, vector);
}

void FacialMergeTexView::Write(PropertyKey property, const Color& color)
{
    if (!renderMat) return;
    renderMat->SetColor(property, color);
    paramCache.values.SetColor(property, color);
}

void FacialMergeTexView::Write(PropertyKey property, float number)
{
    if (!renderMat) return;
    renderMat->SetFloat(property, number);
    paramCache.values.SetFloat(property, number);
}

// Gives both faces the same base. `SetTexture` replaces only the first face's pair afterwards.
void FacialMergeTexView::WriteBaseTextures()
{
    for (const PropertyKey property : {MainTex, MainTex2}) Write(property, albedo.texture.Get());
    for (const PropertyKey property : {BumpMap, BumpMap2}) Write(property, normal.texture.Get());
}

void FacialMergeTexView::RefreshTextureAlphaIfNone()
{
    if (!renderMat) return;
    const auto fadeWithout = [this](PropertyKey mask, PropertyKey hsva) {
        // With a mask the strength stays as it was set. Without one, a lip value of (0.1, 0.5,
        // 0.8, 1) becomes (0.1, 0.5, 0.8, 0).
        if (renderMat->GetTexture(mask)) return;
        const Vector4 color = renderMat->GetVector(hsva);
        // Goes through `Write` and not straight to the material, so the cache learns of the faded
        // layer too.
        Write(hsva, Vector4{color.x, color.y, color.z, 0});
    };
    fadeWithout(LipMask, LipHSV);
    fadeWithout(EyeMakeUpMask, EyeMakeUpHSV);
    fadeWithout(EyeMakeUpRightMask, EyeMakeUpRightHSV);
    // The beard uses the blusher's mask, so a missing mask matters to it only while its keyword is
    // on.
    if (renderMat->IsKeywordEnabled(SHADER_BEARD_KEYWORD)) fadeWithout(BlushMask, BeardHSV);
    // The literal has to be a float: a plain 0 could also be a null `Texture*`, and the choice of
    // overload would be ambiguous.
    if (!renderMat->GetTexture(FaceShapeAlbedoTex)) Write(FaceShapeAlbedoDepth, 0.0f);
    if (!renderMat->GetTexture(FaceShapeNormalTex)) Write(FaceShapeNormalDepth, 0.0f);
    // Written in both cases, so the eyelid comes back once it has a texture, while the layers
    // above stay at zero until their setter is called again.
    Write(EyeLidDepth, renderMat->GetTexture(EyeLidNormalTex) ? 1.0f : 0.0f);
}

// ---- Layers with rules of their own

void FacialMergeTexView::SetTexture(int physicID, int modelID, Texture* albedoTex, Texture* normalTex)
{
    // Returns before the ids are stored, so they change only together with the textures.
    if (!renderMat) return;
    curPhysicID = physicID;
    curModelID = modelID;
    Write(MainTex, albedoTex);
    Write(BumpMap, normalTex);
}

Color FacialMergeTexView::GetMainColor() const
{
    // White leaves a colour unchanged when multiplied, which makes it a neutral answer while there
    // is no material.
    return renderMat ? renderMat->GetColor(MainColor) : Color::White;
}

void FacialMergeTexView::SetEyeLidNormalTex(Texture* texture)
{
    // Asks for a finished load on top of the material that `Write` needs; an earlier call is
    // dropped.
    if (isInit) Write(EyeLidNormalTex, texture);
}

void FacialMergeTexView::SetEyeLidNormalTexMergeTarget(Texture* texture)
{
    if (isInit) Write(EyeLidNormalTex2, texture);
}

void FacialMergeTexView::SetLipNormalAddTexture(Texture* texture)
{
    // The pointer serves as the on/off value. Null only switches the keyword off, and the last
    // texture stays on the material.
    Switch(SHADER_MOUTH_NORMAL_ADD_KEYWORD, texture);
    if (texture) Write(LipNormalAddTex, texture);
}

void FacialMergeTexView::SetLipNormalAddDepth(float depth)
{
    // The texture must be set before the depth. A depth of 0.5 without a texture switches the
    // keyword off and isn't stored, so it has to be passed again once the texture is there.
    const bool isOn = depth > 0 && renderMat && renderMat->GetTexture(LipNormalAddTex);
    Switch(SHADER_MOUTH_NORMAL_ADD_KEYWORD, isOn);
    if (isOn) Write(LipNormalAddDepth, depth);
}

void FacialMergeTexView::SetDecalTex(Texture* texture)
{
    Write(DecalTex, texture);
    // The same pointer goes on to `EnableNPC`, so both setting and clearing the decal reach it.
    EnableNPC(texture);
}

// ---- Plain layers

void FacialMergeTexView::SetEyeMakeUpHSV(const Vector4& HSV, const Vector4& HSVRight)
{
    // The strength in w is lost at the next refresh if that side has no mask, so set the masks
    // first and then these values.
    Write(EyeMakeUpHSV, HSV);
    Write(EyeMakeUpRightHSV, HSVRight);
}

// These are colours, not HSV vectors, and `RefreshTextureAlphaIfNone` doesn't fade them when the
// eyeliner has no mask.
void FacialMergeTexView::SetEyeLineColor(const Color& eyeLineColor, const Color& eyeLineRightColor)
{
    Write(EyeLineColor, eyeLineColor);
    Write(EyeLineRightColor, eyeLineRightColor);
}

// Either mask may be null on its own, since each has its own depth, which the refresh sets to zero
// separately.
void FacialMergeTexView::SetFaceShapeTexture(Texture* albedoMask, Texture* normalMask)
{
    Write(FaceShapeAlbedoTex, albedoMask);
    Write(FaceShapeNormalTex, normalMask);
}

void FacialMergeTexView::SetFaceShapeTextureMergeTarget(Texture* albedoMask, Texture* normalMask)
{
    Write(FaceShapeAlbedoTex2, albedoMask);
    Write(FaceShapeNormalTex2, normalMask);
}

// Call this after a mask returns: a refresh without the mask has written zero, and setting the
// texture doesn't undo that.
void FacialMergeTexView::SetFaceShapeTextureDepth(float albedoDepth, float normalDepth)
{
    Write(FaceShapeAlbedoDepth, albedoDepth);
    Write(FaceShapeNormalDepth, normalDepth);
}

// clang-format off
void FacialMergeTexView::SetAlbedoTexture(Texture* texture) { Write(MainTex, texture); }
void FacialMergeTexView::SetEyeIrisMaskTex(Texture* texture) { Write(EyeIrisMask, texture); }
void FacialMergeTexView::SetEyeMakeUpTexture(Texture* texture) { Write(EyeMakeUpMask, texture); }
void FacialMergeTexView::SetEyeMakeUpRightTexture(Texture* texture) { Write(EyeMakeUpRightMask, texture); }
void FacialMergeTexView::SetEyeMakeUpTextureMergeTarget(Texture* texture) { Write(EyeMakeUpMask2, texture); }
void FacialMergeTexView::SetEyeMakeUpRightTextureMergeTarget(Texture* texture) { Write(EyeMakeUpRightMask2, texture); }
void FacialMergeTexView::SetEyeLineTex(Texture* texture) { Write(EyeLineMask, texture); }
void FacialMergeTexView::SetEyeLineRightTex(Texture* texture) { Write(EyeLineRightMask, texture); }
void FacialMergeTexView::SetEyeLineTexMergeTarget(Texture* texture) { Write(EyeLineMask2, texture); }
void FacialMergeTexView::SetEyeLineRightTexMergeTarget(Texture* texture) { Write(EyeLineRightMask2, texture); }
// The beard depends on this mask as well, so clearing it also fades a beard that is switched on.
void FacialMergeTexView::SetBlusherMakeUpTexture(Texture* texture) { Write(BlushMask, texture); }
void FacialMergeTexView::SetBlusherMakeUpTextureMergeTarget(Texture* texture) { Write(BlushMask2, texture); }
void FacialMergeTexView::SetLipMakeUpTexture(Texture* texture) { Write(LipMask, texture); }
void FacialMergeTexView::SetLipMakeUpTextureMergeTarget(Texture* texture) { Write(LipMask2, texture); }
void FacialMergeTexView::SetLipNormalTexture(Texture* texture) { Write(LipNormalTex, texture); }
void FacialMergeTexView::SetLipNormalTextureMergeTarget(Texture* texture) { Write(LipNormalTex2, texture); }
// Sets only the texture of the second face. The keyword follows the first face's texture and
// depth.
void FacialMergeTexView::SetLipNormalAddTextureMergeTarget(Texture* texture) { Write(LipNormalAddTex2, texture); }
void FacialMergeTexView::SetMainColor(const Color& color) { Write(MainColor, color); }
void FacialMergeTexView::SetEyeIrisColor(const Color& color) { Write(EyeIrisColor, color); }
// Independent of `SetBeardHSV`, although both layers use one mask; a missing mask fades only the
// beard's value.
void FacialMergeTexView::SetBlusherColor(const Color& color) { Write(BlushColor, color); }
void FacialMergeTexView::SetBeardHSV(const Vector4& hsv) { Write(BeardHSV, hsv); }
void FacialMergeTexView::SetLipHSV(const Vector4& hsv) { Write(LipHSV, hsv); }
// Stored even without a lip normal map, because neither this setter nor the refresh checks for
// that texture.
void FacialMergeTexView::SetLipNormalDepth(float depth) { Write(LipNormalDepth, depth); }
// Kept in the cache but in none of the mirrored lists, so `ApplyToMaterial` doesn't pass it on.
void FacialMergeTexView::SetMergeFactor(float f) { Write(InterpolateFactor, f); }
// clang-format on

}
