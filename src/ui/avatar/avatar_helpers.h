#pragma once

#include "core/text.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"
#include "render/shader_values.h"

#include <stdexcept>

namespace Draxen
{

/// The entry for an index that comes from scripts or templates. Throws when there is none.
template <class List>
auto& EntryAt(List& list, int index, std::string_view what)
{
    if (index < 0 || index >= std::ssize(list)) throw std::out_of_range(Format("there is no {0} {1}", what, index));
    return list[static_cast<size_t>(index)];
}

/// Destroys the object of a node, which may be null, and leaves the field null.
inline void DestroyNode(Ref<Transform>& node)
{
    if (const Ref<Transform> old = std::exchange(node, nullptr)) DestroyLater(&old->gameObject());
}

}
