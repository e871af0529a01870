/*
 * Renders one character into a colour texture of its own and puts that texture on the materials
 * that display it. The texture is bound once, when a display object is added, so a later render
 * shows up without binding it again. Camera, light and depth buffer are lent by the caller for
 * each render, which lets several portraits share them.
 */
#include "ui/avatar/capture/avatar_capture_object.h"

#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "ui/avatar/model_slot.h"
#include "ui/avatar/render_guards.h"

namespace Draxen::Game::AvatarCapture
{

AvatarCaptureObject::AvatarCaptureObject(Transform& modelRoot, int width, int height)
    : unit(Make<AvatarCaptureUnit>()), colorRT({.width = width, .height = height, .format = RenderTextureFormat::ARGB32},
                                               "AvatarCaptureObject ColorBuffer {0}x{1}")
{
    unit->Init(modelRoot);
    colorRT.Clear();
}

void AvatarCaptureObject::AddDisplayObject(const GameObject& displayer)
{
    const Ref<MeshRenderer> renderer = displayer.GetComponent<MeshRenderer>();
    const Ref<Material> material = renderer ? renderer->sharedMaterial() : nullptr;
    if (!material) return;
    displayMaterials.push_back(material);
    material->SetMainTexture(colorRT.Get());
    const Vector3 scale = displayer.transform().worldScale();
    // The absolute values give a mirrored surface, whose scale is negative, the same proportions
    // as an unmirrored one.
    FitTexture(*material, "_MainTex", colorRT.Get(), {std::abs(scale.x), std::abs(scale.y)});
}

void AvatarCaptureObject::RenderOnce(Camera& cam, Light& light, RenderTexture& depth) const
{
    if (!colorRT) return;
    // Declared before the light goes on, so that it is switched off however the render ends.
    const Finally lightOff([&] { light.SetEnabled(false); });
    light.SetEnabled(true);
    cam.SetTargetBuffers(colorRT->colorBuffer(), depth.depthBuffer());

    const Ref<Transform> bone = unit->modelView()->skeletonView->GetBone(cameraHoldPosition);
    const Transform& hold = bone ? *bone : *unit->model();
    cam.transform().SetPositionAndRotation(hold.position(), hold.rotation());
    cam.fieldOfView = 18;
    cam.Render();
}

void AvatarCaptureObject::Destroy()
{
    CloseModelSlot(unit->modelView().Get());
    colorRT.Release();
    // The list is emptied as it is walked, so a second call would find no materials to reset.
    for (const Ref<Material>& material : std::exchange(displayMaterials, {})) {
        if (!material) continue;
        material->SetMainTexture(nullptr);
        FitTexture(*material, "_MainTex", nullptr, {});
    }
}

}
