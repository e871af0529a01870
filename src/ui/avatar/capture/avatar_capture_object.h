#pragma once

#include "ui/avatar/capture/avatar_capture_unit.h"
#include "ui/avatar/pooled_texture.h"

namespace Draxen::Game::AvatarCapture
{

/// One portrait: a character, the texture that it is photographed into, and the surfaces that show that texture.
class AvatarCaptureObject
{
public:
    AvatarCaptureObject(Transform& modelRoot, int width, int height);

    void AddDisplayObject(const GameObject& displayer);  // ignores one without a mesh renderer
    void RenderOnce(Camera& cam, Light& light, RenderTexture& depth) const;
    void Destroy();

    Held<AvatarCaptureUnit> unit;
    std::string cameraHoldPosition = "HP_panel_camera";  // the bone; without it the camera stands at the slot

private:
    PooledTexture colorRT;
    std::vector<Ref<Material>> displayMaterials;
};

}
