/*
 * Gives static access to one process-wide PropertyValues and one Keywords. Each call fetches the
 * shared object through values() or keywords() and passes its arguments on, so a setting stays
 * until it is overwritten or removed there. Code that needs more than these shortcuts, such as
 * version() or the Find methods, can use values() directly.
 */
#pragma once

#include "host/render/materials/keywords.h"
#include "host/render/materials/property_values.h"

namespace host
{

/// The values and keywords that all shaders see.
class ShaderGlobals
{
public:
    static PropertyValues& values();
    static Keywords& keywords();

    static void SetFloat(PropertyKey key, float value) { values().SetFloat(key, value); }
    // Kept as a float, so whole numbers beyond 16777216 may be rounded: 16777217 is stored as
    // 16777216.
    static void SetInt(PropertyKey key, int value) { values().SetInt(key, value); }
    static void SetVector(PropertyKey key, const Vector4& value) { values().SetVector(key, value); }
    static void SetColor(PropertyKey key, const Color& value) { values().SetColor(key, value); }
    static void SetMatrix(PropertyKey key, const Matrix4& value) { values().SetMatrix(key, value); }
    static void SetTexture(PropertyKey key, Texture* value) { values().SetTexture(key, value); }
    static void SetBuffer(PropertyKey key, ComputeBuffer* value) { values().SetBuffer(key, value); }
    static void SetFloatArray(PropertyKey key, std::span<const float> list) { values().SetFloatArray(key, list); }
    static void SetVectorArray(PropertyKey key, std::span<const Vector4> list) { values().SetVectorArray(key, list); }
    static void SetMatrixArray(PropertyKey key, std::span<const Matrix4> list) { values().SetMatrixArray(key, list); }

    // The shared object is a plain PropertyValues that knows no shader's defaults, so a missing
    // value reads as zero here.
    static float GetFloat(PropertyKey key) { return values().GetFloat(key); }
    static int GetInt(PropertyKey key) { return values().GetInt(key); }
    static Vector4 GetVector(PropertyKey key) { return values().GetVector(key); }
    static Color GetColor(PropertyKey key) { return values().GetColor(key); }
    static Matrix4 GetMatrix(PropertyKey key) { return values().GetMatrix(key); }
    static Ref<Texture> GetTexture(PropertyKey key) { return values().GetTexture(key); }

    static void EnableKeyword(std::string_view keyword) { keywords().Set(keyword, true); }
    static void DisableKeyword(std::string_view keyword) { keywords().Set(keyword, false); }
    static bool IsKeywordEnabled(std::string_view keyword) { return keywords().Has(keyword); }

    static void Describe(TypeBuilder<ShaderGlobals>& t);
};

}
