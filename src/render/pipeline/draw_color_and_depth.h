#pragma once

#include "app/base_manager.h"

namespace Draxen::StaticScene
{

/// On a camera below the world camera: draws the still picture once when asked, then disables its camera.
class DrawColorAndDepth : public DZ::Core::DZBehaviour
{
public:
    Ref<Camera> camera() const;
    void SetRenderTexture(Ref<RenderTexture> color, Ref<RenderTexture> depth, float nearClipping);
    void ResetRenderTexture();  // to blank targets of one pixel
    void NeedUpdateTexture() { clearState = ClearState::NEED; }
    bool StaticImageReady() const { return clearState != ClearState::NEED; }

    static void Describe(TypeBuilder<DrawColorAndDepth>& t);

protected:
    void Awake() override;
    void Update() override;
    void OnPostRender() override;
    void OnDestroy() override;

private:
    enum class ClearState { NO, NEED, FINISH };

    host::Routine DisableCameraAfterFrame();

    ClearState clearState = ClearState::NO;
    Ref<RenderTexture> colorRT, depthRT;
    Ref<RenderTexture> blankColor, blankDepth;
};

}
