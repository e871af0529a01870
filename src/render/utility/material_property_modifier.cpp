/*
 * Sets drawing values on a single renderer by two routes. The first looks up the property block of
 * a slot, or of the whole renderer at index -1, after an index check that all block access passes
 * through in some form. The second packs 8-bit values into the floats of the renderer's
 * perDrawReserved vector. Components of that vector are shared: emission intensity and rain are
 * halves of w, while emission tint and dye strength both use z, so the later call wins there. The
 * pack and unpack functions at the end define the layout that the setters rely on.
 */
#include "render/utility/material_property_modifier.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Draxen::GraphicUtility
{

using DZ::Utils::GameLog;

namespace
{

const PropertyKey ID_EMISSION_PARAMS = "_EmissionParam", ID_HOME_DYE_COLOR = "_HomeDyeColor",
                  ID_IS_PARTLY_HOME_DYE = "_IsPartlyHomeDye";
constexpr std::string_view HomeDyeKeyword = "_HOME_DYE";

// A null renderer fails silently, while a bad index is logged. With two materials, -1, 0 and 1
// pass; -2 and 2 are refused.
bool CheckIndex(const Renderer* renderer, int materialIndex)
{
    if (!renderer) return false;
    if (materialIndex >= -1 && materialIndex < renderer->materialCount()) return true;
    GameLog::Error("MaterialPropertyModifier: {0} has no material index {1}", renderer->name(), materialIndex);
    return false;
}

// Lets the getters work without a null check: a null renderer, a bad index and a slot without a
// block all read from the same empty block. That block is static because a reference to it is
// returned.
const PropertyValues& BlockToRead(const Renderer* renderer, int materialIndex)
{
    static const PropertyValues empty;
    const PropertyValues* block = CheckIndex(renderer, materialIndex) ? renderer->Block(materialIndex) : nullptr;
    return block ? *block : empty;
}

/// What is beyond 0 to 1 would spill into the neighbouring byte.
float ToByte(float value)
{
    return std::floor(Mathx::Clamp01(value) * 255);
}

// Index -1 has no material of its own and gives null here, unlike in CheckIndex, where it passes.
Ref<Material> MaterialAt(const Renderer& renderer, int slot)
{
    return slot >= 0 && slot < renderer.materialCount() ? renderer.sharedMaterials()[static_cast<size_t>(slot)] : nullptr;
}

}

// The block is opened for editing only after the check, so a refused index changes nothing. The
// other block setters follow the same pattern.
void MaterialPropertyModifier::SetFloat(Renderer* renderer, std::string_view propName, float value, int materialIndex)
{
    if (CheckIndex(renderer, materialIndex)) renderer->EditBlock(materialIndex).SetFloat(propName, value);
}

// A refused index is not reported to the caller; the result is then whatever an empty block
// answers for the name.
float MaterialPropertyModifier::GetFloat(Renderer* renderer, std::string_view propName, int materialIndex)
{
    return BlockToRead(renderer, materialIndex).GetFloat(propName);
}

void MaterialPropertyModifier::SetVector(Renderer* renderer, std::string_view propName, Vector4 value, int materialIndex)
{
    if (CheckIndex(renderer, materialIndex)) renderer->EditBlock(materialIndex).SetVector(propName, value);
}

Vector4 MaterialPropertyModifier::GetVector(Renderer* renderer, std::string_view propName, int materialIndex)
{
    return BlockToRead(renderer, materialIndex).GetVector(propName);
}

void MaterialPropertyModifier::SetColor(Renderer* renderer, std::string_view propName, Color value, int materialIndex)
{
    if (CheckIndex(renderer, materialIndex)) renderer->EditBlock(materialIndex).SetColor(propName, value);
}

Color MaterialPropertyModifier::GetColor(Renderer* renderer, std::string_view propName, int materialIndex)
{
    return BlockToRead(renderer, materialIndex).GetColor(propName);
}

void MaterialPropertyModifier::SetTexture(Renderer* renderer, std::string_view propName, Texture* value, int materialIndex)
{
    if (CheckIndex(renderer, materialIndex)) renderer->EditBlock(materialIndex).SetTexture(propName, value);
}

Ref<Texture> MaterialPropertyModifier::GetTexture(Renderer* renderer, std::string_view propName, int materialIndex)
{
    return BlockToRead(renderer, materialIndex).GetTexture(propName);
}

// Writes to the blocks of the slots even for -1, since the other three components can differ from
// material to material and one block for the whole renderer could not hold them all.
void MaterialPropertyModifier::SetEmission(Renderer* renderer, float value, int materialIndex)
{
    if (!CheckIndex(renderer, materialIndex)) return;
    for (int slot = 0; slot < renderer->materialCount(); ++slot) {
        const Ref<Material> material = MaterialAt(*renderer, slot);
        // With three slots and index 1, slots 0 and 2 are skipped; -1 lets each slot with a
        // material through.
        if (!material || (materialIndex != -1 && slot != materialIndex)) continue;
        // The base is the shared material, not the block, so y, z and w set earlier through the
        // block are replaced by the material's own.
        Vector4 emission = material->GetVector(ID_EMISSION_PARAMS);
        emission.x = value;
        renderer->EditBlock(slot).SetVector(ID_EMISSION_PARAMS, emission);
    }
}

// Needs a real slot, as -1 finds no material and returns false. The checks also apply when the dye
// is switched off, so eight colours must be passed then too.
bool MaterialPropertyModifier::SetHomeObjectDye(Renderer* renderer, const std::vector<Color>& dyeColors, int matIndex, bool dyeOn)
{
    if (!renderer) return false;
    const Ref<Material> material = MaterialAt(*renderer, matIndex);
    if (!material || !material->IsKeywordEnabled(HomeDyeKeyword) || material->GetInt(ID_IS_PARTLY_HOME_DYE) != 1) {
        GameLog::Warn("Skip SetHomeObjectDye because material not supported.");
        return false;
    }
    std::array<Vector4, 8> vectors;
    if (dyeColors.size() != vectors.size()) {
        GameLog::Error("dyeColors[] length should be 8.");
        return false;
    }
    if (dyeOn) {
        std::ranges::transform(dyeColors, vectors.begin(), [](const Color& c) { return Vector4{c.r, c.g, c.b, c.a}; });
        renderer->EditBlock(matIndex).SetVectorArray(ID_HOME_DYE_COLOR, vectors);
    } else {
        // Switching off hands over a null block for the slot instead of resetting the one array.
        renderer->SetPropertyBlock(nullptr, matIndex);
    }
    return true;
}

// The value is stored as a share of scenePBREmissionIntensityMax: with a maximum of 10, 5 becomes
// 0.5 and is kept as byte 127. Anything above the maximum is stored as 255.
void MaterialPropertyModifier::SetEmissionIntensity(Renderer* renderer, float value)
{
    if (!renderer) return;
    float intensity, rain;
    // Rain sits in the upper half of the same float, so it is read first and packed again; writing
    // the intensity alone would clear it.
    UnpackTwo8BitHalf(renderer->perDrawReserved.w, intensity, rain);
    renderer->perDrawReserved.w = PackTwo8BitHalf(value / scenePBREmissionIntensityMax, rain);
}

// The counterpart of SetEmissionIntensity: it keeps the lower half of w and replaces the upper
// with 255 or 0.
void MaterialPropertyModifier::SetRainSnow(Renderer* renderer, bool on)
{
    if (!renderer) return;
    float intensity, rain;
    UnpackTwo8BitHalf(renderer->perDrawReserved.w, intensity, rain);
    renderer->perDrawReserved.w = PackTwo8BitHalf(intensity, on ? 1.0f : 0.0f);
}

void MaterialPropertyModifier::SetRainSnow(GameObject* object, bool on)
{
    if (!object) return;
    std::vector<Ref<Renderer>> renderers;
    object->Collect(renderers);
    for (const Ref<Renderer>& renderer : renderers) SetRainSnow(renderer.Get(), on);
}

// The colour is made linear before packing, so UnpackColorRGB gives back the linear colour and not
// the one passed in. Alpha is dropped.
void MaterialPropertyModifier::SetMainColor(Renderer* renderer, Color color)
{
    if (renderer) renderer->perDrawReserved.y = PackColorRGB(color.Linear());
}

void MaterialPropertyModifier::SetEmissionTintColor(Renderer* renderer, Color color)
{
    if (renderer) renderer->perDrawReserved.z = PackColorRGB(color.Linear());
}

void MaterialPropertyModifier::SetEmissionFinalColor(Renderer* renderer, Color color)
{
    SetMainColor(renderer, color);
    SetEmissionTintColor(renderer, color);
}

// A material without the keyword only causes a warning, and the values are written all the same.
// The dye colour goes to y even when the dye is off; a strength of 0 in z is what marks it as off.
bool MaterialPropertyModifier::SetHomeObjectDye(Renderer* renderer, Color dyeColor, bool dyeOn)
{
    if (!renderer) return false;
    for (const Ref<Material>& material : renderer->sharedMaterials()) {
        if (material && !material->IsKeywordEnabled(HomeDyeKeyword)) {
            GameLog::Warn("Trying to set dye color on a renderer which contains material with _HOME_DYE keyword disabled.");
        }
    }
    SetMainColor(renderer, dyeColor);
    // Alpha travels here as a plain float because the packed colour has no room for it. This
    // overwrites an emission tint set before.
    renderer->perDrawReserved.z = dyeOn ? dyeColor.a : 0;
    return true;
}

// Red takes the lowest byte, green the next and blue the highest. Red 1, green 0.5 and blue 0 give
// 255 + 127 * 256 = 32767. The largest result, 16777215, is still a whole number that a float
// holds exactly; a fourth byte would not fit.
float MaterialPropertyModifier::PackColorRGB(Color color)
{
    return PackTwo8BitHalf(color.r, color.g) + ToByte(color.b) * 65536;
}

Color MaterialPropertyModifier::UnpackColorRGB(float packed)
{
    // Blue must be taken off first, since UnpackTwo8BitHalf expects no more than two bytes. For
    // 32767 blue is 0, red 255 / 255 = 1 and green 127 / 255, about 0.498.
    const float blue = std::floor(packed / 65536);
    Color color(0, 0, blue / 255);
    UnpackTwo8BitHalf(packed - blue * 65536, color.r, color.g);
    return color;
}

float MaterialPropertyModifier::PackTwo8BitHalf(float x, float y)
{
    return ToByte(x) + ToByte(y) * 256;
}

void MaterialPropertyModifier::UnpackTwo8BitHalf(float packed, float& x, float& y)
{
    const float high = std::floor(packed / 256);
    x = std::floor(packed - high * 256) / 255;
    y = high / 255;
}

// Default arguments are not part of a function pointer, so the -1 for the slot is given again
// here. Overloaded names need their signature spelled out to pick one.
void MaterialPropertyModifier::Describe(TypeBuilder<MaterialPropertyModifier>& t)
{
    t.Name("Draxen.GraphicUtility.MaterialPropertyModifier");
    t.Method("SetEmissionIntensity", &SetEmissionIntensity);
    t.Method("SetMainColor", &SetMainColor);
    t.Method("SetEmissionTintColor", &SetEmissionTintColor);
    t.Method("GetFloat", &GetFloat, {Value::Of(-1)});
    t.Method("GetTexture", &GetTexture, {Value::Of(-1)});
    t.Method("SetFloat", &SetFloat, {Value::Of(-1)});
    t.Method("SetVector", &SetVector, {Value::Of(-1)});
    t.Method("SetColor", &SetColor, {Value::Of(-1)});
    t.Method("SetTexture", &SetTexture, {Value::Of(-1)});
    t.Method("SetRainSnow", Overload<void(Renderer*, bool)>(&SetRainSnow));
    t.Method("SetRainSnow", Overload<void(GameObject*, bool)>(&SetRainSnow));
    t.Method("SetHomeObjectDye", Overload<bool(Renderer*, Color, bool)>(&SetHomeObjectDye));
    t.Method("SetHomeObjectDye", Overload<bool(Renderer*, const std::vector<Color>&, int, bool)>(&SetHomeObjectDye));
}

static const Registered<MaterialPropertyModifier> registered;

}
