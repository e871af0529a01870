#pragma once

#include "core/containers/ordered_map.h"
#include "core/names.h"
#include "host/object/object.h"

#include <array>
#include <iosfwd>

namespace Draxen::Stream
{

/// A shared material with its variants for the coarse level of detail and for fading, so that all renderers get the same ones.
/// The group owns no material: a variant that was destroyed is made again at the next request.
class MaterialGroup : public Shared
{
public:
    static constexpr char CROSSFADE_ALPHATEST_FADE_ON[] = "_ALPHATEST_FADE_ON";

    explicit MaterialGroup(Material* mainMat);

    static Held<MaterialGroup> Get(Material* material);  // of a source or of one of its variants; null gives null
    static void CleanUp() { id2Group.Clear(); }          // variants that were handed out keep working
    static void Dump(std::ostream& out);

    // The level is 0, 1 or 2; others throw `std::out_of_range`. Each look-up copies the source's textures to the variant.
    Ref<Material> GetMaterial(int lodIdx, bool crossFade);
    Ref<Material> GetMaterialNoCreate(int lodIdx, bool crossFade);
    Ref<Material> GetMainMaterial() const { return mainMat; }

    static Ref<Material> CreateMaterial(Material* source, int lod, bool fade);  // the source where no copy is needed

private:
    Ref<Material>& Slot(int lodIdx, bool crossFade) { return matCache.at(static_cast<size_t>(lodIdx))[crossFade]; }

    static inline OrderedMap<int, Held<MaterialGroup>> id2Group;

    Ref<Material> mainMat;
    std::array<std::array<Ref<Material>, 2>, 3> matCache;
};

/// Tells which variants a material's shader supports.
class MaterialUtils
{
public:
    static bool LodSupportCheck(const Material* material);
    static bool CrossFadeSupportCheck(const Material* material);
    static void RefreshMatTextures(const Material* source, Material* destination);
    static void CleanUp() { MaterialGroup::CleanUp(); }
};

}
