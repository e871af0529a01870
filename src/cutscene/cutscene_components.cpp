/*
 * Poses objects from an animation clip at a given time, shows an effect while an object is low,
 * and ties pairs of transforms together. The three components share no state and are driven
 * differently: `TimelineAnimation` by the `TimeControl` calls, the effect by its own `Update`, and
 * `BoneHandler` by the manager in `AppFacade`, with which it registers while enabled.
 */
#include "cutscene/cutscene_components.h"

#include "app/app_facade.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/scene/time.h"

namespace Draxen::StoryTelling
{

void TimelineAnimation::Copy(GameObject& root)
{
    std::vector<Ref<ClipPlayer>> players;
    root.Collect(players, true);
    for (const Ref<ClipPlayer>& player : players) {
        if (!player || !player->defaultClip) return;
        // Nothing looks for a component from an earlier call, so copying the same root twice adds
        // a second one.
        const auto animation = player->gameObject().AddComponent<TimelineAnimation>();
        animation->clip = player->defaultClip;
        animation->hideFlags = HideFlags::HiddenAndNotSaved;
    }
}

void TimelineAnimation::OnControlStart()
{
    played = true;
    // Takes the player's present default clip, which may have changed since `Copy`. Without a
    // player the saved clip stays; a player without a clip clears it, and `SetTime` then does
    // nothing.
    if (const auto player = gameObject().GetComponent<ClipPlayer>()) clip = player->defaultClip;
}

void TimelineAnimation::SetTime(double time)
{
    if (clip) clip->Sample(gameObject(), static_cast<float>(time));
}

void TimelineAnimation::Describe(TypeBuilder<TimelineAnimation>& t)
{
    t.Name("Draxen.StoryTelling.TimelineAnimation").Base<Component>();
    t.Saved("clip", &TimelineAnimation::clip);
    t.Saved("played", &TimelineAnimation::played);
}

void TimelineCollisionShowEffect::OnEnable()
{
    if (showEffectObj) showEffectObj->SetActive(false);
    // Matters when something else activates the effect before this component does: `Update` then
    // hides it once this time has passed.
    lastTime = Time::time + showTime;
}

void TimelineCollisionShowEffect::Update()
{
    if (!showEffectObj) return;
    if (showEffectObj->activeSelf()) {
        // Shown at 10 with a `showTime` of 2, the effect hides in the first update after 12. If
        // the object is still below `maxHeight` in the next update, it shows again at the object's
        // new position.
        if (Time::time > lastTime) showEffectObj->SetActive(false);
    } else if (transform().position().y < maxHeight) {
        lastTime = Time::time + showTime;
        // Placed before activation, so the effect doesn't start at its previous spot.
        showEffectObj->transform().SetPosition(transform().position());
        showEffectObj->SetActive(true);
    }
}

void TimelineCollisionShowEffect::Describe(TypeBuilder<TimelineCollisionShowEffect>& t)
{
    t.Name("Draxen.StoryTelling.TimelineCollisionShowEffect").Base<Component>();
    t.Saved("showEffectObj", &TimelineCollisionShowEffect::showEffectObj);
    t.Saved("showTime", &TimelineCollisionShowEffect::showTime);
    t.Saved("maxHeight", &TimelineCollisionShowEffect::maxHeight);
}

}

namespace Draxen::Timeline
{

void BoneHandler::OnEnable()
{
    if (const auto updates = AppFacade::animationUpdateBehaviourManager) updates->Register(this);
}

void BoneHandler::OnDisable()
{
    // The manager may already be gone, and then there is no registration left to undo.
    if (const auto updates = AppFacade::animationUpdateBehaviourManager) updates->UnRegister(this);
}

void BoneHandler::CommonLateUpdate()
{
    if (!target) return;
    // Copies one property in the direction its flag gives. With only `overridePosition` set, the
    // target takes this object's position while this object takes the target's rotation.
    const auto tie = [own = &transform(), other = target.Get()](bool overrides, auto get, auto set) {
        Transform* const leader = overrides ? own : other;
        Transform* const follower = overrides ? other : own;
        (follower->*set)((leader->*get)());
    };
    // Siblings share a parent, so local values mean the same for both and can be copied without
    // conversion. Two objects without a parent pass this test as well.
    if (target->parent() == transform().parent()) {
        tie(overridePosition, &Transform::localPosition, &Transform::SetLocalPosition);
        tie(overrideRotation, &Transform::localRotation, &Transform::SetLocalRotation);
        tie(overrideScale, &Transform::localScale, &Transform::SetLocalScale);
    } else if (overridePosition && overrideRotation) {
        target->SetPositionAndRotation(transform().position(), transform().rotation());
    } else {
        // Under different parents local values aren't comparable, so position and rotation go
        // through world space, each in its own direction.
        tie(overridePosition, &Transform::position, &Transform::SetPosition);
        tie(overrideRotation, &Transform::rotation, &Transform::SetRotation);
    }
}

void BoneHandler::Describe(TypeBuilder<BoneHandler>& t)
{
    t.Name("Draxen.Timeline.BoneHandler").Base<Component>();
    t.Saved("target", &BoneHandler::target);
    t.Saved("overridePosition", &BoneHandler::overridePosition);
    t.Saved("overrideRotation", &BoneHandler::overrideRotation);
    t.Saved("overrideScale", &BoneHandler::overrideScale);
}

static const Registered<StoryTelling::TimelineAnimation, StoryTelling::TimelineCollisionShowEffect, BoneHandler> registered;

}
