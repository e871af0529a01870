/*
 * Turns the bytes of a bake file into clips, extra bones and bone textures. The reads carry no
 * field names, so their order is the file's layout and must not change. Texture data is first only
 * viewed and checked; textures are made once the whole file has proved readable, so a broken file
 * leaves none behind.
 */
#include "character/instancing/animation_bake.h"

#include "core/binary.h"
#include "host/animation/name_hash.h"
#include "host/render/device_caps.h"
#include "host/render/textures/texture.h"

namespace Draxen::AnimationInstancing
{

namespace
{

struct Texels {
    int width, height;
    std::string_view bytes;
};

size_t CheckedCount(int count, size_t leastBytesEach, const BinaryReader& reader)
{
    // Dividing what remains avoids an overflow: 100 bytes at 26 each allow 3 items, and a larger
    // count throws before any memory is reserved.
    if (count < 0 || static_cast<size_t>(count) > reader.remaining() / leastBytesEach)
        throw std::out_of_range("a bake file announces more than it holds");
    return static_cast<size_t>(count);
}

Vector3 ReadVector(BinaryReader& reader)
{
    // Braces fix the evaluation from left to right, so the floats are taken in file order.
    return {reader.Read<float>(), reader.Read<float>(), reader.Read<float>()};
}

void ReadClip(BinaryReader& reader, AnimationBakeClipInfo& clip)
{
    clip.animationName = reader.ReadString();
    clip.animationNameHash = NameHash(clip.animationName);
    for (int* field : {&clip.animationIndex, &clip.textureIndex, &clip.totalFrame, &clip.fps}) *field = reader.Read<int>();
    if (clip.totalFrame < 0) throw std::out_of_range("a baked clip has a negative length");
    clip.rootMotion = reader.Read<uint8_t>() != 0;
    clip.wrapMode = static_cast<BakeWrapMode>(reader.Read<int>());
    for (int frame = 0; clip.rootMotion && frame < clip.totalFrame; ++frame) {
        clip.velocity.push_back(ReadVector(reader));
        clip.angularVelocity.push_back(ReadVector(reader));
    }
    // Still has to be read, or the next clip would begin 4 bytes early.
    reader.Read<int>();  // unused
}

void ReadExtraBones(BinaryReader& reader, AnimationBake& bake)
{
    if (reader.Read<uint8_t>() == 0) return;
    bake.extraBone.resize(CheckedCount(reader.Read<int>(), sizeof(Matrix4), reader));
    bake.extraBindPose.resize(bake.extraBone.size());
    for (std::string& name : bake.extraBone) name = reader.ReadString();
    for (Matrix4& pose : bake.extraBindPose) {
        for (float& element : pose.m) element = reader.Read<float>();
    }
}

Texels ReadTexels(BinaryReader& reader, size_t bytesEach)
{
    const Texels texels{reader.Read<int>(), reader.Read<int>(), reader.Take(reader.Read<uint32_t>())};
    if (texels.width <= 0 || texels.height <= 0 ||
        static_cast<size_t>(texels.width) * static_cast<size_t>(texels.height) > texels.bytes.size() / bytesEach)
        throw std::out_of_range("a bone texture has too few texels for its size");
    return texels;
}

}

AnimationBake ReadAnimationBake(std::string_view bytes)
{
    // A clip has four ints, a flag byte, the wrap mode and a closing int, 25 bytes, plus at least
    // one for its name; a texture has three 4-byte numbers before its data.
    constexpr size_t ShortestClip = 26, ShortestTexture = 12;
    BinaryReader reader(bytes);
    AnimationBake bake;
    bake.listAniInfo.resize(CheckedCount(reader.Read<int>(), ShortestClip, reader));
    for (AnimationBakeClipInfo& clip : bake.listAniInfo) ReadClip(reader, clip);
    ReadExtraBones(reader, bake);

    const bool hasHalves = DeviceCaps::current().api != GraphicsApi::OpenGLES2;
    // A texel is four halves or four bytes; the file does not say which, so it must suit the
    // device.
    const size_t texelBytes = hasHalves ? 8 : 4;
    std::vector<Texels> textures(CheckedCount(reader.Read<int>(), ShortestTexture, reader));
    bake.blockWidth = reader.Read<int>();
    bake.blockHeight = reader.Read<int>();
    for (Texels& texels : textures) texels = ReadTexels(reader, texelBytes);

    for (const auto& [width, height, texels] : textures) {
        const auto texture = New<Texture2D>(width, height, hasHalves ? TextureFormat::RGBAHalf : TextureFormat::RGBA32, false);
        // The size check in ReadTexels guarantees enough bytes; surplus ones are cut off.
        texture->LoadRawData(std::as_bytes(std::span(texels)).first(texture->rawData().size()));
        texture->filterMode = FilterMode::Point;
        texture->Apply();
        bake.boneTexture.push_back(texture);
    }
    return bake;
}

}
