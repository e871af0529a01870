#pragma once

#include "core/names.h"
#include "host/render/textures/pixel_format.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Shows what a camera sees in an image of the interface.
class SceneRenderTargetDirect : public Component
{
public:
    void SetScreenRT(int width, int height, RenderTextureFormat format);

    Ref<Camera> targetCamera;
    Ref<RawImage> sceneImage;

    static void Describe(TypeBuilder<SceneRenderTargetDirect>& t);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    Ref<RenderTexture> target;
};

}
