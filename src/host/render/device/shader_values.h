#pragma once

#include "host/render/materials/keywords.h"
#include "host/render/materials/property_values.h"

namespace host
{

class Shader;

/// All values that a shader sees. The first place that has one counts.
struct ShaderValues {
    /// The block of a renderer's slot, or what is bound to a compute kernel; the block of the whole renderer; the baked light
    /// that shines on it; the material, or the numbers of a compute shader; and what is set for all shaders.
    enum Place : uint8_t { OfSlot, OfRenderer, OfLightmap, OfMaterial, OfAll, PlaceCount };

    const PropertyValues* places[PlaceCount] = {};
    const Shader* shader = nullptr;              // of a draw: tells what a missing value is
    const Keywords* keywords = nullptr;          // of the material or the compute shader
    const Keywords* rendererKeywords = nullptr;  // further ones of a draw

    float Float(PropertyKey key) const;
    /// A clip may set single numbers of it: what is no number comes from the next place, and at last from `unset`.
    Vector4 Vector(PropertyKey key, Vector4 unset = {}) const;
    Matrix4 Matrix(PropertyKey key) const;  // all zero without a value
    Ref<Texture> TextureOf(PropertyKey key) const;
    Ref<ComputeBuffer> BufferOf(PropertyKey key) const;
    std::span<const float> ArrayOf(PropertyKey key) const;  // the floats of any kind of array, or of a matrix
    bool Keyword(std::string_view name) const;

    // The same, told apart from a value that nobody has set or declared.
    const float* FindNumber(PropertyId id) const;
    const Vector4* FindVector(PropertyId id) const;
};

}
