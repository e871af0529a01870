/*
 * Once per late update this sets the global wind of the dynamic bones, steps the bones of
 * registered models and then deals out the quality budgets in sorted order. Each model has one
 * entry in dataDic, keyed by instance id and shared by its bones and its cloth. The wind state is
 * static, so the wind calls need no instance. Weather calls set only a target that UpdateWind
 * eases towards, while an asked wind overrides the globals at once and puts the gusts aside until
 * it is withdrawn.
 */
#include "character/animation/physics/dynamic_physic_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "character/animation/physics/dynamic_bone_physic_util.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/model/model_view.h"
#include "entities/managers/instance_sort_manager.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "weather/weather_context.h"

namespace Draxen::Manager
{

using DynamicBone::DynamicBoneView;
using Weather::WeatherContext;

std::vector<const Type*> DynamicPhysicManager::GetDeps()
{
    return {&typeOf<GameManager>, &typeOf<Quality::QualityManager>, &typeOf<InstanceSortManager>};
}

void DynamicPhysicManager::CommonLateUpdate()
{
    // The wind goes first so that its globals are already written when the bones step. Budgets
    // come last and therefore bear on the next step.
    UpdateWind();
    StepDynamicBones();
    if (AppFacade::instanceSortManager) HandOutBudgets();
}

void DynamicPhysicManager::StepDynamicBones()
{
    for (auto& [instanceId, data] : dataDic) {
        // The count is read before it grows, so a new entry is due at its first update: 0 steps, 1
        // skips, 2 steps.
        const bool isDue = data.updateCount++ % DYNMIACBONE_UPDATE_INTERVAL == 0;
        if (isDue && data.dynamicContorller) data.dynamicContorller->LateUpdate();
    }
}

// Only models with a live bone view use up a place, so those with cloth alone cost nothing. With a
// bone budget of 3 and a collision budget of 1, the first model gets both, the next two get bones
// only, and the fourth gets neither.
void DynamicPhysicManager::HandOutBudgets()
{
    const Quality::QualityManager& quality = *AppFacade::qualityManager;
    const bool isAllowed = quality.GetDynamicBoneQualityLevel() != Quality::DynamicBoneQualityLevel::LEVEL_0_NO;
    const int boneBudget = isAllowed ? quality.GetEntityDynamicBoneCount() : 0;
    const int collisionBudget = isEnableHighCollision ? AppFacade::qualityManager->GetClotheEntityHighCollisionCount() : 0;
    int served = 0;
    for (const InstanceSortManager::SortData& model : AppFacade::instanceSortManager->GetCurSortInstanceIdList()) {
        const DynamicPhysicData* data = dataDic.Find(model.instanceId);
        DynamicBoneView* view = data ? data->dynamicContorller.Get() : nullptr;
        if (!view) continue;
        view->SetDynamicBoneEnableByQuality(served < boneBudget);
        view->SetHighCollision(served < collisionBudget);
        ++served;
    }
    // What was really handed out: a budget of 2 with five models served counts 2, with one served
    // it counts 1.
    curHighCollisionDynamicBoneCount = std::clamp(collisionBudget, 0, served);
}

void DynamicPhysicManager::RegistDynamicBone(int instanceId, DynamicBoneView* view)
{
    // An entry that the cloth has already made is reused, so its cloth and its update count
    // survive.
    dataDic[instanceId].dynamicContorller = view;
}

void DynamicPhysicManager::UnregistDynamicBone(int instanceId)
{
    DynamicPhysicData* data = dataDic.Find(instanceId);
    if (!data) return;
    data->dynamicContorller = nullptr;
    // The entry goes only when neither half needs it any more.
    if (!data->clothContorller) dataDic.Remove(instanceId);
}

void DynamicPhysicManager::RegistCloth(int instanceId, Shared* view, Game::ModelView* modelView)
{
    DynamicPhysicData& data = dataDic[instanceId];
    data.clothContorller = view;
    data.modelView = modelView;
}

void DynamicPhysicManager::UnregistCloth(int instanceId)
{
    DynamicPhysicData* data = dataDic.Find(instanceId);
    if (!data) return;
    data->clothContorller = nullptr;
    if (!data->dynamicContorller) dataDic.Remove(instanceId);
}

bool DynamicPhysicManager::IsEnableDynamicBoneHighCollision()
{
    // HandOutBudgets sees just this cached copy, which is true until the first call here.
    isEnableHighCollision = AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_DYNAMICBONE_HIGH_COLLISION);
    return isEnableHighCollision && AppFacade::qualityManager->GetClotheEntityHighCollisionCount() > 0;
}

