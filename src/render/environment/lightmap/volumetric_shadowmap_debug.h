#pragma once

#include "character/render/drawers/camera_commands.h"
#include "host/scene/component.h"

namespace Draxen::VolumetricLightmap
{

/// On a camera: draws the shadow volume around it over the finished picture.
class VolumetricShadowmapDebug : public Component
{
public:
    Ref<Camera> targetCamera;  // the one on this object unless another is set

    static void Describe(TypeBuilder<VolumetricShadowmapDebug>& t);

protected:
    void OnPreRender() override;
    void OnDisable() override;

private:
    Ref<Material> blitMaterial;
    Game::CameraCommands commands{"VolumetricShadowmapDebug", CameraEvent::AfterImageEffects};
};

}
