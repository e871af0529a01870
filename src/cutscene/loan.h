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
    static void Settle(const Thing& thing, auto... part)  // whoever has borrowed it gives it, or that part, back as it is now
    {
        std::vector<Entry> lent = std::exchange(entries, {});  // or its trait might answer by these
        for (Entry& entry : lent) {
            if (entry.thing != thing) continue;
            if constexpr (sizeof...(part) > 0)
                ((entry.before.*part = Trait::Read(thing).*part), ...);
            else
                entry.before = Trait::Read(thing);
        }
        entries = std::move(lent);
    }
    static auto Original(const Thing& thing)  // how it was before anybody has borrowed it
    {
        const auto first = std::ranges::find(entries, thing, &Entry::thing);
        return first == entries.end() ? Trait::Read(thing) : first->before;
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

/// Whether an object shows, while clips hide it. It does afterwards even if it was hidden before.
struct Visibility {
    using Thing = Ref<GameObject>;

    static bool Read(const Thing& object) { return !Loan<Visibility>::IsLent(object); }
    static void Restore(const Thing& object, bool isShown)
    {
        if (object) object->SetActive(isShown);
    }
};

/// Where an object stands below its parent, while animations may move it. Below another one, as in a saddle, it stays as it is.
struct LocalPlace {
    using Thing = Ref<Transform>;
    struct Place {
        Ref<Transform> parent;
        Vector3 position, scale;
        Quaternion rotation;
    };

    static Place Read(const Thing& at) { return {at->parent(), at->localPosition(), at->localScale(), at->localRotation()}; }
    static void Restore(const Thing& node, const Place& before)
    {
        if (!node || node->parent() != before.parent.Get()) return;
        node->SetLocalPosition(before.position);
        node->SetLocalRotation(before.rotation);
        node->SetLocalScale(before.scale);
    }
};

/// An object that a cutscene puts elsewhere in the scene: under its own root, or at the top. What a model below that root holds
/// is put back as it stood. One that the scripts have moved on, or whose former parent has ended, stays where it is.
struct PlaceInScene {
    using Thing = Ref<Transform>;
    struct Home {
        LocalPlace::Place place;
        Ref<Scene> scene;  // of one at the top
    };

    static Home Read(const Thing& node)
    {
        const auto cutscene = node->gameObject().InParents<TimelineDirector>(true);
        if (!cutscene && Loan<PlaceInScene>::IsLent(node)) return Loan<PlaceInScene>::Original(node);  // one has hung it there
        return {LocalPlace::Read(node), node->parent() ? nullptr : node->gameObject().scene()};
    }
    static void Restore(const Thing& node, const Home& home)
    {
        const Ref<Transform> parent = node ? node->parent() : nullptr;
        const auto cutscene = parent ? parent->gameObject().InParents<TimelineDirector>(true) : nullptr;
        if (!node || (parent && !cutscene) || (!home.place.parent && !home.scene)) return;
        node->SetParent(home.place.parent.Get());
        node->SetLocalScale(home.place.scale);
        std::vector<Ref<GameObject>> neighbours;
        if (home.scene && home.scene != node->gameObject().scene()) home.scene->Roots(neighbours);
        if (!neighbours.empty()) {
            node->SetParent(&neighbours.front()->transform(), false);  // by this it comes into their scene
            node->SetParent(nullptr, false);
        }
        if (parent && parent != &cutscene->transform()) LocalPlace::Restore(node, home.place);
    }
};

/// The nearest component of a kind above a node, also while a cutscene has hung that elsewhere: the model of a body, say.
template <class Owner>
Ref<Owner> OwnerOf(Ref<Transform> at)
{
    Ref<Owner> owner;
    for (; at && !owner; at = Loan<PlaceInScene>::Original(at).place.parent) owner = at->gameObject().GetComponent<Owner>();
    return owner;
}

/// A number among the game's settings, by its address.
struct GameSetting {
    using Thing = float*;

    static float Read(Thing setting) { return *setting; }
    static void Restore(Thing setting, float value) { *setting = value; }
};

}
