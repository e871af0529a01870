/*
 * Turns an object round its local y axis, at a steady rate or by the push of a target that moves
 * close by. DoEvent picks the mode and takes the target from the parameters; Update then advances
 * whichever mode is on. Both end in Turn, which keeps the running angle.
 */
#include "world/mechanisms/auto_spin_mechanism.h"

#include "host/object/describe.h"
#include "host/scene/time.h"
#include "world/mechanisms/mechanism_helpers.h"

namespace Draxen::Game
{

static constexpr int Pushed = 1, Spinning = 2;
static constexpr float LeastRadius = 0.1f, MaxVelocity = 180;

void AutoSpinMechanism::Init()
{
    spinRadius = std::max(spinRadius, LeastRadius);
}

void AutoSpinMechanism::DoEvent(int newState, LuaTable* param, bool)
{
    state = newState;
    targetTransform = nullptr;
    if (state != Pushed) return;
    targetTransform = EventParams(param).Get<Ref<Transform>>("target");
    targetRadius = EventParams(param).Float("radius");
    if (!targetTransform) return;
    // Starting from the present position keeps the first update from taking the whole way to the
    // target for a move.
    lastTarget = targetTransform->position();
    velocity = 0;
}

void AutoSpinMechanism::Update()
{
    if (state == Spinning && autoSpinSpeed > 0) Turn(autoSpinSpeed * Time::deltaTime);
    if (targetTransform) ListenToTarget();
}

void AutoSpinMechanism::ListenToTarget()
{
    const Vector3 position = targetTransform->position(), selfPos = transform().position();
    const Matrix4& toLocal = transform().worldToLocal();
    const Vector2 move = toLocal.TransformVector(position - std::exchange(lastTarget, position)).XZ();
    const Vector2 offset = toLocal.TransformVector(position - selfPos).XZ();

    const float reach = spinRadius + targetRadius;
    if (move.Length() > 0 && offset.Length() < reach) {
        // The share of MaxVelocity to add, larger the nearer the target is to the axis. With rate
        // 1, a move of 0.05, a reach of 1.5, a frame of 0.02 s and an offset of 1 it is 0.0015,
        // which adds 0.27 degrees per frame. The lower bound avoids a division by zero on the
        // axis.
        const float push =
            Mathx::Clamp01(acclUpRate * move.Length() * reach * Time::deltaTime / std::max(offset.Length(), LeastRadius));
        // The cross product gives the direction: offset (1, 0) with move (0, 1) yields -1.
        velocity += Mathx::Sign(move.x * offset.y - move.y * offset.x) * MaxVelocity * push;
    }
    velocity = Mathx::Clamp(Mathx::Lerp(velocity, 0, acclDownRate * Time::deltaTime), -MaxVelocity, MaxVelocity);
    if (Time::deltaTime > 0) Turn(velocity);  // by the frame, but not in a pause
}

void AutoSpinMechanism::Turn(float degrees)
{
    // Keeps the angle between -360 and 360 so that it doesn't lose precision: 350 + 20 becomes 10.
    angle = std::fmod(angle + degrees, 360.0f);
    transform().SetLocalEulerAngles({0, angle, 0});
}

void AutoSpinMechanism::Describe(TypeBuilder<AutoSpinMechanism>& t)
{
    t.Name("Draxen.Game.AutoSpinMechanism").Base<DungeonMechanism>();
    t.Saved("spinRadius", &AutoSpinMechanism::spinRadius);
    t.Saved("autoSpinSpeed", &AutoSpinMechanism::autoSpinSpeed);
    t.Saved("acclUpRate", &AutoSpinMechanism::acclUpRate);
    t.Saved("acclDownRate", &AutoSpinMechanism::acclDownRate);
}

static const Registered<AutoSpinMechanism> registered;

}
