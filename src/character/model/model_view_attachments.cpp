/*
 * Passes requests about worn, held and ridden things on to the loader of that kind, and steers the
 * animation of mount and wings. The loaders are made by the `Change...` methods when a record
 * first asks for them, so a call that comes earlier does nothing or gives null, zero or an empty
 * list. The animation half goes through `horseController` and `wingController`, which may be null
 * as well. `GetVehicleController` picks one by type, while calls without a type prefer the wings.
 */
#include "character/model/model_view.h"

#include "character/animation/controller/playable_controller.h"
#include "character/model/attachments/decoration_model_loader.h"
#include "character/model/attachments/fox_part_model_loader.h"
#include "character/model/attachments/instrument_model_loader.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/attachments/weapon_model_loader.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

using DZ::Animations::PlayableController;

void ModelView::ChangeAddonState(int addonId, bool state, bool keepPos)
{
    if (addonModel) addonModel->ChangeAddonState(addonId, state, keepPos);
}

void ModelView::ChangeAddonVisible(int addonId, bool visible)
{
    if (addonModel) addonModel->SetAddonVisible(addonId, visible);
}

Ref<Transform> ModelView::GetAddonTrans(int addonId) const
{
    return addonModel ? addonModel->GetAddonTrans(addonId) : nullptr;
}

int ModelView::GetAddonCount() const
{
    // This is the fixed number of slots, not of addons worn: it is `SlotCount` even when the slots
    // are empty, and 0 before the first addon was asked for.
    return addonModel ? AddonModelLoader::SlotCount : 0;
}

void ModelView::ChangeDecorationVisible(int decorationId, bool visible)
{
    if (decorationModel) decorationModel->SetDecorationVisible(decorationId, visible);
}

std::vector<Ref<FloatDecorationView>> ModelView::GetAllFloatDecoration() const
{
    // The loader outlives its decorations, so its existence isn't enough. `ChangeDecotarion` sets
    // `existDecoration` from the latest list, and an empty list gives an empty result here at
    // once.
    if (!decorationModel || !existDecoration) return {};
    return decorationModel->GetAllFloatDecoration();
}

Ref<Transform> ModelView::GetDecorationTransform(int appearanceId) const
{
    return decorationModel ? decorationModel->GetDecorationTransform(appearanceId) : nullptr;
}

Ref<Transform> ModelView::ChangeDecorationHang(int appearanceId, std::string_view hangRoot)
{
    if (decorationModel) decorationModel->ChangeDecorationHang(appearanceId, hangRoot);
    return nullptr;
}

void ModelView::ResetDecorationSetting(int appearanceId, const Entites::DecorationItemInfo& info)
{
    if (decorationModel) decorationModel->ResetDecorationSetting(appearanceId, info);
}

void ModelView::SetFoxAnimation(float value)
{
    if (foxEarModel) foxEarModel->SetFoxAnimation(value);
    if (foxTailModel) foxTailModel->SetFoxAnimation(value);
}

void ModelView::ChangeWeaponState(int weaponId, bool state)
{
    if (weaponModel) weaponModel->ChangeWeaponState(weaponId, state, false);
}

void ModelView::SetWeaponVisible(int equipId, bool state)
{
    if (weaponModel) weaponModel->SetWeaponVisible(equipId, state);
}

void ModelView::ActionChangeWeaponNode(int weaponId, std::string_view node)
{
    if (weaponModel) weaponModel->ActionChangeWeaponNode(weaponId, node);
}

Ref<Transform> ModelView::GetWeaponTransform(int weaponId) const
{
    return weaponModel ? weaponModel->GetWeaponTransform(weaponId) : nullptr;
}

bool ModelView::HasWeapon() const
{
    return weaponModel && weaponModel->HasWeapon();
}

void ModelView::RestoreSecondWeaponPosition(Vector3 position)
{
    if (weaponModel) weaponModel->RestoreSecondWeaponPosition(position);
}

void ModelView::SetSecondaryWeaponAttachStatus(int index, bool attach)
{
    if (weaponModel) weaponModel->ChangeSwStatus(index, attach, false);
}