bool DynamicPhysicManager::CanCreateMoreDynamicBoneHighCollision() const
{
    // The count dates from the last pass of HandOutBudgets, so repeated calls between two passes
    // don't see each other's additions.
    return curHighCollisionDynamicBoneCount < AppFacade::qualityManager->GetClotheEntityHighCollisionCount();
}

bool DynamicPhysicManager::CanCreateMoreCloth() const
{
    return AppFacade::qualityManager->GetClotheEntityCount() > 0;  // cloths aren't counted
}

void DynamicPhysicManager::UpdateDynamicBoneWind(WindLevel windLevel)
{
    // Calm is set first, so each early return below leaves a target of no wind.
    targetWindPower = 0;
    targetWindLevel = DynamicBoneSetting::Weak;
    if (windLevel != WindLevel::Wind1 && windLevel != WindLevel::Wind2) return;
    const auto data = DynamicBone::DynamicBonePhysicUtil::GetDynamicBonePhysicData();
    if (!data) return;

    if (windLevel == WindLevel::Wind2) targetWindLevel = DynamicBoneSetting::Strong;
    // A table too short for the level leaves the power at 0. curWindPower isn't touched, so the
    // change comes gradually.
    if (targetWindLevel < std::ssize(data->winDataArray)) targetWindPower = data->winDataArray[targetWindLevel].power;
}

void DynamicPhysicManager::AskForWind(const Ref<Referable>& asker, const AskedWind& wind)
{
    askedWinds.Ask(asker, wind);
    ApplyAskedWind();
}

void DynamicPhysicManager::WithdrawWind(const Ref<Referable>& asker)
{
    askedWinds.Withdraw(asker);
    // If another request remains it takes over now, or else the gusts return.
    ApplyAskedWind();
}

/// The last one that was asked for blows in place of the gusts, which then come back as they were.
void DynamicPhysicManager::ApplyAskedWind()
{
    const std::optional<AskedWind>& asked = askedWinds.value();
    if (!asked) {
        // Taking the saved winds out makes the restoring happen once; later calls without a
        // request leave the gusts alone.
        if (const auto gusts = std::exchange(windsOfGusts, std::nullopt)) DynamicBoneSetting::globalWind = *gusts;
        return;
    }
    // Saved only when the first request starts to blow. This runs again every late update, and
    // saving each time would store the asked wind as the gusts.
    if (!windsOfGusts) windsOfGusts = DynamicBoneSetting::globalWind;
    DynamicBoneSetting::globalWindEnabled = asked->wind.power > 0;
    DynamicBoneSetting::globalWindLevel = asked->level;
    DynamicBoneSetting::globalWind[asked->level] = asked->wind;
    if (asked->direction) DynamicBoneSetting::globalWindDirection = *asked->direction;
}

void DynamicPhysicManager::UpdateWind()
{
    ApplyAskedWind();
    // curWindPower rests while an asked wind blows, and easing goes on from there afterwards.
    if (askedWinds.value()) return;
    // A custom wind replaces the target's power but not its level; a length of 25 gives a power of
    // 2.5.
    const float power = WeatherContext::customWind ? WeatherContext::customWindDir.Length() / 10 : targetWindPower;
    // From 0 towards 1 with frames of 0.02 seconds, the power goes to 0.02 and then 0.0396.
    curWindPower = Mathx::Lerp(curWindPower, power, windPowerChangeSpeed * Time::deltaTime);

    // Below the smallest normal float the decay would stall by rounding, and the wind never go off.
    DynamicBoneSetting::globalWindEnabled = curWindPower >= std::numeric_limits<float>::min();
    if (!DynamicBoneSetting::globalWindEnabled) return;
    DynamicBoneSetting::globalWindLevel = targetWindLevel;
    DynamicBoneSetting::globalWind[targetWindLevel].power = curWindPower;
}

void DynamicPhysicManager::Describe(TypeBuilder<DynamicPhysicManager>& t)
{
    t.Name("Draxen.Manager.DynamicPhysicManager").Base<DZ::Core::BaseManager>();
}

static const Registered<DynamicPhysicManager> registered;

}
