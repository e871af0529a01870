/*
 * Finds the pairs of colliders in touch at a fixed step, where at least one is a trigger, and
 * tells the listeners on both objects which pairs are new and which are gone. FindPairs makes a
 * sorted list without doubles, and TellChanges compares it with that of the step before by binary
 * search, which needs the order. Exits are told before entries.
 */
#include "host/physics/contacts.h"

#include "host/device/log.h"
#include "host/physics/body.h"
#include "host/physics/collision_scene.h"
#include "host/physics/physics_settings.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

namespace
{

struct Pair {
    Ref<Collider> first, second;  // as created

    friend bool operator==(const Pair&, const Pair&) = default;
    friend bool operator<(const Pair& a, const Pair& b)  // ids count down
    {
        return std::pair(-a.first.Id(), -a.second.Id()) < std::pair(-b.first.Id(), -b.second.Id());
    }
};

std::vector<Pair>& Touching()
{
    static std::vector<Pair>& pairs = *new std::vector<Pair>;
    return pairs;
}

using Message = void (IContactListener::*)(Collider&);

void Tell(const Ref<Collider>& whom, const Ref<Collider>& other, Message message)
{
    // Either may be destroyed after the pair was found, even by a listener told just before.
    if (!whom || !other) return;
    std::vector<Ref<IContactListener>> listeners;
    whom->gameObject().AddComponentsTo(listeners);
    for (const Ref<IContactListener>& listener : listeners) {
        if (listener && other) Log::Guard([&] { (listener.Get()->*message)(*other); });
    }
}

void TellBoth(const Pair& pair, Message message)
{
    Tell(pair.first, pair.second, message);
    Tell(pair.second, pair.first, message);
}

/// What moves are the colliders of the bodies and those below them.
void FindPairs(std::vector<Pair>& pairs)
{
    static auto& moving = *new std::vector<Ref<Collider>>;  // kept, as this runs in every step
    static auto& met = *new std::vector<Collider*>;
    for (const Ref<Body>& body : Body::All()) {
        body->gameObject().Collect(moving);
        for (const Ref<Collider>& collider : moving) {
            if (!collider->enabled()) continue;
            CollisionScene::FindTouching(*collider, met);
            for (Collider* other : met) {
                if (!collider->trigger && !other->trigger) continue;
                // The older one, whose id is greater, comes first, so that a pair found from both
                // sides gives two equal entries for unique to merge.
                pairs.push_back(collider.Id() > other->Id() ? Pair{collider, other} : Pair{other, collider});
            }
        }
    }
    std::sort(pairs.begin(), pairs.end());
    pairs.erase(std::unique(pairs.begin(), pairs.end()), pairs.end());
}

void TellChanges()
{
    static std::vector<Pair>& before = *new std::vector<Pair>;
    std::vector<Pair>& now = Touching();
    before.swap(now);
    now.clear();
    if (IContactListener::living) FindPairs(now);
    for (const Pair& pair : before) {
        if (!std::binary_search(now.begin(), now.end(), pair)) TellBoth(pair, &IContactListener::OnTriggerExit);
    }
    for (const Pair& pair : now) {
        if (!std::binary_search(before.begin(), before.end(), pair)) TellBoth(pair, &IContactListener::OnTriggerEnter);
    }
}

const int hook = FrameLoop::AddHook(FramePoint::FixedStep, -10, [] {
    // Once the last listener is gone, one more run empties the list, so that a later listener is
    // told of pairs that touch already.
    if (PhysicsSettings::autoSimulation && (IContactListener::living || !Touching().empty())) TellChanges();
});

}

}
