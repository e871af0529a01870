/*
 * Keeps the list of renderers that cameras draw, and manages the materials, meshes and property
 * blocks that they show. Shared assets are shown as they are until someone asks for an own one;
 * then CopyFor makes a copy and a Keeper that destroys it once its last holder lets go. Whoever
 * shows such a copy must therefore hold its keeper, which the setters see to. The hooks in
 * Describe note a pooled object's look and bring it back, and a handler at the end dresses new
 * primitive objects.
 */
#include "host/render/renderer.h"

#include "host/maths/bounds_record.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/materials/property_block.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

namespace
{

/// What a renderer or filter has made for itself ends with the last one that holds this.
struct Keeper final : Shared {
    explicit Keeper(Object* asset) : asset(asset) {}
    ~Keeper() override { DestroyNow(asset.Get(), true); }
    Ref<Object> asset;
};

// The type itself is the mark of a private copy: KeeperOf tells it from a shared asset by a cast.
// Its link to the keeper is a Ref, while the users have a Held, so that the copy does not keep
// itself alive.
template <class Asset>
struct OwnCopy final : Asset {
    OwnCopy() = default;
    explicit OwnCopy(const Asset& shared) : Asset(shared) {}
    Ref<Shared> keeper;
};

/// Whoever has shown something keeps it, also while he shows something else: it may be set back.
void Keep(std::vector<Held<Shared>>& keepers, const Ref<Shared>& keeper)
{
    // A keeper stands in a list once, however often its asset is set.
    if (!std::ranges::count(keepers, keeper)) keepers.emplace_back(keeper);
}

/// None for what nobody has made for himself.
template <class Asset>
Ref<Shared> KeeperOf(const Ref<Asset>& shown)
{
    const auto* const own = dynamic_cast<OwnCopy<Asset>*>(shown.Get());
    return own ? own->keeper : nullptr;
}

// Without a shared asset the copy starts out empty. The new keeper goes into the caller's list, so
// the copy lives at least as long as that list holds it.
template <class Asset>
Ref<Asset> CopyFor(std::vector<Held<Shared>>& keepers, const Ref<Asset>& shared, const char* suffix)
{
    const Ref<OwnCopy<Asset>> copy = shared ? New<OwnCopy<Asset>>(*shared) : New<OwnCopy<Asset>>();
    copy->name += suffix;
    copy->keeper = keepers.emplace_back(Make<Keeper>(copy.Get()));
    return copy;
}

/// What scripts and effects change of a pooled object's renderer, beside its described fields.
struct Look final : Shared {
    std::vector<PropertyValues> blocks;
    Keywords keywords;
    std::vector<std::pair<Ref<Material>, Ref<Material>>> materials;  // its own, and how they were
    std::vector<Held<Shared>> keepers;                               // of these
};

/// A filter's list. Copies of its object share it until they add to it.
struct KeptMeshes final : Shared {
    std::vector<Held<Shared>> keepers;
};

// Always puts a fresh list in place of the old one, with the same keepers in it. Objects that
// share the old list don't see what is added. `kept` must be empty or hold a KeptMeshes, as the
// cast does not check.
std::vector<Held<Shared>>& OwnListOf(Held<Shared>& kept)
{
    const Held<KeptMeshes> own = Make<KeptMeshes>();
    if (kept) own->keepers = static_cast<KeptMeshes&>(*kept).keepers;
    kept = own;
    return own->keepers;
}

}

void Renderer::OnEnable()
{
    List(!leftOut_);
}

void Renderer::OnDisable()
{
    List(false);
}

// Replaces all reasons at once and brings the list up to date. On a disabled renderer the reasons
// are only stored, and OnEnable looks at them later.
void Renderer::SetLeftOut(int reasons)
{
    leftOut_ = reasons;
    List(!leftOut_ && IsActiveAndEnabled());
}

bool Renderer::IsWantedOn(LayerMask layers) const
{
    // DrawnApart and OnlyInMask don't count here: with reasons 2 the answer can be yes, with 3 it
    // is no, because Covered is among them.
    return IsActiveAndEnabled() && !(leftOut_ & (Covered | OutOfRange)) && layers.Contains(gameObject().layer);
}

