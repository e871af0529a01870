#pragma once

#include "host/object/type.h"

#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace host
{

template <class T>
class TypeBuilder;

/// Thrown where something is used that has ended or was never there.
class MissingObject : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// A scene object, component or asset. It lives until it is destroyed.
class Object : public Referable
{
public:
    uint8_t hideFlags = 0;
    bool isAsset = false;  // loaded from content: destroying it at once needs `allowAssets`
    bool isPart = false;   // inside its owner's memory: it ends and is freed with that

    Object() = default;
    Object(const Object& other) : Referable(other), hideFlags(other.hideFlags) {}  // a copy is no asset
    Object& operator=(const Object&) = default;

    virtual const std::string& GetName() const = 0;  // a component goes by the name of its scene object
    bool NameEquals(std::string_view text) const { return GetName() == text; }
    bool NameContains(std::string_view text) const { return GetName().find(text) != std::string::npos; }
    bool NameEndsWith(std::string_view text) const { return std::string_view(GetName()).ends_with(text); }

    static void Describe(TypeBuilder<Object>& t);

protected:
    friend class ObjectTable;

    /// At the end of `New`, and after an asset's fields have been filled.
    virtual void OnCreated() {}
    /// Runs hooks and lets go of the surroundings. The object still tests alive.
    virtual void OnEnding() {}
};

/// An object with a name of its own: all but components.
class Named : public Object
{
public:
    std::string name;

    const std::string& GetName() const override { return name; }

    static void Describe(TypeBuilder<Named>& t);
};

/// A record, view, request or manager. It lives while a `Held` holds it.
class Shared : public Referable
{
public:
    static void Describe(TypeBuilder<Shared>& t);
};

/// Makes an `Object`: a material, a mesh, a data asset. Scene objects and components have factories of their own.
template <class T, class... Args>
Ref<T> New(Args&&... args);
/// Makes a `Shared`.
template <class T, class... Args>
Held<T> Make(Args&&... args);

void DestroyLater(Object* object);  // later in this frame
void DestroyNow(Object* object, bool allowAssets = false);
void DestroyPending();  // what `DestroyLater` was given; part of the frame's clean-up
void FreeEnded();       // at the frame's end; a test or tool without frames calls it itself

/// What creates, ends and frees objects. Only the host's own folders speak to it.
class ObjectTable
{
public:
    static void Begin(Referable& object, uint32_t typeNumber);  // it has left its constructor
    static void Created(Object& object) { object.OnCreated(); }
    static void Ending(Object& object) { object.OnEnding(); }
    static void End(Referable& object);      // from now on it tests as none; freed by `FreeEnded`
    static void EndPart(Referable& object);  // the same for what its owner frees
    static void SetType(Referable& object, uint32_t typeNumber) { object.typeNumber = typeNumber; }
    static size_t living();
    inline static void (*beforeFree)() = nullptr;  // routines let go of what has ended
};

template <class D>
D* DescribedClass(void (*)(TypeBuilder<D>&));
/// The nearest class with a description: `T`, or the base whose `Describe` it inherits.
template <class T>
using Described = std::remove_pointer_t<decltype(DescribedClass(&T::Describe))>;

/// Which life-cycle functions `T` overrides; the bases that have some tell it by `HooksOf`.
template <class T>
constexpr uint64_t HookMask()
{
    if constexpr (requires { T::template HooksOf<T>(); })
        return T::template HooksOf<T>();
    else
        return 0;
}

template <class T>
void BeginObject(T& object)
{
    ObjectTable::Begin(object, typeOf<Described<T>>.Number());
    if constexpr (requires { object.SetHooks(uint64_t()); }) object.SetHooks(HookMask<T>());
}

template <class T, class... Args>
Ref<T> New(Args&&... args)
{
    T* object = new T(std::forward<Args>(args)...);
    BeginObject(*object);
    ObjectTable::Created(*object);
    return object;
}

template <class T, class... Args>
Held<T> Make(Args&&... args)
{
    T* object = new T(std::forward<Args>(args)...);
    BeginObject(*object);
    return object;
}

}

template <class T>
struct std::hash<host::Ref<T>> {
    size_t operator()(const host::Ref<T>& ref) const noexcept { return std::hash<int32_t>()(ref.Id()); }
};
template <class T>
struct std::hash<host::Held<T>> {
    size_t operator()(const host::Held<T>& held) const noexcept { return std::hash<const void*>()(held.Get()); }
};
