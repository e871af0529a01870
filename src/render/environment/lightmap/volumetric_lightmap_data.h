#pragma once

#include "core/binary.h"
#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <array>
#include <memory>
#include <vector>

namespace Draxen::VolumetricLightmap
{

/// A whole baked volume as 3D textures, for tools. The textures end with it.
class VolumetricLightmapData
{
public:
    static constexpr uint32_t vlmMagic = 0x767C6C6A;

    Bounds bounds;      // in the file's space: hundredths of a unit, z is up
    int brickSize = 0;  // texels a side
    Ref<Texture3D> indirectionTexture, ambientVector;
    std::array<Ref<Texture3D>, 6> shCoefficients;

    VolumetricLightmapData() = default;
    VolumetricLightmapData(const VolumetricLightmapData&) = delete;
    ~VolumetricLightmapData();

    /// Null for a file of another kind or version. Throws for a missing, cut or damaged one.
    static std::unique_ptr<VolumetricLightmapData> LoadFile(const std::string& path);

    Bounds GetBounds() const;  // in the world
    Vector3Int indirectionTextureDimensions() const;
    Vector3Int brickDataDimensions() const;

    static Color ColorR8G8B8A8ToColor(uint32_t word);
    static Color ColorB8G8R8A8ToColor(uint32_t word);
    static Color ColorR11G11B10ToColor(uint32_t word);

    /// A length in bytes, then the words.
    template <class T>
    static std::vector<T> ReadDataArray(BinaryReader& reader, T (*convert)(uint32_t))
    {
        const int count = reader.Read<int32_t>() / 4;
        if (count < 0) throw std::invalid_argument("an array has a negative length");
        BinaryReader words(reader.Take(static_cast<size_t>(count) * 4));
        std::vector<T> values(count);
        for (T& value : values) value = convert(words.Read<uint32_t>());
        return values;
    }

    static Vector3 Vector3_Divide(Vector3 a, Vector3 b) { return {a.x / b.x, a.y / b.y, a.z / b.z}; }
    static Vector3 Vector3_Inverse(Vector3 v) { return Vector3_Divide(Vector3::One, v); }
};

}
