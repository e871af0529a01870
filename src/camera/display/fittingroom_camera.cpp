/*
 * Runs the mirror through a temporary render texture that the camera draws into and the material
 * shows. `Awake` finds the camera and the material, after which starting and ending may be
 * repeated in any order. `rt` is set just while the mirror holds a texture, and both methods go by
 * it.
 */
#include "camera/display/fittingroom_camera.h"

#include "core/text.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void FittingroomCamera::Awake()
{
    camera = gameObject().InChildren<Camera>();
    if (const auto surface = gameObject().GetComponent<MeshRenderer>()) material = surface->material();
    if (!camera) Log::Write(LogType::Error, "对象" + name() + "镜子上面没有挂相机");
}

void FittingroomCamera::StartFittingroomMirror()
{
    if (!camera) return;
    // A second start keeps the texture it has, so none is taken twice.
    if (!rt) {
        rt = RenderTexture::GetTemporary(MirrorResolution.x, MirrorResolution.y, 24);
        rt->name = Format("fittingRoom {0}x{1}", MirrorResolution.x, MirrorResolution.y);
    }
    camera->SetEnabled(true);
    camera->SetTargetTexture(rt.Get());
    if (material) material->SetMainTexture(rt.Get());
}

void FittingroomCamera::EndFittingroomMirror()
{
    if (camera) camera->SetEnabled(false);
    if (!rt) return;
    // Camera and material let go before the texture returns to the pool, from which others may get
    // it.
    if (camera) camera->SetTargetTexture(nullptr);
    if (material) material->SetMainTexture(nullptr);
    // `rt` is emptied here, so another end stops at the check above and releases nothing twice.
    RenderTexture::ReleaseTemporary(std::exchange(rt, nullptr).Get());
}

void FittingroomCamera::SetMirrorResolution(int width, int height)
{
    if (width <= 0 || height <= 0) throw std::invalid_argument(Format("a mirror can't be {0}x{1} pixels", width, height));
    // A start would reuse the texture in its old size, so the mirror must end first. It is running
    // afterwards even if it was off before; a refused size leaves it untouched.
    EndFittingroomMirror();
    MirrorResolution = {width, height};
    StartFittingroomMirror();
}

void FittingroomCamera::SetMirrorCamera(Vector3 pos, Vector3 rot, float fov)
{
    if (!camera) return;
    camera->transform().SetLocalPosition(pos);
    camera->transform().SetLocalEulerAngles(rot);
    camera->fieldOfView = fov;
}

void FittingroomCamera::Describe(TypeBuilder<FittingroomCamera>& t)
{
    t.Name("Draxen.FittingroomCamera").Base<Component>();
    t.Saved<Access::None>("MirrorResolution", &FittingroomCamera::MirrorResolution);
    t.Method("StartFittingroomMirror", &FittingroomCamera::StartFittingroomMirror);
    t.Method("EndFittingroomMirror", &FittingroomCamera::EndFittingroomMirror);
    t.Method("SetMirrorResolution", &FittingroomCamera::SetMirrorResolution);
    t.Method("SetMirrorCamera", &FittingroomCamera::SetMirrorCamera);
}

static const Registered<FittingroomCamera> registered;

}
