/*
 * Lends out materials and takes them back, so that changing a model's look need not create and
 * destroy them each time. GetMaterial and RecycleMaterial both find the pool through
 * GetBaseShader, which maps hair shaders to one base and fur shaders to another, so their variants
 * share a pool. A shader without a base has no pool: its materials are created on request and
 * destroyed on return. Pools and kept shaders are static and therefore shared by all views.
 */
#include "character/render/shader_view.h"

#include "app/const/shader_config_data.h"
#include "host/render/materials/shader.h"
#include "resources/resources_manager.h"

#include <array>

namespace Draxen::Game
{

static constexpr size_t PooledPerShader = 16;

static bool materialCacheEnabled = true;
static std::unordered_map<Ref<Shader>, Materials> materialPool;  // by base shader

static Ref<Shader> fullHair, simpleHair, ppllHair;
static std::array<Ref<Shader>, 4> furShaderLOD;

// ---- Shaders

static Ref<Shader> KeepShader(Ref<Shader>& kept, std::string ShaderConfigData::* name)
{
    // Loaded on first use; a load that gave null is tried again on the next call.
    if (!kept) kept = Manager::ResourcesManager::LoadShader(ShaderConfig().*name);
    return kept;
}

Ref<Shader> ShaderView::hairShader()
{
    return KeepShader(fullHair, &ShaderConfigData::hairShader);
}

Ref<Shader> ShaderView::hairSimpleShader()
{
    return KeepShader(simpleHair, &ShaderConfigData::hairSimpleShader);
}

Ref<Shader> ShaderView::hairPPLLShader()
{
    return KeepShader(ppllHair, &ShaderConfigData::hairPPLLShader);
}

Ref<Shader> ShaderView::furShader(int level)
{
    // Indexed by level, in step with furShaderLOD, so level 0 is the HD shader. A level outside 0
    // to 3, negative ones included, throws from at().
    static constexpr std::array names{&ShaderConfigData::furHDShader, &ShaderConfigData::fur1Shader,
                                      &ShaderConfigData::fur2Shader, &ShaderConfigData::fur3Shader};
    const auto slot = static_cast<size_t>(level);
    return KeepShader(furShaderLOD.at(slot), names.at(slot));
}

void ShaderView::ClearShaderPool()
{
    fullHair = simpleHair = nullptr;
    furShaderLOD = {};
    ShaderTraits::Forget();
}

Ref<Shader> ShaderView::GetBaseShader(Shader* shader)
{
    // Null tells the callers that materials of this shader are not pooled.
    if (!shader || !shader->NameContains("Velmara Shaders/Character")) return nullptr;
    if (shader->NameContains("Hair")) return hairShader();
    return ShaderConfigData::IsFur(*shader) ? furShader(1) : shader;
}

// ---- Materials

static Materials* PoolFor(const Ref<Shader>& baseShader)
{
    return baseShader ? &materialPool[baseShader] : nullptr;
}

Ref<Material> ShaderView::GetMaterial(Shader* shader)
{
    Materials* pool = materialCacheEnabled ? PoolFor(GetBaseShader(shader)) : nullptr;
    while (pool && !pool->empty()) {
        const Ref<Material> material = pool->front();
        pool->erase(pool->begin());
        // Entries whose material was destroyed while it lay in the pool are dropped, and the
        // search goes on.
        if (!material) continue;
        // Pooled materials wear the base shader, so the requested variant has to be set: one
        // recycled from simple hair can come back as full hair.
        material->SetShader(shader);
        material->name = shader->name;
        return material;
    }
    return New<Material>(shader);
}

Ref<Material> ShaderView::GetMaterial(Shader* shader, const Material& source)
{
    const Ref<Material> material = GetMaterial(shader);
    material->CopyPropertiesFrom(source);
    material->name = source.name;  // cloth and lashes are recognised by it
    return material;
}

Ref<Material> ShaderView::GetMaterial(const Material& source)
{
    return GetMaterial(source.shader().Get(), source);
}

void ShaderView::RecycleMaterial(Ref<Material>& material)
{
    // The caller's handle is emptied, so it cannot be used to recycle the same material twice.
    Material* recycled = std::exchange(material, nullptr).Get();
    if (!recycled) return;
    const Ref<Shader> baseShader = materialCacheEnabled ? GetBaseShader(recycled->shader().Get()) : nullptr;
    Materials* pool = PoolFor(baseShader);
    // With 16 already waiting, the next one is destroyed.
    if (!pool || pool->size() >= PooledPerShader) return DestroyLater(recycled);
    // Cleared here so that the next borrower does not inherit old properties.
    recycled->ClearSavedProperties();
    recycled->SetShader(baseShader.Get());
    pool->push_back(recycled);
}

void ShaderView::SetMaterialCacheEnabled(bool enabled)
{
    materialCacheEnabled = enabled;
    // GetMaterial and RecycleMaterial bypass the pool from now on, so what it still holds would
    // never be used.
    if (!enabled) ClearMaterialPool();
}

void ShaderView::ClearMaterialPool()
{
    for (const auto& [shader, pool] : materialPool) ForEachMaterial(pool, [](Material& material) { DestroyLater(&material); });
    materialPool.clear();
}

}