void Renderer::List(bool isDrawn)
{
    // A place of 0 or more means that it is listed, so repeated calls do nothing.
    if (isDrawn == (place >= 0)) return;
    if (isDrawn) {
        // Listed in frame 10, this is 11, and mayBeVisible holds through frame 11 before any
        // camera has seen it.
        seenInFrame = Time::frameCount + 1;  // see `mayBeVisible`
        place = static_cast<int>(all.size());
        all.push_back(this);
    } else {
        // The last entry fills the gap, so removal needs no search: taking A out of A, B, C leaves
        // C, B. If this is the last entry itself, it gets its own place again, which is why -1 is
        // set at the end.
        all[static_cast<size_t>(place)] = all.back();
        all.back()->place = place;
        all.pop_back();
        place = -1;
    }
}

Bounds Renderer::localBounds() const
{
    const Mesh* shape = mesh();
    return shape ? shape->bounds : Bounds();
}

const Matrix4& Renderer::localToWorldMatrix() const
{
    return transform().localToWorld();
}

Bounds Renderer::bounds() const
{
    return localBounds().Placed(localToWorldMatrix());
}

void Renderer::SetSharedMaterial(Material* material)
{
    if (materials_.empty()) materials_.emplace_back();
    materials_[0] = material;
    KeepMaterials();
}

void Renderer::SetSharedMaterials(std::span<const Ref<Material>> list)
{
    // The list must not be a view of this renderer's own sharedMaterials(), since assign can't
    // read from the vector that it fills.
    materials_.assign(list.begin(), list.end());
    KeepMaterials();
}

// Only adds keepers. Those of copies no longer shown stay until OnShelved, so that such a copy can
// be set back.
void Renderer::KeepMaterials()
{
    for (const Ref<Material>& material : materials_) {
        if (const auto keeper = KeeperOf(material)) Keep(keepers, keeper);
    }
}

// The slot must exist. An empty slot gives null, and a copy made earlier is returned as it is. One
// shared material in two slots becomes two copies, as each slot is handled by itself.
Material* Renderer::Own(size_t slot)
{
    Ref<Material>& material = materials_[slot];
    if (!material || std::find(ownMaterials.begin(), ownMaterials.end(), material) != ownMaterials.end()) return material.Get();
    material = CopyFor(keepers, material, " (Instance)");
    // Copies that have been destroyed meanwhile leave empty references, which are dropped here.
    std::erase_if(ownMaterials, [](const Ref<Material>& old) { return !old; });
    ownMaterials.push_back(material);
    return material.Get();
}

Ref<Material> Renderer::material()
{
    return materials_.empty() ? nullptr : Own(0);
}

std::vector<Ref<Material>> Renderer::materials()
{
    for (size_t i = 0; i < materials_.size(); ++i) Own(i);
    return materials_;
}

void Renderer::SetPropertyBlock(const PropertyBlock* block, int slot)
{
    if (block && !block->IsEmpty())
        EditBlock(slot) = *block;
    else if (Block(slot))
        EditBlock(slot).Clear();
}

void Renderer::GetPropertyBlock(PropertyBlock& block, int slot) const
{
    const PropertyValues* values = Block(slot);
    // Only the values are assigned, through the base class; without a block the caller's old
    // values are cleared.
    if (values)
        static_cast<PropertyValues&>(block) = *values;
    else
        block.Clear();
}

const PropertyValues* Renderer::Block(int slot) const
{
    // Slot -1 wraps around to index 0, the renderer's own block, and slot 0 is index 1. Anything
    // below -1 becomes a huge index and finds nothing.
    const size_t index = static_cast<size_t>(slot) + 1;
    return index < blocks.size() && !blocks[index].IsEmpty() ? &blocks[index] : nullptr;
}

// Looks only at the upper end, so that a wild number can't make a list huge; 1023 is the last slot
// allowed. Callers deal with negative ones.
static void CheckSlot(int slot)
{
    constexpr int MostMaterials = 1024;
    if (slot >= MostMaterials) throw std::out_of_range("a renderer has no material " + std::to_string(slot));
}

PropertyValues& Renderer::EditBlock(int slot)
{
    CheckSlot(slot);
    // All negative slots mean the renderer's block. EditBlock(2) on an empty list makes four
    // blocks, and growing it makes references from earlier calls invalid.
    const size_t index = static_cast<size_t>(std::max(slot, -1) + 1);
    if (index >= blocks.size()) blocks.resize(index + 1);
    return blocks[index];
}

