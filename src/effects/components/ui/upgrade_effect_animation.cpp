/*
 * Awake finds the three child parts and hides them, and PlayEffect shows the first two and starts
 * a coroutine that does the rest over several frames. The coroutine moves the light, shows the
 * landing, waits a second, hides everything and sets `isEnd`, which is false from PlayEffect until
 * then. A child that isn't found is passed over.
 */
#include "effects/components/ui/upgrade_effect_animation.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/scene/time.h"

namespace Draxen
{

static void Show(const Ref<Transform>& part, bool shown)
{
    if (part) part->gameObject().SetActive(shown);
}

void UpgradeEffectAnimation::Awake()
{
    startEffect = transform().Find("Zero");
    flyEffect = transform().Find("MoveLight");
    endEffect = transform().Find("UpgradeFed");
    HideAll();
}

void UpgradeEffectAnimation::HideAll() const
{
    for (const Ref<Transform>& part : {startEffect, flyEffect, endEffect}) Show(part, false);
}

void UpgradeEffectAnimation::PlayEffect(Vector3 startPos, Vector3 endPos)
{
    isEnd = false;
    transform().SetPosition(startPos);
    Show(startEffect, true);
    Show(flyEffect, true);
    AppFacade::coroutineManager->BeginCoroutine(FlyAnimation(startPos, endPos), this);
}

Routine UpgradeEffectAnimation::FlyAnimation(Vector3 startPos, Vector3 endPos)
{
    // With ends at x = 0 and x = 10 and the default offsets, the centre lies between x = 3 and x =
    // 7 before the bend moves it.
    Vector3 center = (startPos + endPos) * Random::Range(minOffset, maxOffset);
    const float bend = Random::Range(-curveRate, curveRate);
    center -= {bend, bend, 0};
    for (float elapsed = 0; elapsed <= flyTime;) {
        elapsed += Time::deltaTime;
        // Capped at 1 so that the last frame lands exactly on endPos: a flyTime of 0.5 and frames
        // of 0.2 give 0.4, 0.8 and 1. A flyTime of 0 never reaches the division.
        const float progress = elapsed < flyTime ? elapsed / flyTime : 1;
        // Slerp turns about the origin, so both ends are taken relative to the centre and the
        // centre is added back.
        if (flyEffect) flyEffect->SetPosition(center + Vector3::Slerp(startPos - center, endPos - center, progress));
        co_await NextFrame{};
    }

    if (endEffect) endEffect->SetPosition(endPos);
    Show(endEffect, true);
    co_await WaitSeconds{1};
    HideAll();
    isEnd = true;
}

void UpgradeEffectAnimation::Describe(TypeBuilder<UpgradeEffectAnimation>& t)
{
    t.Name("UpgradeEffectAnimation").Base<DZ::Core::DZBehaviour>();
    t.Saved("curveRate", &UpgradeEffectAnimation::curveRate);
    t.Saved("flyTime", &UpgradeEffectAnimation::flyTime);
    t.Saved("maxOffset", &UpgradeEffectAnimation::maxOffset);
    t.Saved("minOffset", &UpgradeEffectAnimation::minOffset);
    t.Saved("isEnd", &UpgradeEffectAnimation::isEnd);
    t.Method("PlayEffect", &UpgradeEffectAnimation::PlayEffect);
    t.Method<Access::None>("OnShelved",
                           [](UpgradeEffectAnimation& effect) { AppFacade::coroutineManager->OnObjectDestroy(&effect); });
}

static const Registered<UpgradeEffectAnimation> registered;

}
