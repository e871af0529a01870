#pragma once

#include "host/maths/values.h"
#include "host/object/ref.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace host
{

class ComputeBuffer;
class Texture;
struct ShaderProperty;
template <class T>
class TypeBuilder;

/// The number of a shader property's name, the same for the whole run. 0 is none.
using PropertyId = int32_t;

/// Says which shader property is meant: by its id, or by its name, which costs a search.
struct PropertyKey {
    PropertyId id;

    PropertyKey(PropertyId id) : id(id) {}
    PropertyKey(std::string_view name);
    PropertyKey(const char* name) : PropertyKey(std::string_view(name)) {}
    PropertyKey(const std::string& name) : PropertyKey(std::string_view(name)) {}
};

std::string_view PropertyName(PropertyId id);
PropertyId PropertyOfScaleOffset(PropertyId texture);  // of "_MainTex" that is "_MainTex_ST"

/// A value under a property's name.
template <class V>
struct PropertyValue {
    PropertyId id = 0;
    V value{};

    std::string name() const { return std::string(PropertyName(id)); }
    void SetName(std::string_view name) { id = PropertyKey(name).id; }
    static void Describe(TypeBuilder<PropertyValue>& t);
};

/// Shader values by name: those of a material, a property block, a compute kernel, or of all shaders. Whole numbers share a
/// place with floats, and colours with vectors. An array keeps the length of its first setting: longer ones are cut.
class PropertyValues
{
public:
    PropertyValues();
    PropertyValues(const PropertyValues& other);
    PropertyValues& operator=(const PropertyValues& other);
    virtual ~PropertyValues();

    void SetFloat(PropertyKey key, float value);
    void SetInt(PropertyKey key, int value) { SetFloat(key, static_cast<float>(value)); }
    void SetVector(PropertyKey key, const Vector4& value);
    void SetColor(PropertyKey key, const Color& value) { SetVector(key, {value.r, value.g, value.b, value.a}); }
    void SetMatrix(PropertyKey key, const Matrix4& value);
    void SetTexture(PropertyKey key, Texture* value);
    void SetTextureScale(PropertyKey key, Vector2 scale);
    void SetTextureOffset(PropertyKey key, Vector2 offset);
    void SetBuffer(PropertyKey key, ComputeBuffer* value);
    void SetFloatArray(PropertyKey key, std::span<const float> values);
    void SetVectorArray(PropertyKey key, std::span<const Vector4> values);
    void SetMatrixArray(PropertyKey key, std::span<const Matrix4> values);

    // A missing value reads as the shader's default where there is one, else as zero or none.
    float GetFloat(PropertyKey key) const;
    int GetInt(PropertyKey key) const { return Mathx::ToInt(GetFloat(key)); }
    Vector4 GetVector(PropertyKey key) const;
    Color GetColor(PropertyKey key) const;
    Matrix4 GetMatrix(PropertyKey key) const;
    Ref<Texture> GetTexture(PropertyKey key) const;
    Vector2 GetTextureScale(PropertyKey key) const;
    Vector2 GetTextureOffset(PropertyKey key) const;
    Ref<ComputeBuffer> GetBuffer(PropertyKey key) const;
    std::vector<float> GetFloatArray(PropertyKey key) const;
    std::vector<Vector4> GetVectorArray(PropertyKey key) const;
    std::vector<Matrix4> GetMatrixArray(PropertyKey key) const;

    void RemoveNumbers(PropertyKey key);  // the float and the vector of that name
    void Clear();                         // keeps the storage
    bool IsEmpty() const { return count() == 0; }
    size_t count() const { return floats.size() + vectors.size() + textures.size() + buffers.size() + arrays.size(); }
    uint64_t version() const { return changes; }  // equal ones mean equal values, of any two

    // What was really set, for those who search several places in order; nullptr or empty without.
    const float* FindFloat(PropertyId id) const;
    const Vector4* FindVector(PropertyId id) const;
    const Ref<Texture>* FindTexture(PropertyId id) const;
    const Ref<ComputeBuffer>* FindBuffer(PropertyId id) const;
    std::span<const float> FindMatrix(PropertyId id) const;
    std::span<const float> FindArray(PropertyId id) const;  // the floats of any kind of array
    /// Calls `see(id, value)` for all values, kind by kind: floats, vectors, textures, buffers, and arrays as spans of floats.
    /// For the few who need it, it stands in property_values_each.h.
    template <class F>
    void ForEach(F&& see) const;

protected:
    virtual const ShaderProperty* Declared(PropertyId) const { return nullptr; }
    void Changed() { changes = ++lastChange; }
    void SortLoaded();  // content comes in any order

    // Each in order of id.
    std::vector<PropertyValue<float>> floats;
    std::vector<PropertyValue<Vector4>> vectors;
    std::vector<PropertyValue<Ref<Texture>>> textures;

private:
    enum class ArrayKind : uint8_t { Matrix, Floats, Vectors, Matrices };
    struct ArrayPlace {
        ArrayKind kind;
        uint32_t first, count;  // in `arrayData`
    };

    void SetArray(PropertyId id, ArrayKind kind, const void* values, size_t floatCount);
    std::span<const float> FindArray(PropertyId id, ArrayKind kind) const;

    std::vector<PropertyValue<Ref<ComputeBuffer>>> buffers;
    std::vector<PropertyValue<ArrayPlace>> arrays;
    std::vector<float> arrayData;
    uint64_t changes = 0;
    inline static uint64_t lastChange = 0;
};

}
