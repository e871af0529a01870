/*
 * Turns the grass file into tufts with a searchable tree, and authored tufts back into such a
 * file. Load splits the bytes by the two saved sizes, tufts first and tree after; Pack builds the
 * tree and writes the same layout. A reference holds just a type and an index and is resolved
 * through the static active data, so SetActive must precede any use of the references.
 */
#include "render/environment/grass/grass_manager_data.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/mesh.h"
#include "host/scene/random.h"
#include "render/environment/culling/two_d_tree_culler_serializer.h"
#include "render/shared_assets.h"

namespace Gazon
{

using Draxen::SharedAssets;

static constexpr float SparseLeafRadius = 15;  // a leaf this wide holds stray tufts, not a meadow

const GrassInfo& GrassInfoRef::grassInfo() const
{
    // Looks in the active data, whichever object made the reference; an index beyond its end
    // throws `std::out_of_range`.
    return GrassManagerData::active->grasses.at(index);
}

const GrassRenderInfo& GrassInfoRef::grassRenderInfo() const
{
    return GrassManagerData::active->grassRenderInfos.at(group_);
}

Bounds GrassInfoRef::bounds() const
{
    const auto& lods = grassRenderInfo().lods;
    Bounds box = !lods.empty() && lods[0].mesh ? lods[0].mesh->bounds : Bounds();
    // Only the position is applied, not the tuft's turn or size. Without a mesh a default box is
    // moved there instead.
    box.center += grassInfo().position();
    return box;
}

void GrassManagerData::Load()
{
    Clear();
    // With a resources manager the asset is loaded by its path; without one, the reference saved
    // in grassesBinary is used.
    if (AppFacade::resManager) grassesBinary = SharedAssets::Load<TextAsset>(optionalGrassesBinaryPath);
    if (!grassesBinary) return GameLog::DevError("Grasses data is unexpectedly unloaded.");
    try {
        Parse(grassesBinary->bytes());
    } catch (const std::invalid_argument& error) {
        // Parse may have filled the tufts before it threw, so they are dropped again and isLoaded
        // stays false.
        Clear();
        GameLog::Error("The grass file {0} is damaged: {1}", optionalGrassesBinaryPath, error.what());
    }
    if (AppFacade::resManager) SharedAssets::Unload(std::exchange(grassesBinary, nullptr));
}

void GrassManagerData::Parse(std::string_view file)
{
    // Counted in 64 bits: at 72 bytes each, 30 million tufts take 2,160,000,000 bytes, more than
    // an int can hold.
    const int64_t grassBytes = grassesCount * int64_t{sizeof(GrassInfo)};
    if (grassesCount < 0 || cullerSize < 0 || grassBytes + cullerSize > std::ssize(file))
        throw std::invalid_argument(
            Format("{0} bytes can't hold {1} tufts and a tree of {2}", file.size(), grassesCount, cullerSize));

    grasses.resize(grassesCount);
    std::ranges::copy(file.substr(0, grassBytes), reinterpret_cast<char*>(grasses.data()));
    // Culling later uses the type as an index into its senders without a check, so a wrong one has
    // to be stopped here.
    for (const GrassInfo& grass : grasses) {
        if (grass.renderInfoIndex < 0 || grass.renderInfoIndex >= std::ssize(grassRenderInfos))
            throw std::invalid_argument(Format("there is no grass type {0}", grass.renderInfoIndex));
    }
    // The tree is loaded over the references, so they must be listed first, in the order of the
    // file.
    ListReferences();
    culler.rootNode = TwoDTreeCullerSerializer::Load(references, file.substr(grassBytes, cullerSize));
}

void GrassManagerData::ListReferences()
{
    references.clear();
    references.reserve(grasses.size());
    for (int i = 0; i < std::ssize(grasses); ++i) references.push_back({grasses[i].renderInfoIndex, i});
}

void GrassManagerData::Clear()
{
    // The tree goes before the references, which are its elements.
    culler.rootNode.reset();
    // Assigning an empty vector also gives back the memory, which clear() would keep.
    grasses = std::vector<GrassInfo>();
    references = std::vector<GrassInfoRef>();
}

void GrassManagerData::Unload()
{
    grassesBinary = nullptr;
    Clear();
    // Another area may have become active meanwhile, and its data must stay so.
    if (active.Get() == this) active = nullptr;
}

bool GrassManagerData::isLoaded() const
{
    return !grasses.empty() && culler.rootNode && !grassRenderInfos.empty() && !grassRenderInfos[0].lods.empty() &&
           grassRenderInfos[0].lods[0].isLoaded();
}

bool GrassManagerData::IsPositionInCullerBound(Vector3 position, float Radius) const
{
    // Extents of (6, 2, 8) have a length of about 10.2 and count as dense; (9, 0, 12) gives
    // exactly 15 and doesn't.
    const auto isDense = [](GrassNode& leaf) { return leaf.bounds().extents.Length() < SparseLeafRadius; };
    return active && active->culler.rootNode && active->culler.rootNode->FindLeaf({position, Vector3::One * Radius}, isDense);
}

void GrassManagerData::AddGrassRenderInfo(const GrassRenderInfo& inri, int& renderInfoIndex)
{
    // Only mesh and material of each level count; types that differ just in distances or wind are
    // taken as equal.
    const auto looksTheSame = [](const GrassRenderInfoLOD& a, const GrassRenderInfoLOD& b) {
        return a.mesh == b.mesh && a.materialRefer == b.materialRefer;
    };
    const auto equal = std::ranges::find_if(grassRenderInfos, [&](const GrassRenderInfo& type) {
        return !type.lods.empty() && std::ranges::equal(type.lods, inri.lods, looksTheSame);
    });
    // Without a match this is the old size, which is the index that the new type gets: 3 when
    // there were 3 types. It is worked out before push_back, which may invalidate the iterators.
    renderInfoIndex = static_cast<int>(equal - grassRenderInfos.begin());
    if (equal == grassRenderInfos.end()) grassRenderInfos.push_back(inri);
}

void GrassManagerData::AddGrassInfo(const Matrix4& mat, int ri, const Vector4& variant)
{
    GrassInfo& grass = grasses.emplace_back();
    grass.renderInfoIndex = ri;
    grass.SetMatrix(mat);
    grass.SetVariant(variant);
    grassesCount = static_cast<int>(grasses.size());
}

void GrassManagerData::RemoveGrassesByRatio(float ratio)
{
    // A ratio of 0.3 keeps about three tufts in ten. The others move up, so a tree built earlier
    // no longer fits and BuildCuller has to follow.
    std::erase_if(grasses, [ratio](const GrassInfo&) { return Random::Value() > ratio; });
}

void GrassManagerData::BuildCuller()
{
    // The references find their tufts through the active data, so this object must be active
    // before they are used.
    SetActive();
    ListReferences();
    culler.BuildTree(references);
}

std::string GrassManagerData::Pack()
{
    BuildCuller();
    BinaryWriter file;
    // Writes in the order of the references, not of the tufts. Load numbers its references by
    // place in the file, so the saved tree meets the same order again.
    for (const GrassInfoRef& grass : references)
        file.Write({reinterpret_cast<const char*>(&grass.grassInfo()), sizeof(GrassInfo)});
    grassesCount = static_cast<int>(grasses.size());
    cullerSize = TwoDTreeCullerSerializer::Save(*culler.rootNode, file);
    return std::move(file.bytes);
}

void GrassRenderInfoLOD::Describe(TypeBuilder<GrassRenderInfoLOD>& t)
{
    t.Name("Gazon.GrassRenderInfoLOD");
    t.Saved("mesh", &GrassRenderInfoLOD::mesh);
    t.Saved("materialRefer", &GrassRenderInfoLOD::materialRefer);
    t.Saved("visibleDistance", &GrassRenderInfoLOD::visibleDistance);
}

void GrassRenderInfo::Describe(TypeBuilder<GrassRenderInfo>& t)
{
    t.Name("Gazon.GrassRenderInfo");
    t.Saved("prefabHint", &GrassRenderInfo::prefabHint);
    t.Saved("lods", &GrassRenderInfo::lods);
    t.Saved("wind", &GrassRenderInfo::wind);
}

void GrassManagerData::Describe(TypeBuilder<GrassManagerData>& t)
{
    // The tufts and the tree aren't among the saved fields; Load fills them from the binary.
    t.Name("Gazon.GrassManagerData").Base<DataAsset>();
    t.Saved("grassesBinary", &GrassManagerData::grassesBinary);
    t.Saved("optionalGrassesBinaryPath", &GrassManagerData::optionalGrassesBinaryPath);
    t.Saved("grassRenderInfos", &GrassManagerData::grassRenderInfos);
    t.Saved("grassesCount", &GrassManagerData::grassesCount);
    t.Saved("cullerSize", &GrassManagerData::cullerSize);
}

static const Registered<GrassRenderInfoLOD, GrassRenderInfo, GrassManagerData> registered;

}
