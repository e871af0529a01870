/*
 * Gives props of the same kind differing motion. The waving prop starts at a random tilt and
 * swings between two limits, its angles going through the transform each frame. The dolphin loads
 * an animator controller when enabled, starts it at a random offset, and gives the controller back
 * when disabled.
 */
#include "effects/components/scene/random_motion.h"

#include "host/animation/animator.h"
#include "host/animation/animator_controller.h"
#include "host/animation/name_hash.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "render/shared_assets.h"

namespace Draxen
{

void RandomWaveThings::Start()
{
    // Only x and z are random; the heading about y stays as placed.
    applyAngle = {Random::Range(-rotateRange, rotateRange), transform().eulerAngles().y,
                  Random::Range(-rotateRange, rotateRange)};
    // A negative tilt starts by rising and a positive one by falling, so both pass through level
    // first.
    rx = applyAngle.x < 0;
    rz = applyAngle.z < 0;
}

/// The angle runs from 0 to 360. The frame in which it turns round leaves it as it is.
float RandomWaveThings::Rock(float angle, bool& isRising) const
{
    // With a range of 10, rising goes on up to 10 or from 290, and falling from 350 or up to 70.
    // The wide margins matter after an overshoot: at 10.4 rising ends, yet falling may go on from
    // there instead of turning round again.
    const bool goesOn =
        isRising ? angle <= rotateRange || angle >= 300 - rotateRange : angle >= 360 - rotateRange || angle <= 60 + rotateRange;
    if (goesOn) return angle + (isRising ? rotateSpeed : -rotateSpeed) * Time::deltaTime;
    isRising = !isRising;
    return angle;
}

void RandomWaveThings::Update()
{
    transform().SetEulerAngles(applyAngle);
    // Read back because the transform returns angles from 0 to 360, as Rock needs them: -3 comes
    // back as 357.
    const Vector3 angles = transform().eulerAngles();
    applyAngle.x = Rock(angles.x, rx);
    applyAngle.z = Rock(angles.z, rz);
}

void RandomDolphin::OnEnable()
{
    const auto animator = gameObject().GetComponent<Animator>();
    if (!animator || dolphinAni.empty()) return;
    controller = SharedAssets::Load<AnimatorController>(dolphinAni);
    // The parameters below belong to the controller, so it has to be set first.
    animator->SetController(controller.Get());
    animator->SetFloat(NameHash("cycleOffset"), Random::Value() * 10);
    animator->SetFloat(NameHash("speed"), speed);
}

void RandomDolphin::OnDisable()
{
    // Pairs with the Load in OnEnable; the reference is cleared so that no unloaded controller is
    // kept.
    SharedAssets::Unload(std::exchange(controller, nullptr));
}

void RandomWaveThings::Describe(TypeBuilder<RandomWaveThings>& t)
{
    t.Name("RandomWaveThings").Base<Component>();
    t.Saved("rotateRange", &RandomWaveThings::rotateRange);
    t.Saved("rotateSpeed", &RandomWaveThings::rotateSpeed);
}

void RandomDolphin::Describe(TypeBuilder<RandomDolphin>& t)
{
    t.Name("RandomDolphin").Base<Component>();
    t.Saved("dolphinAni", &RandomDolphin::dolphinAni);
    t.Saved("speed", &RandomDolphin::speed);
}

static const Registered<RandomWaveThings, RandomDolphin> registered;

}