Ref<Transform> ModelView::GetInstrumentTransform() const
{
    return instrumentModel ? instrumentModel->GetInstrumentTransform() : nullptr;
}

Ref<Transform> ModelView::GetFlyRideTransform() const
{
    // A loader may exist without a loaded object, for instance after dismounting, so the object is
    // tested before its transform is taken.
    const Ref<GameObject> loaded = rideFlyModel ? rideFlyModel->GetLoadedObject() : nullptr;
    return loaded ? &loaded->transform() : nullptr;
}

// ---- Animation of mount and wings

static void PoseNow(const Ref<PlayableController>& controller)
{
    // The graph first gets the time and frame of this update and is then evaluated, so that the
    // pose is there when the call returns and not at the next regular update.
    if (!controller) return;
    controller->UpdateGraph(Time::deltaTime, Time::frameCount);
    controller->playableGraph.Evaluate();
}

static void PlayState(const Ref<PlayableController>& controller, DZ::Animations::NameOrHash state)
{
    // Both overloads of `PlayVehicleAnim` end here, since a hash and a name each convert to
    // `NameOrHash`.
    if (controller) controller->Play(state, PlayableController::AnyLayer, PlayableController::KeepPlaying);
}

Ref<PlayableController> ModelView::GetVehicleController(ANIM_TYPE type) const
{
    // The result is null while nothing of that type is ridden, so callers test it first.
    return type == ANIM_TYPE::HORSE ? horseController : wingController;
}

void ModelView::SetRideAnimSpeed(float speed, float speedBoost)
{
    // The speeds are just stored; no controller is touched, so this also works before a mount is
    // there.
    rideAnimSpeed = speed;
    rideAnimSpeedBoost = speedBoost;
}

void ModelView::SetVehicleAnimTrigger(int triggerHash, bool value, ANIM_TYPE type)
{
    // The trigger is set as a bool, so passing false clears it again.
    if (const auto controller = GetVehicleController(type)) controller->SetBool(triggerHash, value);
}

void ModelView::SetVehicleAnimBool(int nameHash, bool value, ANIM_TYPE type)
{
    if (const auto controller = GetVehicleController(type)) controller->SetBool(nameHash, value);
    // The flag follows the last value passed, whichever parameter was named and also when there is
    // no controller.
    isRideFlyMoving = value;
}

void ModelView::SetVehicleAnimInteger(int nameHash, int value, ANIM_TYPE type)
{
    if (const auto controller = GetVehicleController(type)) controller->SetInteger(nameHash, value);
}

void ModelView::SetVehicleAnimFloat(int nameHash, float value, ANIM_TYPE type)
{
    if (const auto controller = GetVehicleController(type)) controller->SetFloat(nameHash, value);
}

void ModelView::SetVehicleAnimLayerWeight(int layer, float weight, ANIM_TYPE type)
{
    if (const auto controller = GetVehicleController(type)) controller->SetLayerWeight(layer, weight);
}

void ModelView::SetVehicleAnimSpeed(float speed, ANIM_TYPE type)
{
    if (const auto controller = GetVehicleController(type)) controller->SetSpeed(speed);
}

void ModelView::PlayVehicleAnim(int stateHash, ANIM_TYPE type)
{
    PlayState(GetVehicleController(type), stateHash);
}

void ModelView::PlayVehicleAnim(std::string_view stateName, ANIM_TYPE type)
{
    PlayState(GetVehicleController(type), stateName);
}

void ModelView::PlayRideFlyAnim(std::string_view stateName)
{
    // Wings win if both exist. With neither, `PlayState` gets null and does nothing.
    PlayState(wingController ? wingController : horseController, stateName);
}

void ModelView::UpdateVehicleAnim()
{
    // One controller is posed per call: with wings present the mount isn't advanced here.
    PoseNow(wingController ? wingController : horseController);
}

void ModelView::ManualUpdateWing()
{
    // `WaitClipTask` and `OnRideFlyLoadsDone` use this to pose the wings as soon as their clips
    // are in. Without wings it does nothing, and a mount is left alone.
    PoseNow(wingController);
}

}
