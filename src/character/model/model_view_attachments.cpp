#include "character/model/model_view.h"

#include "character/animation/controller/playable_controller.h"
#include "effects/manager/effect_generator.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

using DZ::Animations::PlayableController;

// TODO(character/model): pass these to the loaders of add-ons, decorations, fox parts, weapons, instrument and mount
// clang-format off
void ModelView::ChangeAddonState(int addonId, bool state, bool keepPos) {}
void ModelView::ChangeAddonVisible(int addonId, bool visible) {}
Ref<Transform> ModelView::GetAddonTrans(int addonId) const { return nullptr; }
int ModelView::GetAddonCount() const { return 0; }
void ModelView::ChangeDecorationVisible(int decorationId, bool visible) {}
void ModelView::PlayDecorationAnims(int decorationId, std::string_view anim1, std::string_view anim2) {}
void ModelView::PlayDecorationAnimOnce(int decorationId, std::string_view anim) {}
std::vector<Ref<FloatDecorationView>> ModelView::GetAllFloatDecoration() const { return {}; }
Ref<Transform> ModelView::GetDecorationTransform(int appearanceId) const { return nullptr; }
Ref<Transform> ModelView::ChangeDecorationHang(int appearanceId, std::string_view hangRoot) { return nullptr; }
void ModelView::ResetDecorationSetting(int appearanceId, const Entites::DecorationItemInfo& info) {}
void ModelView::SetFoxEarBlendShapeParam(float value) {}
void ModelView::SetFoxAnimation(float value) {}
void ModelView::ChangeWeaponState(int weaponId, bool state) {}
void ModelView::SetWeaponVisible(int equipId, bool state) {}
void ModelView::ActionChangeWeaponNode(int weaponId, std::string_view node) {}
Ref<Transform> ModelView::GetWeaponTransform(int weaponId) const { return nullptr; }
bool ModelView::HasWeapon() const { return false; }
void ModelView::RestoreSecondWeaponPosition(Vector3 position) {}
void ModelView::SetSecondaryWeaponAttachStatus(int index, bool attach) {}
Ref<Transform> ModelView::GetInstrumentTransform() const { return nullptr; }
void ModelView::SetAddonAnimationPlayState(bool state) {}
void ModelView::SetInstrumentEndTrigger(bool state) {}
Ref<Transform> ModelView::GetFlyRideTransform() const { return nullptr; }
// clang-format on

int ModelView::PlayEffect(std::string_view effectKey, Entites::EffectItemInfo* effect, bool newId, bool forceSync)
{
    const auto generator = GetEffectGenerator();
    return generator ? generator->PlayEffect(effectKey, effect, newId, forceSync) : 0;
}

// ---- Animation of mount and wings

static void PoseNow(const Ref<PlayableController>& controller)
{
    if (!controller) return;
    controller->UpdateGraph(Time::deltaTime, Time::frameCount);
    controller->playableGraph.Evaluate();
}

static void PlayState(const Ref<PlayableController>& controller, DZ::Animations::NameOrHash state)
{
    if (controller) controller->Play(state, PlayableController::AnyLayer, PlayableController::KeepPlaying);
}

Ref<PlayableController> ModelView::GetVehicleController(ANIM_TYPE type) const
{
    return type == ANIM_TYPE::HORSE ? horseController : wingController;
}

void ModelView::SetRideAnimSpeed(float speed, float speedBoost)
{
    rideAnimSpeed = speed;
    rideAnimSpeedBoost = speedBoost;
}

void ModelView::SetVehicleAnimTrigger(int triggerHash, bool value, ANIM_TYPE type)
{
    if (const auto controller = GetVehicleController(type)) controller->SetBool(triggerHash, value);
}

void ModelView::SetVehicleAnimBool(int nameHash, bool value, ANIM_TYPE type)
{
    if (const auto controller = GetVehicleController(type)) controller->SetBool(nameHash, value);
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
    PlayState(wingController ? wingController : horseController, stateName);
}

void ModelView::UpdateVehicleAnim()
{
    PoseNow(wingController ? wingController : horseController);
}

void ModelView::ManualUpdateWing()
{
    PoseNow(wingController);
}

}
