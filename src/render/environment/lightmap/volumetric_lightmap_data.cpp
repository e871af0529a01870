/*
 * Turns one volume file into 3D textures and its bounds into world space. LoadFile reads the
 * sections strictly in file order through one BinaryReader: header, bounds, indirection volume,
 * brick size, atlas size, then seven volumes that share this size. ReadVolume makes each texture,
 * with a decoder that turns 32-bit words into colours. A read that throws leaves no half-filled
 * object, since the unique_ptr destroys it with the textures made so far.
 */
#include "render/environment/lightmap/volumetric_lightmap_data.h"

#include "core/packed_float.h"
#include "host/device/whole_file.h"
#include "host/render/textures/texture_3d.h"
#include "render/environment/binary_values.h"

namespace Draxen::VolumetricLightmap
{

static Vector3Int ReadSize(BinaryReader& reader)
{
    // Braces evaluate from left to right, which keeps x, y, z in file order; call arguments in
    // parentheses would not promise that.
    return {reader.Read<int32_t>(), reader.Read<int32_t>(), reader.Read<int32_t>()};
}

static Vector3Int SizeOf(const Ref<Texture3D>& texture)
{
    return texture ? Vector3Int{texture->width(), texture->height(), texture->depth()} : Vector3Int();
}

static Ref<Texture3D> ReadVolume(BinaryReader& reader, Vector3Int size, Color (*decode)(uint32_t), TextureFormat format,
                                 FilterMode filter)
{
    const std::vector<Color> texels = VolumetricLightmapData::ReadDataArray(reader, decode);
    // Multiplied as doubles, because three large sizes from a damaged file could overflow an int
    // product.
    const double texelCount = static_cast<double>(size.x) * size.y * size.z;
    if (std::min({size.x, size.y, size.z}) < 1 || texelCount != static_cast<double>(texels.size()))
        throw std::invalid_argument("an array doesn't match the size of its texture");

    const Ref<Texture3D> volume = New<Texture3D>(size.x, size.y, size.z, format);
    volume->wrapMode = TextureWrap::Clamp;
    volume->filterMode = filter;
    volume->SetPixels(texels);
    volume->Apply();
    return volume;
}

std::unique_ptr<VolumetricLightmapData> VolumetricLightmapData::LoadFile(const std::string& path)
{
    const std::optional<std::string> bytes = ReadWholeFile(path);
    if (!bytes) throw std::runtime_error("There is no volumetric lightmap at " + path);
    BinaryReader reader(*bytes);
    if (reader.Read<uint32_t>() != vlmMagic || reader.Read<int32_t>() != 0) return nullptr;
    // Skips 16 bytes, one int32 and three floats, that nothing here uses.
    reader.Take(sizeof(int32_t) + sizeof(Vector3));

    auto data = std::make_unique<VolumetricLightmapData>();
    data->bounds = ReadBounds(reader);
    data->indirectionTexture =
        ReadVolume(reader, ReadSize(reader), ColorR8G8B8A8ToColor, TextureFormat::RGBA32, FilterMode::Point);
    data->brickSize = reader.Read<int32_t>();
    const Vector3Int atlas = ReadSize(reader);
    data->ambientVector = ReadVolume(reader, atlas, ColorR11G11B10ToColor, TextureFormat::RGBAFloat, FilterMode::Bilinear);
    for (Ref<Texture3D>& set : data->shCoefficients)
        set = ReadVolume(reader, atlas, ColorB8G8R8A8ToColor, TextureFormat::RGBA32, FilterMode::Bilinear);
    return data;
}

VolumetricLightmapData::~VolumetricLightmapData()
{
    DestroyNow(indirectionTexture.Get());
    DestroyNow(ambientVector.Get());
    for (const Ref<Texture3D>& set : shCoefficients) DestroyNow(set.Get());
}

Bounds VolumetricLightmapData::GetBounds() const
{
    // Hundredths become units, y and z trade places and x is mirrored: (100, 200, 300) becomes
    // (-1, 3, 2).
    const auto toWorld = [](Vector3 v) { return Vector3{-v.x, v.z, v.y} * 0.01f; };
    const Vector3 extents = toWorld(bounds.extents);
    // The mirroring turns the x extent negative, so each component is taken without its sign: (-1,
    // 3, 2) gives (1, 3, 2).
    return {toWorld(bounds.center), Vector3::Max(extents, -extents)};
}

Vector3Int VolumetricLightmapData::indirectionTextureDimensions() const
{
    return SizeOf(indirectionTexture);
}

Vector3Int VolumetricLightmapData::brickDataDimensions() const
{
    return SizeOf(ambientVector);
}

Color VolumetricLightmapData::ColorR8G8B8A8ToColor(uint32_t word)
{
    // Byte 0 is the lowest: 0x04030201 gives 1, 2, 3, 4 for r, g, b, a.
    const auto byte = [word](int index) { return static_cast<uint8_t>(word >> 8 * index); };
    return Color32(byte(0), byte(1), byte(2), byte(3));
}

Color VolumetricLightmapData::ColorB8G8R8A8ToColor(uint32_t word)
{
    const Color swapped = ColorR8G8B8A8ToColor(word);
    return {swapped.b, swapped.g, swapped.r, swapped.a};
}

Color VolumetricLightmapData::ColorR11G11B10ToColor(uint32_t word)
{
    return Utility::PackedFloat::R11G11B10ToColor(word);
}

}
