#pragma once

#include "core/names.h"
#include "host/scene/game_object.h"

// Searching and placing the nodes of a model's pieces.

namespace Draxen::Game
{

/// `Active` leaves out what is switched off inside the piece. Whether the piece or its wearer is active doesn't matter.
enum class Search { Active, All };

template <class T>
void AddComponentsBelow(const GameObject& object, Search search, std::vector<Ref<T>>& found)
{
    object.AddComponentsTo(found);
    for (const Transform* child : object.transform().children()) {
        if (search == Search::All || child->gameObject().activeSelf()) AddComponentsBelow(child->gameObject(), search, found);
    }
}

/// Those of the object itself first, then depth first.
template <class T>
std::vector<Ref<T>> ComponentsBelow(const GameObject& object, Search search)
{
    std::vector<Ref<T>> found;
    AddComponentsBelow(object, search, found);
    return found;
}

/// Puts the node at its new parent's origin, unturned and evenly scaled.
void PlaceUnder(Transform& node, Transform* parent, float scale = 1);

/// Moves a node that stands at its parent's origin so that its own node `anchorName` stands there instead. False without one.
bool MeetAnchor(Transform& node, std::string_view anchorName);

/// Takes the node out of its tree at once, which may go back to a pool before the frame ends, and destroys it.
void DetachAndDestroy(Transform& node);

}
