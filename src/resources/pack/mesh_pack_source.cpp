/*
 * Writes a mesh pack as one flat MessagePack list: five leading elements, then the name and keys
 * of each clip. A list starts with its length, so Bake writes the clips into a body of their own
 * while counting, and puts the leading part before it at the end.
 */
#include "resources/pack/mesh_pack_source.h"

#include "core/message_pack.h"
#include "host/object/describe.h"

namespace Draxen::Pack
{

std::string MeshPackSource::Bake() const
{
    size_t count = 5;  // the header, the clips' ranges and the base mesh's three lists come first
    std::vector<int> ranges;
    MessagePackWriter body;
    for (const MeshClipSource& clip : clips) {
        // Ranges are positions in the whole list, with the end exclusive. A first clip with 2 keys
        // has 5 and 14, and the next starts at 14.
        ranges.push_back(static_cast<int>(count));
        body.Write(clip.name);
        for (const MeshKeySource& key : clip.keys) {
            body.Write(key.time);
            body.Write(key.points);
            body.Write(key.uvs);
            body.Write(key.colors);
        }
        // This must match the writes above: a name, and four elements for a key. Coordinates or
        // colours that are left out still take their place as empty lists.
        count += 1 + 4 * clip.keys.size();
        ranges.push_back(static_cast<int>(count));
    }
    MessagePackWriter pack;
    pack.List(count);
    // The header has one entry for each clip.
    pack.Write(std::vector<std::string>(clips.size(), "animation"));
    pack.Write(ranges);
    pack.Write(indices);
    pack.Write(points);
    pack.Write(uvs);
    return pack.bytes + body.bytes;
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
