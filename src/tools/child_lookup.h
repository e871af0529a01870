#pragma once

#include "core/engine/game_object_ex.h"
#include "core/names.h"
#include "core/text.h"
#include "host/scene/game_object.h"

namespace Draxen
{

/// A child that a tool's panel can't do without. Throws `MissingObject` with the path when its template has none.
GameObject& RequiredChild(const Transform& root, std::string_view path);

template <class T>
Ref<T> RequiredChild(const Transform& root, std::string_view path)
{
    const Ref<T> component = RequiredChild(root, path).GetComponent<T>();
    if (!component) throw MissingObject(Format("\"{0}/{1}\" has no {2}", root.name(), path, TypeOf<T>().ShortName()));
    return component;
}

/// The same, but the component is added where the template lacks it.
template <class T>
Ref<T> EquippedChild(const Transform& root, std::string_view path)
{
    return GameObjectEx::GetOrAddComponent<T>(RequiredChild(root, path));
}

/// An active copy of a list's item, at scale 1, as the parent's last child.
GameObject& AddCopy(GameObject& item, Transform& parent);

}
