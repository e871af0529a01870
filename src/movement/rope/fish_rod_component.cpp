/*
 * Simulates a fishing rod that bends and the line that hangs from it. Init binds the model's
 * points and bones and starts the rope. LateUpdate then steps the rope, lets the current state
 * steer its end, bends the rod and draws the line. The SetRope methods only change the state and
 * its targets, and the per-frame methods carry them out and move on to the next state themselves.
 * Two callbacks report the float touching the water and the position of a fish hanging on the
 * line. They run in the middle of an update, so the code after them checks the state again.
 */
#include "movement/rope/fish_rod_component.h"

#include "app/app_facade.h"
#include "app/const/res_const.h"
#include "entities/managers/entity_manager.h"
#include "host/object/describe.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::PhysicRod
{

using enum CONTROL_TYPE;

// Names looked up in the rod's model. The first two points are required, while without the hang
// point the rope is held at the rod's last point.
static constexpr char ROD_FIRST_POINT[] = "HP_firstPoint", ROD_LAST_POINT[] = "HP_lastPoint", ROD_ROPE_POINT[] = "HP_ropeHang";
static constexpr float DISTANCE_TO_ROPE_TOLERANCE = 0.5f, REEL_TOLERANCE = 0.05f;

void FishRodComponent::Init(Transform* rodModel, float ropeBeginLength, int upwardType, bool isLowQuality)
{
    if (!rodModel) throw std::invalid_argument("FishRodComponent.Init needs the rod's transform");
    // Must run before `sessionKey` changes, because the old asset is given back under the old key.
    // It also returns the bones to rest, so that a second Init on the same model doesn't measure a
    // bent rod.
    Destroy();
    sessionKey = rodModel->Id();
    data = AppFacade::resManager->LoadAsset<FishRodData>(FishRodConst::PHYSIC_ROD_DATA_PATH, sessionKey);
    if (!data) return;

    upward = static_cast<ROD_UPWARD_TYPE>(upwardType);
    root = rodModel;
    hangPoint = root->Indexed(ROD_ROPE_POINT);
    firstPoint = root->Indexed(ROD_FIRST_POINT);
    lastPoint = root->Indexed(ROD_LAST_POINT);
    // Leaves the component uninitialized but with the data still held, which the next Destroy
    // gives back.
    if (!firstPoint || !lastPoint) return;

    lastPointRestPos = lastPoint->localPosition();
    tip = previousLastPoint = lastPoint->position();
    // Measured once in the resting pose and kept as the fixed length that UpdateTip holds the rod
    // to.
    rodLength = Vector3::Distance(tip, firstPoint->position());
    CollectBones();
    rope = {};
    rope.Init(lastPoint->gameObject(), tip, ropeBeginLength, *data, isLowQuality);
    AppFacade::entityManager->AddFishRodComp(this);
    initialized = true;
}

// Keeps the resting pose of each bone with "Bone" in its name, for bending and for Destroy.
// Sorting by distance from the grip makes the front the innermost bone and the back the outermost,
// which the bending code relies on.
void FishRodComponent::CollectBones()
{
    const auto mesh = root->gameObject().InChildren<SkinnedMeshRenderer>();
    if (!mesh) return;
    for (const Ref<Transform>& bone : mesh->bones)
        if (bone && bone->name().find("Bone") != std::string::npos)
            bones.push_back({bone, bone->localPosition(), bone->localRotation(),
                             Vector3::Distance(bone->position(), firstPoint->position())});
    std::ranges::stable_sort(bones, {}, &RodData::disToCenter);
}

void FishRodComponent::Destroy()
{
    // Needs the bones and the last point, so it comes before they are released.
    if (initialized) SetRodLastPointDownValue(0);
    initialized = false;
    if (AppFacade::entityManager) AppFacade::entityManager->RemoveFishRodComp(this);
    if (data && AppFacade::resManager) AppFacade::resManager->UnloadAsset(data, sessionKey);
    for (const RodData& bone : bones) {
        // The model may be gone before the component is.
        if (!bone.tran) continue;
        bone.tran->SetLocalPosition(bone.oriLocalPos);
        bone.tran->SetLocalRotation(bone.oriLocalRotate);
    }
    bones.clear();
    rope.ActiveLine(true);  // the rod's next line is seen
    rope.Destroy();
    line = {};
}

// False means the rod can't be updated, through a lost point, lost data or no initialization. A
// hidden line skips the work but still returns true.
bool FishRodComponent::LateUpdate()
{
    if (!firstPoint || !lastPoint) return false;
    if (!line.active) return true;
    if (!data) initialized = false;
    if (!initialized) return false;

    StepRope();
    UpdateState();
    // Asked again because a callback in UpdateState may have called Destroy.
    if (!initialized || !firstPoint || !lastPoint) return false;
    // Orienting reads the last bone but one and bending divides by the length, so both conditions
    // are needed.
    if (bones.size() >= 2 && rodLength > 0) {
        UpdateTip();
        BendBones();
        OrientBones();
    }
    rope.DrawLine();
    return true;
}

void FishRodComponent::StepRope()
{
    // The exchange stores the new position for the next frame. It doesn't run while the line is
    // hidden, so the first step afterwards can be a long one.
    const Vector3 now = lastPoint->position(), way = now - std::exchange(previousLastPoint, now);
    if (way.Length() > 2) {  // metres: its angler is elsewhere at once, or has walked there while it was hidden
        rope.MoveAlong(way);
        tip += way;
        if (line.fish) line.castTarget = line.fish->position();  // it bites in another water
    } else {
        // A small move pushes the rope the opposite way, which makes it lag behind the rod.
        rope.AddOuterForce(-way * data->rodOuterForce);
    }
    // The length limit applies only while reeling in and is lifted in the other states.
    rope.ropeChangeLimit = line.state == COLLECT_ROPE ? std::optional(line.shrinkToLength) : std::nullopt;
    // The step is capped so that a slow frame doesn't feed the simulation a large one.
    rope.RopePhysicUpdate(std::min(Time::deltaTime, data->MIN_SIMULATE_STEP));

    RopeParticle& held = rope.GetFirstParticle();
    // The first particle is pinned again after the physics, which may have moved it, so that the
    // rope stays attached.
    held.velocity = held.force = {};
    held.position = hangPoint ? hangPoint->position() : now;

    // The fish's damping and gravity count only when it hangs from the line, not while it pulls in
    // the water. They are set after the physics and so act from the next frame.
    const bool carriesFish = line.fish && (line.state == IDLE || line.state == COLLECT_ROPE);
    rope.damp = carriesFish ? data->ropeParticleFishDamp : data->ropeParticleIdleDamp;
    rope.gravity = carriesFish ? data->ropeParticleFishGravity : data->ropeParticleIdleGravity;
}

void FishRodComponent::UpdateState()
{
    switch (line.state) {
        case IDLE: return HangFree();
        case IN_WATER: return Float();
        case FISH_TIGH: return FollowFish();
        case THROW_ROPE: return ThrowRopeUpdate();
        case COLLECT_ROPE: return Reel();
    }
}

void FishRodComponent::HangFree()
{
    RopeParticle& end = rope.GetLastParticle();
    rope.isUseGravity = true;
    end.isKinematic = end.isNotAffectByContactAndSpring = false;
    // Reported every frame while a fish hangs on the line, both at rest and through Reel.
    if (line.fish) OnRopeBackCallBack(end.position, rope.GetLastDir());
}

void FishRodComponent::Float()
{
    RopeParticle& end = rope.GetLastParticle();
    rope.isUseGravity = true;
    end.isNotAffectByContactAndSpring = true;
    // Above the target height the end falls freely. At or below it, physics lets go and the height
    // is eased towards the surface, closing a tenth of the gap in a frame of 0.02 s.
    end.isKinematic = end.position.y <= line.castTarget.y;  // a float from higher water falls
    if (end.isKinematic) {
        end.position.y = Mathx::Lerp(end.position.y, line.castTarget.y, 5 * Time::deltaTime);
        // The exchange lets the callback run once for each cast, and SetRopeThrow arms it again.
        if (!std::exchange(line.splashReported, true)) OnInWaterCallBack();
    }
    // The callback may have changed the state, in which case the length belongs to the new one.
    if (line.state == IN_WATER) ChangeRopeLengthByDistance(line.waterPoint);
}

void FishRodComponent::FollowFish()
{
    RopeParticle& end = rope.GetLastParticle();
    // The fish can vanish or be released between frames. The line then floats at its last known
    // place, with its speed cleared so that the end doesn't fly on.
    if (line.fish) {
        line.waterPoint = line.fish->position();
    } else {
        line.state = IN_WATER;  // where the fish was last
        end.velocity = {};
    }
    rope.isUseGravity = false;
    end.isNotAffectByContactAndSpring = !line.fish;
    end.position = line.waterPoint;
    ChangeRopeLengthByDistance(line.waterPoint);
}

void FishRodComponent::ThrowRopeUpdate()
{
    rope.isUseGravity = true;
    // Written as a negation so that a duration that isn't a number also lands at once.
    if (!(line.castDuration > 0)) {
        line.waterPoint = line.castTarget;
        line.state = IN_WATER;
    } else if (const float progress = line.castTime / line.castDuration; progress > 0.99f) {
        line.state = IN_WATER;
    } else {
        // Only x and z follow the cast's progress, while the height is left to the physics.
        // Casting from x 0 to 10 in 2 s, the end is at 2.5 after half a second.
        line.waterPoint.x = Mathx::Lerp(line.castStart.x, line.castTarget.x, progress);
        line.waterPoint.z = Mathx::Lerp(line.castStart.z, line.castTarget.z, progress);
        line.castTime += Time::deltaTime;
    }
    RopeParticle& end = rope.GetLastParticle();
    end.position = {line.waterPoint.x, end.position.y, line.waterPoint.z};
    end.velocity = {0, end.velocity.y, 0};  // what is left of its fall goes straight down
    ChangeRopeLengthByDistance(line.castTarget);
}

void FishRodComponent::Reel()
{
    HangFree();
    // The callback in HangFree may have started something else, which must not be overridden here.
    if (line.state != COLLECT_ROPE) return;
    const float excess = rope.actualRopeLength - line.shrinkToLength;
    // A rope of 5 with 2 wanted has an excess of 3 and shortens. Within 0.05 of the goal it is
    // held, and the line becomes idle.
    rope.curRopeState = excess > 0 ? ROPE_STATE::DECREASE : ROPE_STATE::INCREASE;
    if (std::abs(excess) < REEL_TOLERANCE) {
        rope.curRopeState = ROPE_STATE::STABLE;
        line.state = IDLE;
    }
}

// Leaves a band of 0.5 on either side in which the length rests, so it doesn't switch back and
// forth. A distance of 10 with a divisor of 2 wants 5: the rope shortens above 5.5 and lengthens
// below 4.5.
void FishRodComponent::ChangeRopeLengthByDistance(Vector3 target)
{
    const float wanted = Vector3::Distance(target, rope.GetFirstParticle().position) / data->ropeDistanceDivWhenFishTigh;
    rope.curRopeState = ROPE_STATE::STABLE;
    if (rope.actualRopeLength > wanted + DISTANCE_TO_ROPE_TOLERANCE) rope.curRopeState = ROPE_STATE::DECREASE;
    if (rope.actualRopeLength < wanted - DISTANCE_TO_ROPE_TOLERANCE) rope.curRopeState = ROPE_STATE::INCREASE;
}

void FishRodComponent::SetRopeThrow(Vector3 target, float beginUpSpeed)
{
    // A second cast is ignored until the first has landed.
    if (!initialized || line.state == THROW_ROPE) return;
    line.state = THROW_ROPE;
    line.castTarget = target;
    line.splashReported = false;
    rope.SetLineRenderWidth(data->ropeBeginWide, data->ropeThrowEndWide);
    rope.isUseSimplePenetrationResolve = false;

    RopeParticle& end = rope.GetLastParticle();
    if (beginUpSpeed != 0) {
        end.velocity.y = beginUpSpeed;
        end.isKinematic = false;  // it may still float from the last cast
    }
    end.isNotAffectByContactAndSpring = true;
    line.waterPoint = line.castStart = end.position;
    // This time sets both the sideways pace in ThrowRopeUpdate and the speed at which rope is paid
    // out. If it isn't positive, the rope's speed is left alone and the cast lands in the next
    // update.
    line.castDuration = rope.GetLastParticleFallOnGrounTimeCost(target);
    line.castTime = 0;

    const Vector3 rodEnd = (bones.empty() ? lastPoint : bones.back().tran)->position();
    rope.curRopeState = ROPE_STATE::INCREASE;
    // With the target 12 from the rod's end, a rope of 2 and a fall of 2 s, the rope lengthens by
    // 5 a second.
    if (line.castDuration > 0)
        rope.ropeChangeSpeed = (Vector3::Distance(target, rodEnd) - rope.actualRopeLength) / line.castDuration;
}

void FishRodComponent::SetRopeBack(float toLength, float time)
{
    // An idle line has nothing to bring back.
    if (!initialized || line.state == IDLE) return;
    line.state = COLLECT_ROPE;
    line.shrinkToLength = toLength;
    rope.isUseSimplePenetrationResolve = false;
    rope.SetLineRenderWidth(data->ropeBeginWide, data->ropeBeginWide);
    // Going from 8 to 2 in 3 s gives a speed of 2. Without a positive time the length is set
    // directly, and Reel then has only to settle the state.
    if (time > 0)
        rope.ropeChangeSpeed = (rope.actualRopeLength - toLength) / time;
    else
        rope.SetLength(toLength);
}

void FishRodComponent::SetRopeFishTigh(Transform* fish)
{
    // Null is accepted at any time, so a fish can always be let go, and FollowFish then handles
    // the change of state. A new fish is refused while the line is already tight.
    if (fish && (!initialized || line.state == FISH_TIGH)) return;
    line.fish = fish;
    if (!fish) return;
    if (line.state == IDLE) line.castTarget = fish->position();  // he cast before he was seen
    line.state = FISH_TIGH;
    line.waterPoint = rope.GetLastParticle().position;
}

void FishRodComponent::SetRopeToStraightLine(bool straight)
{
    if (initialized) rope.SetLerpToStraightLinelTarget(straight);
}

void FishRodComponent::SetRopeParticleToTightState()
{
    if (!initialized) return;
    rope.ResetAllParticleSpeedAndForce();
    rope.isUseSimplePenetrationResolve = true;
}

void FishRodComponent::SetRopeActive(bool isActive)
{
    if (!initialized) return;
    line.active = isActive;
    rope.ActiveLine(isActive);
}

void FishRodComponent::SetRodLastPointDownValue(float downValue)
{
    if (!lastPoint) return;
    // Starts from the resting position each time, so repeated calls don't add up. The shift
    // follows the outermost bone's own up axis, not the world's.
    lastPoint->SetLocalPosition(lastPointRestPos);
    if (!bones.empty()) lastPoint->Translate(bones.back().tran->up() * -downValue, Space::World);
}

void FishRodComponent::UpdateTip()
{
    Vector3 target = lastPoint->position();
    if (line.fish && line.state == FISH_TIGH) {
        // The pull towards the fish grows gradually, by 6 percent of what is missing in a frame of
        // 0.02 s.
        line.rodBend = Mathx::Lerp(line.rodBend, targetRodBendDistance, 3 * Time::deltaTime);
        target += (line.fish->position() - target).Normalized() * line.rodBend;
    }
    // When the target moves, the velocity starts afresh from the whole gap. While it stays still,
    // the spring and the friction let the tip swing out.
    if (target != tipTarget) {
        tipTarget = target;
        tipVelocity = target - tip;
    }
    tipVelocity = (tipVelocity + (target - tip) * data->rodSpringK * Time::deltaTime) * data->rodSpringFric;
    const Vector3 grip = firstPoint->position();
    // Puts the tip back at the rod's length from the grip, since the spring alone would stretch or
    // shorten the rod.
    tip = grip + (tip + tipVelocity * 0.1f - grip).Normalized() * rodLength;
}

// Blends each bone between its resting place and a straight line from grip to tip, with a weight
// that depends on its distance along the rod. The innermost bone isn't moved. Resting places are
// read in the parent of that first bone, so the bones are taken to share it.
void FishRodComponent::BendBones()
{
    const Vector3 grip = firstPoint->position();
    const Transform& parent = *bones.front().tran->parent();
    for (const RodData& bone : std::span(bones).subspan(1)) {
        const Vector3 rest = parent.TransformPoint(bone.oriLocalPos);
        // A bone 1 unit out on a rod of 4 has its straight place a quarter of the way to the tip.
        const Vector3 straight = grip + (tip - grip) * (bone.disToCenter / rodLength);
        const Vector3 bent = Vector3::Lerp(rest, straight, GetUniformCantileverBeam(bone.disToCenter, rodLength));
        // Blending shortens the distance to the grip, so it is restored here.
        bone.tran->SetPosition(grip + (bent - grip).Normalized() * bone.disToCenter);
    }
}

// Has to follow BendBones, as it turns each bone by the direction to the next one's new position.
// The second cross product yields the axis without its part along the bone, which keeps the up
// vector square to forward.
void FishRodComponent::OrientBones()
{
    const Vector3 axis = upward == ROD_UPWARD_TYPE::NEGETIVE_RIGHT_TYPE ? -root->right() : root->right();
    for (size_t i = 1; i + 1 < bones.size(); ++i) {
        const Vector3 along = bones[i + 1].tran->position() - bones[i].tran->position();
        const Vector3 forward = Vector3::Cross(axis, along);
        bones[i].tran->SetRotation(Quaternion::LookRotation(forward, Vector3::Cross(along, forward)));
    }
    // The last bone has no next one to point at, so it takes the rotation of the one before it.
    bones.back().tran->SetRotation(bones[bones.size() - 2].tran->rotation());
}

// The strings are the names under which the methods are registered, separate from the C++ names
// beside them.
void FishRodComponent::Describe(TypeBuilder<FishRodComponent>& t)
{
    t.Name("Draxen.PhysicRod.FishRodComponent").Base<Shared>();
    t.Constructor<>();
    t.Method("Init", &FishRodComponent::Init);
    t.Method("Destroy", &FishRodComponent::Destroy);
    t.Method("SetRopeThrow", &FishRodComponent::SetRopeThrow);
    t.Method("SetRopeBack", &FishRodComponent::SetRopeBack);
    t.Method("SetRopeFishTigh", &FishRodComponent::SetRopeFishTigh);
    t.Method("SetRopeBendMul", &FishRodComponent::SetRopeBendMul);
    t.Method("SetRopeToStraightLine", &FishRodComponent::SetRopeToStraightLine);
    t.Method("SetRopeParticleToTightState", &FishRodComponent::SetRopeParticleToTightState);
    t.Method("SetRopeActive", &FishRodComponent::SetRopeActive);
    t.Method("SetRodLastPointDownValue", &FishRodComponent::SetRodLastPointDownValue);
    // Both callbacks are set from outside, and the states above call them.
    t.Field<Access::Write>("OnInWaterCallBack", &FishRodComponent::OnInWaterCallBack);
    t.Field<Access::Write>("OnRopeBackCallBack", &FishRodComponent::OnRopeBackCallBack);
}

static const Registered<FishRodComponent> registered;

}