void Renderer::BindMaterialSubset(int slot, int subMesh)
{
    if (slot < 0) return;
    CheckSlot(slot);
    // Slots passed over get -1, no binding: binding slot 2 first gives -1, -1, subMesh.
    if (static_cast<size_t>(slot) >= subsets.size()) subsets.resize(static_cast<size_t>(slot) + 1, -1);
    subsets[static_cast<size_t>(slot)] = subMesh;
}

int Renderer::MaterialSubset(int slot) const
{
    return slot >= 0 && static_cast<size_t>(slot) < subsets.size() ? subsets[static_cast<size_t>(slot)] : -1;
}

int Renderer::SubMeshOf(int slot) const
{
    const int bound = MaterialSubset(slot);
    if (bound >= 0) return bound;
    const Mesh* shape = mesh();
    // With two parts, slot 3 draws part 1; a mesh without parts gives 0. A binding above is
    // returned without comparing it with the mesh.
    return shape ? std::min(slot, std::max(shape->subMeshCount() - 1, 0)) : slot;
}

/// Some callers count parts of the mesh in the mask, some slots. They differ only for slots beyond the mesh, which go with
/// the part that they draw.
bool Renderer::IsExcluded(int slot) const
{
    if (!excludedMaterialMask) return false;
    const Mesh* shape = mesh();
    // In a mesh of two parts, an unbound slot 3 follows bit 1. The mask below has 32 bits, so bit
    // 32 wraps to 0 and the shift stays defined.
    const int bit = shape && slot >= shape->subMeshCount() ? SubMeshOf(slot) : slot;
    return excludedMaterialMask >> (bit & 31) & 1;
}

void Renderer::SetSortCenter(bool enabled, Vector3 center, int subQueue)
{
    hasSortCenter = enabled;
    sortCenter_ = center;
    subQueue_ = subQueue;
}

Ref<Mesh> MeshFilter::mesh()
{
    // Copies if there is no own mesh yet or another has been set since. As sharedMesh then is the
    // copy, the next call returns it; setting it back later also finds it without a new copy.
    if (!own || own != sharedMesh) sharedMesh = own = CopyFor(OwnListOf(keeper), sharedMesh, " Instance");
    return own;
}

void MeshFilter::SetMesh(Mesh* mesh)
{
    sharedMesh = mesh;
    if (const auto given = KeeperOf(sharedMesh)) Keep(OwnListOf(keeper), given);
}

const Mesh* MeshRenderer::mesh() const
{
    // The filter is remembered once found; while there is none, each call looks again.
    if (!filter) filter = gameObject().GetComponent<MeshFilter>();
    const MeshFilter* holder = filter.Get();
    return holder ? holder->sharedMesh.Get() : nullptr;
}

