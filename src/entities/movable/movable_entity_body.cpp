/*
 * Moves the body by something other than its own walking: behind or beside another entity, in a
 * damage shake or in the tilt of a knock; it also switches colliders and caches footstep effects.
 * Attach, StartDamageShake and StartKnockFlyEuler record what is to happen, and the matching
 * update functions carry it out frame by frame. The shake changes the skeleton root's position and
 * the tilt the model root's rotation, so neither overwrites the other's value.
 */
#include "app/app_facade.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/model_view.h"
#include "cutscene/loan.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "entities/player/main_player_config.h"
#include "entities/records/effect_item_info.h"
#include "host/physics/collider.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "script/lua_table.h"

namespace Draxen::Entites
{

namespace
{

constexpr float CATCH_UP_STEPS = 5;        // an attached entity that is further behind moves at double speed
constexpr float ATTACH_TURN_RATE = 0.06f;  // of the remaining turn, each frame
constexpr float KNOCK_FLY_HOLD_TIME = 3;   // seconds until a tilt ends by itself

/// The footstep effects by name. Their arrays belong to one virtual machine, so they are dropped when another has started.
NameMap<MovableEntity::FootStepInfo>& FootstepInfoCache()
{
    static auto& cache = *new NameMap<MovableEntity::FootStepInfo>;  // outlives the object table at exit
    static Ref<LuaState> scripts;
    if (const Ref<LuaState> current = LuaState::current(); current != scripts) {
        // References from GetFootStepInfo end here, so callers mustn't keep them across a restart
        // of the scripts.
        cache.clear();
        scripts = current;
    }
    return cache;
}

}

// ---- Attachment

void MovableEntity::SetAttachActor(bool isAttach, uint32_t tgtId, float distance)
{
    Attach(isAttach, {tgtId, distance, {}});
}

void MovableEntity::SetAttachActorEx(bool isAttach, uint32_t tgtId, float xOffset, float zOffset)
{
    Attach(isAttach, {tgtId, 0, {xOffset, 0, zOffset}});
}

void MovableEntity::Attach(bool isAttach, const Attachment& to)
{
    attachment = isAttach ? std::optional(to) : std::nullopt;
    ForbidPosSync(isAttach);
}

void MovableEntity::UpdateAttachActor()
{
    if (!attachment || !positionAgent) return;
    // The target is looked up by its id each time; while it is missing the attachment stays and
    // this entity stands still.
    const Ref<MovableEntity> target = AppFacade::entityManager->GetMovableEntity(attachment->targetId);
    if (!target || !target->positionAgent) return;

    const Transform& leader = *target->positionAgent;
    const bool trails = attachment->distance > 0;
    // Both kinds of place turn with the leader: if it faces along positive x, a distance of 2 puts
    // the follower 2 units towards negative x.
    const Vector3 place =
        leader.position() + leader.rotation() * (trails ? Vector3::Back * attachment->distance : attachment->offset);

    const Vector3 from = positionAgent->position();
    const float step = target->moveSpeed * Time::deltaTime;
    // With the target at speed 5 and a frame of 0.02 seconds a step is 0.1, so beyond 0.5 the
    // follower moves 0.2 a frame.
    const bool isFarBehind = Vector3::Distance(from, place) > CATCH_UP_STEPS * step;
    // Trailing closes 6% of the turn a frame, so about 54% is left after ten; at a fixed place the
    // leader's local rotation is taken at once.
    const Quaternion rotation =
        trails ? Quaternion::Lerp(positionAgent->rotation(), leader.rotation(), ATTACH_TURN_RATE) : leader.localRotation();
    SetAgentPositionAndRotation(Vector3::MoveTowards(from, place, isFarBehind ? 2 * step : step), rotation);
}

// ---- The damage shake

void MovableEntity::StartDamageShake(uint32_t sourceEntId, int curveId, float shakeRatio, float time, bool knockDownShake)
{
    damageShake.startTime = Time::time;
    damageShake.duration = time;
    // A new shake that is already over, or curve 0, cancels the running one. curveId still belongs
    // to the old shake here, so StopDamageShake can bring it to rest.
    if (damageShake.IsOver() || curveId == 0) return StopDamageShake();
    damageShake.curveId = curveId;
    damageShake.ratio = shakeRatio;
    damageShake.knockDown = knockDownShake;

    const Ref<Entity> source = AppFacade::entityManager->GetEntity(sourceEntId);
    // The axes are taken once, from the source if it has a position agent, so turning later
    // doesn't bend the shake.
    if (const Ref<Transform> axes = source && source->positionAgent ? source->positionAgent : positionAgent) {
        damageShake.right = axes->right();
        damageShake.forward = axes->forward();
    }
}

void MovableEntity::StopDamageShake()
{
    if (!damageShake.IsRunning()) return;
    const Ref<Transform> root = SkeletonRoot();
    if (root) root->SetLocalPosition(modelView->physiqueModel->PlaceAtRest(root));
    Timeline::Loan<Timeline::LocalPlace>::Settle(root, &Timeline::LocalPlace::Place::position);
    damageShake.curveId = 0;
}

void MovableEntity::UpdateDamageShake()
{
    if (!damageShake.IsRunning() || !positionAgent) return;
    const Ref<EntityMainPlayer> me = AppFacade::me();
    if (!me || !me->config) return;
    if (damageShake.IsOver()) return StopDamageShake();

    const Ref<Transform> root = SkeletonRoot();
    const std::optional<Vector3> displacement = damageShake.Displacement(*me->config);
    if (!root || !displacement) return;
    // Starting from rest each frame keeps displacements from adding up: 0.1 followed by 0.05 gives
    // 0.05, not 0.15.
    root->SetLocalPosition(modelView->physiqueModel->PlaceAtRest(root));
    root->SetPosition(root->position() + *displacement);
}

// ---- The tilt of one that is knocked through the air

void MovableEntity::StartKnockFlyEuler(float x, float y, float z)
{
    if (!modelRoot) return;
    modelRoot->SetLocalEulerAngles({x, y, z});
    knockFlyTilt.rotation = modelRoot->localRotation();
    // Without a call to RestoreKnockFlyEuler the tilt ends after this time in one jump, since the
    // duration is 0.
    knockFlyTilt.returnTime = Time::time + KNOCK_FLY_HOLD_TIME;
    knockFlyTilt.returnDuration = 0;
}

void MovableEntity::RestoreKnockFlyEuler(float duration)
{
    if (knockFlyTilt.returnTime <= 0) return;
    knockFlyTilt.returnTime = Time::time;
    knockFlyTilt.returnDuration = duration;
}

void MovableEntity::UpdateKnockFlyEuler()
{
    if (knockFlyTilt.returnTime <= 0 || Time::time < knockFlyTilt.returnTime) return;
    const float elapsed = Time::time - knockFlyTilt.returnTime;
    Quaternion rotation = Quaternion::Identity;
    // Restored at 10 with a duration of 0.5, the model is halfway at 10.25 and upright from 10.5.
    // A duration of 0 goes straight to the end without dividing.
    if (elapsed < knockFlyTilt.returnDuration)
        rotation = Quaternion::Lerp(knockFlyTilt.rotation, rotation, elapsed / knockFlyTilt.returnDuration);
    else
        knockFlyTilt.returnTime = -1;
    if (modelRoot) modelRoot->SetLocalRotation(rotation);
    Timeline::Loan<Timeline::LocalPlace>::Settle(modelRoot, &Timeline::LocalPlace::Place::rotation);
}

// ---- Colliders and footsteps

void MovableEntity::SetColliderEnable(bool enable)
{
    if (!positionAgent) return;
    // One collider is switched here, while SetModelRootCollidersEnable switches all those
    // collected from the model root.
    if (const Ref<Collider> collider = positionAgent->gameObject().InChildren<Collider>()) collider->SetEnabled(enable);
}

void MovableEntity::SetModelRootCollidersEnable(bool enable)
{
    if (!modelRoot) return;
    std::vector<Ref<Collider>> colliders;
    modelRoot->gameObject().Collect(colliders);
    for (const Ref<Collider>& collider : colliders) collider->SetEnabled(enable);
}

const MovableEntity::FootStepInfo& MovableEntity::GetFootStepInfo(std::string_view fx)
{
    static const FootStepInfo none;
    auto& cache = FootstepInfoCache();
    if (const auto known = cache.find(fx); known != cache.end()) return known->second;

    const Held<LuaTable> table = getFootStepInfo(fx);
    // A missing answer isn't cached, so the scripts are asked again next time; an empty table is
    // kept as an answer.
    if (!table) return none;
    FootStepInfo effects;
    for (const Value& effect : table->ToArray()) {
        const auto& info = effects.emplace_back(effect.As<Held<EffectItemInfo>>());
        if (info && info->shareMem) info->BuildQuickRef();  // names the foot
    }
    return cache.emplace(fx, std::move(effects)).first->second;
}

}
