/*
 * Packs a C++ value with its kind, so that fields, arguments and results can pass between C++ and
 * scripts. ValueKind joins a type to this: holds names the kind wanted, To fills a fresh Value,
 * and From reads one that has been converted to that kind. Value::Of goes through To; As and
 * OrDefault convert by holds where needed and then call From. Callbacks take the same path for
 * arguments and results, wrapped as a ScriptHandle on the way out and unwrapped on the way back.
 */
#pragma once

#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/object/object.h"

#include <concepts>
#include <optional>
#include <vector>

namespace host
{

// The order carries meaning. Kinds from Text on own memory and need Release, those before View are
// plain data that As reads without a check, and FloatCount relies on Vector4 to Color standing
// together. A new kind has to go into the right group.
enum class Kind : uint8_t {
    None,
    Bool,
    Integer,
    Number,
    Vector2,
    Vector3,
    Vector4,
    Quaternion,
    Color,
    View,
    Object,
    Text,
    Shared,
    List,
    Script,  // these own what they hold
};

/// How many numbers a vector, rotation or colour has; 0 for all others.
constexpr int FloatCount(Kind kind)
{
    return kind == Kind::Vector2 ? 2 : kind == Kind::Vector3 ? 3 : kind >= Kind::Vector4 && kind <= Kind::Color ? 4 : 0;
}

/// Constant data that leads each conversion.
struct Holds {
    Kind kind = Kind::None;
    const Type* type = nullptr;      // the class of an object, or an enumeration
    const Holds* element = nullptr;  // of a list; of a function its result, followed by its parameters
    bool optional = true;            // an object may be none
    bool out = false;                // a parameter that comes back as a further result
    uint8_t params = 0;              // how many a function has
};

struct Value;

/// A function that lives elsewhere: in the scripts, or a `Callback` handed to them.
class ScriptHandle : public Shared
{
public:
    // A Native without a result leaves the last parameter untouched, so pass a fresh Value and
    // take None for no result.
    virtual void Invoke(const Value* args, int count, Value& result) = 0;
    static void Describe(TypeBuilder<ScriptHandle>& t);
};

// Apart from the one for Value itself, a To below writes the union without freeing what was there,
// so its target must own nothing.
template <class T>
struct ValueKind;  // one for each kind, below

/// Carries one argument, result or field between C++ and everyone else. A view is borrowed for one call; copying it makes text.
struct Value {
    Kind kind = Kind::None;
    union {
        int64_t integer;
        double number;
        float floats[4];
        std::string_view view;
        void* object;  // starts with its `Referable`
        std::string text;
        Held<Shared> shared;
        std::vector<Value>* list;
        Held<ScriptHandle> script;
    };

    // Leaves the union without a live member; kind None tells the destructor to let it be.
    Value() {}
    Value(const Value& other) { Copy(other); }
    Value(Value&& other) noexcept;
    Value& operator=(const Value& other)
    {
        // Without the test, clearing would destroy the source when a value is assigned to itself.
        if (this != &other) Clear(), Copy(other);
        return *this;
    }
    Value& operator=(Value&& other) noexcept;
    ~Value()
    {
        if (kind >= Kind::Text) Release();
    }
    void Clear()
    {
        if (kind >= Kind::Text) Release();
        kind = Kind::None;
    }

