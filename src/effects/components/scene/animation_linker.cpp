/*
 * Plays the clips of a player by name: Init finds the player and caches the names, Play starts the
 * first and queues the others, and shelving drops the player so that the next enable starts over.
 */
#include "effects/components/scene/animation_linker.h"

#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void AnimationLinker::Init()
{
    if (ani) return;
    ani = gameObject().GetComponent<ClipPlayer>();
    if (!ani) return;
    // Shelving clears only the player, so names from the earlier use may still be in the list.
    clipNameList.clear();
    for (const ClipState& state : ani->states()) {
        if (state.clip) clipNameList.push_back(state.name);
    }
}

void AnimationLinker::Play()
{
    Init();
    if (!ani || clipNameList.empty()) return;
    ani->Play(clipNameList[0]);
    for (size_t i = 1; i < clipNameList.size(); ++i) ani->PlayQueued(clipNameList[i], QueueMode::CompleteOthers);
}

void AnimationLinker::Stop()
{
    if (ani) ani->Stop();
}

void AnimationLinker::Describe(TypeBuilder<AnimationLinker>& t)
{
    t.Name("AnimationLinker").Base<Component>();
    t.Saved("autoPlay", &AnimationLinker::autoPlay);
    t.Method("Play", &AnimationLinker::Play);
    t.Method("Stop", &AnimationLinker::Stop);
    t.Method<Access::None>("OnShelved", [](AnimationLinker& linker) { linker.ani = nullptr; });
}

static const Registered<AnimationLinker> registered;

}
