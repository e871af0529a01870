/*
 * Each enabling starts a routine that switches off the animators, clip players, particle systems
 * and renderers, waits, and switches them on again. During the wait `LateUpdate` hides the
 * renderers anew in each frame, in case other code shows them. Disabling reports this owner to the
 * coroutine manager as gone, and the next enabling begins a fresh wait.
 */
#include "effects/components/playback/delay_play.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "effects/components/effect_level_setting.h"
#include "effects/components/playback/effect_fade.h"
#include "host/animation/animator.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Tools
{

void DelayPlay::OnEnable()
{
    // The lists are gathered on the first enabling only, so parts that are added later are not
    // held back.
    if (!std::exchange(initialized, true)) {
        gameObject().Collect(animators);
        gameObject().Collect(animations);
        gameObject().Collect(particles);
        gameObject().Collect(renders);
    }
    // Without a coroutine manager there is no wait, and the effect runs at once.
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->BeginCoroutine(DelayRoutine(), this);
}

void DelayPlay::OnDisable()
{
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->OnObjectDestroy(this);
}

Routine DelayPlay::DelayRoutine()
{
    isWaiting = true;
    SetRunning(false);
    co_await WaitSeconds{delayTime};
    const auto fade = gameObject().InParents<Utility::EffectFade>(true);
    // `isWaiting` stays true on this way out, so `LateUpdate` goes on hiding the renderers while
    // the fade-out ends.
    if (fade && fade->isFadingOut()) co_return;
    isWaiting = false;
    SetRunning(true);
    // `SetRunning` has just enabled all the renderers, even those that the level hides, so the
    // level must be applied after it.
    if (const auto levels = gameObject().InParents<EffectLevel::EffectLevelSetting>(true)) levels->ShowAgain();
}

void DelayPlay::LateUpdate()
{
    if (!isWaiting) return;
    for (const Ref<Renderer>& renderer : renders) {
        if (renderer) renderer->SetEnabled(false);  // a level that was chosen meanwhile has shown it
    }
}

void DelayPlay::SetRunning(bool running)
{
    for (const Ref<Animator>& animator : animators) {
        if (animator) animator->SetEnabled(running);
    }
    for (const Ref<ClipPlayer>& player : animations) {
        if (!player) continue;
        player->SetEnabled(running);
        if (running)
            player->Play();
        else
            player->Stop();
    }
    for (const Ref<ParticleSystem>& system : particles) {
        if (!system) continue;
        system->Stop(true, true);  // a child that was enabled after this has begun by itself
        if (running) system->Play();
    }
    for (const Ref<Renderer>& renderer : renders) {
        if (renderer) renderer->SetEnabled(running);
    }
}

void DelayPlay::Describe(TypeBuilder<DelayPlay>& t)
{
    t.Name("Draxen.Tools.DelayPlay").Base<DZ::Core::DZBehaviour>();
    t.Saved("delayTime", &DelayPlay::delayTime);
}

static const Registered<DelayPlay> registered;

}