    template <class T>
    static Value Of(const T& t)
    {
        Value value;
        ValueKind<T>::To(value, t);
        return value;
    }
    /// Converts as far as that loses nothing of its sense; throws `std::invalid_argument` where it can't.
    template <class T>
    T As() const
    {
        // Plain data of the right kind is read at once. From View on Convert has to run even for
        // an equal kind, since an object's class or a list's items may not fit.
        if (kind == ValueKind<T>::holds.kind && kind < Kind::View) return ValueKind<T>::From(*this);
        Value converted;
        ConvertOrThrow(ValueKind<T>::holds, converted);
        // A string_view from here points at the characters this value holds or borrows, not into
        // the local one, so it is good for as long as they are.
        return ValueKind<T>::From(converted);
    }
    /// The same, but the default where it can't, or where there is nothing.
    template <class T>
    T OrDefault() const
    {
        Value converted;
        return kind != Kind::None && Convert(ValueKind<T>::holds, converted) ? ValueKind<T>::From(converted) : T();
    }
    bool Convert(const Holds& to, Value& result) const;
    std::string_view AsText() const
    {
        return kind == Kind::Text ? std::string_view(text) : kind == Kind::View ? view : std::string_view();
    }

private:
    void Copy(const Value& other);
    void Release();
    void ConvertOrThrow(const Holds& to, Value& result) const;
};

template <class T>
concept HasKind = requires { ValueKind<T>::holds; };
template <class T>
constexpr Holds HoldsOf()
{
    // A type without a ValueKind gets kind None, which Convert takes as whatever comes.
    if constexpr (HasKind<T>)
        return ValueKind<T>::holds;
    else
        return {};
}

template <>
struct ValueKind<void> {
    static constexpr Holds holds{Kind::None};
};
// bool is an integral type too, but this full specialisation wins over the general one below.
template <>
struct ValueKind<bool> {
    static constexpr Holds holds{Kind::Bool};
    static bool From(const Value& v) { return v.integer; }
    static void To(Value& v, bool t) { v.integer = t, v.kind = Kind::Bool; }
};
template <std::integral T>
struct ValueKind<T> {
    static constexpr Holds holds{Kind::Integer};
    static T From(const Value& v) { return static_cast<T>(v.integer); }
    // A uint64_t above the range of int64_t turns negative here; the cast in From brings it back.
    static void To(Value& v, T t) { v.integer = static_cast<int64_t>(t), v.kind = Kind::Integer; }
};
template <std::floating_point T>
struct ValueKind<T> {
    static constexpr Holds holds{Kind::Number};
    static T From(const Value& v) { return static_cast<T>(v.number); }
    static void To(Value& v, T t) { v.number = t, v.kind = Kind::Number; }
};
template <class T>
    requires std::is_enum_v<T>
struct ValueKind<T> {
    // The type lets Convert look up a value by its name; without it text passes as a long id or
    // not at all.
    static constexpr Holds holds{Kind::Integer, &typeOf<T>};
    static T From(const Value& v) { return static_cast<T>(v.integer); }
    static void To(Value& v, T t) { v.integer = static_cast<int64_t>(t), v.kind = Kind::Integer; }
};
template <>
struct ValueKind<LayerMask> {
    static constexpr Holds holds{Kind::Integer};
    // Keeps the low 32 bits, so 2147483648 and -2147483648 both give the mask with just its top
    // bit set.
    static LayerMask From(const Value& v) { return LayerMask{static_cast<int32_t>(v.integer)}; }
    static void To(Value& v, LayerMask t) { v.integer = t.value, v.kind = Kind::Integer; }
};

/// The kinds whose floats travel as they stand.
template <class T, Kind K>
struct FloatsKind {
    static constexpr Holds holds{K};
    static T From(const Value& v)
    {
        T t;
        // T has to consist of nothing but floats, four at most, in the order its kind expects.
        __builtin_memcpy(static_cast<void*>(&t), v.floats, sizeof t);
        return t;
    }
    // Floats beyond the size of T stay unset; FloatCount tells a reader how many count.
    static void To(Value& v, const T& t) { __builtin_memcpy(v.floats, static_cast<const void*>(&t), sizeof t), v.kind = K; }
};
template <>
struct ValueKind<Vector2> : FloatsKind<Vector2, Kind::Vector2> {};
template <>
struct ValueKind<Vector3> : FloatsKind<Vector3, Kind::Vector3> {};
template <>
struct ValueKind<Vector4> : FloatsKind<Vector4, Kind::Vector4> {};
template <>
struct ValueKind<Quaternion> : FloatsKind<Quaternion, Kind::Quaternion> {};
template <>
struct ValueKind<Color> : FloatsKind<Color, Kind::Color> {};
template <>
struct ValueKind<Rect> : FloatsKind<Rect, Kind::Vector4> {};

template <>
struct ValueKind<std::string_view> {
    static constexpr Holds holds{Kind::View};
    static std::string_view From(const Value& v) { return v.AsText(); }
    // Makes owned text, so the value may outlive t. The way back asks for a View instead, which
    // spares a copy.
    static void To(Value& v, std::string_view t) { new (&v.text) std::string(t), v.kind = Kind::Text; }
};
template <>
struct ValueKind<std::string> {
    static constexpr Holds holds{Kind::View};
    static std::string From(const Value& v) { return std::string(v.AsText()); }
    static void To(Value& v, std::string t) { new (&v.text) std::string(std::move(t)), v.kind = Kind::Text; }
};
template <>
struct ValueKind<const char*> {
    static constexpr Holds holds{Kind::View};
    // t mustn't be null, as std::string can't be built from it. There is no From: values are made
    // from C strings but not read as them.
    static void To(Value& v, const char* t) { new (&v.text) std::string(t), v.kind = Kind::Text; }
};
// For Value::Of with a literal, where T is deduced as an array.
template <size_t N>
struct ValueKind<char[N]> : ValueKind<const char*> {};

template <class T>
struct ValueKind<std::optional<T>> {
    static constexpr Holds holds = ValueKind<T>::holds;
    static std::optional<T> From(const Value& v)
    {
        return v.kind == Kind::None ? std::nullopt : std::optional<T>(ValueKind<T>::From(v));
    }
    static void To(Value& v, const std::optional<T>& t)
    {
        // An empty optional writes nothing, so a fresh Value stays None.
        if (t) ValueKind<T>::To(v, *t);
    }
};

template <class T>
struct ValueKind<T*> {  // `T` may be incomplete
    static constexpr Holds holds{Kind::Object, &typeOf<std::remove_const_t<T>>};
    // A cast from void* doesn't adjust the address, so the Referable has to lie at the very start
    // of the object.
    static T* From(const Value& v) { return static_cast<T*>(v.object); }
    static void To(Value& v, T* t) { v.object = const_cast<std::remove_const_t<T>*>(t), v.kind = Kind::Object; }
};
template <class T>
struct ValueKind<Ref<T>> {
    static constexpr Holds holds{Kind::Object, &typeOf<std::remove_const_t<T>>};
    static Ref<T> From(const Value& v) { return Ref<T>::FromUntyped(static_cast<Referable*>(v.object)); }
    // Stores the bare pointer; the value doesn't own the object.
    static void To(Value& v, const Ref<T>& t) { v.object = t.Untyped(), v.kind = Kind::Object; }
};
template <class T>
struct ValueKind<Held<T>> {
    static constexpr Holds holds{Kind::Shared, &typeOf<std::remove_const_t<T>>};
    static Held<T> From(const Value& v) { return Held<T>::FromUntyped(v.shared.Untyped()); }
    static void To(Value& v, const Held<T>& t)
    {
        // Builds a Held of its own in the union, which Release ends later.
        new (&v.shared) Held<Shared>(Held<Shared>::FromUntyped(t.Untyped())), v.kind = Kind::Shared;
    }
};
template <class E>
struct ValueKind<std::vector<E>> {
    static constexpr Holds holds{Kind::List, nullptr, &ValueKind<E>::holds};
    static std::vector<E> From(const Value& v)
    {
        std::vector<E> out;
        // Convert lets None through for a list; it reads as an empty vector.
        if (v.kind != Kind::List) return out;
        out.reserve(v.list->size());
        for (const Value& item : *v.list) out.push_back(item.template As<E>());
        return out;
    }
    static void To(Value& v, const std::vector<E>& t)
    {
        // The kind is set before the items are filled, so the list is freed if one of them throws.
        // The items start as None, as To needs.
        v.list = new std::vector<Value>(t.size()), v.kind = Kind::List;
        for (size_t i = 0; i < t.size(); ++i) ValueKind<E>::To((*v.list)[i], t[i]);
    }
};
template <>
struct ValueKind<Value> {  // whatever comes
    static constexpr Holds holds{Kind::None};
    static const Value& From(const Value& v) { return v; }
    // Assignment frees the old content first, and a view in t arrives as text.
    static void To(Value& v, const Value& t) { v = t; }
};

template <class R, class... A>
struct ValueKind<Callback<R(A...)>> {
    // The result comes first, then the parameters: a Callback of bool(int, float) gives Bool,
    // Integer, Number, with params 2.
    static constexpr Holds shape[] = {HoldsOf<R>(), HoldsOf<std::remove_cvref_t<A>>()...};
    static constexpr Holds holds{Kind::Script, nullptr, shape, true, false, sizeof...(A)};

