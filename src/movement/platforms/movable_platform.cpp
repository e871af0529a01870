/*
 * Works out how far an animated root has moved and turned since its start, and applies the inverse
 * to the scenery so that the platform seems to travel. MovablePlatform does this in LateUpdate, at
 * a limited rate, and then publishes the motion to shader globals, the camera and the weather and
 * asks for a headwind on dynamic bones. These targets and the two platform rotations are static,
 * so they hold one platform's motion at a time. RotateWithPlatform reads the inverse rotation from
 * there, while MovablePipe scrolls its pieces independently.
 */
#include "movement/platforms/movable_platform.h"

#include "camera/view/camera_view.h"
#include "character/animation/physics/dynamic_physic_manager.h"
#include "core/game_log.h"
#include "host/animation/animator.h"
#include "host/animation/clip_player.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/property_id.h"
#include "weather/weather_context.h"

namespace Draxen::Game
{

using Weather::WeatherContext;

static constexpr float TICK_INTERVAL = 1.0f / 30;
static constexpr float LOOP_JUMP = 1000;  // a longer move in one tick is the animation starting over
static constexpr float MAX_PIPES = 10000;

// Hands out all the time gathered, not a fixed interval, so movement scaled by it loses nothing.
// At 50 frames a second the first frame gives 0 and the second 0.04, which makes 25 ticks a
// second.
float PlatformTick::Take()
{
    tickPassed += Time::deltaTime;
    return tickPassed < TICK_INTERVAL ? 0 : std::exchange(tickPassed, 0.0f);
}

static void SetShaderGlobals(const Vector4& position, const Vector4& rotation, const Vector4& rotationInv)
{
    ShaderGlobals::SetVector("_PlatformPosition"_id, position);
    ShaderGlobals::SetVector("_PlatformRotation"_id, rotation);
    ShaderGlobals::SetVector("_PlatformRotationInv"_id, rotationInv);
}

void MovablePlatform::Start()
{
    // The starting pose is stored before the clip is told to play, because all later motion is
    // measured against it.
    startPosition = aniRoot->localPosition();
    startRotationInv = aniRoot->localRotation().Inverse();
    animator = aniRoot->gameObject().GetComponent<Animator>();
    // The clip player is only looked for when there is no animator.
    if (!animator) clipPlayer = aniRoot->gameObject().GetComponent<ClipPlayer>();
    if (clipPlayer) clipPlayer->Play();
    ApplySpeed();
    // The gap is taken while both roots are still where the scene placed them, since LateUpdate
    // overwrites their positions.
    if (loopRoot2) loopOffset = loopRoot2->localPosition() - loopRoot->localPosition();
    WeatherContext::movingSceneCenter = loopRoot->position();
}

void MovablePlatform::ApplySpeed()
{
    if (animator) animator->speed = speed;
    if (!clipPlayer) return;
    for (ClipState& state : clipPlayer->states()) state.speed = speed;
}

void MovablePlatform::LateUpdate()
{
    if (!active || tick.Take() == 0) return;
    // Repeated each tick so that a change of `speed` takes effect while running.
    ApplySpeed();
    const Vector3 displacement = aniRoot->localPosition() - startPosition;
    platformRotation = aniRoot->localRotation() * startRotationInv;
    platformInvRotation = platformRotation.Inverse();
    // The scenery is moved back first and then turned back. With no rotation and a displacement of
    // (0, 0, 10), `loopRoot` goes to (0, 0, -10), and a second root 200 ahead goes to 190, so the
    // gap between them stays the same.
    loopRoot->SetLocalPosition(platformInvRotation * -displacement);
    if (loopRoot2) loopRoot2->SetLocalPosition(platformInvRotation * (loopOffset - displacement));
    for (const Ref<Transform>& root : {loopRoot, loopRoot2, distantRoot})
        if (root) root->SetLocalRotation(platformInvRotation);
    Publish(displacement);
    Blow(displacement);
}

void MovablePlatform::Publish(Vector3 displacement)
{
    const auto components = [](const Quaternion& q) { return Vector4{q.x, q.y, q.z, q.w}; };
    SetShaderGlobals({displacement.x, displacement.y, displacement.z, 0}, components(platformRotation),
                     components(platformInvRotation));
    CameraView::movableWorldActive = true;
    CameraView::SetMovableWorldRotation(autoCameraRotation ? platformRotation : Quaternion::Euler(cameraRotation));
    WeatherContext::movingScene = true;
    WeatherContext::movingScenePosition = displacement;
    WeatherContext::movingSceneRotation = platformRotation;
    WeatherContext::movingSceneRotationInv = platformInvRotation;
}

void MovablePlatform::Blow(Vector3 displacement)
{
    // The old displacement minus the new one points against the travel. Without an old one, as
    // after being disabled, the difference is zero and no gust arises.
    Vector3 headwind = std::exchange(lastDisplacement, displacement).value_or(displacement) - displacement;
    // When the animation starts over, the jump is corrected by the length of the loop. With a loop
    // of 2000, going from 1990 to 10 gives 1980, and taking off 2000 leaves -20, the same as an
    // ordinary move of 20 forwards.
    if (headwind.Length() > LOOP_JUMP) headwind -= loopOffset;
    // The power is set on a local copy, so the shared weak setting keeps its own.
    DynamicBoneWind wind = DynamicBoneSetting::globalWind[DynamicBoneSetting::Weak];
    wind.power = windFactor * headwind.Length();
    Manager::DynamicPhysicManager::AskForWind(this, {.wind = wind, .direction = headwind.Normalized()});
}

// Takes back what Publish and Blow left in shared state, which would otherwise go on describing a
// platform that no longer runs. The identity rotation also brings objects with RotateWithPlatform
// back to level at their next tick.
void MovablePlatform::OnDisable()
{
    CameraView::movableWorldActive = false;
    WeatherContext::movingScene = false;
    platformRotation = platformInvRotation = Quaternion::Identity;
    SetShaderGlobals({}, {}, {});
    lastDisplacement.reset();
    Manager::DynamicPhysicManager::WithdrawWind(this);
}

void RotateWithPlatform::LateUpdate()
{
    // Sets the world rotation outright, so any rotation of its own is replaced.
    if (tick.Take() > 0) transform().SetRotation(MovablePlatform::platformInvRotation);
}

void MovablePipe::Start()
{
    // Nothing is created past the limit, and Update then has an empty list to go through.
    if (pipeCount > MAX_PIPES) return GameLog::Error("MovablePipe {0} has too many pieces: {1}", name(), pipeCount);
    for (float piece = 0; piece < pipeCount; ++piece) {
        Transform& pipe = Instantiate(&*prefab, &transform(), false)->transform();
        // Centres the column on this object: three pieces of length 2 sit at -2, 0 and 2.
        pipe.SetLocalPosition({0, (piece - (pipeCount - 1) / 2) * pipeLength, 0});
        pipes.emplace_back(&pipe);
    }
}

void MovablePipe::Update()
{
    // The tick is taken before any return, as it has to gather time on every frame.
    const float seconds = tick.Take(), columnLength = pipeLength * pipeCount;
    if (seconds == 0) return;
    for (const Ref<Transform>& pipe : pipes) {
        // A piece may have been destroyed since Start.
        if (!pipe) continue;
        Vector3 position = pipe->localPosition();
        position.y += seconds * moveSpeed;
        // Subtracting the column's length instead of setting the lower end keeps the overshoot, so
        // the pieces stay evenly spaced. In a column of 6, a piece reaching 3.1 goes on at -2.9.
        if (position.y >= columnLength / 2) position.y -= columnLength;
        pipe->SetLocalPosition(position);
    }
}

void MovablePlatform::Describe(TypeBuilder<MovablePlatform>& t)
{
    t.Name("MovablePlatform").Base<Component>();
    t.Saved<Access::None>("aniRoot", &MovablePlatform::aniRoot);
    t.Saved<Access::None>("loopRoot", &MovablePlatform::loopRoot);
    t.Saved<Access::None>("loopRoot2", &MovablePlatform::loopRoot2);
    t.Saved<Access::None>("distantRoot", &MovablePlatform::distantRoot);
    t.Saved<Access::None>("autoCameraRotation", &MovablePlatform::autoCameraRotation);
    t.Saved<Access::None>("cameraRotation", &MovablePlatform::cameraRotation);
    t.Saved<Access::None>("active", &MovablePlatform::active);
    t.Saved<Access::None>("speed", &MovablePlatform::speed);
    t.Saved<Access::None>("windFactor", &MovablePlatform::windFactor);
}

void RotateWithPlatform::Describe(TypeBuilder<RotateWithPlatform>& t)
{
    t.Name("RotateWithPlatform").Base<Component>();
}

void MovablePipe::Describe(TypeBuilder<MovablePipe>& t)
{
    t.Name("MovablePipe").Base<Component>();
    t.Saved<Access::None>("prefab", &MovablePipe::prefab);
    t.Saved<Access::None>("pipeLength", &MovablePipe::pipeLength);
    t.Saved<Access::None>("pipeCount", &MovablePipe::pipeCount);
    t.Saved<Access::None>("moveSpeed", &MovablePipe::moveSpeed);
}

// Constructed during static initialization, with no call from the code above.
static const Registered<MovablePlatform, RotateWithPlatform, MovablePipe> registered;

}
