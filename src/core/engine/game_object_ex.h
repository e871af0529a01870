#pragma once

#include "host/scene/game_object.h"

namespace Draxen
{
using namespace host;

/// Steps on scene objects.
class GameObjectEx
{
public:
    /// The object itself, then those active ones below that carry a renderer.
    static void SetLayer(GameObject* go, int layer);
    static void CustomSetActive(GameObject* root, bool active)
    {
        if (root) root->SetActive(active);
    }

    template <class T>
    static Ref<T> AddComponentEx(GameObject& go)
    {
        return go.AddComponent<T>();
    }
    static Ref<Component> AddComponentEx(GameObject& go, const Type& type) { return go.AddComponent(type); }
    template <class T>
    static Ref<T> GetOrAddComponent(GameObject& obj)
    {
        const Ref<T> found = obj.GetComponent<T>();
        return found ? found : AddComponentEx<T>(obj);
    }
    static Ref<Component> GetOrAddComponent(GameObject& obj, const Type& type)
    {
        const Ref<Component> found = obj.GetComponent(type);
        return found ? found : AddComponentEx(obj, type);
    }
};

/// The component on the object at a path below the root; null without either.
template <class T>
Ref<T> ComponentAt(const Ref<Transform>& root, std::string_view path)
{
    const Ref<Transform> part = root ? root->Find(path) : nullptr;
    return part ? part->gameObject().GetComponent<T>() : nullptr;
}

/// The same, by any component of the object.
class ComponentEx
{
public:
    template <class T>
    static Ref<T> GetOrAddComponent(Component& behaviour)
    {
        return GameObjectEx::GetOrAddComponent<T>(behaviour.gameObject());
    }
    static Ref<Component> GetOrAddComponent(Component& behaviour, const Type& type)
    {
        return GameObjectEx::GetOrAddComponent(behaviour.gameObject(), type);
    }
};

}
