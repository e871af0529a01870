#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <string_view>
#include <vector>

namespace Draxen::GraphicUtility
{

/// Changes how one renderer draws without touching its shared materials.
class MaterialPropertyModifier
{
public:
    inline static float scenePBREmissionIntensityMax = 10;

    // Through property blocks. Index -1 is the renderer's own block; an index beyond its slots logs an error.
    static void SetFloat(Renderer* renderer, std::string_view propName, float value, int materialIndex = -1);
    static void SetVector(Renderer* renderer, std::string_view propName, Vector4 value, int materialIndex = -1);
    static void SetColor(Renderer* renderer, std::string_view propName, Color value, int materialIndex = -1);
    static void SetTexture(Renderer* renderer, std::string_view propName, Texture* value, int materialIndex = -1);
    static float GetFloat(Renderer* renderer, std::string_view propName, int materialIndex = -1);
    static Vector4 GetVector(Renderer* renderer, std::string_view propName, int materialIndex = -1);
    static Color GetColor(Renderer* renderer, std::string_view propName, int materialIndex = -1);
    static Ref<Texture> GetTexture(Renderer* renderer, std::string_view propName, int materialIndex = -1);
    static void SetEmission(Renderer* renderer, float value, int materialIndex = -1);  // -1: every slot
    static bool SetHomeObjectDye(Renderer* renderer, const std::vector<Color>& dyeColors, int matIndex, bool dyeOn);

    // Through the per-draw vector: y the main or dye colour, z the emission tint or dye strength, w intensity and rain.
    static void SetEmissionIntensity(Renderer* renderer, float value);
    static void SetRainSnow(Renderer* renderer, bool on);
    static void SetRainSnow(GameObject* object, bool on);
    static void SetMainColor(Renderer* renderer, Color color);
    static void SetEmissionTintColor(Renderer* renderer, Color color);
    static void SetEmissionFinalColor(Renderer* renderer, Color color);
    static bool SetHomeObjectDye(Renderer* renderer, Color dyeColor, bool dyeOn);

    static float PackColorRGB(Color color);
    static Color UnpackColorRGB(float packed);
    static float PackTwo8BitHalf(float x, float y);
    static void UnpackTwo8BitHalf(float packed, float& x, float& y);

    static void Describe(TypeBuilder<MaterialPropertyModifier>& t);
};

}
