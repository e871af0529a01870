/*
 * Looks up what a step on a ground material shows and sounds like, and draws prints, routes and
 * path markers with particle emitters. Script tables fill the records by material; special and
 * replacement records override them at lookup. Drawing goes through SelectEmitter, which keeps one
 * live emitter per slot and parks the one it displaces. Parked emitters wait in a list shared by
 * both slots, where a later request for the same asset can take them back, until CommonUpdate
 * finds them without particles and unloads them.
 */
#include "character/animation/footsteps_manager.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "character/model/model_view.h"
#include "core/text.h"
#include "effects/manager/effect_generator.h"
#include "entities/records/effect_item_info.h"
#include "host/object/describe.h"
#include "host/object/no_case.h"
#include "host/scene/game_object.h"
#include "host/scene/transform.h"
#include "resources/caches/effect_cache.h"
#include "script/lua_table.h"
#include "weather/weather_context.h"

#include <algorithm>

namespace Draxen::Manager
{

using Entites::EffectItemInfo;
using Game::EffectGenerator;

namespace
{

using Footsteps = FootstepsManager::Footsteps;
using Records = std::unordered_map<int, Footsteps>;

constexpr int DefaultGround = 0, Snow = 4, Water = 5, Ice = 10;
constexpr Vector3 AboveGround{0, 0.05f, 0};

const Footsteps* Find(const Records& records, int materialId)
{
    const auto found = records.find(materialId);
    return found == records.end() ? nullptr : &found->second;
}

// Adds one row under its index. try_emplace leaves an existing record alone, so after the throw
// for a duplicate the first one still stands.
const Footsteps& Add(Records& records, const LuaTable& row)
{
    const int index = row.Get("index", 0);
    const auto [entry, isNew] = records.try_emplace(
        index, Footsteps{row.Get("surfaceMaterial", ""), row.Get("footLeftEffect", ""), row.Get("footRightEffect", ""),
                         row.Get("rideEffect", ""), row.Get("soundEffect", 0.0f)});
    if (!isNew) throw std::invalid_argument(Format("the footsteps of material {0} are given twice", index));
    return entry->second;
}

std::vector<Held<LuaTable>> RowsOf(const LuaTable* data)
{
    if (!data) throw std::invalid_argument("the table of footsteps is nil");
    std::vector<Held<LuaTable>> rows;
    for (const auto& [key, value] : data->ToDictTable()) rows.push_back(value.As<Held<LuaTable>>());
    return rows;
}

void Unload(Held<StepEmitterItem>& slot)
{
    if (slot) slot->Unload();
    slot = nullptr;
}

}

void FootstepsManager::InitFootstepsInfo(const LuaTable* data)
{
    for (const Held<LuaTable>& row : RowsOf(data)) {
        // Add throws before the NPC record is touched. Without effects of their own, NPCs get the
        // players' ones; their other fields stay at the defaults.
        const Footsteps& ofPlayers = Add(footstepsDic, *row);
        Footsteps& ofNpcs = npcFootstepsDic[row->Get("index", 0)];
        ofNpcs.leftFx = row->Get("npcLeftEffect", ofPlayers.leftFx);
        ofNpcs.rightFx = row->Get("npcRightEffect", ofPlayers.rightFx);
    }
    // Reached only when each row was accepted; a throw leaves the flag as it was.
    bInitFootsteps = true;
}

void FootstepsManager::SetReplaceFootsteps(const LuaTable* data)
{
    replaceFootsteps.clear();
    for (const Held<LuaTable>& row : RowsOf(data)) Add(replaceFootsteps, *row);
}

void FootstepsManager::SetSpecialFootsteps(bool isSpecial, int soundKey, std::string_view effectLeft,
                                           std::string_view effectRight)
{
    isUsingSpecial = isSpecial;
    specialFootsteps.leftFx = effectLeft;
    specialFootsteps.rightFx = effectRight;
    specialFootsteps.surface = static_cast<float>(soundKey);
}

void FootstepsManager::SetRideSpecialFootsteps(bool isSpecial, std::string_view rideEffect)
{
    isUsingRideSpecial = isSpecial;
    rideSpecialFootsteps.rideFx = rideEffect;
}

// On foot, the special record wins over any material. After that a replacement wins over the
// ordinary record, and a material that neither table knows gives null.
const Footsteps* FootstepsManager::GetFootstepInfo(int materialId, bool isInRide) const
{
    if (!isInRide && isUsingSpecial) return &specialFootsteps;
    if (isInRide && materialId != DefaultGround) return Find(footstepsDic, DefaultGround);
    if (isInRide && isUsingRideSpecial) return &rideSpecialFootsteps;
    const Footsteps* replacement = Find(replaceFootsteps, materialId);
    return replacement ? replacement : Find(footstepsDic, materialId);
}

const Footsteps* FootstepsManager::GetNpcFootstepInfo(int materialId) const
{
    return Find(npcFootstepsDic, materialId);
}

// Snow is tested before rain. Under snow, water (5) becomes ice (10) and any other ground snow
// (4); in rain alone all grounds count as water (5).
int FootstepsManager::GetMaterialIDWithWeather(int materialId) const
{
    if (Weather::WeatherContext::coverSnow()) return materialId == Water ? Ice : Snow;
    return Weather::WeatherContext::underRain() ? Water : materialId;
}

/// Puts the emitter of that asset into the slot, which stays empty when it can't be loaded. A new one gets the layer.
Held<StepEmitterItem> FootstepsManager::SelectEmitter(Held<StepEmitterItem>& slot, const std::string& path, int layer)
{
    // Paths are compared without regard to case, here and among the parked emitters.
    const auto isWanted = [&](const Held<StepEmitterItem>& item) { return item && NoCase::Equal(item->assetPath, path); };
    if (isWanted(slot)) return slot;
    Park(slot);
    // A parked emitter of the same asset is taken back instead of loading it again. The slot
    // copies the handle before the erase, which invalidates the iterator.
    if (const auto parked = std::ranges::find_if(unloadingItems, isWanted); parked != unloadingItems.end()) {
        slot = *parked;
        unloadingItems.erase(parked);
        slot->SetActive(true);
        return slot;
    }
    const Held<Load::EffectItem> effect = Load::EffectCache::Instance().TryGet(path, true);
    if (!effect || !effect->targetObj) return nullptr;
    if (AppFacade::gameManager) effect->target->SetParent(&AppFacade::gameManager->transform(), false);
    slot = Make<StepEmitterItem>(path, effect);
    if (layer != EffectItemInfo::INVALID_LAYER) slot->SetLayer(layer);
    return slot;
}

Held<StepEmitterItem> FootstepsManager::GetStepEmitter(const EffectItemInfo& info, const EffectGenerator& generator)
{
    const std::string path = info.String(Entites::EffectMemId::path);
    return path.empty() ? nullptr : SelectEmitter(currentItem, path, generator.LayerOf(info, false));
}

void FootstepsManager::Park(Held<StepEmitterItem>& slot)
{
    if (!slot) return;
    slot->SetActive(false);
    unloadingItems.push_back(slot);
    slot = nullptr;
}

bool FootstepsManager::EmitFootStep(EffectItemInfo* info, EffectGenerator* generator)
{
    if (!generator || !generator->posSyncTransform) return false;
    const Held<StepEmitterItem> emitter = GetStepEmitter(*info, *generator);
    if (!emitter) return false;

    Ref<Transform> foot;
    // The foot is the ride's transform, else the named bone, else the generator's own transform
    // when neither is found.
    if (info->useRideTrans)
        foot = info->rideTrans;
    else if (!info->bone.empty())
        foot = generator->FindBone(info->bone, info);
    if (!foot) foot = generator->posSyncTransform;
    // The print is turned by the owner's heading, not the foot's. A ride adds a quarter turn: a
    // heading of 30 degrees gives 120.
    emitter->Emit(foot->position() + AboveGround, generator->posSyncTransform->eulerAngles().y + (info->useRideTrans ? 90 : 0));
    return true;
}

bool FootstepsManager::EmitRoute(EffectItemInfo* info, EffectGenerator* generator, Vector3 position, Vector3 euler)
{
    // GetStepEmitter leaves its result in currentItem, which the lines below rely on.
    if (!generator || !GetStepEmitter(*info, *generator)) return false;
    currentItem->routeEff = true;
    currentItem->Emit(position + AboveGround, euler.y);
    return true;
}

void FootstepsManager::ClearRoute(EffectItemInfo* info, EffectGenerator* generator)
{
    // Selecting first brings a parked route emitter back into the slot, so the one unloaded is the
    // route's and not that of the latest step.
    if (generator && GetStepEmitter(*info, *generator)) Unload(currentItem);
}

void FootstepsManager::SetupPathPoint(std::string_view assetPath, int maxCount)
{
    pathPointAssetPath = assetPath;
    pathPointMaxCount = maxCount;
}

void FootstepsManager::UpdatePathPoint(std::span<const Vector3> points, int count)
{
    // The count is held between 0 and the number of points: of five points, a count of 3 takes
    // three, 8 takes five and -1 none.
    points = points.first(std::min(points.size(), static_cast<size_t>(std::max(count, 0))));
    // No points with an emitter in the slot still goes on, so that the old markers are cleared.
    if (pathPointAssetPath.empty() || pathPointMaxCount < 1 || (points.empty() && !pathPointEmitterItem)) return;
    if (!SelectEmitter(pathPointEmitterItem, pathPointAssetPath, EffectItemInfo::INVALID_LAYER)) return;
    pathPointEmitterItem->Clear(false);
    for (const Vector3 point : points) pathPointEmitterItem->Emit(point, 0);
}

void FootstepsManager::StopFootStep(bool force)
{
    // CommonUpdate unloads the parked emitter once its particles are gone.
    if (!force) return Park(currentItem);
    Unload(currentItem);
    for (Held<StepEmitterItem>& item : unloadingItems) Unload(item);
    unloadingItems.clear();
}

void FootstepsManager::GetParticleCount(int& prevCount, int& currentCount) const
{
    prevCount = 0;
    for (const Held<StepEmitterItem>& item : unloadingItems) prevCount += item->GetParticleCount();
    currentCount = currentItem ? currentItem->GetParticleCount() : 0;
}

void FootstepsManager::CommonUpdate()
{
    // Unload empties the handle in place and the null ones are erased afterwards, so the list
    // keeps its size while the loop runs.
    for (Held<StepEmitterItem>& item : unloadingItems) {
        if (item->GetParticleCount() == 0) Unload(item);
    }
    std::erase_if(unloadingItems, [](const Held<StepEmitterItem>& item) { return !item; });
}

void FootstepsManager::Destroy()
{
    StopFootStep(true);
    Unload(pathPointEmitterItem);
    // Without an asset path, UpdatePathPoint does nothing until it is set up again.
    SetupPathPoint({}, 0);
    for (Records* const records : {&footstepsDic, &npcFootstepsDic, &replaceFootsteps}) records->clear();
    bInitFootsteps = isUsingSpecial = isUsingRideSpecial = false;
    BaseManager::Destroy();
}

void FootstepsManager::Describe(TypeBuilder<FootstepsManager>& t)
{
    t.Name("Draxen.Manager.FootstepsManager").Base<DZ::Core::BaseManager>();
    t.Field("bInitFootsteps", &FootstepsManager::bInitFootsteps);
    t.Method("InitFootstepsInfo", &FootstepsManager::InitFootstepsInfo);
    t.Method("SetSpecialFootsteps", &FootstepsManager::SetSpecialFootsteps);
    t.Method("SetRideSpecialFootsteps", &FootstepsManager::SetRideSpecialFootsteps);
    t.Method("SetReplaceFootsteps", &FootstepsManager::SetReplaceFootsteps);
    t.Method("ClearAllReplaceFootsteps", &FootstepsManager::ClearAllReplaceFootsteps);
}

static const Registered<FootstepsManager> registered;

}
