/*
 * Gives the UI a light direction that follows the device's tilt, and captures the UI camera's
 * picture once as a blurred background. Update drives both. RecomputeLightAngles derives the base
 * angles from screen and canvas, then UpdateGyro tilts and eases them and publishes the result to
 * shaders and listeners. The background takes two updates: Capture attaches a command buffer to
 * the camera, and the next update removes it and reports the picture as taken.
 */
#include "render/pipeline/ui_lit_manager.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas_scaler.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "ui/effects/panels/ui_bkg_capture.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen::Manager
{

void UILitManager::Start()
{
    defultAngle = lightVec;
    defultPos = lightPos;
}

void UILitManager::Update()
{
    // Takes the size manager once, as soon as it exists, and asks for the first computation of the
    // angles.
    if (!sizeManager && AppFacade::uiManager && (sizeManager = AppFacade::winSizeManager)) checkResolution = true;
    // The flag is cleared only when the computation succeeds, so a failed attempt is repeated next
    // frame.
    if (checkResolution) RecomputeLightAngles();
    if (!gyroInitialized) InitGyro();
    if (gyroLevel >= 1) UpdateGyro();
    if (cam)
        UpdateMipBlur();
    else if (UIBkgCapture::uiBkgBlurEnabled && AppFacade::uiManager)
        cam = AppFacade::uiManager->uiCamera();
}

void UILitManager::OnDestroy()
{
    gyro.GiveBack();
    MipBlurOff();
}

void UILitManager::OnClear()
{
    OnCanvasScaleChange.Clear();
    OnLightChange.Clear();
}

// ---- The light

void UILitManager::RecomputeLightAngles()
{
    const RectTransform* canvas = gameObject().rectTransform();
    if (!sizeManager || !canvas || Animating) return;
    const Vector2 screen{static_cast<float>(sizeManager->screenWidth), static_cast<float>(sizeManager->screenHeight)};
    const Vector2 canvasSize = canvas->rect().size();
    // Sizes this small mean the layout isn't ready; going on could also divide by zero.
    if (std::min(screen.x, screen.y) < 1 || std::min(canvasSize.x, canvasSize.y) < 100) return;

    size = canvasSize;
    ratio = size.y / size.x;
    const Vector2 reference = gameObject().GetComponent<CanvasScaler>()->referenceResolution;
    const float referenceRatio = reference.y / reference.x;
    // Below 1 only on screens relatively taller than the reference. Against 1920x1080, a 1600x1200
    // screen gives 0.5625 / 0.75 = 0.75, while a 2400x1080 one stays at 1.
    const float narrowing = std::min(1.0f, referenceRatio / (screen.y / screen.x));
    ratioY = std::max(1.0f, reference.y / screen.y);
    // The angle at which the offset is seen from a distance of CamDis: an offset equal to CamDis
    // gives 45 degrees, here negated.
    lightVec.y = -Mathx::RadiansToDegrees * std::atan((center.x + lightPos.x / referenceRatio) / CamDis);
    lightVec.x = Mathx::RadiansToDegrees * std::atan((center.y + lightPos.y * narrowing * ratioY) / CamDis);

    checkResolution = false;
    // GyroOff returns to this angle, so it has to follow every new computation.
    defultAngle = lightVec;
    OnCanvasScaleChange.Raise(size);
}

void UILitManager::AddGyroLevel(bool levelUp)
{
    const bool hadUsers = gyroLevel >= 1;
    gyroLevel += levelUp ? 1 : -1;
    // The first user needs nothing here, as Update notices the new level. Later changes that leave
    // users, such as 1 to 2 or 2 to 1, take a new rest position.
    if (!hadUsers) return;
    if (gyroLevel > 0)
        InitGyro();
    else
        GyroOff();
}

/// Takes the device's present attitude as its rest position.
void UILitManager::InitGyro()
{
    gyroInitialized = true;
    gyro.Borrow();
    stable = BorrowedGyro::Attitude();
    // Also runs at level 0, where Update wouldn't call it, so the shaders get a light direction
    // without any gyro user.
    if (gyroLevel >= 0) UpdateGyro();
}

void UILitManager::GyroOff()
{
    gyroInitialized = false;
    gyro.GiveBack();
    lightVec = defultAngle;
}

void UILitManager::UpdateGyro()
{
    const float easing = Animating ? 1 : Eass;
    // An animation keeps the last attitude and tilt, and with an easing of 1 the light jumps to
    // its target instead of trailing it.
    if (!Animating) {
        attitude = BorrowedGyro::Attitude();
        tilt = stable.Inverse() * attitude;
    }
    // The easing was chosen above, so the animation's last frame still jumps; easing starts with
    // the next one.
    if (std::exchange(recover, false)) Animating = false;

    easedTilt = Quaternion::Slerp(easedTilt, tilt, easing).Normalized();
    source = Vector3::Slerp(source, Quaternion::Euler(lightVec) * (tilt * Vector3::Forward), easing).Normalized();
    // Spares listeners and shaders an update while the light is at rest.
    if (source != publishedSource) {
        publishedSource = source;
        ShaderGlobals::SetVector("_LightVec"_id, FlipXY(source));
        OnLightChange.Raise(FlipXY(source).XYZ());
    }
    ShaderGlobals::SetMatrix("_Orientation"_id, Matrix4::Rotate(Quaternion::Euler(cubeRot).Normalized() * easedTilt));

    // Moves the rest position towards the present attitude, faster the further the device is
    // tilted. With cone 1, no tilt gives 0, and 60 degrees gives 1 - 0.5 = 0.5, squared 0.25, so
    // about a quarter of the way per second.
    const float pull = 1 - (easedTilt * Vector3::Forward).z * cone;
    stable = Quaternion::Slerp(stable, attitude, pull * pull * Time::deltaTime);
}

// ---- The background

void UILitManager::UpdateMipBlur()
{
    if (std::exchange(layersChanged, false)) {
        if (layers > 0)
            MipBlurOn();
        else
            MipBlurOff();
    }
    if (!BlurRT) return;
    if (captured)
        ClearCommandBuffer();
    else
        Capture();
}

void UILitManager::MipBlurOn()
{
    // Cleared even when the texture exists, so a further change of layers captures a fresh picture
    // into the same texture.
    captured = false;
    if (BlurRT) return;
    BlurRT =
        RenderTexture::GetTemporary({.width = RTSize.x, .height = RTSize.y, .format = RenderTextureFormat::ARGB32, .mips = true});
    BlurRT->name = "UI MipBlur RT";
}

void UILitManager::MipBlurOff()
{
    if (BlurRT) BlurRT->DiscardContents();
    ReturnToPool(BlurRT);
    ClearCommandBuffer();
    // Drops the whole count, however many layers were still open.
    layers = 0;
}

void UILitManager::Capture()
{
    // An earlier buffer may still be attached if a new capture was asked for before it was
    // cleared; both would run.
    if (captureBuffer) cam->RemoveCommandBuffer(CameraEvent::AfterForwardAlpha, captureBuffer.Get());
    const PropertyId copy = "_ScreenCopyTex"_id;
    captureBuffer = Make<CommandBuffer>("UI MipBlur");
    captureBuffer->GetTemporary(copy, {.width = cam->pixelWidth(), .height = cam->pixelHeight()}, FilterMode::Bilinear);
    captureBuffer->Blit(TargetId::Current, copy);
    captureBuffer->Blit(copy, BlurRT);
    captureBuffer->ReleaseTemporary(copy);
    cam->AddCommandBuffer(CameraEvent::AfterForwardAlpha, captureBuffer);
    // Only recorded so far: the picture is taken when the camera next renders.
    captured = true;
    OnStartBlurTexCapture.Raise();
}

void UILitManager::ClearCommandBuffer()
{
    if (!captureBuffer) return;
    if (cam) cam->RemoveCommandBuffer(CameraEvent::AfterForwardAlpha, captureBuffer.Get());
    captureBuffer = nullptr;
    // Also raised when MipBlurOff cancels a capture, after BlurRT has gone back to the pool.
    OnBlurTexCaptured.Raise();
}

void UILitManager::Describe(TypeBuilder<UILitManager>& t)
{
    t.Name("Draxen.Manager.UILitManager").Base<Component>();
    t.Saved("center", &UILitManager::center);
    t.Saved("lightPos", &UILitManager::lightPos);
    t.Saved("CamDis", &UILitManager::CamDis);
    // RecomputeLightAngles overwrites x and y, so only the saved z lasts.
    t.Saved("lightVec", &UILitManager::lightVec);
    t.Saved("cubeRot", &UILitManager::cubeRot);
    t.Saved("Eass", &UILitManager::Eass);
    t.Saved("cone", &UILitManager::cone);
    t.Saved("RTSize", &UILitManager::RTSize);
}

static const Registered<UILitManager> registered;

}
