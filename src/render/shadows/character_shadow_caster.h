#pragma once

#include "character/lighting/character_shadow_data.h"
#include "host/scene/transform.h"

namespace Draxen::Manager
{

/// What "_SoftShadowType" tells the shaders. The custom ones read the character's own map.
enum class SOFT_SHADOW_TYPE : int {
    NO_SHADOW = -3,
    SOFT_SHADOW_SAMPLE_4,
    SOFT_SHADOW_SAMPLE_8,
    SOFT_SHADOW_SAMPLE_12,
    SOFT_SHADOW_SAMPLE_36,
    SOFT_SHADOW_CUSTOM_TYPE_8,
    SOFT_SHADOW_CUSTOM_TYPE_12,
    SOFT_SHADOW_CUSTOM_TYPE_36,
};

/// Draws the shadow map of one character, with a camera that follows it along the light. The nearer the world camera, the
/// tighter the frame.
class CharacterShadowCasterData
{
public:
    using ShadowData = Game::CharacterShadowData::ShadowData;
    static constexpr char depthTextureName[] = "CharacterShadowCaster", casterGOName[] = "CharacterShadowCasterGO";

    CharacterShadowCasterData(const ShadowData& data, int textureSize, Transform& target, bool isNPCLayer,
                              std::vector<Ref<Renderer>> renderers);

    bool IsSameCaster(const Transform* target, bool npcLayer) const
    {
        return targetTran.Get() == target && isNPCLayer == npcLayer;
    }
    void SetRenderers(std::vector<Ref<Renderer>> renderers);
    void CommonUpdate();
    void DestroyView();

private:
    bool TryInit();  // false while something is missing
    void InitDepthTexture();
    void InitDepthCamera();
    void UpdateMatrix(float bias);

    const ShadowData curData;
    const int textureSize;
    const Ref<Transform> targetTran;
    const bool isNPCLayer;
    std::vector<Ref<Renderer>> allRenderers;
    Ref<RenderTexture> depthTexture;
    Ref<Camera> depthCam, worldCam;
    Ref<Light> mainLight;
};

}
