/*
 * Turns the bytes of a pack, or of a single split clip, into a mesh and key frames. The file is
 * first split into elements, which are then decoded by position. A pack's header gives the number
 * of animations and the point storage, and its offset list tells where each animation lies. The
 * mesh comes before the clips, because quantised points are rebuilt from its base points and
 * bounds; a split clip uses the mesh that the caller passes.
 */
#include "character/mesh2d/tessik_pack_file.h"

#include "core/message_pack.h"
#include "host/jobs/jobs.h"
#include "host/maths/mathx.h"

#include <algorithm>

namespace TessikPackModule
{

namespace
{

// Both files are one MessagePack list whose elements are known by position.
constexpr int HeaderAt = 0, OffsetPairsAt = 1, IndicesAt = 2, PointsAt = 3, UvsAt = 4;
constexpr int SplitTypeAt = 0, SplitNameAt = 1, SplitRangeAt = 2, SplitSamplesAt = 4;
constexpr int SampleLength = 4;  // time, points, texture coordinates, colours

/// A MessagePack list whose elements are read by position.
class Elements
{
public:
    explicit Elements(MessagePackReader reader)
    {
        for (uint32_t left = reader.List(); left > 0; --left) {
            // Keeps a reader standing at each element before skipping it, so one pass is enough to
            // reach elements in any order later.
            elements.push_back(reader);
            reader.Skip();
        }
    }

