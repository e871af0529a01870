/*
 * Adds to the rides, footsteps and vehicles of EntityPlayer what concerns only the main player,
 * such as camera, sounds and mount bones. Bone names must be given by InitRideFootBones before
 * InitRideFootTrans looks them up on a mount. Boarding a vehicle takes two steps: HangOnVehicle
 * asks the model view for a callback, and InnerLoadVehicleEnt then joins vehicle and rider.
 * HangOffVehicle undoes the joining and also cancels callbacks still to come.
 */
#include "app/app_facade.h"
#include "audio/audio_manager.h"
#include "camera/camera_manager.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/manager/playable_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/model_nodes.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/engine/transform_ex.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/motor/player_motor_view.h"
#include "movement/slot_cursor.h"
#include "script/lua_table.h"
#include "weather/weather_context.h"

namespace Draxen::Entites
{

using Game::AnimatorView;

// ---- Mounts

void EntityMainPlayer::SetRideProperty(LuaJitArrAccess* luaParams)
{
    // One index runs through all the readers, and the order of the calls is the layout of the
    // array: the base class, then the slots here, then the motor. A slot added or removed here
    // shifts everything after it.
    int index = 1;
    EntityPlayer::SetRideProperty(luaParams, index);
    auto slots = SlotCursor::Over(luaParams, index);
    slots.Read(nearRideCameraOffset, nearRideDistRatio, nearRideHeightRatio);
    // An empty name keeps the ride sound there was, whereas the boost and start sounds below are
    // replaced even by an empty one.
    if (std::string sound = slots.String(); !sound.empty()) rideSound = std::move(sound);
    boostRideSound = slots.String();
    startRideSound = slots.String();
    if (playerMotorView) playerMotorView->SetRideProperty(luaParams, index);
}

void EntityMainPlayer::ChangeRideFlyAnimCache(bool isRide, std::string_view animCtrl)
{
    AppFacade::playableManager->ChangeRideFlyAnimCache(isRide, animCtrl);
}

void EntityMainPlayer::CheckOnRideChange(bool isEnd)
{
    EntityPlayer::CheckOnRideChange(isEnd);
    // The base class call can end with the player torn down, and nothing below may touch him then.
    if (isTornDown()) return;
    if (NavAgentActive()) StartMoveAnim();
    // A ride that ends at the water's surface has to lead back into swimming. The trigger is taken
    // back first, as a pending one could lead straight out of the swim clip again.
    if (const auto view = animatorView(); view && isEnd && isSwimming() && !isInDiving() && !InDeadState()) {
        view->SetTrigger(AnimatorView::SWIM_END_HASH, false);
        ForcePlayAnimation(AnimatorView::ANIM_SWIM_HASH, 0, 0.2f);
    }
    AppFacade::cameraManager->OnChangeRideState();
}

void EntityMainPlayer::InitRideFootBones(LuaTable* names)
{
    // Cleared before the null test, so null empties the list.
    rideFootBones.clear();
    if (!names) return;
    for (const Value& name : names->ToArray()) rideFootBones.push_back(name.As<std::string>());
}

void EntityMainPlayer::InitRideFootTrans(Transform* mount)
{
    rideFootTrans.clear();
    // Every lookup is stored, whatever it finds, so that the positions here match those in
    // rideFootBones.
    for (const std::string& name : rideFootBones) rideFootTrans.push_back(TransformEx::FindRecursive(mount, name));
}

Ref<Transform> EntityMainPlayer::GetFootstepRideTrans(int right)
{
    // Counts from 1, as Lua does: with four bones, 1 to 4 are valid, and 0 or 5 gives null.
    return right >= 1 && right <= std::ssize(rideFootTrans) ? rideFootTrans[right - 1] : nullptr;
}

// ---- Footsteps

void EntityMainPlayer::PlayFootSound()
{
    const auto* steps = AppFacade::footstepsManager->GetFootstepInfo(materialId, false);
    if (!steps) return;
    // Steps count as one run while the surface stays the same and the pause is short enough. The
    // time and surface of the last step must be compared before they are overwritten below.
    const bool goesOn =
        steps->surface == prevFootstepSurface && Time::time - prevFootstepTime < GameConst::FOOTSTEP_FTCOUNTER_RESET_TIME;
    // At the maximum the counter stays there; a break in the run puts it back to the minimum.
    // Ground without footstep info returns earlier and leaves the counter alone.
    ftCount = goesOn ? std::min(ftCount + 1, GameConst::FOOTSTEP_FTCOUNTER_MAX_VALUE) : GameConst::FOOTSTEP_FTCOUNTER_MIN_VALUE;
    prevFootstepSurface = steps->surface;
    prevFootstepTime = Time::time;

    // The values must stand in the order of FOOTSTEP_PARAM_NAMES. A name added there without a
    // value here would be sent as 0.
    const std::array<float, FOOTSTEP_PARAM_NAMES.size()> footstepParams{steps->surface, static_cast<float>(ftCount),
                                                                        WeatherAudioParam(Weather::WeatherContext::underRain()),
                                                                        WeatherAudioParam(Weather::WeatherContext::coverSnow())};
    AppFacade::audioManager->PlayFootstepSound(weightLevel, GetPositionVec3(), footstepParams);
}

// ---- Vehicles

void EntityMainPlayer::OnLoadVehicle(float speedP, float speedB, Vector3 scale)
{
    EntityPlayer::OnLoadVehicle(speedP, speedB, scale);
    if (const auto lookAt = lookAtView()) lookAt->forbid = true;
}

void EntityMainPlayer::OnUnloadVehicle(Vector3 scale)
{
    EntityPlayer::OnUnloadVehicle(scale);
    if (const auto lookAt = lookAtView()) lookAt->forbid = false;
}

void EntityMainPlayer::SetVehicleStatus(bool inside, int controlType, float targetY)
{
    EntityPlayer::SetVehicleStatus(inside, controlType, targetY);
    AppFacade::cameraManager->OnChangeVehicle(inside, targetY);
    if (inside) {
        // Otherwise a ban left over from flying would go on making OnClickGameGround refuse
        // clicks.
        flyForbidMove = false;
        return;
    }
    if (!isFly()) ResetFlySpeed();  // it was the vehicle's
    if (playerMotorView) playerMotorView->OnRemoveVehicle();
}

/// The local scale of a node that has this one in the world.
static float ScaleBelow(const Transform& parent, float scale)
{
    // Only x is read, so the parent is taken to be scaled evenly. For a world scale of 1 below a
    // parent of 2 the result is 0.5; a parent scaled to 0 gives 1 instead of a division by zero.
    const float inherited = parent.worldScale().x;
    return inherited != 0 ? scale / inherited : 1;
}

void EntityMainPlayer::HangOnVehicle(EntityVehicle* vehicleEnt, Transform* vehicleTransform, bool vehicleToMan,
                                     std::string_view bone, Transform* vehicleBone, float vehicleScale)
{
    if (!modelView) return;
    // Holds all that the callback needs, as it may run after this call is over. The number is the
    // count of cancellations so far: if it is 3 here and HangOffVehicle raises the count to 4, the
    // callback finds them unequal and does nothing.
    const Boarding boarding{.number = boardingsCancelled,
                            .vehicleId = vehicleEnt ? vehicleEnt->id : 0,
                            .vehicle = vehicleTransform,
                            .vehicleBone = vehicleBone,
                            .vehicleToMan = vehicleToMan,
                            .bone = std::string(bone),
                            .scale = vehicleScale};
    modelView->LoadVehicleEnt(Call(this, &EntityMainPlayer::InnerLoadVehicleEnt, boarding));
}

void EntityMainPlayer::InnerLoadVehicleEnt(const Boarding& boarding)
{
    const auto skeleton = skeletonView();
    if (boarding.number != boardingsCancelled || !boarding.vehicle || !skeleton) return;
    // The home is noted only for a vehicle not yet held. On a repeated call its parent would
    // already be the player's bone or skeleton, and the true home would be lost.
    if (vehicleTrans != boarding.vehicle) vehicleHome = boarding.vehicle->parent();
    vehicleTrans = boarding.vehicle;

    // With vehicleToMan the vehicle hangs on a bone of the player; if that bone is not found, the
    // skeleton bears it.
    const Ref<Transform> bone = boarding.vehicleToMan ? GetBone(boarding.bone) : nullptr;
    // Read before PlaceUnder moves the vehicle, because the player is put at this place further
    // down.
    const Vector3 vehiclePosition = vehicleTrans->position();
    Transform& bearer = bone ? *bone : *skeleton->transform;
    Game::PlaceUnder(*vehicleTrans, &bearer, ScaleBelow(bearer, boarding.scale));
    if (!boarding.vehicleToMan) {
        if (!skeleton->skeletonRoot || !boarding.vehicleBone) return;
        // The vehicle hangs below the skeleton while the model sits on the vehicle's bone. The
        // scale is corrected so that the rider keeps his size whatever the scale of that bone.
        modelView->physiqueModel->SeatRider(
            {boarding.vehicleBone, vehicleHome, ScaleBelow(*boarding.vehicleBone, modelRoot->localScale().x)});
        vehicleForbidMoveAnim = true;
        SetAgentPos(vehiclePosition);
    }
    vehicleEntityId = boarding.vehicleId;
    hasVehicleEnt = true;
}

void EntityMainPlayer::HangOffVehicle(Transform* vehicleParent)
{
    ++boardingsCancelled;
    // Done before the vehicle is moved, as the rider's model still hangs on its bone and would be
    // taken along.
    if (modelView && vehicleHome) modelView->physiqueModel->UnseatRider(*vehicleHome);
    // The exchange leaves no vehicle behind, so a second call moves nothing. The vehicle goes to
    // the parent given here, not to vehicleHome.
    if (const Ref<Transform> vehicle = std::exchange(vehicleTrans, nullptr)) Game::PlaceUnder(*vehicle, vehicleParent);
    vehicleEntityId = 0;
    hasVehicleEnt = vehicleForbidMoveAnim = false;
}

}