void Renderer::Describe(TypeBuilder<Renderer>& t)
{
    t.Name("Host.Renderer").Base<Component>().RunsWhileEditing();
    t.Saved<Access::None>("materials", &Renderer::materials_);
    // Saved along with the materials, so that a copied object also holds the private copies it
    // shows. ownMaterials is not saved: the copied object makes its own on request.
    t.Saved<Access::None>("keepers", &Renderer::keepers);
    t.Saved<Access::None>("subsets", &Renderer::subsets);
    t.Property("bounds", [](const Renderer& renderer) { return Make<BoundsRecord>(renderer.bounds()); }, nullptr);
    t.Saved("shadowCastingMode", &Renderer::shadowCastingMode);
    t.Saved("receiveShadows", &Renderer::receiveShadows);
    t.Saved("lightProbeUsage", &Renderer::lightProbeUsage);
    t.Saved("reflectionProbeUsage", &Renderer::reflectionProbeUsage);
    t.Saved("sortingLayerID", &Renderer::sortingLayerId);
    t.Saved("sortingOrder", &Renderer::sortingOrder);
    t.Saved("lightmapIndex", &Renderer::lightmapIndex);
    t.Saved("lightmapScaleOffset", &Renderer::lightmapScaleOffset);
    t.Saved("realtimeLightmapScaleOffset", &Renderer::realtimeLightmapScaleOffset);
    t.Saved("motionVectorMode", &Renderer::motionVectorMode);
    t.Saved("perDrawReserved", &Renderer::perDrawReserved);
    t.Saved("lightmapColorDir", &Renderer::lightmapColorDir);
    t.Saved("worldTransformParams", &Renderer::worldTransformParams);
    t.Saved("excludedMaterialMask", &Renderer::excludedMaterialMask);
    t.Saved("shadingRate", &Renderer::shadingRate);
    t.Saved("cascadeExcludeMask", &Renderer::cascadeExcludeMask);
    t.Method<Access::None>("OnNoted", [](Renderer& renderer) -> Held<Shared> {
        const Held<Look> look = Make<Look>();
        look->blocks = renderer.blocks;
        look->keywords = renderer.keywords_;
        for (const Ref<Material>& own : renderer.ownMaterials) {
            // These copies belong to the note, not to the renderer, and go when it does.
            if (own) look->materials.emplace_back(own, CopyFor(look->keepers, own, ""));
        }
        return look;
    });
    t.Method<Access::None>("OnShelved", [](Renderer& renderer, Shared* noted) {
        const Look& look = static_cast<Look&>(*noted);
        // OnlyInMask alone survives: reasons 11, which is 8 + 2 + 1, become 8.
        renderer.SetLeftOut(renderer.leftOut() & OnlyInMask);
        renderer.blocks = look.blocks;
        renderer.keywords_ = look.keywords;
        for (const auto& [own, before] : look.materials) {
            if (own) own->CopyPropertiesFrom(*before);
        }
        // The old list must live until KeepMaterials has collected the keepers of what is still
        // shown. Cleared first, it could take those materials with it.
        const auto kept = std::exchange(renderer.keepers, {});  // copies that it has stopped showing go
        renderer.KeepMaterials();
    });
    t.Saved<Access::None>("hasSortCenter", &Renderer::hasSortCenter);
    t.Saved<Access::None>("sortCenter", &Renderer::sortCenter_);
    t.Saved<Access::None>("subQueue", &Renderer::subQueue_);

    t.Property("isVisible", &Renderer::isVisible, nullptr);
    t.Property("sharedMaterial", &Renderer::sharedMaterial, &Renderer::SetSharedMaterial);
    // Reading this makes a private copy, while writing sets a shared material.
    t.Property("material", &Renderer::material, &Renderer::SetSharedMaterial);
    t.Property("sharedMaterials", &Renderer::sharedMaterials, nullptr);
    // A default argument is not part of a function pointer's type, so slot -1 is given again here.
    t.Method("SetPropertyBlock", &Renderer::SetPropertyBlock, {Value::Of(-1)});
    t.Method("GetPropertyBlock", &Renderer::GetPropertyBlock, {Value::Of(-1)});
    t.Method("EnableKeyword", &Renderer::EnableKeyword);
    t.Method("DisableKeyword", &Renderer::DisableKeyword);
    t.Method("IsKeywordEnabled", &Renderer::IsKeywordEnabled);
}

void MeshFilter::Describe(TypeBuilder<MeshFilter>& t)
{
    t.Name("Host.MeshFilter").Base<Component>();
    t.SavedProperty(
        "sharedMesh", &MeshFilter::sharedMesh, [](MeshFilter& filter) { return filter.sharedMesh; }, &MeshFilter::SetMesh);
    t.Saved<Access::None>("keeper", &MeshFilter::keeper);
    t.Method<Access::None>("OnShelved", [](MeshFilter& filter) {
        // As with the renderer, the old list is held until SetMesh has kept the mesh that is still
        // shown.
        const auto before = std::exchange(filter.keeper, {});
        filter.SetMesh(filter.sharedMesh.Get());
    });
    t.Property("mesh", &MeshFilter::mesh, &MeshFilter::SetMesh);
}

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& t)
{
    t.Name("Host.MeshRenderer").Base<Renderer>().RunsWhileEditing();
}

static const Registered<Renderer, MeshFilter, MeshRenderer> registered;

static const int primitives = GameObject::primitiveCreated.Add([](GameObject* object, Primitive kind) {
    // Allocated once and never freed, so no destructor runs on it at exit. The primitives share
    // this material and their meshes until someone asks for an own copy.
    static Ref<Material>& plain = *new Ref<Material>;
    if (!plain) plain = New<Material>(Shader::Find("Standard").Get());
    object->AddComponent<MeshFilter>()->SetMesh(Mesh::Primitive(kind).Get());
    object->AddComponent<MeshRenderer>()->SetSharedMaterial(plain.Get());
});

}
