#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

namespace host
{

class Referable;
class Type;
template <class T>
class Held;

/// A place in the object table: alive while it still carries the object's id.
struct Slot {
    Referable* object = nullptr;
    int32_t id = 0;
};

[[noreturn]] void ThrowMissing(int32_t id, uint32_t typeNumber);
const Type* TypeNumbered(uint32_t number);

/// What can be referred to: an `Object` or a `Shared`. It gets its id and its place in the table at the first use.
class Referable
{
public:
    Referable() = default;
    Referable(const Referable& other) : typeNumber(other.typeNumber) {}  // a copy is another thing, with another id
    Referable& operator=(const Referable&) { return *this; }
    virtual ~Referable();

    // Objects come and go by the thousand, in few sizes: their memory is kept for the next one of the size.
    static void* operator new(size_t size);
    static void* operator new(size_t, void* place) { return place; }
    static void operator delete(void* memory, size_t size);

    int32_t Id() const { return id ? id : TakeId(); }
    bool ended() const { return state == State::Ended; }
    const Type* Class() const { return TypeNumbered(typeNumber); }  // the nearest one with a description

private:
    enum class State : uint8_t { Plain, Alive, Ended };  // plain: a value inside something else, or still in its constructor

    friend class ObjectTable;
    template <class T>
    friend class Ref;
    template <class T>
    friend class Held;

    int32_t TakeId() const;
    void Hold();
    void LetGo();

    mutable Slot* slot = nullptr;
    mutable int32_t id = 0;
    uint32_t typeNumber = 0;
    uint32_t holders = 0;
    State state = State::Plain;
};

/// Refers to an `Object` or a `Shared` without owning it. What has ended tests as none, and using it throws.
template <class T>
class Ref
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) { Set(object); }
    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Ref(const Ref<U>& other) : slot(other.slot), id(other.id), typeNumber(other.typeNumber)
    {}
    template <class U>
        requires(std::is_convertible_v<U*, T*>)
    Ref(const Held<U>& other)
    {
        Set(static_cast<T*>(other.Get()));
    }

    explicit operator bool() const { return slot && slot->id == id; }
    T* Get() const { return *this ? As(slot->object) : nullptr; }
    T* operator->() const
    {
        if (!*this) ThrowMissing(id, typeNumber);
        return As(slot->object);
    }
    T& operator*() const { return *operator->(); }

    /// None when it is no `U`.
    template <class U>
    Ref<U> As() const
    {
        return Ref<U>(*this ? dynamic_cast<U*>(slot->object) : nullptr);
    }
    int32_t Id() const { return id; }
    const Type* TypeOf() const { return TypeNumbered(typeNumber); }

    /// The same without knowing `T`, for code that moves references of any class.
    Referable* Untyped() const { return *this ? slot->object : nullptr; }
    static Ref FromUntyped(const Referable* object)
    {
        Ref ref;
        ref.SetUntyped(object);
        return ref;
    }

    friend bool operator==(const Ref& a, const Ref& b) { return a.id == b.id; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

private:
    template <class U>
    friend class Ref;

    static T* As(Referable* object)
    {
        if constexpr (std::is_base_of_v<Referable, T>)
            return static_cast<T*>(object);
        else
            return dynamic_cast<T*>(object);
    }
    void Set(T* object)
    {
        if constexpr (std::is_base_of_v<Referable, T>)
            SetUntyped(object);
        else
            SetUntyped(dynamic_cast<const Referable*>(object));
    }
    void SetUntyped(const Referable* referable)
    {
        if (!referable || referable->ended()) return;
        id = referable->Id();
        slot = referable->slot;
        typeNumber = referable->typeNumber;
    }

    Slot* slot = nullptr;
    int32_t id = 0;
    uint32_t typeNumber = 0;
};

/// Owns a `Shared` together with all others that hold it. It ends when the last one lets go.
template <class T>
class Held
{
public:
    Held() = default;
    Held(std::nullptr_t) {}
    Held(T* object)
    {
        if (!object) return;
        if constexpr (std::is_base_of_v<Referable, T>)
            Take(object);
        else
            Take(dynamic_cast<Referable*>(object));
    }
    Held(const Held& other) { Take(other.object); }
    Held(Held&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Held(const Held<U>& other)
    {
        Take(other.object);
    }
    template <class U>
        requires(std::is_convertible_v<U*, T*>)
    explicit Held(const Ref<U>& other) : Held(static_cast<T*>(other.Get()))
    {}
    ~Held()
    {
        if (object) object->LetGo();
    }
    Held& operator=(Held other) noexcept
    {
        std::swap(object, other.object);
        return *this;
    }

    explicit operator bool() const { return object; }
    T* Get() const
    {
        if constexpr (std::is_base_of_v<Referable, T>)
            return static_cast<T*>(object);
        else
            return dynamic_cast<T*>(object);
    }
    T* operator->() const
    {
        if (!object) ThrowMissing(0, 0);
        return Get();
    }
    T& operator*() const { return *operator->(); }

    Referable* Untyped() const { return object; }
    static Held FromUntyped(Referable* object)
    {
        Held held;
        held.Take(object);
        return held;
    }

    template <class U>
    Held<U> As() const
    {
        return Held<U>(dynamic_cast<U*>(object));
    }

    friend bool operator==(const Held& a, const Held& b) { return a.object == b.object; }
    friend bool operator==(const Held& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Held& a, std::nullptr_t) { return !a.object; }

private:
    template <class U>
    friend class Held;

    void Take(Referable* held)
    {
        if (held) held->Hold();
        object = held;
    }

    Referable* object = nullptr;
};

}
