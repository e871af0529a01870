/*
 * Adds up draw calls, triangles, shadow draws and mesh memory for each renderer, for each model
 * and in a grand total. CollectInfos turns a model's renderers into records, sums the visible ones
 * into an entry for the model, adds that to the total and stores the entry there. The set of
 * meshes already seen is static, so a mesh shared by several models adds its memory to the total
 * once, until Clear empties the set.
 */
#include "character/model/model_view_info.h"

#include "app/const/shader_config_data.h"
#include "character/model/lod_view.h"
#include "character/model/model_view.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

using Const::ShaderConfigData;

void ModelViewInfo::Draws::Add(const Draws& other)
{
    drawcalls += other.drawcalls;
    drawTriangles += other.drawTriangles;
    shadowDrawcalls += other.shadowDrawcalls;
    shadowDrawTriangles += other.shadowDrawTriangles;
}

const Mesh* ModelViewInfo::GetMesh(Renderer& renderer)
{
    // Renderers of other kinds give null, which CehckModelInfo takes as nothing to draw.
    const Ref<Renderer> any = &renderer;
    return any.As<SkinnedMeshRenderer>() || any.As<MeshRenderer>() ? renderer.mesh() : nullptr;
}

int ModelViewInfo::GetDrawcalls(const Material* material)
{
    if (!material || !material->shader()) return 0;
    const ShaderConfigData& config = *ShaderConfigData::instance();
    // A listed shader draws the mesh several times. With 15 passes, a submesh of 1,000 triangles
    // counts as 15 draw calls and 15,000 triangles; shaders not listed count as one pass.
    const std::pair<std::string_view, int> shaderDrawcalls[] = {
        {config.hairShader, 2}, {config.furHDShader, 15}, {config.fur1Shader, 7}, {config.fur2Shader, 3}, {config.fur3Shader, 1}};
    for (const auto& [name, passes] : shaderDrawcalls) {
        if (material->shader()->name == name) return passes;
    }
    return 1;
}

int ModelViewInfo::GetShadowDrawcalls(const Material* material)
{
    if (!material || !material->shader()) return 0;
    const ShaderConfigData& config = *ShaderConfigData::instance();
    const std::string& name = material->shader()->name;
    // Materials with these shaders add no shadow draws even if their renderer casts shadows.
    const bool noShadowCaster = name == "Velmara Shaders/Character/CharacterPBRTransparent" || name == config.eyewetnessShader ||
                                name == config.eyelashShader;
    return noShadowCaster ? 0 : 1;
}

ModelViewInfo::ModelInfo ModelViewInfo::CehckModelInfo(Renderer& renderer, const ShaderView::RendererInfo& record,
                                                       DebugInfo& total)
{
    ModelInfo info;
    info.name = renderer.name();
    info.isVisible = renderer.isVisible();
    info.obj = &renderer.gameObject();
    info.modelPart = record.part;
    info.lodLevel = record.lodLevel;
    const Mesh* mesh = GetMesh(renderer);
    // Leaves the costs at zero but keeps the name, part and visibility. It also keeps the
    // remainder below from dividing by zero.
    if (!mesh || mesh->subMeshCount() == 0) return info;

    info.submeshes = mesh->subMeshCount();
    for (int i = 0; i < std::ssize(record.materials); ++i) {
        const Material* material = record.materials[i].Get();
        // Three indices make a triangle. Materials beyond the last submesh start over at the
        // first: with 2 submeshes, the third material is counted on submesh 0. Its draws are
        // added, but the check below keeps its triangles out of the mesh's own count.
        const int triangles = mesh->GetIndexCount(i % info.submeshes) / 3;
        info.castShadow = renderer.shadowCastingMode != ShadowCasting::Off;
        const int draws = GetDrawcalls(material), shadows = info.castShadow ? GetShadowDrawcalls(material) : 0;
        if (i < info.submeshes) info.triangles += triangles;
        info.Add({draws, draws * triangles, shadows, shadows * triangles});
    }
    info.memory = static_cast<int64_t>(mesh->memorySize());
    // The insertion succeeds only for a mesh not seen before. The renderer's own record holds the
    // full size either way.
    if (meshSet.insert(mesh->Id()).second) total.memory += info.memory;
    return info;
}

void ModelViewInfo::GetModelsInfo(const ShaderView& shaderView, std::vector<ModelInfo>& models, DebugInfo& total)
{
    models.clear();
    for (const Ref<Renderer>& renderer : shaderView.GetRenderer()) {
        // Each listed renderer must have a record in the shader view, as the result is used
        // without a check.
        if (renderer) models.push_back(CehckModelInfo(*renderer, *shaderView.FindRenderer(renderer.Get()), total));
    }
}

ModelViewInfo::EntityInfo ModelViewInfo::GetEntityInfo(const ModelView& modelView, const std::vector<ModelInfo>& models,
                                                       DebugInfo& total)
{
    EntityInfo info;
    info.entityId = modelView.entityId;
    info.lodType = modelView.lodView->lodType;
    for (const ModelInfo& model : models) {
        if (model.isVisible) info.Add(model);
        info.totalMemory += model.memory;
    }
    // Adds only the four draw counters; the total's memory was already raised in CehckModelInfo.
    total.Add(info);
    return info;
}

void ModelViewInfo::CollectInfos(const ModelView& modelView, DebugInfo& total)
{
    std::vector<ModelInfo> models;
    GetModelsInfo(*modelView.shaderView, models, total);
    // Has to read the records before they are moved into the entry below.
    EntityInfo info = GetEntityInfo(modelView, models, total);
    info.models = std::move(models);
    total.entities.push_back(std::move(info));
}

}
