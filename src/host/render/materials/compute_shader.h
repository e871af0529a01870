/*
 * Holds a compute program's kernels together with the values and keywords it runs with. Number
 * setters write to one set shared by the kernels, while texture and buffer setters go through
 * Bound to the set of one kernel. Keywords are switched for the whole program.
 */
#pragma once

#include "host/object/object.h"
#include "host/render/materials/keywords.h"
#include "host/render/materials/property_values.h"

namespace host
{

struct ComputeKernel {
    std::string name;
    int groupX = 1, groupY = 1, groupZ = 1;  // threads of a group

    static void Describe(TypeBuilder<ComputeKernel>& t);
};

/// A program of kernels. Numbers count for all kernels, textures and buffers for one.
class ComputeShader : public Named
{
public:
    std::vector<ComputeKernel> kernels;
    PropertyValues numbers;

    bool HasKernel(std::string_view name) const;
    // The sign is tested before the cast, because -1 as a size_t would be a huge number.
    bool HasKernel(int kernel) const { return kernel >= 0 && static_cast<size_t>(kernel) < kernels.size(); }
    int FindKernel(std::string_view name) const;  // throws `std::invalid_argument` for a missing one

    void SetFloat(PropertyKey key, float value) { numbers.SetFloat(key, value); }
    void SetVector(PropertyKey key, const Vector4& value) { numbers.SetVector(key, value); }
    void SetMatrix(PropertyKey key, const Matrix4& value) { numbers.SetMatrix(key, value); }
    // Stored as a float array, so an empty span changes nothing and the first length set for a key
    // stays its length.
    void SetFloats(PropertyKey key, std::span<const float> values) { numbers.SetFloatArray(key, values); }
    void SetVectorArray(PropertyKey key, std::span<const Vector4> values) { numbers.SetVectorArray(key, values); }
    void SetMatrixArray(PropertyKey key, std::span<const Matrix4> values) { numbers.SetMatrixArray(key, values); }
    // Throws std::out_of_range through Bound when the kernel does not exist, as SetBuffer does.
    void SetTexture(int kernel, PropertyKey key, Texture* texture) { Bound(kernel).SetTexture(key, texture); }
    void SetBuffer(int kernel, PropertyKey key, ComputeBuffer* buffer) { Bound(kernel).SetBuffer(key, buffer); }
    PropertyValues& Bound(int kernel);  // the textures and buffers of a kernel

    void EnableKeyword(std::string_view keyword) { keywords_.Set(keyword, true); }
    void DisableKeyword(std::string_view keyword) { keywords_.Set(keyword, false); }
    const Keywords& keywords() const { return keywords_; }

    static void Describe(TypeBuilder<ComputeShader>& t);

private:
    // Indexed by kernel number; it may be shorter than the kernel list until Bound is next called.
    std::vector<PropertyValues> bound;
    Keywords keywords_;
};

}
