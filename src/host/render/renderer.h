#pragma once

#include "host/maths/values.h"
#include "host/render/materials/keywords.h"
#include "host/render/materials/property_values.h"
#include "host/scene/component.h"
#include "host/scene/time.h"

#include <vector>

namespace host
{

class Material;
class Mesh;
class PropertyBlock;

enum class ShadowCasting : int { Off, On, TwoSided, ShadowsOnly };
enum class MotionVectors : int { Camera, Object, ForceNone, FrameRateConversion };
enum class ShadingRate : int { EachPixel, TwoByOne };  // so many pixels share a colour

/// Shows an object: a mesh with a material in each slot. Slot i draws part i of the mesh.
class Renderer : public Component
{
public:
    // The fields stand in the order of their use. What every frame reads comes last, beside the mesh of the classes below.
    int reflectionProbeUsage = 1;
    MotionVectors motionVectorMode = MotionVectors::Object;
    ShadingRate shadingRate = ShadingRate::EachPixel;
    uint32_t cascadeExcludeMask = 0;
    int lightmapIndex = -1;
    Vector4 lightmapScaleOffset{1, 1, 0, 0}, realtimeLightmapScaleOffset{1, 1, 0, 0};
    Vector4 perDrawReserved, lightmapColorDir, worldTransformParams;  // read by the game's own shaders

private:
    std::vector<Ref<Material>> ownMaterials;  // copies that it has made
    std::vector<Held<Shared>> keepers;        // of these, and of others' copies that it shows: they end with the last one
    Keywords keywords_;

public:
    int lightProbeUsage = 1;
    bool receiveShadows = true;
    ShadowCasting shadowCastingMode = ShadowCasting::On;
    int sortingLayerId = 0, sortingOrder = 0;
    uint32_t excludedMaterialMask = 0;  // set bits are not drawn

    /// Why cameras leave it out for a time: it can't be seen, a command buffer draws it, it is too near or too far, or it is only
    /// part of a mask. `enabled` stays with those who decide whether it is wanted at all. Copies start without.
    enum LeftOut : int { Covered = 1, DrawnApart = 2, OutOfRange = 4, OnlyInMask = 8 };
    void LeaveOut(LeftOut reason, bool isOut) { SetLeftOut(isOut ? leftOut_ | reason : leftOut_ & ~reason); }
    void SetLeftOut(int reasons);
    int leftOut() const { return leftOut_; }
    /// What draws it apart asks this: whether a camera with these layers would draw it, were it in view.
    bool IsWantedOn(LayerMask layers) const;
    /// What draws it once more, as before a panel or with an outline, asks this.
    bool isPicture() const { return enabled() && !(leftOut_ & OnlyInMask); }

    bool isVisible() const { return seen; }  // by a camera in the last frame
    /// Also one that has only just been shown, at which no camera has looked yet.
    bool mayBeVisible() const { return seen || seenInFrame >= Time::frameCount; }
    virtual Bounds bounds() const;  // in the world
    virtual Bounds localBounds() const;
    virtual const Matrix4& localToWorldMatrix() const;
    virtual const Mesh* mesh() const { return nullptr; }  // what is drawn

    // The shared forms never copy. The others give the renderer copies of its own, named "... (Instance)", once.
    Ref<Material> sharedMaterial() const { return materials_.empty() ? nullptr : materials_[0]; }
    void SetSharedMaterial(Material* material);  // the first slot
    Ref<Material> material();
    std::vector<Ref<Material>> materials();
    int materialCount() const { return static_cast<int>(materials_.size()); }
    const std::vector<Ref<Material>>& sharedMaterials() const { return materials_; }
    void SetSharedMaterials(std::span<const Ref<Material>> list);

    /// Replaces the whole block; none removes it. A slot's block counts before that of the renderer (slot -1).
    void SetPropertyBlock(const PropertyBlock* block, int slot = -1);
    void GetPropertyBlock(PropertyBlock& block, int slot = -1) const;
    const PropertyValues* Block(int slot = -1) const;  // none while it is empty
    PropertyValues& EditBlock(int slot = -1);          // to change single values

    void EnableKeyword(std::string_view keyword) { keywords_.Set(keyword, true); }
    void DisableKeyword(std::string_view keyword) { keywords_.Set(keyword, false); }
    bool IsKeywordEnabled(std::string_view keyword) const { return keywords_.Has(keyword); }
    const Keywords& keywords() const { return keywords_; }

    void BindMaterialSubset(int slot, int subMesh);  // the slot draws that part instead
    void UnbindMaterialSubset(int slot) { BindMaterialSubset(slot, -1); }
    void ClearMaterialSubsets() { subsets.clear(); }
    int MaterialSubset(int slot) const;  // -1 without a binding
    int SubMeshOf(int slot) const;       // slots beyond the mesh draw its last part again
    bool IsExcluded(int slot) const;

    /// Sorts a transparent renderer as if it stood at `center`; those at one place follow `subQueue`.
    void SetSortCenter(bool enabled, Vector3 center, int subQueue);
    int subQueue() const { return hasSortCenter ? subQueue_ : 0; }

    /// All that cameras draw: enabled, on active objects and not left out. They stand in no order that anyone may rely on.
    static const std::vector<Renderer*>& All() { return all; }

    static void Describe(TypeBuilder<Renderer>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class FrameRenderer;

    void List(bool isDrawn);
    Material* Own(size_t slot);
    void KeepMaterials();

    inline static std::vector<Renderer*> all;

    Vector3 sortCenter_;
    int subQueue_ = 0;
    bool hasSortCenter = false;

    int leftOut_ = 0;
    bool seen = false;
    int seenInFrame = -1;
    int place = -1;  // in `all`
    std::vector<int> subsets;
    std::vector<PropertyValues> blocks;  // the renderer's, then the slots'
    std::vector<Ref<Material>> materials_;
};

/// Holds the mesh of the `MeshRenderer` beside it.
class MeshFilter : public Component
{
public:
    Ref<Mesh> sharedMesh;

    Ref<Mesh> mesh();  // a copy of its own, made once
    void SetMesh(Mesh* mesh);

    static void Describe(TypeBuilder<MeshFilter>& t);

private:
    Ref<Mesh> own;
    Held<Shared> keeper;  // of that, shared with copies of the object
};

class MeshRenderer : public Renderer
{
public:
    const Mesh* mesh() const override;

    static void Describe(TypeBuilder<MeshRenderer>& t);

private:
    mutable Ref<MeshFilter> filter;
};

}
