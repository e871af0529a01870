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

    Ref<Renderer> renderer();  // the first use disables it
    Ref<Material> material();  // the renderer's shared one

    void RegisterNoise();
    void UnregisterNoise();
    void RegisterClearColor();
    void UnregisterClearColor();

    void SetShown(bool shown);  // by its mask and, while clear-colour parts have none, by its renderer too
    bool isShown() const { return isShown_; }
    static bool ClearColorOn();   // the mask draws clear-colour parts; else their own renderers do
    void RefreshClearColorLOD();  // shows or hides the renderer accordingly
    void ResetNoiseMaterialShader();
    void ResetClearColorMaterialShader();

    static void Describe(TypeBuilder<AddPostPart>& t);

protected:
    void Awake() override { renderer(); }
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<Renderer> renderer_;
    bool isShown_ = true, noiseRegistered = false, clearColorRegistered = false;
};

}
