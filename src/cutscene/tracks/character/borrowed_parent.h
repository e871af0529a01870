#pragma once

#include "host/scene/transform.h"

#include <unordered_map>
#include <utility>

namespace Draxen::StoryTelling
{

/// An object that a clip puts elsewhere for a while. It may belong to the scene and outlive the cutscene. Clips overlap and end
/// in any order, so it returns to the parent that the first of them found. Both operations may be repeated.
class BorrowedParent
{
public:
    void Borrow(Transform& node)  // before it is moved
    {
        if (object == Ref(&node)) return;
        GiveBack();
        object = &node;
        Home& home = homes[object];
        if (home.borrowers++ == 0) home.parent = node.parent();
    }
    void GiveBack()
    {
        const auto home = homes.find(std::exchange(object, nullptr));
        if (home == homes.end() || --home->second.borrowers > 0) return;
        const auto [node, place] = *home;
        homes.erase(home);
        if (node) node->SetParent(place.parent.Get());
    }

private:
    struct Home {
        Ref<Transform> parent;
        int borrowers = 0;
    };

    inline static auto& homes = *new std::unordered_map<Ref<Transform>, Home>;
    Ref<Transform> object;
};

}
