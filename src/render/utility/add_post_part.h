#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::GraphicUtility
{

/// Takes the renderer on its object out of the scene, and hands it to one of the grab command buffer's two masks.
class AddPostPart : public Component
{
public:
    enum class POST_TYPE : int { UV_NOISE, CLEAR_COLOR };
    static constexpr char UV_NOISE_SHADER[] = "Effect/ParticleAddUVnoise", CLEAR_COLOR_SHADER[] = "Effect/DepthEdgeFresnel";

    POST_TYPE postType = POST_TYPE::UV_NOISE;
    void refreshPostType();  // after changing it

    Ref<Renderer> renderer();  // the first use takes it out of the scene
    Ref<Material> material();  // the renderer's shared one

    void RegisterNoise();
    void UnregisterNoise();
    void RegisterClearColor();
    void UnregisterClearColor();

    static bool ClearColorOn();   // the mask draws clear-colour parts; else their own renderers do
    void RefreshClearColorLOD();  // leaves the renderer out accordingly
    void ResetNoiseMaterialShader();
    void ResetClearColorMaterialShader();

    static void Describe(TypeBuilder<AddPostPart>& t);

protected:
    void Awake() override { renderer(); }
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<Renderer> renderer_;
    bool noiseRegistered = false, clearColorRegistered = false;
};

}
