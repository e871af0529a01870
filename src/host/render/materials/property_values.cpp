/*
 * Stores shader values by property id and turns property names into those ids. Each kind of value
 * has a list sorted by id, which Place searches by halving; array entries point into one shared
 * run of floats. Setters write through Put or SetArray and call Changed, which Put's callers skip
 * when the bits are the same. GetFloat and GetVector look for an own value first, then for the
 * default that Declared gives, and end at zero. The Find methods return own values only, with null
 * or an empty span when there is none.
 */
#include "host/render/materials/property_values.h"

#include "host/object/describe.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/texture.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <deque>
#include <unordered_map>

namespace host
{

namespace
{

/// Made at its first use and never destroyed: most ids are resolved by static fields of the client.
struct NameTable {
    struct Entry {
        std::string name;
        // Id of the matching _ST property, filled in at the first request; 0 until then.
        PropertyId scaleOffset = 0;
    };
    // The empty first entry takes up id 0, so real names start at 1 and 0 can mean none.
    std::deque<Entry> entries{{}};  // keeps its texts in place
    std::unordered_map<std::string_view, PropertyId> ids;

    static NameTable& Get()
    {
        static NameTable& table = *new NameTable;
        return table;
    }
    PropertyId Id(std::string_view name)
    {
        if (const auto known = ids.find(name); known != ids.end()) return known->second;
        const PropertyId id = static_cast<PropertyId>(entries.size());
        entries.push_back({std::string(name)});
        // The key must view the text inside the deque, not the caller's, which may be gone after
        // the call.
        ids.emplace(entries.back().name, id);
        return id;
    }
};

template <class V>
auto Place(V& entries, PropertyId id)
{
    // Gives the first entry whose id is not smaller, which is also where a missing one has to be
    // inserted.
    return std::lower_bound(entries.begin(), entries.end(), id,
                            [](const auto& entry, PropertyId wanted) { return entry.id < wanted; });
}

template <class T>
const T* Find(const std::vector<PropertyValue<T>>& entries, PropertyId id)
{
    const auto place = Place(entries, id);
    return place != entries.end() && place->id == id ? &place->value : nullptr;
}

/// False when it stood there already, to the bit.
template <class T>
bool Put(std::vector<PropertyValue<T>>& entries, PropertyId id, const T& value)
{
    const auto place = Place(entries, id);
    if (place == entries.end() || place->id != id) {
        // Inserting at the found place keeps the list sorted, as every search needs. It can move
        // the entries and so ends pointers got from the Find methods.
        entries.insert(place, {id, value});
        return true;
    }
    // Comparing bits makes a NaN equal to itself, so setting it again is no change, while 0 and -0
    // count as different.
    if (std::memcmp(static_cast<const void*>(&place->value), static_cast<const void*>(&value), sizeof value) == 0) return false;
    place->value = value;
    return true;
}

}

// A name not seen before is added to the table, so even a key made for a mere query takes up an
// id.
PropertyKey::PropertyKey(std::string_view name) : id(NameTable::Get().Id(name)) {}

std::string_view PropertyName(PropertyId id)
{
    const auto& entries = NameTable::Get().entries;
    // Id 0 and ids beyond the table give an empty text. Entries are never removed, so a returned
    // view stays good.
    return id > 0 && static_cast<size_t>(id) < entries.size() ? entries[static_cast<size_t>(id)].name : std::string_view();
}

PropertyId PropertyOfScaleOffset(PropertyId texture)
{
    NameTable& table = NameTable::Get();
    if (texture <= 0 || static_cast<size_t>(texture) >= table.entries.size()) return 0;
    // This reference outlives the call to Id below, since adding at the end of a deque moves no
    // element.
    PropertyId& id = table.entries[static_cast<size_t>(texture)].scaleOffset;
    if (!id) id = table.Id(std::string(PropertyName(texture)) + "_ST");
    return id;
}

PropertyValues::PropertyValues() = default;

PropertyValues::PropertyValues(const PropertyValues& other) = default;

PropertyValues::~PropertyValues() = default;

PropertyValues& PropertyValues::operator=(const PropertyValues& other) = default;

void PropertyValues::SetFloat(PropertyKey key, float value)
{
    if (Put(floats, key.id, value)) Changed();
}

/// What is no number stays as it is: a clip may animate single numbers of a vector.
void PropertyValues::SetVector(PropertyKey key, const Vector4& value)
{
    Vector4 whole = value;
    // One NaN makes the sum NaN, so a single test covers all four. With neither a value nor a
    // declaration to fill from, the NaNs are stored as they are.
    if (std::isnan(value.x + value.y + value.z + value.w) && (FindVector(key.id) || Declared(key.id))) {
        const Vector4 present = GetVector(key);
        // With (1, 2, 3, 4) present, setting (NaN, 5, NaN, NaN) stores (1, 5, 3, 4).
        for (int i = 0; i < 4; ++i) whole[i] = std::isnan(value[i]) ? present[i] : value[i];
    }
    if (Put(vectors, key.id, whole)) Changed();
}

void PropertyValues::SetTexture(PropertyKey key, Texture* value)
{
    if (Put(textures, key.id, Ref<Texture>(value))) Changed();
}

void PropertyValues::SetBuffer(PropertyKey key, ComputeBuffer* value)
{
    if (Put(buffers, key.id, Ref<ComputeBuffer>(value))) Changed();
}

void PropertyValues::SetTextureScale(PropertyKey key, Vector2 scale)
{
    // Scale and offset share one vector, so the offset is read first and written back: scale (2,
    // 3) on an unset texture stores (2, 3, 0, 0).
    const Vector2 offset = GetTextureOffset(key);
    SetVector(PropertyOfScaleOffset(key.id), {scale.x, scale.y, offset.x, offset.y});
}

void PropertyValues::SetTextureOffset(PropertyKey key, Vector2 offset)
{
    const Vector2 scale = GetTextureScale(key);
    SetVector(PropertyOfScaleOffset(key.id), {scale.x, scale.y, offset.x, offset.y});
}

void PropertyValues::SetMatrix(PropertyKey key, const Matrix4& value)
{
    SetArray(key.id, ArrayKind::Matrix, value.m, 16);
}

void PropertyValues::SetFloatArray(PropertyKey key, std::span<const float> values)
{
    SetArray(key.id, ArrayKind::Floats, values.data(), values.size());
}

void PropertyValues::SetVectorArray(PropertyKey key, std::span<const Vector4> values)
{
    SetArray(key.id, ArrayKind::Vectors, values.data(), values.size() * 4);
}

void PropertyValues::SetMatrixArray(PropertyKey key, std::span<const Matrix4> values)
{
    SetArray(key.id, ArrayKind::Matrices, values.data(), values.size() * 16);
}

void PropertyValues::SetArray(PropertyId id, ArrayKind kind, const void* values, size_t floatCount)
{
    // An empty span neither adds an entry nor removes the one that is there.
    if (!floatCount) return;
    const std::span numbers(static_cast<const float*>(values), floatCount);
    // One id may have an entry for each kind. They stand side by side in the order of ArrayKind,
    // and the loop steps to the place for this kind.
    auto place = Place(arrays, id);
    while (place != arrays.end() && place->id == id && place->value.kind < kind) ++place;
    if (place == arrays.end() || place->id != id || place->value.kind != kind) {
        // The start is the size before the floats are appended, so it must be taken ahead of the
        // insert into arrayData.
        const ArrayPlace fresh{kind, static_cast<uint32_t>(arrayData.size()), static_cast<uint32_t>(floatCount)};
        arrays.insert(place, {id, fresh});
        arrayData.insert(arrayData.end(), numbers.begin(), numbers.end());
    } else {
        // The first set fixes the length, as later entries may follow directly in arrayData. After
        // 8 floats, a set of 12 writes 8 of them, and a set of 4 leaves the last 4 as they were.
        std::copy_n(numbers.begin(), std::min<size_t>(floatCount, place->value.count), arrayData.begin() + place->value.first);
    }
    Changed();
}

float PropertyValues::GetFloat(PropertyKey key) const
{
    if (const float* value = FindFloat(key.id)) return *value;
    const ShaderProperty* declared = Declared(key.id);
    return declared ? declared->number : 0;
}

Vector4 PropertyValues::GetVector(PropertyKey key) const
{
    if (const Vector4* value = FindVector(key.id)) return *value;
    const ShaderProperty* declared = Declared(key.id);
    return declared ? declared->vector : Vector4();
}

Color PropertyValues::GetColor(PropertyKey key) const
{
    const Vector4 value = GetVector(key);
    return {value.x, value.y, value.z, value.w};
}

Matrix4 PropertyValues::GetMatrix(PropertyKey key) const
{
    Matrix4 value;
    const auto found = FindMatrix(key.id);
    // A missing matrix leaves the default-constructed one.
    if (found.size() == 16) std::memcpy(value.m, found.data(), sizeof value.m);
    return value;
}

Ref<Texture> PropertyValues::GetTexture(PropertyKey key) const
{
    const Ref<Texture>* value = FindTexture(key.id);
    // A texture set to null and one never set look the same here; FindTexture tells them apart.
    return value && *value ? *value : nullptr;
}

Vector2 PropertyValues::GetTextureScale(PropertyKey key) const
{
    // Looks at own values only, so a default declared by the shader does not show here; an unset
    // scale is one.
    const Vector4* value = FindVector(PropertyOfScaleOffset(key.id));
    return value ? Vector2{value->x, value->y} : Vector2::One;
}

Vector2 PropertyValues::GetTextureOffset(PropertyKey key) const
{
    const Vector4* value = FindVector(PropertyOfScaleOffset(key.id));
    return value ? Vector2{value->z, value->w} : Vector2::Zero;
}

Ref<ComputeBuffer> PropertyValues::GetBuffer(PropertyKey key) const
{
    const Ref<ComputeBuffer>* value = FindBuffer(key.id);
    return value && *value ? *value : nullptr;
}

namespace
{

template <class T>
std::vector<T> ArrayOf(std::span<const float> floats)
{
    // 8 floats make two Vector4, as 32 bytes divided by 16. The setters store multiples of 4 and
    // 16, so the copy fills the result exactly.
    std::vector<T> values(floats.size() * sizeof(float) / sizeof(T));
    if (!values.empty()) std::memcpy(static_cast<void*>(values.data()), floats.data(), floats.size_bytes());
    return values;
}

}

std::vector<float> PropertyValues::GetFloatArray(PropertyKey key) const
{
    return ArrayOf<float>(FindArray(key.id, ArrayKind::Floats));
}

std::vector<Vector4> PropertyValues::GetVectorArray(PropertyKey key) const
{
    return ArrayOf<Vector4>(FindArray(key.id, ArrayKind::Vectors));
}

std::vector<Matrix4> PropertyValues::GetMatrixArray(PropertyKey key) const
{
    return ArrayOf<Matrix4>(FindArray(key.id, ArrayKind::Matrices));
}

void PropertyValues::RemoveNumbers(PropertyKey key)
{
    const auto isMeant = [key](const auto& value) { return value.id == key.id; };
    // The sum makes both lists get searched, where a logical or would stop after the first hit.
    // Textures, buffers and arrays under the key stay.
    if (std::erase_if(floats, isMeant) + std::erase_if(vectors, isMeant) > 0) Changed();
}

void PropertyValues::Clear()
{
    // Nothing to clear means no call to Changed.
    if (IsEmpty()) return;
    floats.clear();
    vectors.clear();
    textures.clear();
    buffers.clear();
    arrays.clear();
    // Goes together with the array entries, whose positions count from the start of this run.
    arrayData.clear();
    Changed();
}

void PropertyValues::SortLoaded()
{
    const auto sort = [](auto& entries) {
        // Ids follow the order in which names were first met in this run, so a list saved in
        // another run can arrive out of order. Buffers and arrays are not among the saved lists.
        std::sort(entries.begin(), entries.end(), [](const auto& a, const auto& b) { return a.id < b.id; });
    };
    sort(floats);
    sort(vectors);
    sort(textures);
    Changed();
}

const float* PropertyValues::FindFloat(PropertyId id) const
{
    return Find(floats, id);
}

const Vector4* PropertyValues::FindVector(PropertyId id) const
{
    return Find(vectors, id);
}

const Ref<Texture>* PropertyValues::FindTexture(PropertyId id) const
{
    return Find(textures, id);
}

const Ref<ComputeBuffer>* PropertyValues::FindBuffer(PropertyId id) const
{
    return Find(buffers, id);
}

std::span<const float> PropertyValues::FindMatrix(PropertyId id) const
{
    return FindArray(id, ArrayKind::Matrix);
}

std::span<const float> PropertyValues::FindArray(PropertyId id) const
{
    const auto place = Place(arrays, id);
    // Without a kind, the entry with the lowest ArrayKind under this id is the answer.
    if (place == arrays.end() || place->id != id) return {};
    return std::span(arrayData).subspan(place->value.first, place->value.count);
}

std::span<const float> PropertyValues::FindArray(PropertyId id, ArrayKind kind) const
{
    for (auto place = Place(arrays, id); place != arrays.end() && place->id == id; ++place) {
        // The span looks into arrayData, so it holds until an array is added or the values are
        // cleared.
        if (place->value.kind == kind) return std::span(arrayData).subspan(place->value.first, place->value.count);
    }
    return {};
}

template <class V>
void PropertyValue<V>::Describe(TypeBuilder<PropertyValue>& t)
{
    // Saves the name in place of the id, because an id has meaning only within one run.
    t.template SavedProperty<Access::None>("name", &PropertyValue::name, &PropertyValue::SetName);
    t.template Saved<Access::None>("value", &PropertyValue::value);
}

static const Registered<PropertyValue<float>, PropertyValue<Vector4>, PropertyValue<Ref<Texture>>> registered;

}
