/*
 * Picks a clip after each random pause and starts it on the collected players together, so they
 * move in step. OnEnable fills the list of players if it is empty and starts the endless routine;
 * OnDisable ends that through its owner, this object. The players stay in the list between the
 * two, so enabling the object again adds no more while one of them lives.
 */
#include "character/animation/eyes/eyeball_move.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void EyeballMove::OnEnable()
{
    std::erase_if(anims, [](const Ref<ClipPlayer>& player) { return !player; });  // a pool takes those that it didn't note
    if (anims.empty()) AddPlayers();
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->BeginCoroutine(StartMove(), this);
}

void EyeballMove::OnDisable()
{
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->OnObjectDestroy(this);
}

void EyeballMove::AddPlayers()
{
    std::vector<Ref<Renderer>> renderers;
    gameObject().Collect(renderers);
    for (const Ref<Renderer>& renderer : renderers) {
        Transform* const eyeball = renderer->transform().parent();
        if (!eyeball) continue;
        const Ref<ClipPlayer> player = eyeball->gameObject().AddComponent<ClipPlayer>();
        // StartMove alone decides when a clip starts.
        player->playAutomatically = false;
        player->culling = ClipCulling::BasedOnRenderers;
        for (const Ref<AnimationClip>& clip : clips) {
            // The clip is added under its own name, since StartMove plays it by that name.
            if (clip) player->AddClip(clip.Get(), clip->name);
        }
        anims.push_back(player);
    }
}

Routine EyeballMove::StartMove()
{
    while (true) {
        co_await WaitSeconds{Random::Range(minDuration, maxDuration)};
        // The pause comes before this test, so an empty list costs one check per pause and doesn't
        // spin.
        if (clips.empty()) continue;
        const Ref<AnimationClip> clip = clips[static_cast<size_t>(Random::Range(0, static_cast<int>(clips.size())))];
        for (const Ref<ClipPlayer>& player : anims) {
            if (player && clip) player->Play(clip->name);
        }
    }
}

void EyeballMove::Describe(TypeBuilder<EyeballMove>& t)
{
    t.Name("Draxen.Game.EyeballMove").Base<DZBehaviour>();
    t.Saved<Access::None>("anims", &EyeballMove::anims);
    t.Saved<Access::None>("clips", &EyeballMove::clips);
    t.Saved<Access::None>("minDuration", &EyeballMove::minDuration);
    t.Saved<Access::None>("maxDuration", &EyeballMove::maxDuration);
}

static const Registered<EyeballMove> registered;

}
