/*
 * Swims a few fish around their parent's origin, in local space and on the main update. Frame time
 * adds up until a tick is due; the tick then turns each fish by a pull to the origin and a push
 * from the others, and moves it along its new heading.
 */
#include "world/boids/simple_fish_ai.h"

#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Boids
{

void SimpleFishAI::Update()
{
    tickPassed += Time::deltaTime;
    // Passes on all the time that has gathered, so none is lost: frames of 0.02 seconds give a
    // tick of 0.04 every second frame. A long frame makes one long step.
    if (tickPassed >= tickInterval) Tick(std::exchange(tickPassed, 0.0f));
}

void SimpleFishAI::Tick(float deltaTime)
{
    Vector3 sum;
    // Summed before any fish moves, so that the push doesn't depend on their order.
    for (const FishInfo& info : fishes) {
        if (info.fish) sum += info.fish->localPosition();
    }
    for (const auto& [fish, speed] : fishes) {
        if (!fish) continue;
        const Vector3 position = fish->localPosition();
        const Vector3 pull = -position.Normalized() * followWeight;
        // Two fish at x = 1 and 3 give 1 * 2 - 4 = -2 for the first, which is pushed away from the
        // second.
        const Vector3 push = (position * static_cast<float>(fishes.size()) - sum).Normalized() * separationWeight;
        const Vector3 before = fish->localRotation() * Vector3{1e-4f, 0, 1};  // one with its back to the centre turns, too
        Vector3 heading = Vector3::LerpUnclamped(before, (pull + push).Normalized(), deltaTime).Normalized();

        // Already a square, and squared again below: at half the radius the pull takes 0.36 *
        // 0.0625 = 0.0225 of the heading, from the edge on 0.36. A radius of 0 gives 1 without
        // dividing.
        const float outwards = position.SquaredLength() < radius * radius ? position.SquaredLength() / (radius * radius) : 1;
        heading = Vector3::LerpUnclamped(heading, pull, 0.36f * outwards * outwards).Normalized();
        fish->SetLocalRotation(Quaternion::LookRotation(heading));
        fish->SetLocalPosition(position + heading * deltaTime * speed);
    }
}

void SimpleFishAI::FishInfo::Describe(TypeBuilder<FishInfo>& t)
{
    t.Name("Draxen.Boids.SimpleFishAI.FishInfo");
    t.Saved("fish", &FishInfo::fish);
    t.Saved("speed", &FishInfo::speed);
}

void SimpleFishAI::Describe(TypeBuilder<SimpleFishAI>& t)
{
    t.Name("Draxen.Boids.SimpleFishAI").Base<Component>();
    t.Saved("radius", &SimpleFishAI::radius);
    t.Saved("fishes", &SimpleFishAI::fishes);
    t.Saved("followWeight", &SimpleFishAI::followWeight);
    t.Saved("separationWeight", &SimpleFishAI::separationWeight);
}

void BoidsAnimatorPreview::Describe(TypeBuilder<BoidsAnimatorPreview>& t)
{
    t.Name("Draxen.Boids.BoidsAnimatorPreview").Base<AnimatorPreview>();
}

static const Registered<SimpleFishAI::FishInfo, SimpleFishAI, BoidsAnimatorPreview> registered;

}
