#pragma once

#include "cutscene/names.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/scene/scenes.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Draxen::Timeline
{

/// Something that a clip or a cutscene changes for a while. They overlap and end in any order: each gives back what it has found,
/// or, when somebody has borrowed the same thing since, leaves that for him to give back. Both operations may be repeated, and
/// whoever borrows again is the latest.
///
/// `Trait::Thing` tells things apart, `Trait::Read` says how one is, and `Trait::Restore` makes it so again, if it still exists.
template <class Trait>
class Loan
{
public:
    using Thing = typename Trait::Thing;

    void Borrow(const Thing& thing)  // before it is changed
    {
        const auto latest = std::find_if(entries.rbegin(), entries.rend(), [&](const Entry& e) { return e.thing == thing; });
        if (latest != entries.rend() && latest->id == id) return;
        GiveBack();
        id = ++lastId;
        entries.push_back({id, thing, Trait::Read(thing)});
    }
    void GiveBack()
    {
        const auto own = std::ranges::find(entries, std::exchange(id, 0), &Entry::id);
        if (own == entries.end()) return;
        Entry ending = std::move(*own);
        const auto next = entries.erase(own);
        const auto later = std::find_if(next, entries.end(), [&](const Entry& entry) { return entry.thing == ending.thing; });
        if (later != entries.end())
            later->before = std::move(ending.before);
        else
            Trait::Restore(ending.thing, ending.before);
    }
    static void Settle(const Thing& thing)  // whoever has borrowed it gives it back as it is now
    {
        for (Entry& entry : entries) {
            if (entry.thing == thing) entry.before = Trait::Read(thing);
        }
    }
    static bool IsLent(const Thing& thing) { return std::ranges::count(entries, thing, &Entry::thing) > 0; }

private:
    struct Entry {
        uint64_t id;
        Thing thing;
        decltype(Trait::Read(std::declval<const Thing&>())) before;
    };

    inline static auto& entries = *new std::vector<Entry>;  // the oldest first
    inline static uint64_t lastId = 0;
    uint64_t id = 0;  // 0: nothing is borrowed
};

/// An object that a cutscene puts elsewhere in the scene: under its own root, or at the top. One that the scripts have moved on
/// from there, or whose former parent has ended, stays where it is.
struct PlaceInScene {
    using Thing = Ref<Transform>;
    struct Parent {
        Ref<Transform> node;
        Ref<Scene> scene;  // of one at the top
    };

    static Parent Read(const Thing& node) { return {node->parent(), node->parent() ? nullptr : node->gameObject().scene()}; }
    static void Restore(const Thing& node, const Parent& parent)
    {
        const bool isLeft = node && (!node->parent() || node->gameObject().InParents<TimelineDirector>(true));
        if (!isLeft || (!parent.node && !parent.scene)) return;
        node->SetParent(parent.node.Get());
        if (!parent.scene || parent.scene == node->gameObject().scene()) return;
        std::vector<Ref<GameObject>> neighbours;
        parent.scene->Roots(neighbours);
        if (neighbours.empty()) return;
        node->SetParent(&neighbours.front()->transform(), false);  // by this it comes into their scene
        node->SetParent(nullptr, false);
    }
};

/// Where an object stands below its parent, while animations may move it. Below another one, as in a saddle, it stays as it is.
struct LocalPlace {
    using Thing = Ref<Transform>;
    struct Place {
        Ref<Transform> parent;
        Vector3 position;
        Quaternion rotation;
    };

    static Place Read(const Thing& node) { return {node->parent(), node->localPosition(), node->localRotation()}; }
    static void Restore(const Thing& node, const Place& before)
    {
        if (!node || node->parent() != before.parent.Get()) return;
        node->SetLocalPosition(before.position);
        node->SetLocalRotation(before.rotation);
    }
};

/// The same with its size, which a clip gives to what it puts into a hand.
struct SizedPlace : LocalPlace {
    struct Place : LocalPlace::Place {
        Vector3 scale;
    };

    static Place Read(const Thing& node) { return {LocalPlace::Read(node), node->localScale()}; }
    static void Restore(const Thing& node, const Place& before)
    {
        LocalPlace::Restore(node, before);
        if (node && node->parent() == before.parent.Get()) node->SetLocalScale(before.scale);
    }
};

/// A number among the game's settings, by its address.
struct GameSetting {
    using Thing = float*;

    static float Read(Thing setting) { return *setting; }
    static void Restore(Thing setting, float value) { *setting = value; }
};

}