    int64_t count() const { return std::ssize(elements); }
    MessagePackReader At(int64_t position) const
    {
        // Positions can come from the file as signed numbers, so a negative one has to fail before
        // the cast makes it a huge index.
        if (position < 0 || position >= count()) throw std::out_of_range("a 2D mesh file lacks an element that it needs");
        return elements[static_cast<size_t>(position)];
    }

private:
    std::vector<MessagePackReader> elements;
};

/// Where an animation lies in a pack: its name, then its samples.
struct Block {
    int64_t first, end;
};

std::vector<float> ReadFloats(MessagePackReader reader)
{
    std::vector<float> values(reader.List());
    for (float& value : values) value = reader.Number();
    return values;
}

std::vector<int> ReadIntegers(MessagePackReader reader)
{
    std::vector<int> values(reader.List());
    for (int& value : values) value = reader.ShortInteger();
    return values;
}

std::vector<int> ReadQuantised(MessagePackReader reader, DeformCompress compress)
{
    if (compress == DeformCompress::Integers) return ReadIntegers(reader);
    BinaryReader bytes(reader.Bytes());
    const bool inPairs = compress == DeformCompress::BytePairs;
    // An odd last byte of a pair list is dropped: 7 bytes give 3 values.
    std::vector<int> values(bytes.remaining() / (inPairs ? 2 : 1));
    for (int& value : values) value = inPairs ? bytes.Read<uint16_t>() : bytes.Read<uint8_t>();
    return values;
}

std::vector<float> ReadPoints(MessagePackReader reader, const PackMesh& mesh)
{
    if (mesh.compress == DeformCompress::None) return ReadFloats(reader);
    const std::vector<int> quantised = ReadQuantised(reader, mesh.compress);
    // Each offset is added to the base value at the same place, so a longer list would read past
    // the end of mesh.points. A shorter one is let through.
    if (quantised.size() > mesh.points.size()) throw std::out_of_range("a key frame has more points than its 2D mesh");

    const float unit = 1 / (mesh.compress == DeformCompress::Bytes ? 255.0f : 65535.0f);
    // Maps the stored range onto the bounds, x at even places and y at odd ones. With bytes and x
    // bounds of -10 and 10, a stored 0 means -10 and 255 means 10, so a base x of 100 becomes 90
    // or 110.
    const float step[] = {unit * (mesh.dMaxX - mesh.dMinX), unit * (mesh.dMaxY - mesh.dMinY)};
    const float least[] = {mesh.dMinX, mesh.dMinY};
    std::vector<float> points(quantised.size());
    for (size_t i = 0; i < points.size(); ++i)
        points[i] = (step[i % 2] * static_cast<float>(quantised[i]) + least[i % 2]) + mesh.points[i];
    return points;
}

TessikPackAnimClip ReadClip(const Elements& file, int64_t first, int64_t end, const PackMesh& mesh)
{
    std::vector<KeyFrame> keys;
    for (int64_t i = first; i < end; i += SampleLength) {
        keys.push_back({.frame = Mathx::ToInt(file.At(i).Number()),
                        .points = ReadPoints(file.At(i + 1), mesh),
                        .uvs = ReadFloats(file.At(i + 2)),
                        .colors = ReadIntegers(file.At(i + 3))});
    }
    return TessikPackAnimClip(std::move(keys));
}

struct Header {
    int64_t animationCount = 0;
    DeformCompress compress = DeformCompress::None;
};

DeformCompress CompressNamed(std::string_view name)
{
    if (name == "deform_comp1") return DeformCompress::Integers;
    if (name == "deform_comp2") return DeformCompress::Bytes;
    if (name == "deform_comp1_1") return DeformCompress::BytePairs;
    return DeformCompress::None;
}

Header ReadHeader(const Elements& entries)
{
    Header header;
    for (int64_t i = 0; i < entries.count(); ++i) {
        if (entries.At(i).Next() == MessagePackReader::Kind::None) continue;
        const std::string_view entry = entries.At(i).Text();
        if (entry == "animation") ++header.animationCount;
        // The first known storage name wins; later ones change nothing.
        if (header.compress == DeformCompress::None) header.compress = CompressNamed(entry);
    }
    return header;
}

PackMesh ReadMesh(const Elements& file, const Header& header, const Elements& offsetPairs)
{
    PackMesh mesh{.indices = ReadIntegers(file.At(IndicesAt)),
                  .points = ReadFloats(file.At(PointsAt)),
                  .uvs = ReadFloats(file.At(UvsAt)),
                  .compress = header.compress};
    // FindConnectedRegions uses the indices as array positions without another check, so a bad one
    // must stop the load here.
    const auto isVertex = [&](int index) { return index >= 0 && static_cast<size_t>(index) < mesh.vertexCount(); };
    if (!std::ranges::all_of(mesh.indices, isVertex)) throw std::out_of_range("a 2D mesh has an index beyond its vertices");
    if (mesh.uvs.size() < 2 * mesh.vertexCount()) throw std::out_of_range("a 2D mesh has too few texture coordinates");

    if (mesh.compress != DeformCompress::None) {
        // The entry after all the block pairs leads to the bounds: with 2 animations, entries 0 to
        // 3 hold the blocks and entry 4 the position of the bounds.
        const Elements bounds(file.At(offsetPairs.At(2 * header.animationCount).ShortInteger()));
        mesh.dMinX = bounds.At(0).Number();
        mesh.dMinY = bounds.At(1).Number();
        mesh.dMaxX = bounds.At(2).Number();
        mesh.dMaxY = bounds.At(3).Number();
    }
    return mesh;
}

std::vector<Block> ReadBlocks(const Elements& offsetPairs, int64_t count)
{
    std::vector<Block> blocks;
    for (int64_t k = 0; k < count; ++k)
        blocks.push_back({offsetPairs.At(2 * k).ShortInteger(), offsetPairs.At(2 * k + 1).ShortInteger()});

    // Blocks that share their samples would let a small file fill the memory.
    std::vector<Block> inOrder = blocks;
    std::ranges::sort(inOrder, {}, &Block::first);
    // Once sorted by start, comparing neighbours is enough. The end is exclusive, so blocks 5 to
    // 14 and 14 to 23 pass, while 5 to 14 and 13 to 22 are refused.
    const auto overlap = [](Block a, Block b) { return a.first == b.first || a.end > b.first; };
    if (std::ranges::adjacent_find(inOrder, overlap) != inOrder.end())
        throw std::out_of_range("the animations of a 2D mesh pack overlap");
    return blocks;
}

}

TessikPackFile ReadPackFile(std::string_view bytes, bool multiCore)
{
    const Elements file{MessagePackReader(bytes)};
    const Header header = ReadHeader(Elements(file.At(HeaderAt)));
    const Elements offsetPairs(file.At(OffsetPairsAt));
    const std::vector<Block> blocks = ReadBlocks(offsetPairs, header.animationCount);

    // The clip list has its full size before reading starts, so each animation fills its own
    // element and parallel jobs need no lock.
    TessikPackFile pack{ReadMesh(file, header, offsetPairs), std::vector<NamedClip>(blocks.size())};
    const auto readAnimation = [&](int k) {
        const auto [first, end] = blocks[static_cast<size_t>(k)];
        NamedClip& animation = pack.clips[static_cast<size_t>(k)];
        animation.name = file.At(first).Text();
        // The name takes the first element, so a block from 5 to 14 holds two samples, at 6 and
        // 10.
        animation.clip = ReadClip(file, first + 1, end, pack.mesh);
    };
    const auto count = static_cast<int>(blocks.size());
    if (multiCore) {
        // Has to complete before the return, as readAnimation refers to local variables.
        Jobs::Schedule(count, 1, readAnimation).Complete();
    } else {
        for (int k = 0; k < count; ++k) readAnimation(k);
    }
    return pack;
}

NamedClip ReadSplitClipFile(std::string_view bytes, const PackMesh& mesh)
{
    const Elements file{MessagePackReader(bytes)};
    NamedClip split;
    split.name = file.At(SplitNameAt).Text();
    // Another type gives the name with an empty clip.
    if (file.At(SplitTypeAt).ShortInteger() != 0) return split;

    // The range is only checked: the samples say where the clip starts and ends.
    if (ReadIntegers(file.At(SplitRangeAt)).size() < 2) throw std::out_of_range("a split clip lacks its frame range");
    // A split file has no block list, so samples run to its end: with 12 elements they start at 4
    // and 8.
    split.clip = ReadClip(file, SplitSamplesAt, file.count(), mesh);
    return split;
}

}
