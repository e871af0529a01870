/*
 * Shared steps for mechanisms that switch objects by state or pose them with clips. The list
 * functions all end in Show, which tolerates null entries, so lists may have gaps.
 */
#include "world/mechanisms/mechanism_helpers.h"

#include "core/engine/animation_clip_ex.h"
#include "core/game_log.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"

namespace Draxen::Game
{

void Show(const Ref<GameObject>& object, bool shown)
{
    if (object) object->SetActive(shown);
}

void Show(const Ref<Transform>& node, bool shown)
{
    if (node) node->gameObject().SetActive(shown);
}

void ShowOnly(std::span<const Ref<GameObject>> objects, int index)
{
    // Comparing objects instead of positions keeps an object visible that is listed twice; by
    // position, its second entry could hide it again.
    const GameObject* shown = index >= 0 && index < std::ssize(objects) ? objects[static_cast<size_t>(index)].Get() : nullptr;
    for (const Ref<GameObject>& object : objects) Show(object, object.Get() == shown);
}

void ShowFirst(std::span<const Ref<GameObject>> objects, int64_t count)
{
    // The count falls by one per entry, null ones included. A count of zero or less hides all.
    for (const Ref<GameObject>& object : objects) Show(object, count-- > 0);
}

void HideAll(std::span<const Ref<GameObject>> objects)
{
    ShowFirst(objects, 0);
}

bool CheckState(const Component& mechanism, std::span<const Ref<GameObject>> objects, int state)
{
    // With three objects, state 2 passes and state 3 is logged.
    if (state < std::ssize(objects)) return true;
    GameLog::Error("the mechanism {0} has no state {1}", mechanism.name(), state);
    return false;
}

Ref<ClipPlayer> TakeClipPlayer(GameObject* object)
{
    const Ref<ClipPlayer> player = object ? object->GetComponent<ClipPlayer>() : nullptr;
    if (player) player->playAutomatically = false;
    return player;
}

std::vector<Ref<ClipPlayer>> TakeClipPlayers(std::span<const Ref<GameObject>> objects)
{
    std::vector<Ref<ClipPlayer>> players;
    // Null players are kept, so an index into the objects also fits the players.
    for (const Ref<GameObject>& object : objects) players.push_back(TakeClipPlayer(object.Get()));
    return players;
}

void StopAt(ClipPlayer* player, ClipEnd end)
{
    if (!player) return;
    // Stopping alone doesn't select a pose; sampling the clip at 0 or at its full length does.
    player->Stop();
    if (const AnimationClip* clip = player->defaultClip.Get())
        AnimationClipEx::SampleAnimationEx(clip, &player->gameObject(), end == ClipEnd::First ? 0 : clip->length());
}

}
