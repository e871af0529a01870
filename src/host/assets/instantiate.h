#pragma once

#include "host/maths/values.h"
#include "host/object/object.h"

namespace host
{

class Component;
class GameObject;
class Transform;

/// Copies templates, live objects and assets. Exactly the saved members are copied; references inside the copied tree point
/// into the copy. The hooks run last, in the order of the tree.
class Instantiation
{
public:
    enum class Keep : uint8_t { Local, World, Given };
    struct Placement {
        Transform* parent = nullptr;
        Keep keep = Keep::Local;
        Vector3 position;  // in the world, when given
        Quaternion rotation;
    };

    static Ref<Object> Copy(Object& source, const Placement& placement);
};

/// The copy's name ends in "(Clone)". Of a component the copy's component is returned.
template <class T>
Ref<T> Instantiate(T* source)
{
    return Instantiation::Copy(*source, {}).template As<T>();
}
template <class T>
Ref<T> Instantiate(T* source, Transform* parent, bool keepWorld)
{
    return Instantiation::Copy(*source, {parent, keepWorld ? Instantiation::Keep::World : Instantiation::Keep::Local, {}, {}})
        .template As<T>();
}
template <class T>
Ref<T> Instantiate(T* source, Vector3 position, Quaternion rotation, Transform* parent = nullptr)
{
    return Instantiation::Copy(*source, {parent, Instantiation::Keep::Given, position, rotation}).template As<T>();
}

}
