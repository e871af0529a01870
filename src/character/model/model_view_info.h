#pragma once

#include "character/render/shader_view.h"

#include <string>
#include <unordered_set>

namespace Draxen::Game
{

/// Measures what character models cost to draw.
class ModelViewInfo
{
public:
    /// Hair and fur count once for each of their passes.
    struct Draws {
        int drawcalls = 0, drawTriangles = 0, shadowDrawcalls = 0, shadowDrawTriangles = 0;

        void Add(const Draws& other);
    };
    /// One renderer.
    struct ModelInfo : Draws {
        std::string name;
        bool isVisible = false;
        Ref<GameObject> obj;
        ModelPart modelPart = ModelPart::None;
        LODLevel lodLevel{};
        int submeshes = 0;
        int triangles = 0;  // of the submeshes that have a material
        bool castShadow = false;
        int64_t memory = 0;  // bytes
    };
    /// One model. Only visible renderers count for its draws, but all for its memory.
    struct EntityInfo : Draws {
        uint32_t entityId = 0;
        LODType lodType{};
        int64_t totalMemory = 0;
        std::vector<ModelInfo> models;
    };
    struct DebugInfo : Draws {
        int64_t memory = 0;  // of each mesh once
        std::vector<EntityInfo> entities;
    };

    static void CollectInfos(const ModelView& modelView, DebugInfo& total);
    static void Clear() { meshSet.clear(); }  // the next collection counts each mesh's memory again

    static void GetModelsInfo(const ShaderView& shaderView, std::vector<ModelInfo>& models, DebugInfo& total);
    static EntityInfo GetEntityInfo(const ModelView& modelView, const std::vector<ModelInfo>& models, DebugInfo& total);
    static ModelInfo CehckModelInfo(Renderer& renderer, const ShaderView::RendererInfo& record, DebugInfo& total);
    static const Mesh* GetMesh(Renderer& renderer);
    static int GetDrawcalls(const Material* material);
    static int GetShadowDrawcalls(const Material* material);

private:
    inline static std::unordered_set<int> meshSet;
};

}
