/*
 * Hangs its object under the world camera and rescales it in every frame, so that it fills the
 * view after any change of camera, aspect ratio or field of view.
 */
#include "effects/components/screen/screen_effect_auto_adjust.h"

#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void ScreenEffectAutoAdjust::FitToView(Transform& sheet, const Camera& camera)
{
    // Just past the near plane, so the sheet isn't clipped: 0.3 gives 0.31.
    const float z = camera.nearClip + 0.01f;
    sheet.SetLocalPosition({0, 0, z});
    AutoAdjustAspectRatio(sheet, camera, z);
}

void ScreenEffectAutoAdjust::AutoAdjustAspectRatio(Transform& sheet, const Camera& camera, float z)
{
    const Vector3 bottomLeft = camera.ViewportToWorldPoint({0, 0, z});
    const Vector3 topLeft = camera.ViewportToWorldPoint({0, 1, z});
    const Vector3 topRight = camera.ViewportToWorldPoint({1, 1, z});
    // At a depth of 0.31, a vertical view of 90 degrees and 16:9 give about 1.10 by 0.62.
    sheet.SetLocalScale({Vector3::Distance(topLeft, topRight), Vector3::Distance(topLeft, bottomLeft), 1});
}

void ScreenEffectAutoAdjust::Update()
{
    // An id without an object means that the owner was destroyed; a sheet that never had one
    // carries on.
    if (owner.Id() && !owner) return DestroyLater(&gameObject());
    // FitToView restores the scale once the owner is active again.
    if (owner && !owner->gameObject().activeInHierarchy()) return transform().SetLocalScale(Vector3::Zero);
    const Ref<Camera> worldCamera = Manager::CameraManager::worldCamera();
    if (!worldCamera) return;
    if (transform().parent() != &worldCamera->transform()) transform().SetParent(&worldCamera->transform(), false);
    FitToView(transform(), *worldCamera);
}

void ScreenEffectAutoAdjust::Describe(TypeBuilder<ScreenEffectAutoAdjust>& t)
{
    t.Name("ScreenEffectAutoAdjust").Base<Component>();
}

static const Registered<ScreenEffectAutoAdjust> registered;

}
