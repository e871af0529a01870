#pragma once

#include "core/names.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"

namespace Draxen::Utility
{

/// Gives the component `T` one instance: the one that a scene brings, or one on an object of its own, which outlives the scenes.
template <class T>
class TSingletonMono : public Component
{
public:
    static T& Instance()
    {
        if (!instance) instance = FindFirst<T>();
        if (!instance) {
            const Ref<GameObject> object = GameObject::Create(TypeOf<T>().name);
            instance = object->AddComponent<T>();
            Scenes::KeepAcrossLoads(object.Get());
            static_cast<TSingletonMono&>(*instance).OnCreateInstance();
        }
        return *instance;
    }
    static bool HasInstance() { return static_cast<bool>(instance); }
    static void TryResetInstance()
    {
        if (instance) DestroyNow(&instance->gameObject());
        instance = nullptr;
    }

protected:
    virtual void OnCreateInstance() {}
    virtual void OnResetInstance() {}

    void OnDestroy() override
    {
        if (instance) static_cast<TSingletonMono&>(*instance).OnResetInstance();
        instance = nullptr;
    }

private:
    inline static Ref<T> instance;
};

}
