/*
 * Carries an owner's effects from request to release. PlayEffect turns a request into an
 * EffectData in effects, which starts at once or waits as Ready until CommonUpdate has counted its
 * delay down. LoadEffect takes the item from the cache or leaves the effect Loading, and
 * OnEffectItemLoaded gives it an instance, places it and starts it. Endings by time, stop, fade or
 * owner meet in DestroyEffect, which marks the entry but leaves it in the list. Scripts can run
 * inside these steps and call back in, hence the Walk objects and the repeated checks of an
 * effect's state.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/engine/transform_ex.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "effects/components/effect_level_setting.h"
#include "effects/components/playback/effect_fade.h"
#include "effects/components/playback/effect_light_param.h"
#include "effects/components/playback/effect_vanish.h"
#include "effects/components/playback/effect_variable_speed.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "entities/entity.h"
#include "entities/records/effect_item_info.h"
#include "host/particles/particle_system.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "resources/caches/effect_cache.h"
#include "resources/resources_manager.h"
#include "script/lua_message.h"

#include <limits>

namespace Draxen::Game
{

using Entites::EffectItemInfo;
using Load::EffectCache;
using Load::EffectItem;
using Utility::EffectFade;
namespace EffectMemId = Entites::EffectMemId;

// Needed before any slot of the record is read. It says nothing about the effect's progress: an
// effect that has ended can still be valid, so callers ask hasEnded() separately.
bool EffectData::IsValid() const
{
    return effectInfo && effectInfo->shareMem;
}

// ---- Beginning

static Held<EffectData> ReadRequest(EffectItemInfo& info)
{
    info.BuildQuickRef();
    const auto made = Make<EffectData>();
    EffectData& effect = *made;
    effect.effectInfo = &info;
    effect.delayTime = info.Float(EffectMemId::delay);
    effect.durationTime = info.Float(EffectMemId::duration);
    // A duration of 0 or less means that the effect runs until something stops it: -1 loops, 2.5
    // is counted down by UpdateSingleEffect.
    effect.isLoop = effect.durationTime <= 0;
    effect.effectAlphaChangeOn = info.Flag(EffectMemId::effectAlphaChangeOn);
    effect.effectAlpha = info.Float(EffectMemId::effectAlpha);
    effect.skipFirstFrame = info.Flag(EffectMemId::skipFirstFrame);
    effect.currentSpeed = effect.defaultSpeed = info.Float(EffectMemId::speed);
    effect.freezeWithAnimator = info.Flag(EffectMemId::freezeWithAnimator);
    effect.skillEffectType = info.Int(EffectMemId::skillType);
    effect.needAdjustYDir = info.Flag(EffectMemId::needAdjustYDir);
    effect.yDir = info.Float(EffectMemId::yDir);
    effect.skillYDirOffset = info.Float(EffectMemId::skillYDirOffset);
    effect.linkParallelWithFloor = info.Flag(EffectMemId::linkParallelWithFloor);
    return made;
}

int EffectGenerator::PlayEffect(std::string_view key, EffectItemInfo* info, bool newId, bool forceSync)
{
    constexpr uint32_t SlotsRead = EffectMemId::skillYDirVersionId;
    // A null record and one without shared memory both count as 0 slots, so the one check below
    // covers them too. A refused request returns 0 and leaves effects and currentEffectId as they
    // were.
    const uint32_t slots = info && info->shareMem ? info->shareMem->GetArrayCapacity() : 0;
    if (slots < SlotsRead) {
        GameLog::Error("EffectGenerator.PlayEffect: the array of effect {0} has {1} slots and needs {2}", key, slots, SlotsRead);
        return 0;
    }

    const Held<EffectData> effect = ReadRequest(*info);
    effect->key = key;
    effect->forceSync = forceSync;
    // Without newId the effect joins the id given last. If currentEffectId is 7, a call with newId
    // gets 8, and a following one without it gets 8 as well; StopEffectById(8) then stops both.
    effect->effectId = newId ? ++currentEffectId : currentEffectId;
    // At speed 0 neither the delay nor the duration advances. defaultSpeed keeps the requested
    // value.
    if (effect->freezeWithAnimator && isInFrameFreeze) effect->currentSpeed = 0;
    effects.push_back(effect);

    const Walk walk(*this);
    // The bound is about 1e-44, so in effect only a delay of 0 starts within this call. A negative
    // delay waits for the next update, which finds it at or below 0. The id is returned even if
    // the effect was refused or has ended by then.
    if (std::abs(effect->delayTime) < 8 * std::numeric_limits<float>::denorm_min()) PlayEffectInternal(effect, false);
    return effect->effectId;
}

// Type 0 stands outside the skill budgets and is never refused. A refusal during the update joins
// the guids that CommonUpdate sends in one go, and Report::Never keeps DestroyEffect from
// reporting it again; a refusal straight from PlayEffect is told at once.
void EffectGenerator::PlayEffectInternal(const Held<EffectData>& effect, bool fromUpdate)
{
    const bool isRefused = effect->skillEffectType != 0 && AppFacade::effectManager &&
                           !AppFacade::effectManager->CheckCanAddSkillEffect(effect->skillEffectType, *effect->effectInfo);
    if (!isRefused) return LoadEffect(effect);
    if (fromUpdate) deadEffectGuidList.push_back(effect->effectInfo->Int(EffectMemId::effectGuid));
    DestroyEffect(*effect, fromUpdate ? Report::Never : Report::AtOnce);
}

void EffectGenerator::LoadEffect(const Held<EffectData>& effect)
{
    const std::string path = effect->effectInfo->String(EffectMemId::path);
    if (path.empty()) {
        if (GameLog::EnableLog(GameLog::LV_WARN))
            GameLog::LogWarning("EffectView", Format("Effect resources data error! {0}", effect->key));
        return;
    }
    EffectCache& cache = EffectCache::Instance();
    if (const Held<EffectItem> item = cache.TryGet(path, effect->forceSync)) return OnEffectItemLoaded(item, effect);
    // Set before the request goes out, so that a Stop during the wait sees Loading and leaves
    // StopOnLoading behind for OnEffectItemLoaded.
    effect->ChangeEffectStatus(EffectStatus::Loading);
    cache.GetNew(path, effect, ownerId);
}

void EffectGenerator::OnEffectItemLoaded(const Held<EffectItem>& item, const Held<EffectData>& effectData)
{
    // The effect may have ended while its item was loading, for instance through DestroyAllEffect.
    // It never took the item, so nobody else would give it back.
    if (!effectData || !effectData->IsValid() || effectData->hasEnded()) return EffectCache::Instance().Return(item);

    const Walk walk(*this);
    EffectData& effect = *effectData;
    // The template is missing. The end is reported with the next update, since scripts may request the effect again at once.
    if (!item || !item->target) return DestroyEffect(effect, Report::WithOthers);
    if (effect.status == EffectStatus::StopOnLoading) {
        // ReleaseInstance returns only an item that the effect holds, and this one was not handed
        // over yet, so it goes back here.
        EffectCache::Instance().Return(item);
        return DestroyEffect(effect, Report::AtOnce);
    }

    // Between these steps scripts run, which may end the effect.
    const auto isStillOn = [&] { return effect.effectTrans && effect.IsValid(); };
    TakeInstance(effect, item);
    if (effect.skillEffectType != 0 && AppFacade::effectManager && owner()) {
        // Noted before the manager is told, because counting a hit may stop an older one and run
        // scripts that end this effect too. DestroyEffect then already knows whose share to give
        // back. An effect that never got this far keeps 0 and gives nothing back.
        effect.countedEntityId = entityId;
        AppFacade::effectManager->OnAddSkillEffect(effect.skillEffectType, entityId, effect.effectId);
    }
    if (!isStillOn()) return;
    PrepareInstance(effect);
    UpdateEffectTransform(effect);
    eventCanGetEffectTrans.Raise(&effect);
    if (isStillOn()) StartInstance(effect);
}

// Settles who owns the instance. A clone belongs to the effect and is destroyed with it, so the
// item can go back to the cache right away. Otherwise the effect plays the item's own target and
// holds the item until ReleaseInstance. Only that second kind gets an effectFade here.
void EffectGenerator::TakeInstance(EffectData& effect, const Held<EffectItem>& item)
{
    effect.ChangeEffectStatus(EffectStatus::Playing);
    effect.isNewInstance = effect.effectInfo->Flag(EffectMemId::createNewInstance);
    if (effect.isNewInstance) {
        effect.effectTrans = &Manager::ResourcesManager::ResInstantiate(item->targetObj)->transform();
        EffectCache::Instance().Return(item);
    } else {
        effect.effectItem = item;
        effect.effectTrans = item->target;
        effect.effectFade = item->targetObj->GetComponent<EffectFade>();
    }
}

// The record's own layer wins, then the layer of the owner's model, then fallbackLayer if there is
// no model.
int EffectGenerator::LayerOf(const EffectItemInfo& effect, bool isOnBody) const
{
    const int layer = effect.Int(EffectMemId::layer);
    if (layer != EffectItemInfo::INVALID_LAYER) return layer;
    const int owners = modelView ? modelView->gameObject().layer : fallbackLayer;
    // Of an owner too near the camera only the body is hidden, and only that is shown again.
    return owners == LayerDefine::LAYER_HIDE_ENTITY && !isOnBody ? fallbackLayer : owners;
}

void EffectGenerator::PutOnOwnLayer(const EffectData& effect) const
{
    // A dropped effect has left the body, whatever its mount type says, so it must not be hidden
    // along with it.
    const bool isOnBody = EffectMount::Of(effect.mountType).IsOnBody() && !effect.isDropped;
    TransformEx::ChangeLayersRecursively(*effect.effectTrans, LayerOf(*effect.effectInfo, isOnBody));
}

void EffectGenerator::PrepareInstance(EffectData& effect)
{
    const EffectItemInfo& info = *effect.effectInfo;
    Transform& instance = *effect.effectTrans;
    const auto setting =
        effect.effectItem ? effect.effectItem->setting : instance.gameObject().GetComponent<EffectLevel::EffectLevelSetting>();
    if (setting) {
        setting->appearanceLodType = static_cast<EffectAppearanceLODType>(info.Int(EffectMemId::appearanceLodType));
        // Reads the type stored one line above, so the order matters; both are in place before
        // Show is called.
        setting->appearanceLodLevel = GetAppearanceLodLevel(setting->appearanceLodType);
        setting->Show(info.Int(EffectMemId::effectLevel));
    }

    // The mount type is read only now, not with the rest of the request. PutOnOwnLayer below
    // depends on it.
    effect.mountType = static_cast<EffectMountType>(info.Int(EffectMemId::mountType));
    const EffectMount& mount = EffectMount::Of(effect.mountType);
    // An instance from the cache may still have the transform of its last use.
    TransformEx::ResetValue(instance);
    PutOnOwnLayer(effect);

    instance.gameObject().Collect(effect.renderers);
    effect.needLight = info.Flag(EffectMemId::needLight);
    if (mount.follows == EffectMount::Follows::BoneHeight) effect.bone = info.bone;
    // KeepsOnlyHeight() is true for BoneHeight and CenterHeight, so an effect that follows a
    // bone's height gets both bone and offset, and one that follows the centre gets the offset
    // alone.
    if (mount.KeepsOnlyHeight()) effect.offset = info.position;
}

void EffectGenerator::StartInstance(EffectData& effect)
{
    // Taken before the direction and the modifiers are applied, so the record holds the angles
    // that placing the effect and the event's listeners left.
    effect.effectInfo->recordRotation = effect.effectTrans->localEulerAngles();
    AdjustSkillYDir(effect);
    ApplyModifiers(effect);
    SetEffectVisibleByKey(effect, isVisible, EffectVisibleKey::Custom);
    if (effect.isDropped) Drop(effect);
    SetupRendererTable(effect);
    if (!effect.effectInfo->Flag(EffectMemId::luaCallback)) return;
    if (const auto entity = owner())
        Guarded("EffectGenerator.actionEffectLoaded Error ", [&] { entity->actionEffectLoaded(effect.effectTrans.Get()); });
}

// ---- Each frame

void EffectGenerator::CommonUpdate()
{
    const float deltaTime = AppFacade::effectManager->deltaTime();
    if (positionRoot) {
        // The override goes before posSyncTransform. With neither, the root stays where it was. It
        // moves before the effects are updated, so what hangs on it is in this frame's place when
        // they are.
        const Ref<Transform>& asked = overridePosSyncTransform.value();
        const Ref<Transform>& provider = asked ? asked : posSyncTransform;
        if (provider) positionRoot->SetPosition(provider->position());
    }
    {
        const Walk walk(*this);
        ForEachEffect([&](EffectData& effect) { UpdateSingleEffect(effect, deltaTime); });
        // Deaths of this round go out together after the loop, but still within the Walk, because
        // the scripts that hear of them may start or end effects.
        if (!deadEffectGuidList.empty()) ReportDeadEffects();
    }
    // Gets the plain frame time, not one scaled by an effect's speed, which may be 0 during the
    // freeze.
    if (isInFrameFreeze) UpdateFrameFreeze(deltaTime);
}

void EffectGenerator::UpdateSingleEffect(EffectData& effect, float deltaTime)
{
    if (!effect.IsValid()) return;
    // Only world effects outlive their owner; the others end with the first update after it is
    // gone.
    if (ownerDestroyed && effect.mountType != EffectMountType::World) return DestroyEffect(effect, Report::WithOthers);

    // The effect's own clock: a frame of 0.02 s at speed 0.5 counts as 0.01 s, for the delay as
    // well as the duration.
    const float elapsed = deltaTime * effect.currentSpeed;
    if (effect.status == EffectStatus::Ready) {
        // At speed 1 and 0.02 s a frame, a delay of 0.05 goes to 0.03, 0.01 and -0.01, so the
        // effect starts in the third update. The return below leaves its duration untouched in
        // that frame.
        effect.delayTime -= elapsed;
        if (effect.delayTime <= 0) PlayEffectInternal(&effect, true);
        return;
    }
    // A fade that is hidden, or was destroyed with the effect's bone, never calls back.
    const bool isFading = effect.effectFade && effect.effectFade->IsActiveAndEnabled();
    if (effect.status == EffectStatus::Faded && !isFading) return DestroyEffect(effect, Report::WithOthers);
    // Loading and StopOnLoading have no instance yet and are left to OnEffectItemLoaded.
    if (effect.status != EffectStatus::Playing) return;
    if (!effect.effectTrans) return DestroyEffect(effect, Report::WithOthers);  // it was destroyed with what it hung on

    if (effect.skipTask) CheckRevertSpecialAnimScale(effect);
    if (effect.silentEmitter) UpdateEffectAudioParam(effect);
    if (effect.yDirChanged) AdjustSkillYDir(effect);
    FollowMount(effect);
    if (effect.isLoop) return;

    effect.durationTime -= elapsed;
    effectLightTime += elapsed;
    if (effect.needLight && effectLightParam) effectLightParam->SampleAnimation(effectLightTime);
    // TryFade changes the status to Faded, so later updates no longer get here and the fade is
    // started once. Its callback then destroys the effect.
    if (effect.durationTime <= 0 && !TryFade(effect, &OnFadeDestroyCallback)) DestroyEffect(effect, Report::WithOthers);
}

// ---- Ending

void EffectGenerator::StopEffect(std::string_view key, bool reclaim)
{
    const std::string wanted(key);  // scripts may free the caller's text meanwhile
    ForEachEffect([&](EffectData& effect) {
        // An effect that is already on its way out is passed over, so that a repeated stop does
        // not start its fade again.
        const bool isStopping = effect.status == EffectStatus::StopOnLoading || effect.status == EffectStatus::Faded;
        if (effect.key == wanted && !isStopping) Stop(effect, reclaim);
    });
}

void EffectGenerator::StopEffectById(int id, bool reclaim)
{
    // Unlike StopEffect, this does not pass over effects that are already stopping. A second call
    // for one in StopOnLoading destroys it at once, and its item goes back to the cache when it
    // arrives.
    ForEachEffect([&](EffectData& effect) {
        if (effect.effectId == id) Stop(effect, reclaim);
    });
}

// A loading effect is only marked. Otherwise a fade comes first if there is one. Failing that,
// reclaim ends the effect now, while without it StopParticles lets the closing part play out. A
// delayed effect has neither fade nor instance and ends at once either way.
void EffectGenerator::Stop(EffectData& effect, bool reclaim)
{
    if (effect.status == EffectStatus::Loading) return effect.ChangeEffectStatus(EffectStatus::StopOnLoading);
    if (TryFade(effect, reclaim ? &OnFadeDestroyCallback : &OnFadeStopCallback)) return;
    if (reclaim)
        DestroyEffect(effect, Report::AtOnce);
    else
        StopParticles(effect);
}

bool EffectGenerator::TryFade(EffectData& effect, void (*finished)(int, EffectData*))
{
    if (!effect.effectFade || !effect.effectFade->CanFadeOut()) return false;
    effect.ChangeEffectStatus(EffectStatus::Faded);
    // The fade gets the owner's id instead of the generator, which may be released before the fade
    // is over; the callbacks look it up again.
    effect.effectFade->Play(ownerId, &effect, finished);
    return true;
}

static Held<EffectGenerator> GeneratorOf(int id)
{
    return AppFacade::effectManager ? AppFacade::effectManager->GetGenerator(id) : nullptr;
}

void EffectGenerator::OnFadeDestroyCallback(int id, EffectData* data)
{
    const Held<EffectGenerator> generator = GeneratorOf(id);
    if (!generator || !data) return;
    const Walk walk(*generator);
    generator->DestroyEffect(*data, Report::AtOnce);
}

void EffectGenerator::OnFadeStopCallback(int id, EffectData* data)
{
    const Held<EffectGenerator> generator = GeneratorOf(id);
    if (!generator || !data) return;
    const Walk walk(*generator);
    // Without this the end of the closing part would start the same fade again in
    // UpdateSingleEffect instead of destroying the effect.
    data->effectFade = nullptr;
    generator->StopParticles(*data);
}

// Turns the effect into a short finite one that lasts as long as its EffectVanish asks. Without
// that component, or without an instance, there is nothing to play out and the effect ends here.
void EffectGenerator::StopParticles(EffectData& effect)
{
    const auto vanish = effect.effectTrans ? effect.effectTrans->gameObject().InChildren<EffectVanish>() : nullptr;
    if (!vanish) return DestroyEffect(effect, Report::AtOnce);

    for (Transform* child : effect.effectTrans->children()) {
        // The vanish part itself must stay visible. Only the first other direct child is switched
        // off.
        if (child == &vanish->transform()) continue;
        child->gameObject().SetActive(false);
        break;
    }
    effect.effectTrans->gameObject().Visit(false, [](GameObject& object) {
        if (const auto particles = object.GetComponent<ParticleSystem>()) particles->Stop();
    });
    // After a fade the status is still Faded, and with no fade running the next update would
    // destroy the effect at once. As Playing and no loop, it is counted down instead: a vanishTime
    // of 1.5 at speed 1 gives it 1.5 s more.
    effect.ChangeEffectStatus(EffectStatus::Playing);
    effect.isLoop = false;
    effect.durationTime = vanish->vanishTime;
}

void EffectGenerator::RemoveEffectsWhenDeform()
{
    const Walk walk(*this);
    // Goes by index from the end, since scripts told of an ending may add effects and so move the
    // vector's memory. What they add lies behind i and is not visited.
    for (size_t i = effects.size(); i-- > 0;) {
        EffectData& effect = *effects[i];
        if (effect.IsValid() && effect.effectInfo->Flag(EffectMemId::removeWhenDeform)) DestroyEffect(effect, Report::AtOnce);
    }
}

void EffectGenerator::DestroyAllEffect(bool ignoreLifetime)
{
    const Walk walk(*this);
    ForEachEffect([&](EffectData& effect) {
        if (effect.IsValid()) {
            const EffectItemInfo& info = *effect.effectInfo;
            if (!ignoreLifetime && effect.mountType == EffectMountType::World && info.Flag(EffectMemId::lifetimeExceedEntity)) {
                effect.countedEntityId = 0;  // its owner's whole share is given back below
                return;
            }
            // The guids are gathered here and sent in one message at the end, so DestroyEffect is
            // told to report nothing.
            deadEffectGuidList.push_back(info.Int(EffectMemId::effectGuid));
        }
        DestroyEffect(effect, Report::Never);
    });
    // Entries are taken out only if no outer walk is under way, as that one would lose its place
    // in the list.
    if (walks == 1) std::erase_if(effects, [](const auto& effect) { return effect->hasEnded(); });  // the rest keep their order
    if (entityId != 0 && AppFacade::effectManager) AppFacade::effectManager->OnDeleteAllEffect(entityId);
    // Comes last, so that scripts find the list and the budgets already settled.
    ReportDeadEffects();
}

template <class T>
static void TellScripts(LuaMsgId message, const T& guids)
{
    Guarded("EffectGenerator report Error ", [&] { LuaMessage::CallMsg(message, guids); });
}

void EffectGenerator::DestroyEffect(EffectData& effect, Report report)
{
    if (effect.hasEnded()) return;
    // Set before anything is released or reported, so that a nested call for the same effect
    // returns at the check above.
    effect.status = EffectStatus::Scraped;
    hasEndedEffects = true;
    ReleaseInstance(effect);
    if (effect.countedEntityId != 0 && AppFacade::effectManager)
        AppFacade::effectManager->OnDeleteSkillEffect(effect.skillEffectType, effect.countedEntityId, effect.effectId);

    if (report == Report::Never || !effect.IsValid()) return;
    const int guid = effect.effectInfo->Int(EffectMemId::effectGuid);
    // A negative guid is not reported to the scripts.
    if (guid < 0) return;
    if (report == Report::AtOnce)
        TellScripts(LuaMsgId::onDestroyEffect, guid);
    else
        deadEffectGuidList.push_back(guid);
}

void EffectGenerator::ReleaseInstance(EffectData& effect)
{
    effect.currentSpeed = effect.defaultSpeed;
    // Done while effectTrans is still set; the lines below clear it.
    ReleaseRendererTable(effect);
    effect.effectFade = nullptr;

    if (const auto instance = std::exchange(effect.effectTrans, nullptr)) {
        // TakeInstance has already returned the clone's item, so nothing is left to give back.
        if (effect.isNewInstance) return DestroyLater(&instance->gameObject());
        if (effectLightParam && effectLightParam->transform().IsChildOf(*instance)) effectLightParam = nullptr;
        // The instance goes back to the cache and may serve another effect, which must not inherit
        // this one's speed.
        if (const auto speed = instance->gameObject().GetComponent<Utility::EffectVariableSpeed>()) speed->SetSpeed(1);
    }
    // Reached even if the instance was destroyed along with its parent and effectTrans is null:
    // the item must still go back, unless the cache itself is gone.
    const Held<EffectItem> item = std::exchange(effect.effectItem, nullptr);
    if (item && EffectCache::HasInstance()) EffectCache::Instance().Return(item);
}

void EffectGenerator::ReportDeadEffects()
{
    std::vector<int> guids = std::exchange(deadEffectGuidList, {});  // scripts may end further effects
    // One guid travels as a number, several as a list under another message: {7} sends
    // onDestroyEffect with 7, {7, 9} sends onDestroyAllEffect with both. An empty list sends
    // nothing.
    if (guids.size() == 1) TellScripts(LuaMsgId::onDestroyEffect, guids[0]);
    if (guids.size() > 1) TellScripts(LuaMsgId::onDestroyAllEffect, guids);
    guids.clear();
    // If scripts ended more effects meanwhile, their guids are already waiting in the member and
    // must not be overwritten.
    if (deadEffectGuidList.empty()) deadEffectGuidList = std::move(guids);  // reuses the memory
}

}