    static Callback<R(A...)> From(const Value& v)
    {
        if (v.kind != Kind::Script || !v.script) return {};
        // A callback of this same signature that went out through To comes back as itself, with no
        // detour through Value. A handle of another signature isn't this Native and is called
        // through Invoke.
        if (auto* native = dynamic_cast<Native*>(v.script.Get())) return native->callback;
        return Scripted{v.script};
    }
    static void To(Value& v, const Callback<R(A...)>& t)
    {
        // An empty callback leaves the value None, which From turns back into an empty one.
        if (t) new (&v.script) Held<ScriptHandle>(Make<Native>(t)), v.kind = Kind::Script;
    }

private:
    struct Scripted {
        Held<ScriptHandle> script;

        R operator()(A... a) const
        {
            // One more than needed, so that the array isn't empty for a function without
            // parameters. Arguments go as copies, even for reference parameters.
            const Value args[sizeof...(A) + 1] = {Value::Of<std::remove_cvref_t<A>>(a)...};
            Value result;
            script->Invoke(args, sizeof...(A), result);
            // A function that gives back nothing yields a default R, not an exception.
            if constexpr (!std::is_void_v<R>) return result.kind == Kind::None ? R() : result.template As<R>();
        }
        friend bool operator==(const Scripted& a, const Scripted& b) { return a.script == b.script; }
    };
    struct Native : ScriptHandle {
        Callback<R(A...)> callback;
        explicit Native(const Callback<R(A...)>& callback) : callback(callback) {}
        void Invoke(const Value* args, int count, Value& result) override
        {
            Run(args, count, result, std::index_sequence_for<A...>{});
        }
        template <size_t... I>
        void Run(const Value* args, int count, Value& result, std::index_sequence<I...>)
        {
            // Stands before the calls that index args. Surplus arguments are ignored, and one of
            // the wrong kind throws from As.
            if (count < static_cast<int>(sizeof...(A))) throw std::invalid_argument("too few arguments");
            if constexpr (std::is_void_v<R>)
                callback(args[I].template As<std::remove_cvref_t<A>>()...);
            else
                result = Value::Of<R>(callback(args[I].template As<std::remove_cvref_t<A>>()...));
        }
    };
};

}
