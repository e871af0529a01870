/*
 * Writes one of two outfit variants into the property slots of the cloth's materials. An instant
 * switch writes the static slots directly. An animated one fills the change slots, turns on a
 * keyword, moves a dissolve front frame by frame and then writes the variant to the static slots.
 * `lockChange` is true while idle and keeps a second change from starting during the first.
 * SetClothTexture must have supplied the textures of both variants before an animated change.
 */
#include "character/render/effects/change_cloth.h"

#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/materials/shader.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/shared_assets.h"

namespace Draxen::Game
{

namespace
{

constexpr std::string_view CHANGECOLOREFFECT_0N = "_CHANGECOLOREFFECT_0N";
constexpr std::string_view OpaqueShader = "Velmara Shaders/Character/CharacterPBR";
constexpr std::string_view TransparentShader = "Velmara Shaders/Character/CharacterPBRTransparent";

const PropertyKey edgeColorId = "_EdgeColor", dissolveTexId = "_ChangeDissolveTex", dissolveParamId = "_ChangeDissolveParam",
                  highPropId = "_HighProp";

/// The properties of a material that hold one variant.
struct Slots {
    PropertyKey texture, embroidery, params, specularColor, rimColor, rimParam, starParam;
};
const Slots staticSlots{"_MainTex",        "_EmbroidAlbedo",  "_ParamTex", "_SpecularColor",
                        "_StaticRimColor", "_StaticRimParam", "_StarParam"};
const Slots changeSlots{"_ChangeTex",      "_ChangeEmbroidTex", "_ChangeParamTex", "_ChangeSpecularColor",
                        "_ChangeRimColor", "_ChangeRimParam",   "_ChangeStarParam"};

bool HasShader(const Material& material, std::string_view name)
{
    return material.shader() && material.shader()->NameEquals(name);
}

void WriteTextures(Material& material, const Slots& slots, const ChangeCloth::Textures& textures)
{
    material.SetTexture(slots.texture, textures[0].Get());
    material.SetTexture(slots.embroidery, textures[1].Get());
    material.SetTexture(slots.params, textures[2].Get());
}

// The textures go to every material given, the rest only to the two known shaders. `slots` decides
// whether the variant lands in the static set or in the incoming one.
void WriteVariant(Material& material, const Slots& slots, const ChangeCloth::Clothtype& variant,
                  const ChangeCloth::Textures& textures)
{
    WriteTextures(material, slots, textures);
    if (HasShader(material, OpaqueShader)) {
        material.SetColor(slots.specularColor, variant.SpecularPBRColor);
    } else if (HasShader(material, TransparentShader)) {
        material.SetColor(slots.rimColor, variant.changeTransparentFresnelColor);
        material.SetColor(slots.specularColor, variant.changeSpecularColor);
        material.SetVector(slots.rimParam, variant.BuildFresnelParam());
        material.SetVector(slots.starParam, variant.BuildStarParam());
    }
}

}

// ---- The materials

/// The character's own instances, whatever an effect shows over them.
const Materials& ChangeCloth::WornMaterials() const
{
    static const Materials none;
    SkinnedMeshRenderer* skin = gameObject().GetComponent<SkinnedMeshRenderer>().Get();
    if (!skin) return none;
    const ShaderView::RendererInfo* info =
        modelView && modelView->shaderView ? modelView->shaderView->FindRenderer(skin) : nullptr;
    return info ? info->materials : skin->sharedMaterials();
}

/// Without those that have gone back to the pool, which may be another character's by now.
const Materials& ChangeCloth::GatheredMaterials()
{
    const Materials& worn = WornMaterials();
    std::erase_if(materials, [&](const Ref<Material>& material) { return std::ranges::find(worn, material) == worn.end(); });
    return materials;
}

// Returns the gathered list as long as one of its materials is still worn, and collects again only
// when none is left. Materials with "body" in their name or with other shaders are left out.
// Without a skinned renderer the list stays empty.
const Materials& ChangeCloth::matArr()
{
    if (!GatheredMaterials().empty()) return materials;
    if (!gameObject().GetComponent<SkinnedMeshRenderer>())
        GameLog::DevError("changecloth SkinnedMeshRenderer is Empty,object name is{0}", name());
    ForEachMaterial(WornMaterials(), [&](Material& material) {
        if (!material.NameContains("body") && (HasShader(material, OpaqueShader) || HasShader(material, TransparentShader)))
            materials.push_back(&material);
    });
    return materials;
}

/// Half transparent characters and ghosts are drawn with copies of the materials.
void ChangeCloth::RefreshCopies() const
{
    if (modelView && modelView->shaderView) modelView->shaderView->RefreshTransparentMaterials();
}

// ---- Settings

ChangeCloth::Clothtype& ChangeCloth::Variant(bool clothNumber)
{
    // Saved data may hold fewer than two entries, and index 1 must exist.
    if (clothTypes.size() < 2) clothTypes.resize(2);
    return clothTypes[clothNumber ? 1 : 0];
}

// The old textures are only queued here, because the materials may still show them; the next
// instant or finished change unloads them. The new ones stay unseen until a variant is written.
void ChangeCloth::SetClothTexture(std::string_view url1, std::string_view url2, std::string_view url3, bool clothNumber)
{
    replacedTextures.insert(replacedTextures.end(), textures[clothNumber].begin(), textures[clothNumber].end());
    textures[clothNumber] = {SharedAssets::Load<Texture>(url1), SharedAssets::Load<Texture>(url2),
                             SharedAssets::Load<Texture>(url3)};
}

void ChangeCloth::UnloadReplacedTextures()
{
    for (const Ref<Texture>& texture : std::exchange(replacedTextures, {})) SharedAssets::Unload(texture);
}

void ChangeCloth::UnloadTextures()
{
    UnloadReplacedTextures();
    for (const Textures& variant : std::exchange(textures, {})) std::ranges::for_each(variant, SharedAssets::Unload);
}

// A running change reads the edge, tilling and total time in every frame and so takes up new
// values at once, but the edge colour reaches the materials only through initChangeClothPart.
void ChangeCloth::SetChangeClothProp(const Color& color, float edgelength, float till, float duringTime)
{
    edgeColor = color;
    edge = edgelength;
    tilling = till;
    totalTime = duringTime;
}

void ChangeCloth::TurnOffChangeCloth()
{
    turnOff = true;
    IfBreak();
    RefreshCopies();
}

// ---- Changing

void ChangeCloth::ChangeFashionColor(bool defaultColor, float duration)
{
    if (turnOff) return;
    // A duration of 0.001 or less counts as instant. The instant way writes the variant even if it
    // is the current one.
    if (duration <= 0.001f)
        SetCurrentClothPart(defaultColor);
    else if (defaultColor != current)
        ChangeClothPart(defaultColor);
}

void ChangeCloth::SetCurrentClothPart(bool clothNumber)
{
    // Ignored while an animated change runs, because its routine still reads `current` and the
    // texture sets.
    if (!lockChange) return;
    ForEachMaterial(matArr(), [&](Material& material) {
        WriteTextures(material, staticSlots, textures[clothNumber]);
        material.DisableKeyword(CHANGECOLOREFFECT_0N);
    });
    // The copies are renewed before the unload, since they may still hold the replaced textures.
    RefreshCopies();
    UnloadReplacedTextures();
    current = clothNumber;
}

// Starts an animated change if none runs, the variant is not the current one and all six textures
// are present. The dissolve settings are written in any case, even when the request is then
// refused.
void ChangeCloth::ChangeClothPart(bool clothNumber)
{
    initChangeClothPart();
    if (!lockChange || clothNumber == current) return;
    const auto isComplete = [](const Textures& variant) { return variant[0] && variant[1] && variant[2]; };
    if (!std::ranges::all_of(textures, isComplete)) return GameLog::DevError("no set enough cloth Tex");

    // Both are set before the start, because the routine and FinishChange read `current`, and
    // FinishChange sets `lockChange` back.
    lockChange = false;
    current = clothNumber;
    if (gameObject().activeInHierarchy())
        changing = StartRoutine(ChangingCloth());
    else
        FinishChange();
}

void ChangeCloth::initChangeClothPart()
{
    ForEachMaterial(matArr(), [&](Material& material) {
        material.SetColor(edgeColorId, edgeColor);
        material.SetTexture(dissolveTexId, changeDissolveTex.Get());
        material.SetVector(dissolveParamId, {front, edge, tilling, noiseStrength});
        material.SetVector(highPropId, {down, top, 0, 0});
    });
}

// Moves the front along the curve: with a totalTime of 2, the frame at 0.5 seconds evaluates the
// curve at 0.25. Frames of 0.8 seconds give 0, 0.8 and 1.6, then 2.4 ends the loop, so the curve's
// end may never be evaluated and FinishChange has to set the final look. A totalTime of 0
// evaluates the curve at 1 instead of dividing by zero.
Routine ChangeCloth::ChangingCloth()
{
    // The static slots keep the old look meanwhile. The front is set again before the first wait,
    // so the place left by the last change is not shown.
    ForEachMaterial(GatheredMaterials(), [&](Material& material) {
        WriteVariant(material, changeSlots, Variant(current), textures[current]);
        material.EnableKeyword(CHANGECOLOREFFECT_0N);
    });
    for (float time = 0; time <= totalTime; time += Time::deltaTime) {
        front = anim.Evaluate(totalTime > 0 ? time / totalTime : 1);
        // Filtered again in each frame, because a material may go back to the pool during the
        // change.
        ForEachMaterial(GatheredMaterials(),
                        [&](Material& material) { material.SetVector(dissolveParamId, {front, edge, tilling, noiseStrength}); });
        co_await NextFrame{};
    }
    FinishChange();
}

// Ends a change, either from the routine or directly for an inactive object. The static slots are
// written along with switching off the keyword, so the plain look is already the new one. The
// unload has to come after both the materials and their copies have been renewed.
void ChangeCloth::FinishChange()
{
    ForEachMaterial(GatheredMaterials(), [&](Material& material) {
        WriteVariant(material, staticSlots, Variant(current), textures[current]);
        material.DisableKeyword(CHANGECOLOREFFECT_0N);
    });
    RefreshCopies();
    UnloadReplacedTextures();
    lockChange = true;
}

void ChangeCloth::IfBreak()
{
    StopRoutine(std::exchange(changing, {}));
    // A standard exception is logged and goes no further, so `lockChange` is still set below and
    // OnDestroy still unloads the textures.
    try {
        ForEachMaterial(GatheredMaterials(), [](Material& material) { material.DisableKeyword(CHANGECOLOREFFECT_0N); });
        // An empty list is skipped, because matArr would then gather materials again.
        if (!materials.empty()) initChangeClothPart();
    } catch (const std::exception& error) {
        GameLog::DevError("ChangeCloth.IfBreak error {0}", error.what());
    }
    lockChange = true;
}

/// An object that becomes inactive loses its routine, and would stay half changed.
void ChangeCloth::OnDisable()
{
    if (!lockChange && !gameObject().activeInHierarchy()) FinishChange();
}

void ChangeCloth::OnDestroy()
{
    // The routine is stopped first, since it would go on reading the textures released next.
    IfBreak();
    UnloadTextures();
}

void ChangeCloth::Clothtype::Describe(TypeBuilder<Clothtype>& t)
{
    t.Name("Draxen.Game.Clothtype");
    t.Saved("SpecularPBRColor", &Clothtype::SpecularPBRColor);
    t.Saved("changeSpecularColor", &Clothtype::changeSpecularColor);
    t.Saved("starScale", &Clothtype::starScale);
    t.Saved("starDensity", &Clothtype::starDensity);
    t.Saved("starSize", &Clothtype::starSize);
    t.Saved("starTime", &Clothtype::starTime);
    t.Saved("changeTransparentFresnelColor", &Clothtype::changeTransparentFresnelColor);
    t.Saved("changeFresnelRange", &Clothtype::changeFresnelRange);
    t.Saved("changeFresnelUseAlbedo", &Clothtype::changeFresnelUseAlbedo);
    t.Saved("changeFresnelStrength", &Clothtype::changeFresnelStrength);
}

void ChangeCloth::Describe(TypeBuilder<ChangeCloth>& t)
{
    t.Name("Draxen.Game.ChangeCloth").Base<Component>();
    t.Saved("anim", &ChangeCloth::anim);
    t.Saved("changeDissolveTex", &ChangeCloth::changeDissolveTex);
    t.Saved("edgeColor", &ChangeCloth::edgeColor);
    t.Saved("edge", &ChangeCloth::edge);
    t.Saved("tilling", &ChangeCloth::tilling);
    t.Saved("totalTime", &ChangeCloth::totalTime);
    t.Saved("noiseStrength", &ChangeCloth::noiseStrength);
    t.Saved("mDown", &ChangeCloth::down);
    t.Saved("mTop", &ChangeCloth::top);
    t.Saved("clothTypes", &ChangeCloth::clothTypes);
    // Puts the component back to variant 0 with `turnOff` cleared, and unloads both texture sets;
    // the other settings stay.
    t.Method<Access::None>("OnShelved",
                           [](ChangeCloth& cloth) { cloth.current = cloth.turnOff = false, cloth.UnloadTextures(); });
}

static const Registered<ChangeCloth, ChangeCloth::Clothtype> registered;

}
