/*
 * Hands out variants of a scene material for a level of detail with or without fading, making each
 * on first request and sharing it from then on. A group is registered under the id of its main
 * material and of each variant it made, so a lookup with either leads to the same group. Each
 * lookup of a cached variant copies the main material's textures to it again, so that textures
 * replaced later reach it too.
 */
#include "world/streaming/material_group.h"

#include "app/const/shader_config_data.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/texture.h"

#include <ostream>

namespace Draxen::Stream
{

bool MaterialUtils::LodSupportCheck(const Material* material)
{
    return material && material->shader() && ShaderConfigData::IsSupportLodShader(*material->shader());
}

bool MaterialUtils::CrossFadeSupportCheck(const Material* material)
{
    return material && material->shader() && ShaderConfigData::IsSupportCrossfadeShader(*material->shader());
}

void MaterialUtils::RefreshMatTextures(const Material* source, Material* destination)
{
    // Source and destination are the same when a slot holds the main material itself, and then
    // there is nothing to copy.
    if (!source || !destination || source == destination || !source->shader()) return;
    // One buffer is reused by all calls, so they must not run at the same time on several threads.
    static std::vector<PropertyId> texIds;
    texIds.clear();
    source->shader()->GetTextureProperties(texIds);
    for (const PropertyId id : texIds) destination->SetTexture(id, source->GetTexture(id).Get());
}

MaterialGroup::MaterialGroup(Material* mainMat) : mainMat(mainMat) {}

Held<MaterialGroup> MaterialGroup::Get(Material* material)
{
    if (!material) return nullptr;
    Held<MaterialGroup>& group = id2Group[material->Id()];
    if (!group) group = Make<MaterialGroup>(material);
    return group;
}

Ref<Material> MaterialGroup::CreateMaterial(Material* source, int lod, bool fade)
{
    // Levels 0 and 1 keep the source's detail keywords; 2 and above are coarse, and so is a
    // negative level.
    const bool isCoarse = (lod < 0 || lod >= 2) && MaterialUtils::LodSupportCheck(source);
    const bool fades = fade && MaterialUtils::CrossFadeSupportCheck(source);
    // The source itself comes back when no keyword has to change, so a caller must not take the
    // result for a private copy.
    if (!isCoarse && !fades) return source;

    const Ref<Material> variant = New<Material>(*source);
    if (isCoarse) {
        variant->DisableKeyword("_LOD1");
        variant->EnableKeyword("_LOD2");
    }
    if (fades) variant->EnableKeyword(CROSSFADE_ALPHATEST_FADE_ON);
    return variant;
}

Ref<Material> MaterialGroup::GetMaterialNoCreate(int lodIdx, bool crossFade)
{
    const Ref<Material> variant = Slot(lodIdx, crossFade);
    MaterialUtils::RefreshMatTextures(mainMat.Get(), variant.Get());
    return variant;
}

Ref<Material> MaterialGroup::GetMaterial(int lodIdx, bool crossFade)
{
    if (const Ref<Material> cached = GetMaterialNoCreate(lodIdx, crossFade)) return cached;
    const Ref<Material> variant = CreateMaterial(mainMat.Get(), lodIdx, crossFade);
    // Lets Get find this group from a renderer that already carries the variant. If the variant is
    // the main material, this only renews its entry.
    if (variant) id2Group.Set(variant.Id(), this);
    return Slot(lodIdx, crossFade) = variant;
}

void MaterialGroup::Dump(std::ostream& out)
{
    out << "\nMaterialGroup\n";
    // A group appears once for each id it is registered under, so its cache can be printed several
    // times.
    for (const auto& [id, group] : id2Group) {
        out << id;
        if (group->mainMat) out << " mainMat " << group->mainMat->name;
        for (size_t level = 0; level < group->matCache.size(); ++level) {
            for (size_t fade = 0; fade < 2; ++fade) {
                const Ref<Material>& variant = group->matCache[level][fade];
                out << " matCache[" << level << "][" << fade << "] " << (variant ? variant->name : "null");
            }
        }
        out << '\n';
    }
}

}
