#include "resources/pack/mesh_pack_source.h"

#include "host/object/describe.h"

#include <bit>

namespace Draxen::Pack
{

namespace
{

// MessagePack values, each in its 32-bit form.
enum Kind : uint8_t { Float32 = 0xCA, Int32 = 0xD2, Text32 = 0xDB, List32 = 0xDD };

std::string Head(Kind kind, size_t number)
{
    std::string bytes(1, static_cast<char>(kind));
    for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(number >> shift);
    return bytes;
}

std::string Packed(int value)
{
    return Head(Int32, static_cast<uint32_t>(value));
}

std::string Packed(float value)
{
    return Head(Float32, std::bit_cast<uint32_t>(value));
}

std::string Packed(const std::string& text)
{
    return Head(Text32, text.size()) + text;
}

template <class T>
std::string Packed(const std::vector<T>& items)
{
    std::string bytes = Head(List32, items.size());
    for (const T& item : items) bytes += Packed(item);
    return bytes;
}

}

std::string MeshPackSource::Bake() const
{
    size_t count = 5;  // the header, the clips' ranges and the base mesh's three lists come first
    std::vector<int> ranges;
    std::string body;
    for (const MeshClipSource& clip : clips) {
        ranges.push_back(static_cast<int>(count));
        body += Packed(clip.name);
        for (const MeshKeySource& key : clip.keys)
            body += Packed(key.time) + Packed(key.points) + Packed(key.uvs) + Packed(key.colors);
        count += 1 + 4 * clip.keys.size();
        ranges.push_back(static_cast<int>(count));
    }
    const std::vector<std::string> header(clips.size(), "animation");
    return Head(List32, count) + Packed(header) + Packed(ranges) + Packed(indices) + Packed(points) + Packed(uvs) + body;
}

void MeshKeySource::Describe(TypeBuilder<MeshKeySource>& t)
{
    t.Name("Draxen.Pack.MeshKeySource");
    t.Saved("time", &MeshKeySource::time);
    t.Saved("points", &MeshKeySource::points);
    t.Saved("uvs", &MeshKeySource::uvs);
    t.Saved("colors", &MeshKeySource::colors);
}

void MeshClipSource::Describe(TypeBuilder<MeshClipSource>& t)
{
    t.Name("Draxen.Pack.MeshClipSource");
    t.Saved("name", &MeshClipSource::name);
    t.Saved("keys", &MeshClipSource::keys);
}

void MeshPackSource::Describe(TypeBuilder<MeshPackSource>& t)
{
    t.Name("Draxen.Pack.MeshPackSource");
    t.Saved("indices", &MeshPackSource::indices);
    t.Saved("points", &MeshPackSource::points);
    t.Saved("uvs", &MeshPackSource::uvs);
    t.Saved("clips", &MeshPackSource::clips);
}

static const Registered<MeshKeySource, MeshClipSource, MeshPackSource> registered;

}
