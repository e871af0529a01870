#pragma once

#include "character/appearance/npc_render_data.h"
#include "entities/lod_types.h"
#include "entities/records/hair_color.h"
#include "host/render/renderer.h"

#include <algorithm>

namespace Draxen::FacialAnimation
{
class FacialAnimationComponent;
}

namespace Draxen::NPC
{

/// Gives an NPC the look of its render data.
class NPCCombineView : public Shared
{
public:
    static int KeyOf(int modelId, int subId) { return static_cast<int>(uint32_t(modelId) * 10000 + uint32_t(subId)); }  // wraps
    static Ref<NPCRenderData> GetNPCData(int instanceId, int modelId, int subId)
    {
        return GetNPCData(instanceId, KeyOf(modelId, subId));
    }
    static bool IsCombineNPCRenderer(const std::vector<Ref<Renderer>>& renderers)
    {
        return std::ranges::count_if(renderers, [](const Ref<Renderer>& r) {
                   return r->NameContains("body") || r->NameContains("face") || r->NameContains("hair") ||
                          r->NameContains("eyeball");
               }) > 3;
    }

    // TODO(character/appearance): load the render data, and give the materials its values
    explicit NPCCombineView(int instanceId) {}
    static Ref<NPCRenderData> GetNPCData(int instanceId, int key) { return nullptr; }
    Ref<NPCRenderData> GetCurNPCData() const { return nullptr; }
    int GetFaceModelId() const { return 0; }
    void SetPartCombineNPCProperty(int key, bool needDefaultFace, bool needDefaultHair) {}
    void SetPartCombineNPCIsDefaultFace(bool isDefault) {}
    static bool PreCheckNPC(const std::vector<Ref<Renderer>>& renderers) { return false; }
    bool SetNPCRendererAsync(int instanceId, int modelId, int subId, const std::vector<Ref<Renderer>>& renderers,
                             Game::ShaderView* shaderView, bool async)
    {
        return false;
    }
    void SetNPCEyeballMaterialAsync(int instanceId, const std::vector<Ref<Material>>& materials, bool async) {}
    void SetNPCFaceMaterialAsync(int instanceId, const std::vector<Ref<Material>>& materials, bool async) {}
    Entites::HairColor GetHairColorByCurNPCData(const NPCRenderData* data) const { return {}; }
    void UpdateMorpherChannelScale(FacialAnimation::FacialAnimationComponent* component, SkinnedMeshRenderer* head) {}
    static void UpdateFaceSkinnedMeshRootBone(Game::SkeletonView* skeletonView, SkinnedMeshRenderer* face, LODLevel level) {}
    static std::string GetNPCFaceAlbedoTexPathById(int makeupId, int physiqueId, int baseFaceId) { return {}; }
    static std::string GetEyeBrowTexPathById(int eyebrowId, int physiqueId, int baseFaceId) { return {}; }
    void ChangeNPCFaceTexture(Game::ShaderView* shaderView, SkinnedMeshRenderer* face, std::string_view albedoPath,
                              std::string_view eyebrowPath, const Vector4& eyebrowHSV)
    {}
    void RefreshNPCChangeFaceTexture(Game::ShaderView* shaderView, SkinnedMeshRenderer* face) {}
    void RemoveNPCChangeFaceTexture() {}

    bool isPartLoaderNPC = false, isNeedRebindNPCAnimator = false, isNPCNeedDefaultHair = false;
};

}
