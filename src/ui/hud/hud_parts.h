#pragma once

#include "core/engine/game_object_ex.h"
#include "core/names.h"

#include <string_view>

// Small steps on the parts of templates. Parts may be missing, or destroyed before their owner: all of these allow null.

namespace Draxen::Hud
{

inline Ref<Transform> ChildAt(const Ref<Transform>& parent, std::string_view path)
{
    return parent ? parent->Find(path) : nullptr;
}

/// `part` refers to any component.
template <class T>
void SetScaleOf(const Ref<T>& part, Vector3 scale)
{
    if (part) part->transform().SetLocalScale(scale);
}

/// What comes and goes often stays active, and is hidden by a scale of zero.
template <class T>
void ShowByScale(const Ref<T>& part, bool shown)
{
    SetScaleOf(part, shown ? Vector3::One : Vector3::Zero);
}

template <class T>
void Activate(const Ref<T>& part, bool active)
{
    if (part) part->gameObject().SetActive(active);
}

/// Of an object without a rectangle, its local x and y.
inline void SetAnchoredPosition(Transform& part, Vector2 position)
{
    if (RectTransform* const rect = part.gameObject().rectTransform())
        rect->SetAnchoredPosition(position);
    else
        part.SetLocalPosition(position.WithZ(part.localPosition().z));
}

}
