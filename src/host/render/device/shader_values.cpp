/*
 * Finds what a shader sees by asking the places in their order, from the block of a slot to the
 * values set for all shaders. Numbers and vectors fall back to what the shader declares; textures,
 * buffers, matrices and arrays don't. What the `Find` methods return points into a place or the
 * shader, so it must not outlive them.
 */
#include "host/render/device/shader_values.h"

#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"

#include <cmath>

namespace host
{

namespace
{

template <class T>
const T* First(const ShaderValues& values, const T* (PropertyValues::*find)(PropertyId) const, PropertyKey key)
{
    for (const PropertyValues* place : values.places) {
        if (const T* value = place ? (place->*find)(key.id) : nullptr) return value;
    }
    return nullptr;
}

}

const float* ShaderValues::FindNumber(PropertyId id) const
{
    if (const float* value = First(*this, &PropertyValues::FindFloat, id)) return value;
    const ShaderProperty* declared = shader ? shader->FindProperty(id) : nullptr;
    return declared ? &declared->number : nullptr;
}

const Vector4* ShaderValues::FindVector(PropertyId id) const
{
    if (const Vector4* value = First(*this, &PropertyValues::FindVector, id)) return value;
    const ShaderProperty* declared = shader ? shader->FindProperty(id) : nullptr;
    return declared ? &declared->vector : nullptr;
}

float ShaderValues::Float(PropertyKey key) const
{
    const float* value = FindNumber(key.id);
    return value ? *value : 0;
}

Vector4 ShaderValues::Vector(PropertyKey key, Vector4 unset) const
{
    const Vector4* const first = FindVector(key.id);
    if (!first) return unset;
    Vector4 whole = *first;
    // The sum is NaN as soon as one part is, so one test covers all four numbers.
    if (!std::isnan(whole.x + whole.y + whole.z + whole.w)) return whole;

    const auto fill = [&whole](const Vector4& by) {
        for (int i = 0; i < 4; ++i) whole[i] = std::isnan(whole[i]) ? by[i] : whole[i];
    };
    // Only gaps are filled, so earlier places keep their say: (NaN, 2, NaN, NaN) of a slot over
    // (1, 5, 3, 4) of the material gives (1, 2, 3, 4).
    for (const PropertyValues* place : places) {
        if (const Vector4* value = place ? place->FindVector(key.id) : nullptr) fill(*value);
    }
    const ShaderProperty* const declared = shader ? shader->FindProperty(key.id) : nullptr;
    fill(declared ? declared->vector : unset);
    return whole;
}

Matrix4 ShaderValues::Matrix(PropertyKey key) const
{
    for (const PropertyValues* place : places) {
        if (place && !place->FindMatrix(key.id).empty()) return place->GetMatrix(key);
    }
    return {};
}

Ref<Texture> ShaderValues::TextureOf(PropertyKey key) const
{
    const Ref<Texture>* value = First(*this, &PropertyValues::FindTexture, key);
    // A place that has the key with an empty reference ends the search: the result is null, even
    // if a later place holds a texture.
    return value && *value ? *value : nullptr;
}

Ref<ComputeBuffer> ShaderValues::BufferOf(PropertyKey key) const
{
    const Ref<ComputeBuffer>* value = First(*this, &PropertyValues::FindBuffer, key);
    return value && *value ? *value : nullptr;
}

std::span<const float> ShaderValues::ArrayOf(PropertyKey key) const
{
    for (const PropertyValues* place : places) {
        const auto floats = place ? place->FindArray(key.id) : std::span<const float>();
        // An empty array counts as unset, and the next place is asked.
        if (!floats.empty()) return floats;
    }
    return {};
}

bool ShaderValues::Keyword(std::string_view name) const
{
    // Each of the three sources can switch a keyword on, and none can switch off what another has
    // on.
    return (keywords && keywords->Has(name)) || (rendererKeywords && rendererKeywords->Has(name)) ||
           ShaderGlobals::IsKeywordEnabled(name);
}

}
