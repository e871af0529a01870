/*
 * Rebuilds a small command buffer before each render of its camera: it copies the picture, then
 * draws it back through a debug material that gets the shadow volume's cube and the target
 * camera's matrix. The picture's size comes from the camera on this object, while the matrix may
 * be another's. OnDisable frees buffer and material; the next OnPreRender makes the material
 * again.
 */
#include "render/environment/lightmap/volumetric_shadowmap_debug.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"
#include "render/environment/helpers.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/utility/texture_baking.h"

namespace Draxen::VolumetricLightmap
{

void VolumetricShadowmapDebug::OnPreRender()
{
    constexpr float Side = 64;
    const Ref<Camera> own = gameObject().GetComponent<Camera>();
    if (!targetCamera) targetCamera = own;
    if (!blitMaterial) {
        blitMaterial = New<Material>(GraphicUtility::FindShader("Hidden/Velmara Shaders/Util/VolumetricShadowBake").Get());
        blitMaterial->EnableKeyword("_DEBUG_MODE");
    }
    // The shader gets the lowest corner, not the centre: at (10, 0, 0) the cube of side 64 starts
    // at (-22, -32, -32).
    const Vector3 corner = transform().position() - Vector3::One * (Side / 2);
    blitMaterial->SetMatrix("_WorldToShadowSpace"_id, targetCamera->projectionMatrix() * targetCamera->worldToCamera());
    blitMaterial->SetVector("_VolumePosition"_id, AsVector4(corner));
    blitMaterial->SetVector("_VolumeScale"_id, AsVector4(Vector3::One * Side));

    const PropertyId picture = "_VolumetricShadowmapDebugSource"_id;
    CommandBuffer& cmd = commands.buffer();
    // Without this, each frame would add its commands to those of the last.
    cmd.Clear();
    cmd.GetTemporary(picture, {.width = own->pixelWidth(), .height = own->pixelHeight()});
    // A copy is needed because the second blit can't read the target it writes.
    cmd.Blit(TargetId::CameraTarget, picture);
    cmd.Blit(picture, TargetId::CameraTarget, blitMaterial.Get());
    cmd.ReleaseTemporary(picture);
    commands.AttachTo(own.Get());
}

void VolumetricShadowmapDebug::OnDisable()
{
    commands.Release();
    DestroyOwned(blitMaterial);
}

void VolumetricShadowmapDebug::Describe(TypeBuilder<VolumetricShadowmapDebug>& t)
{
    t.Name("Draxen.VolumetricLightmap.VolumetricShadowmapDebug").Base<Component>();
    t.Saved("targetCamera", &VolumetricShadowmapDebug::targetCamera);
}

static const Registered<VolumetricShadowmapDebug> registered;

}
