/*
 * Starts a clip of the object's clip player after random pauses while the component is enabled.
 * Start gathers the clip names. OnEnable launches the endless routine with this object as its
 * owner, and OnDisable names the same owner to the coroutine manager to end it.
 */
#include "character/animation/eyes/eye_blink.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"

namespace Draxen::Game
{

void EyeBlink::Start()
{
    anim = gameObject().GetComponent<ClipPlayer>();
    if (!anim) return;
    clips.clear();
    for (const ClipState& state : anim->states()) {
        if (state.clip) clips.emplace_back(state.name);
    }
}

void EyeBlink::OnEnable()
{
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->BeginCoroutine(StartBlink(), this);
}

void EyeBlink::OnDisable()
{
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->OnObjectDestroy(this);
}

Routine EyeBlink::StartBlink()
{
    while (true) {
        co_await WaitSeconds{Random::Range(minDuration, maxDuration)};
        StepClip();
    }
}

void EyeBlink::StepClip()
{
    if (!anim || clips.empty()) return;
    const int count = static_cast<int>(clips.size());
    // The upper bound is exclusive: with three clips, a draw after clip 2 takes 0 or 1, while
    // after clip 0 or 1 it takes from all three and may repeat.
    lastClip = Random::Range(0, lastClip == count - 1 ? lastClip : count);  // the last clip never plays twice in a row
    anim->Play(clips[static_cast<size_t>(lastClip)]);
}

void EyeBlink::Describe(TypeBuilder<EyeBlink>& t)
{
    t.Name("Draxen.Game.EyeBlink").Base<DZBehaviour>();
    t.Saved<Access::None>("minDuration", &EyeBlink::minDuration);
    t.Saved<Access::None>("maxDuration", &EyeBlink::maxDuration);
}

static const Registered<EyeBlink> registered;

}
