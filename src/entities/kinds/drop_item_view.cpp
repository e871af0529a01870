/*
 * Moves a dropped item through its phases on its position agent: flight, rest on the ground, a
 * braked rise, then pursuit of the target until it is acquired. StartDrop sets the launch,
 * OnUpdate advances the current phase in small steps, and each phase leaves the speeds and the
 * timer ready for the next. The events tell listeners of landing, of leaving the ground, of
 * acquisition and of destruction. Without a target the item counts as acquired once its rest is
 * over.
 */
#include "entities/kinds/drop_item_view.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "core/guarded.h"
#include "host/physics/collision_scene.h"
#include "host/physics/physics_settings.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "resources/caches/instance_pools.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Game
{

namespace
{

constexpr float MAX_MOVE_SPEED = 5, MIN_VERTICAL_SPEED = 18, MAX_VERTICAL_SPEED = 26;  // of the launch
constexpr float MIN_ROTATE_SPEED = 360, MAX_ROTATE_SPEED = 720;
constexpr float GRAVITY_FACTOR = 6;
constexpr float HIGHEST_STEP = 1;
constexpr float FLOAT_VERTICAL_SPEED = 11;
constexpr float FOLLOW_ACCELERATION = 80, FOLLOW_MAX_SPEED = 8;
constexpr float ACQUIRE_THRESHOLD = 0.01f;

float GetDropHeight(Vector3 position)
{
    Entites::MovableEntity* const nobody = nullptr;
    return AppFacade::voxelManager->GetVoxelHeight(position + Vector3::Up, nobody);
}

/// The step as far as nothing stands in its way. Nor does it lead onto a wall: in the voxels that is often thicker than what one
/// sees of it, and the item would lie in the air beside it.
Vector3 GetMoveStep(Vector3 origin, Vector3 step)
{
    const uint32_t layers = LayerDefine::MaskOf(LayerDefine::LAYER_DEFAULT, LayerDefine::LAYER_WATER, LayerDefine::LAYER_GROUND,
                                                LayerDefine::LAYER_AIR_WALL);
    RayHit hit;
    if (CollisionScene::CastRay(Ray{origin, step.Normalized()}, hit, step.Length(), layers, TriggerRule::Ignore))
        step = hit.point - origin;
    // Ground that rises by more than HIGHEST_STEP cancels just the horizontal part: from height 2
    // to 3.5 the rise is 1.5, so the item goes on straight up or down.
    return GetDropHeight(origin + step) > GetDropHeight(origin) + HIGHEST_STEP ? Vector3::Up * step.y : step;
}

}

void DropItemView::StartDrop()
{
    dropPhase = DropPhase::Droping;
    moveSpeed = Random::InsideUnitSphere() * MAX_MOVE_SPEED;
    // The sphere's y is replaced, so MAX_MOVE_SPEED bounds only the horizontal speed.
    moveSpeed.y = Random::Range(MIN_VERTICAL_SPEED, MAX_VERTICAL_SPEED);
    rotateSpeed = Random::Range(MIN_ROTATE_SPEED, MAX_ROTATE_SPEED);
    dTime = 0;
}

void DropItemView::OnUpdate()
{
    const Held<DropItemView> keep = this;
    // A frame of 0.05 s with a fixed step of 0.02 s runs as 0.02, 0.02 and 0.01. The agent is
    // tested before each step, because a handler raised by the last one may have removed it.
    for (float left = Time::deltaTime; left > 0 && positionAgent; left -= Time::fixedDeltaTime)
        Step(std::min(left, Time::fixedDeltaTime));  // a longer one would lead through the ground
}

void DropItemView::Step(float dt)
{
    switch (dropPhase) {
        case DropPhase::Init: return;
        case DropPhase::Droping: return UpdateDropPhase(dt);
        case DropPhase::StayGrond: return UpdateStayGround(dt);
        case DropPhase::Float: return UpdateFloat(dt);
        case DropPhase::FollowTarget: return UpdateFollowTarget(dt);
    }
}

void DropItemView::FinishDrop()
{
    // Reset before the event, so that a handler which calls StartDrop again isn't overwritten;
    // otherwise the remaining steps of the frame do nothing.
    dropPhase = DropPhase::Init;
    OnAcquire.Raise(this);
}

void DropItemView::OnDestroyEntity()
{
    if (isTornDown()) return;
    Guarded("DropItemView.OnDestroyCallback: ", [this] { OnDestroyCallback.Raise(this); });
    Entity::OnDestroyEntity();
}

Ref<Transform> DropItemView::model() const
{
    return modelItem ? modelItem->target : nullptr;
}

void DropItemView::UpdateDropPhase(float dt)
{
    dTime += dt;
    // Computed from the whole time since the launch, while moveSpeed stays constant. With a
    // gravity of -10, a launch speed of 20 is used up after 20 / 60 = 0.33 s, and the item begins
    // to sink.
    const Vector3 fallSpeed = PhysicsSettings::gravity * GRAVITY_FACTOR * dTime;
    const Vector3 from = positionAgent->position();
    const Vector3 to = from + GetMoveStep(from, moveSpeed * dt) + fallSpeed * dt;
    positionAgent->SetPosition(to);
    if (model()) model()->Rotate(Vector3::Forward, rotateSpeed * dt);

    const float ground = GetDropHeight(to);
    if (fallSpeed.y < 0 && to.y < ground) Land({to.x, ground, to.z});
}

void DropItemView::Land(Vector3 position)
{
    positionAgent->SetPosition(position);
    dropPhase = DropPhase::StayGrond;
    dTime = stayGroundTime;
    moveSpeed = Vector3::Zero;
    if (model()) model()->SetLocalEulerAngles({0, static_cast<float>(Random::Range(0, 360)), 0});
    // Raised last, so that a handler finds position, phase and timer settled.
    OnStayGround.Raise(this);
}

void DropItemView::UpdateStayGround(float dt)
{
    dTime -= dt;
    if (dTime >= 0) return;
    dTime = 0;
    if (!target) return FinishDrop();

    moveSpeed = (target->position() - positionAgent->position()).Normalized();
    // Only the horizontal part of the unit direction remains, so the item drifts towards the
    // target at no more than 1 unit per second while it rises.
    moveSpeed.y = FLOAT_VERTICAL_SPEED;
    dropPhase = DropPhase::Float;
    OnStartFollow.Raise(this);
}

void DropItemView::UpdateFloat(float dt)
{
    dTime += dt;
    // With a gravity of -10 and full steps of 0.02 s, step n takes off 0.2 * n. After ten steps
    // that is 11 in all, so the rise is over after about 0.2 s. A shorter step brakes by its
    // share.
    moveSpeed += PhysicsSettings::gravity * dTime * (dt / Time::fixedDeltaTime);  // the braking grows with the time
    positionAgent->SetPosition(positionAgent->position() + moveSpeed * dt);
    if (moveSpeed.y >= 0.1f) return;
    dTime = 0;
    followSpeed = 1;
    dropPhase = DropPhase::FollowTarget;
}

void DropItemView::UpdateFollowTarget(float dt)
{
    if (!target) return FinishDrop();
    const Vector3 aim = target->position() + Vector3::Up;
    followSpeed = std::min(followSpeed + FOLLOW_ACCELERATION * dt, FOLLOW_MAX_SPEED);
    const Vector3 position = Vector3::MoveTowards(positionAgent->position(), aim, followSpeed * dt);
    positionAgent->SetPosition(position);
    // MoveTowards doesn't overshoot, so a target at rest is reached exactly. A target lost on the
    // way also ends in FinishDrop.
    if ((aim - position).SquaredLength() < ACQUIRE_THRESHOLD * ACQUIRE_THRESHOLD) FinishDrop();
}

}
