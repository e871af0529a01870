/*
 * Works out how high above the player the camera looks. Scripts give a base height, and swimming,
 * diving, riding, flight, vehicles, actions and instruments replace or shift it, with UsualTargetY
 * choosing which one counts. A change is either placed at once or flagged for UpdateLerpTargetY to
 * ease. Two heights are kept in step: footIKActiveTargetY is the base, and targetY may stand off
 * it by the offset of the feet. SetCurveChange then scales targetY by the distance and writes it
 * to the look-at point.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "core/frame_share.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/freewalk/free_walk_manager.h"

namespace Draxen::Game
{

static constexpr float WaterHeightLerp = 0.1f;

void CameraView::UpdateLerpTargetY()
{
    // Near mode drops a swim or dive goal by clearing its flag, without moving the height. The end
    // is judged by the base height, as the offset of the feet may keep targetY away from the goal.
    const auto ease = [this](bool& isPending, float goal, float share) {
        if (!inNearMode) {
            targetY = Mathx::Lerp(targetY, goal, FrameShare(share));
            footIKActiveTargetY = Mathx::Lerp(footIKActiveTargetY, goal, FrameShare(share));
        }
        isPending = !inNearMode && std::abs(footIKActiveTargetY - goal) >= 0.01f;
    };
    // One goal is eased at a time, and water comes before flight. A swim flag left on would
    // therefore hold off a dive.
    if (needUpdateSwimTargetY) return ease(needUpdateSwimTargetY, swimTargetY, WaterHeightLerp);
    if (needUpdateDivingTargetY) return ease(needUpdateDivingTargetY, divingTargetY, WaterHeightLerp);
    if (inNearMode) return;  // the heights of a flight wait for its end
    if (needUpdateEnterFlyTargetY) return ease(needUpdateEnterFlyTargetY, flyTargetY, enterFlyTargetYLerp);
    // The goal is asked for in each frame, so it follows what the player does on the way down.
    if (needUpdateExitFlyTargetY) return ease(needUpdateExitFlyTargetY, UsualTargetY(), exitFlyTargetYLerp);
}

void CameraView::SetIKOffsetY(float offsetY, int type)
{
    // Type 0 takes the present height as the base, type 1 drops the offset and returns to that
    // base, and any other type sets an offset for UpdateFootIKYOffset to ease in.
    if (type == 0) {
        footIKActiveTargetY = targetY;
    } else if (type == 1) {
        footIKOffsetY = 0;
        targetY = footIKActiveTargetY;
    } else {
        footIKOffsetY = offsetY;
    }
}

/// Sets a height that also holds in a take-off, and when the grounding of the feet ends, as a ride begins on uneven ground.
void CameraView::PlaceTargetY(float height)
{
    // An entering ease still pending would pull the height away again in the next frames.
    needUpdateEnterFlyTargetY = false;
    targetY = footIKActiveTargetY = height;
}

void CameraView::UpdateFootIKYOffset()
{
    if (std::abs(footIKOffsetY) > 0.0001f)
        targetY = Mathx::Lerp(targetY, footIKActiveTargetY + footIKOffsetY, 2 * Time::deltaTime);
}

void CameraView::ChangeCameraTarget(Transform* target)
{
    tempTraget = target;
}

void CameraView::ResetCameraTarget()
{
    tempTraget = nullptr;
    ReleaseTargetY();
}

void CameraView::UpdateTempTargetY()
{
    const Ref<Transform> target = tempTraget.Find();
    // Heights are relative to the player: a target at 3.5 above a body at 2 gives 1.5. If the
    // target is gone, the height stays as it is.
    if (target && playerBody) targetY = target->position().y - playerBody->position().y;
}

// The height of the look-at point, and in the 2.5D layout also the pitch, follow the distance.
void CameraView::SetCurveChange()
{
    const bool is25D = gameViewMode == GameConst::LANDSCAPE_25D;
    if (currentDistance > curveDistance) {
        SetLookAtHeight(targetY);
        if (is25D && !isInPhotographMode) SetTargetPitch(originEulerX);
        return;
    }
    if (dodgeLerpChanged) return;
    if (gameViewMode == GameConst::LANDSCAPE_3D || (is25D && inNearMode)) {
        // The curve is a factor: a height of 1.5 at a value of 0.8 gives 1.2.
        SetLookAtHeight(CloseViewTargetY() * threeDYCurve.Evaluate(currentDistance));
    } else if (is25D) {
        SetLookAtHeight(targetY * twoPFiveYCurve.Evaluate(currentDistance));
        if (!isInPhotographMode) SetTargetPitch(twoPFiveEulerCurve.Evaluate(currentDistance));
    }
}

float CameraView::CloseViewTargetY() const
{
    if (gameViewMode != GameConst::LANDSCAPE_25D) return targetY;
    const auto me = AppFacade::me();
    // Riding and swimming have heights of their own, which the fixed close-up height must not
    // replace.
    return me && !me->isInRide() && !me->isSwimming() ? threeDTargetY : targetY;
}

float CameraView::GetTargetY(float dist) const
{
    // Gives the height in the world for a distance the camera may not have yet, and moves nothing.
    const float ground = playerBody ? playerBody->position().y : 0;
    const bool usesCurve = gameViewMode == GameConst::LANDSCAPE_25D || gameViewMode == GameConst::LANDSCAPE_3D;
    return ground + (usesCurve ? CloseViewTargetY() * threeDYCurve.Evaluate(dist) : targetY);
}

// Of the player's own point. Another object that is looked at stays where it is, see `LookAtPosition`.
void CameraView::SetLookAtHeight(float height)
{
    if (!originLookAtTransform) return;
    const Vector3 place = originLookAtTransform->localPosition();
    // Sideways values are kept, because the flight combat shift is stored in them.
    if (place.y != height) originLookAtTransform->SetLocalPosition({place.x, height, place.z});
}

void CameraView::OnChangeSwimState()
{
    const auto me = AppFacade::me();
    if (!me) return;
    needUpdateSwimTargetY = me->isSwimming();
    if (me->isSwimming()) {
        // The point stays at least the camera's radius above the player's origin: 1.5 less an
        // offset of 1.4 would be 0.1, but a radius of 0.3 raises it to 0.31.
        swimTargetY = std::max(luaTargetY - me->swimOffset, cameraRadius + 0.01f);
        BreakUpdateFlyTargetY();
    } else if (me->isFly()) {
        OnFlyStart();  // it rises from there
    } else if (!me->isInDiving()) {
        ReleaseTargetY();
    }
}

void CameraView::OnChangeRideState()
{
    const auto me = AppFacade::me();
    if (!me) return;
    if (me->isInRide()) {
        PlaceTargetY(me->getRideCameraOffset() + luaTargetY);
        return BreakUpdateFlyTargetY();
    }
    // He may dive, swim or fly on, and his mount leave late.
    OnChangeDivingState();
    if (me->isInDialogue && playerBody) {  // the follow camera isn't running, which eases the height
        ReleaseTargetY();
        const Vector3 place = pose.position();
        pose.SetPosition({place.x, targetY + playerBody->position().y, place.z});
    }
}

void CameraView::OnChangeDivingState()
{
    const auto me = AppFacade::me();
    if (!me) return;
    needUpdateDivingTargetY = me->isInDiving();
    lastCheckInWaterPos = Vector3::One * Mathx::Infinity;  // the look under water is due for a check
    if (me->isInDiving()) {
        // The swim ease is tested first and would block the dive, and the end of a flight would
        // resume after it with an old wish.
        needUpdateSwimTargetY = needUpdateExitFlyTargetY = false;
        divingTargetY = luaTargetY - me->diveYOffset;
    } else {
        if (me->isFly()) PlaceTargetY(luaTargetY);
        // Leaving a dive may lead to swimming, flight or the ground, and the swim handler sorts
        // these out.
        OnChangeSwimState();
    }
}

// Aboard a vehicle without a height of its own the present one stays.
void CameraView::OnChangeVehicle(bool inVehicle, float tgtY)
{
    if (inVehicle && tgtY <= 0) return BreakUpdateFlyTargetY();
    vehicleTargetY = inVehicle ? tgtY : 0;
    HoldTargetY(vehicleTargetY);
}

void CameraView::InteractiveActionFixing(float cameraY)
{
    // Stored before the call, as a height of zero or less makes HoldTargetY release and
    // UsualTargetY then reads this field.
    actionTargetY = cameraY;
    HoldTargetY(cameraY);
}

void CameraView::OnChangeInstrumentOffset(bool reset, float offsetY)
{
    instrumentOffsetY = reset ? 0 : offsetY;
    HoldTargetY(reset ? 0 : luaTargetY + offsetY);
}

void CameraView::HoldTargetY(float height)
{
    if (!AppFacade::me()) return;
    if (height <= 0) return ReleaseTargetY();
    PlaceTargetY(height);
    SetLookAtHeight(height);
    // Eases still under way would move the held height again. The entering one has been cleared by
    // PlaceTargetY.
    needUpdateSwimTargetY = needUpdateDivingTargetY = needUpdateExitFlyTargetY = false;
}

void CameraView::ReleaseTargetY()
{
    PlaceTargetY(UsualTargetY());
    SetLookAtHeight(targetY);
}

/// The height of what the player does now.
float CameraView::UsualTargetY() const
{
    // The order is the priority: what he does in water, on a mount or in the air comes before an
    // instrument, an action or a vehicle. An instrument offset of 0, or an action or vehicle
    // height not above 0, means there is none.
    const auto me = AppFacade::me();
    if (me && me->isInDiving() && !FreeWalk::FreeWalkManager::FREE_WALK_MODE) return divingTargetY;
    if (me && me->isSwimming()) return swimTargetY;
    if (me && me->isInRide()) return luaTargetY + me->getRideCameraOffset();
    if (me && me->isFly()) return luaTargetY * flyTargetYRatio;
    if (instrumentOffsetY != 0) return luaTargetY + instrumentOffsetY;
    if (actionTargetY > 0) return actionTargetY;
    return vehicleTargetY > 0 ? vehicleTargetY : luaTargetY;
}

}
