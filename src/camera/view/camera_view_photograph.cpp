/*
 * Runs the photograph mode, in which the player frames a picture in third person (TPD) or first
 * person (FPD). The same slider moves the distance in TPD and the field of view in FPD, and
 * ReportSlider sends its place back to the scripts. In FPD the gyroscope steers the target
 * rotation, while drags add offsets and roll. EnterPhotographMode must read its parameters before
 * the views use them, and OutPhotographMode brings back distance, field of view, light and
 * quality. The last functions judge whether a subject is well placed in the picture.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "camera/camera_math.h"
#include "character/lighting/light_manager.h"
#include "core/game_log.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/scene/transform.h"
#include "movement/slot_cursor.h"
#include "render/quality/quality_manager.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"

namespace Draxen::Game
{

static void ReportSlider(float value, float low, float high)
{
    // The value becomes a share of the range: 30 between 20 and 60 gives 0.25. An empty range
    // gives 0 and avoids a division by zero.
    AppFacade::instance().CallLuaFunc("dz.cmd.onCameraDistanceChanged", high != low ? (value - low) / (high - low) : 0);
}

// ---- Entering and leaving

void CameraView::EnterPhotographMode(const LuaJitArrAccess* value)
{
    DeviceInput::gyro().enabled = true;
    int index = 1;
    SlotCursor slots = SlotCursor::Over(value, index);
    const auto view = static_cast<CameraViewType>(slots.Int());
    const auto enterType = static_cast<PhotographEnterType>(slots.Int());
    // This compares with the first-person distance in force so far, so it must come before
    // InitPhotographCameraParams replaces that distance.
    if (targetDistance != fpdCameraDisatnce) lastTPDDistance = targetDistance;
    InitPhotographCameraParams(value, index);
    isInPhotographMode = true;
    curCameraView = view;
    // These two ways of entering start no animation and leave light and quality alone.
    if (enterType == PhotographEnterType::AutoShotMode || enterType == PhotographEnterType::ScreenShow) {
        if (view == CameraViewType::FPD) AttachGyro();
        return;
    }
    if (enterType == PhotographEnterType::FishMode) return UpdateTPDCameraSlider();

    if (view == CameraViewType::TPD) EnterTPDModelAnimation();
    if (view == CameraViewType::FPD) SwitchToFPDAnimation();
    if (enterType == PhotographEnterType::Near) NewOutNearMode(false);
    OpenBloomAndSuperResolution(true);
    // OutPhotographMode uses this flag to tell whether the picture quality was raised and has to
    // be lowered again.
    Huawei::HuaweiRTCore::enterPhotographMode = true;
    if (const auto me = AppFacade::me()) me->OnEnterPhotographMode();
}

void CameraView::InitPhotographCameraParams(const LuaJitArrAccess* value, int index)
{
    if (!value) return;
    // The order of the slots is fixed by the scripts, and each maximum comes before its minimum.
    SlotCursor{*value, index}.Read(maxFov, minFov, defaultFOV, fpdCameraDisatnce, cameraDiscernMax, cameraDiscernMin,
                                   questDiscernMax, questDiscernMin, resetDistance, boundRatio, gyroMaxPatch);
}

void CameraView::OutPhotographMode()
{
    isInPhotographMode = false;
    // A field of view set by the scripts goes before the base one.
    SetOwnFov(GetLuaFov() > 0 ? GetLuaFov() : baseFOV);
    targetDistance = insightRecoverDistance = defaultDistance;
    LimitDistancesToReturnTo(enterNearModeDist);
    if (const auto lights = AppFacade::lightManager) {
        lights->SetFillLightFollowTarget(nullptr);
        lights->HideFillLight();
    }
    if (AppFacade::cameraEffectManager) AppFacade::cameraEffectManager->EnableCameraDOF(false);
    OnLeaveCloseShot.Raise();

    ClearFreeCamera();
    curCameraView = CameraViewType::None;
    isInPhotographShow = photoGraphPatchWaring = false;
    // The ways of entering that return early never raised the quality, so there is nothing to undo
    // for them.
    if (std::exchange(Huawei::HuaweiRTCore::enterPhotographMode, false)) OpenBloomAndSuperResolution(false);
    if (const auto me = AppFacade::me()) me->OnExitPhotographMode();
}

void CameraView::OpenBloomAndSuperResolution(bool on)
{
    using namespace Quality;
    const Ref<QualityManager> quality = AppFacade::qualityManager;
    if (!quality || !quality->current) return;
    const Held<CustomDetailQuality> settings = quality->current;
    // Smoothing is added for pictures only where the player's settings have none, so a chosen
    // level isn't replaced.
    const bool lacksAntiAliasing = settings->aaQuality == AAQualityLevel::CLOSE;
    if (on) {
        quality->OnApplyBloomQuality(BloomQualityLevel::LV_0_HALF_FULL, true);
        quality->SetSuperScreenResolution(settings->postProcess.photographSuperResolution);
        if (lacksAntiAliasing && settings->postProcess.specialFXAA) quality->OnApplyAAQuality(AAQualityLevel::FXAA_100);
    } else {
        quality->OnApplyBloomQuality(settings->postProcess.bloomQuality, settings->classicPostProcess.bloomOpen);
        quality->SetSuperScreenResolution(1);
        if (lacksAntiAliasing) quality->OnApplyAAQuality(AAQualityLevel::CLOSE);
    }
}

// ---- The two views

void CameraView::EnterTPDModelAnimation()
{
    // The camera makes a short move towards defaultEnterDistance. With that at 4 and a step of
    // 0.5, it goes from 3 to 3.5, or from 6 to 5.5.
    scaleDirection = currentDistance < defaultEnterDistance ? 1 : -1;
    targetDistance = currentDistance + enterAnimationDistance * scaleDirection;
    if (const auto lights = AppFacade::lightManager) {
        lights->SetFillLightFollowTarget(&transform());
        lights->ShowFillLight();
    }
    SetCameraFov(defaultFOV);
    UpdateTPDCameraSlider();
}

void CameraView::SwitchCameraView(CameraViewType cameraViewType)
{
    // The view is set first because the slider updates in both animations ask which one is
    // current.
    curCameraView = cameraViewType;
    if (cameraViewType == CameraViewType::TPD) SwitchToTPDAnimation();
    if (cameraViewType == CameraViewType::FPD) SwitchToFPDAnimation();
}

/// It may be in first person already, where there is no distance to remember.
void CameraView::SwitchToFPDAnimation()
{
    SetCameraFov(defaultFOV);
    AttachGyro();
    if (targetDistance != fpdCameraDisatnce) lastTPDDistance = targetDistance;
    // The slider reports the field of view of the pose, so it follows SetCameraFov.
    UpdateFPDCameraSlider();
    targetDistance = fpdCameraDisatnce;
}

void CameraView::SwitchToTPDAnimation()
{
    SetCameraFov(defaultFOV);
    scaleDirection = 1;
    // This is the distance remembered on the way into first person, and the roll from the
    // gyroscope is dropped with it.
    targetDistance = lastTPDDistance;
    targetRotateZ = 0;
    UpdateTPDCameraSlider();
    photoGraphPatchWaring = false;
}

void CameraView::OnCapturePictureShow(bool value)
{
    // While this is set, the gyroscope no longer turns the view, so the picture stays as it was
    // taken.
    if (curCameraView == CameraViewType::FPD) isInPhotographShow = value;
}

// ---- Sliders and framing

void CameraView::UpdateFPDCameraSlider()
{
    if (IsInFPD()) ReportSlider(pose.fov(), minFov, maxFov);
}

void CameraView::UpdateTPDCameraSlider()
{
    if (IsInTPD()) ReportSlider(targetDistance, minDistance, maxDistance);
}

void CameraView::UpdatePhotographCameraDistance(float cameraFoucsVlua)
{
    // This reverses ReportSlider: 0.25 gives a distance of 3 between 2 and 6, or a field of view
    // of 30 between 20 and 60.
    if (curCameraView == CameraViewType::TPD) targetDistance = Mathx::Lerp(minDistance, maxDistance, cameraFoucsVlua);
    if (curCameraView == CameraViewType::FPD) SetCameraFov(Mathx::Lerp(minFov, maxFov, cameraFoucsVlua));
    needMovingCamera = true;
}

void CameraView::UpdatePhotographCameraFOV(float max, float min, float defaultValue)
{
    needMovingCamera = true;
    maxFov = max;
    minFov = min;
    // The new limits are in place before the slider is reported, as its share depends on them.
    SetCameraFov(defaultValue);
    UpdateFPDCameraSlider();
}

Vector4 CameraView::GetPhotographCameraFreeOffset() const
{
    // The order matches the arguments of UpdatePhotographCameraFreeOffset, so the four values can
    // be stored and handed back.
    return {cameraYOffsetAngle, cameraYOffsetHeight, scaleDirection, targetRotateZ};
}

void CameraView::UpdatePhotographCameraFreeOffset(float cameraYOffAngle, float cameraYOffHeight, float scaleDir, float targetRotZ)
{
    cameraYOffsetAngle = cameraYOffAngle;
    cameraYOffsetHeight = cameraYOffHeight;
    // Setting the present roll along with the target leaves nothing to ease, so a restored view
    // appears at once.
    targetRotateZ = currentRotateZ = targetRotZ;
    scaleDirection = IsInTPD() ? 1 : scaleDir;
}

void CameraView::ClearFreeCamera()
{
    ResetCameraRotateZ();
    cameraYOffsetAngle = cameraYOffsetHeight = 0;
}

void CameraView::ResetPhotographCamera()
{
    ClearFreeCamera();
    targetDistance = resetDistance;
    // Half a turn from the player's own yaw makes the camera look at his face: a yaw of 30 gives
    // 210, with no pitch or roll.
    if (playerBody) targetRotation = WithinMovableWorld(Quaternion::Euler(0, playerBody->eulerAngles().y + 180, 0));
}

// ---- Drags and the gyroscope

void CameraView::OnDragCameraPhotographYAxis(Vector2 delta)
{
    delta *= dragSpeedRatio;
    // A drag acts on its stronger axis alone, and a tie goes to the horizontal one. A delta of (3,
    // -2) changes the angle and leaves the height.
    if (std::abs(delta.x) >= std::abs(delta.y))
        cameraYOffsetAngle = Mathx::Clamp(cameraYOffsetAngle + delta.x * cameraYOffsetAngleSensitivity, -30, 30);
    else
        cameraYOffsetHeight = Mathx::Clamp(cameraYOffsetHeight + delta.y * cameraYOffsetHeightSensitivity, -1, 2);
}

void CameraView::OnDragCameraPhotographRightZAxis(Vector2 delta)
{
    // The pose is turned about its own line of sight just to read the resulting roll, and isn't
    // changed itself.
    const Quaternion roll = Quaternion::AngleAxis(yawSensitivity * delta.y * dragSpeedRatio, pose.forward());
    targetRotateZ = (roll * pose.rotation()).EulerAngles().z;
}

void CameraView::UpdateCameraRotateInFPDMode()
{
    if (!IsInFPD() || isInPhotographShow || !AppFacade::gameManager->supportsGyroscope() || !AppFacade::me()) return;
    if (AppFacade::qualityManager && AppFacade::qualityManager->IsEmulator()) return;
    if (EnableDebug) {
        GameLog::Debug("SetCamera_referance{0}", referanceRotation);
        GameLog::Debug("SetCamera_gyro{0}", DeviceInput::gyro().attitude);
        GameLog::Debug("SetCamera_cameraBase{0}", cameraBase);
    }
    const Vector3 aim = DeviceRotation().EulerAngles();
    // Euler angles may come as 350 where -10 is meant, and clamping that directly would throw the
    // view to the upper limit.
    const float aimedPitch = Mathx::Clamp(SignedDegrees(aim.x), minPitch, gyroMaxPatch);
    targetRotation = WithinMovableWorld(Quaternion::Euler(aimedPitch, aim.y, aim.z));
    CheckPhotographFTDCameraPitch(aimedPitch);
    targetRotateZ = aim.z;
}

void CameraView::CheckPhotographFTDCameraPitch(float angle)
{
    if (EnableDebug) GameLog::Debug("CameraPitch{0}", angle);
    // With gyroMaxPatch at 80 and a limit of 5, a pitch of 76 warns and 75 doesn't.
    const bool warns = std::abs(angle - gyroMaxPatch) < angleWarningLimit;
    // The script is called when the state changes and not on every frame.
    if (std::exchange(photoGraphPatchWaring, warns) != warns)
        AppFacade::instance().CallLuaFunc("dz.cmd.onCameraPitchWaring", warns);
}

// ---- What is in the picture

float CameraView::GetDistanceInFirstModel(Vector3 pos) const
{
    const auto halfHeight = [](float fov) { return std::tan(fov / 2 * Mathx::DegreesToRadians); };
    // Zooming in brings a subject closer by the ratio of the half-angle tangents. At a base of 60
    // degrees and a shown 30, a distance of 20 counts as about 9.3.
    return Vector3::Distance(transform().position(), pos) * halfHeight(ShownFov()) / halfHeight(baseFOV);
}

bool CameraView::IsInScreen(Vector3 pos) const
{
    // A point behind the camera can still project onto the screen, so it is ruled out first.
    if (Vector3::Dot(transform().forward(), pos - transform().position()) <= 0) return false;
    const auto isInside = [this](float at, int pixels) {
        const auto size = static_cast<float>(pixels);
        // The margin is the same on both sides: a boundRatio of 0.9 on 1000 pixels accepts 100 to
        // 900.
        return at >= (1 - boundRatio) * size && at <= boundRatio * size;
    };
    const Vector2 point = WorldToScreenPositon(pos);
    return isInside(point.x, ScreenInfo::width) && isInside(point.y, ScreenInfo::height);
}

bool CameraView::IsTooFarOrNearAtCameraDiscern(Vector3 pos) const
{
    const float distance = GetDistanceInFirstModel(pos);
    // The limits themselves are still accepted, and zooming in can bring a distant subject within
    // them.
    return distance < cameraDiscernMin || distance > cameraDiscernMax;
}

bool CameraView::IsTooFarOrNearAtQuestDiscern(Vector3 pos) const
{
    const float distance = GetDistanceInFirstModel(pos);
    return distance < questDiscernMin || distance > questDiscernMax;
}

}
