#pragma once

#include "host/object/member.h"

#include <initializer_list>

namespace host
{

/// Where `TypeBuilder` puts what it is told.
class TypeTable
{
public:
    static void Register(Type& type, void (*describe)(Type&));
    static Member& Add(Type& type, const char* name, Member::Role role);
    static void Attribute(Type& type, const void* key, const void* value);
    static void Alias(Type& type, std::string_view name);
};

// ---- how fields are reached

template <class T>
struct FieldsOf {
    static void Get(const void* field, Value& value)
    {
        if constexpr (HasKind<T>)
            ValueKind<T>::To(value, *static_cast<const T*>(field));
        else if constexpr (std::is_base_of_v<Shared, T>)
            ValueKind<Held<T>>::To(value, Make<T>(*static_cast<const T*>(field)));
    }
    static void Set(void* field, const Value& value)
    {
        if constexpr (HasKind<T>)
            *static_cast<T*>(field) = value.As<T>();
        else if constexpr (std::is_base_of_v<Shared, T>)
            *static_cast<T*>(field) = *value.As<Held<T>>();
    }
    static void Copy(void* to, const void* from)
    {
        if constexpr (std::is_copy_assignable_v<T>) *static_cast<T*>(to) = *static_cast<const T*>(from);
    }
    static constexpr Holds HoldsIt()
    {
        if constexpr (HasKind<T>)
            return ValueKind<T>::holds;
        else if constexpr (std::is_base_of_v<Shared, T>)
            return ValueKind<Held<T>>::holds;
        else
            return {};
    }
    static constexpr FieldKind kind{HoldsIt(), sizeof(T), std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>,
                                    false,     &Get,      &Set,
                                    &Copy,     nullptr,   nullptr,
                                    nullptr,   nullptr,   HasKind<T> ? nullptr : &typeOf<T>};
};
/// References of all classes share one set of functions.
struct RefField {
    static void Get(const void* field, Value& value);
    static void Set(void* field, const Value& value);
    static void Copy(void* to, const void* from) { *static_cast<Ref<Object>*>(to) = *static_cast<const Ref<Object>*>(from); }
};
template <class T>
struct FieldsOf<Ref<T>> {
    static constexpr FieldKind kind{ValueKind<Ref<T>>::holds, sizeof(Ref<Object>), true,           true,
                                    &RefField::Get,           &RefField::Set,      &RefField::Copy};
};
template <class E>
struct FieldsOf<std::vector<E>> {
    using List = std::vector<E>;
    static void Get(const void* field, Value& value)
    {
        const List& list = *static_cast<const List*>(field);
        value.list = new std::vector<Value>(list.size()), value.kind = Kind::List;
        for (size_t i = 0; i < list.size(); ++i) {
            if constexpr (std::is_same_v<E, bool>)
                (*value.list)[i] = Value::Of<bool>(list[i]);
            else
                FieldsOf<E>::kind.get(&list[i], (*value.list)[i]);
        }
    }
    static void Set(void* field, const Value& value)
    {
        List& list = *static_cast<List*>(field);
        if (value.kind != Kind::List) throw std::invalid_argument("a list is expected");
        list.clear();
        list.resize(value.list->size());
        for (size_t i = 0; i < list.size(); ++i) {
            if constexpr (std::is_same_v<E, bool>)
                list[i] = (*value.list)[i].template As<bool>();
            else
                FieldsOf<E>::kind.set(&list[i], (*value.list)[i]);
        }
    }
    static void Copy(void* to, const void* from) { *static_cast<List*>(to) = *static_cast<const List*>(from); }
    static size_t Count(const void* list) { return static_cast<const List*>(list)->size(); }
    static void Resize(void* list, size_t count) { static_cast<List*>(list)->resize(count); }
    static void* At(void* list, size_t index)
    {
        if constexpr (std::is_same_v<E, bool>)
            return nullptr;  // reached as a whole only
        else
            return &(*static_cast<List*>(list))[index];
    }
    static constexpr FieldKind kind{{Kind::List, nullptr, &FieldsOf<E>::kind.holds},
                                    sizeof(List),
                                    false,
                                    false,
                                    &Get,
                                    &Set,
                                    &Copy,
                                    &FieldsOf<E>::kind,
                                    &Count,
                                    &Resize,
                                    &At};
};

template <class... A>
struct EventsOf {
    static int Add(void* event, const Value& listener)
    {
        return static_cast<Event<A...>*>(event)->Add(ValueKind<Callback<void(A...)>>::From(listener));
    }
    static void Remove(void* event, int id) { static_cast<Event<A...>*>(event)->Remove(id); }
    static constexpr EventKind kind{&Add, &Remove, &ValueKind<Callback<void(A...)>>::holds};
};

// ---- how methods are reached

/// A parameter: most come straight from their `Value`. Objects taken by reference must be there.
template <class A>
struct ParamKind : ValueKind<std::remove_cvref_t<A>> {
    static constexpr bool isOut = false;
};
template <class A>
    requires(!HasKind<std::remove_const_t<A>>)
struct ParamKind<A&> {
    static constexpr bool isOut = false;
    static constexpr Holds holds{Kind::Object, &typeOf<std::remove_const_t<A>>, nullptr, false};
    static A& From(const Value& v) { return *static_cast<A*>(v.object); }
};
template <class A>
    requires(HasKind<A> && !std::is_const_v<A>)
struct ParamKind<A&> {  // comes back as a further result
    static constexpr bool isOut = true;
    static constexpr Holds holds{ValueKind<A>::holds.kind, ValueKind<A>::holds.type, ValueKind<A>::holds.element, true, true};
    struct Local {
        const Value& value;
        A a;
        operator A&() { return a; }
        ~Local() { const_cast<Value&>(value) = Value::Of<A>(a); }
    };
    static Local From(const Value& v) { return {v, v.kind == Kind::None ? A() : ValueKind<A>::From(v)}; }
};
template <class R>
struct ResultKind : ValueKind<std::remove_cvref_t<R>> {};
template <class R>
    requires(!HasKind<std::remove_cv_t<R>>)
struct ResultKind<R&> {  // an object by reference
    static constexpr Holds holds{Kind::Object, &typeOf<std::remove_const_t<R>>};
    static void To(Value& v, R& r) { ValueKind<R*>::To(v, &r); }
};
template <class R>
    requires(std::is_class_v<R> && !HasKind<R>)
struct ResultKind<R> {  // a record by value: scripts get one of their own
    static constexpr Holds holds{Kind::Shared, &typeOf<R>};
    static void To(Value& v, R&& r) { ValueKind<Held<R>>::To(v, Make<R>(std::move(r))); }
};

template <class... A>
inline constexpr Holds paramTable[sizeof...(A) + 1] = {ParamKind<A>::holds...};
template <class R, class... A>
inline constexpr Signature signatureOf{ResultKind<R>::holds, paramTable<A...>, sizeof...(A)};

template <class F, class C, class R, class... A>
struct Thunk {
    static_assert(sizeof...(A) <= 12);

    template <size_t... I>
    static R Run(F f, C* self, const Value* args, std::index_sequence<I...>)
    {
        if constexpr (std::is_member_function_pointer_v<F>)
            return (self->*f)(ParamKind<A>::From(args[I])...);
        else if constexpr (std::is_void_v<C>)
            return f(ParamKind<A>::From(args[I])...);
        else
            return f(*self, ParamKind<A>::From(args[I])...);
    }
    static void Call(const void* target, void* self, const Value* args, Value& result)
    {
        const F f = *static_cast<const F*>(target);
        if constexpr (std::is_void_v<R>)
            Run(f, static_cast<C*>(self), args, std::index_sequence_for<A...>{});
        else
            ResultKind<R>::To(result, Run(f, static_cast<C*>(self), args, std::index_sequence_for<A...>{}));
    }
};

/// Chooses one of several methods of the same name: `Overload<void(float)>(&Lamp::Turn)`.
template <class S>
struct OverloadOf;
template <class R, class... A>
struct OverloadOf<R(A...)> {
    template <class C>
    constexpr auto operator()(R (C::*f)(A...)) const
    {
        return f;
    }
    template <class C>
    constexpr auto operator()(R (C::*f)(A...) const) const
    {
        return f;
    }
    constexpr auto operator()(R (*f)(A...)) const { return f; }
};
template <class S>
inline constexpr OverloadOf<S> Overload;

// ---- describing

/// Fills the description of `T`, inside its `Describe`.
template <class T>
class TypeBuilder
{
public:
    explicit TypeBuilder(Type& type) : type(type) {}

    TypeBuilder& Name(const char* name)
    {
        type.name = name;
        return *this;
    }
    template <class B>
    TypeBuilder& Base()
    {
        static_assert(std::is_base_of_v<B, T>);
        T* const probe = reinterpret_cast<T*>(uintptr_t(0x10000));
        if (static_cast<void*>(static_cast<B*>(probe)) != probe) throw std::logic_error("the described base comes first");
        type.base = &TypeOf<B>();
        return *this;
    }
    TypeBuilder& Alias(std::string_view name)
    {
        TypeTable::Alias(type, name);
        return *this;
    }
    template <class A>
    TypeBuilder& Attribute(A value)
    {
        TypeTable::Attribute(type, &Type::attributeKey<A>, new A(std::move(value)));
        return *this;
    }
    TypeBuilder& RunsWhileEditing()
    {
        type.runsWhileEditing = true;
        return *this;
    }

    /// Comes with assets and is copied when cloned; scripts see it too.
    template <Access access = Access::Full, class F>
    void Saved(const char* name, F field)
    {
        AddField(name, field, access).saved = true;
    }
    template <Access access = Access::Full, class F>
    void Field(const char* name, F field)
    {
        AddField(name, field, access);
    }
    template <Access access = Access::Full, class G, class S>
    void Property(const char* name, G get, S set)
    {
        AddProperty(name, get, set, access);
    }
    /// A computed value that comes with content: the setter gets it at loading, the getter's answer is copied.
    template <Access access = Access::Full, class G, class S>
    void SavedProperty(const char* name, G get, S set)
    {
        AddProperty(name, get, set, access).saved = true;
    }
    /// One that is kept in a field: content and copies fill that as it stands, all others go through the functions.
    template <class F, class G, class S>
    void SavedProperty(const char* name, F field, G get, S set)
    {
        AddProperty(name, get, set, Access::Full);
        AddField(name, field, Access::None).saved = true;
    }
    template <Access access = Access::Full, class F>
    void Method(const char* name, F method, std::initializer_list<Value> defaults = {})
    {
        Member& member = TypeTable::Add(type, name, Member::Role::Method);
        member.access = access;
        SetCall(member, method);
        if (defaults.size())
            member.defaults = {std::copy(defaults.begin(), defaults.end(), new Value[defaults.size()]) - defaults.size(),
                               defaults.size()};
    }
    template <class... A>
    void Constructor()
    {
        Member& member = TypeTable::Add(type, "New", Member::Role::Constructor);
        member.isStatic = true;
        if constexpr (std::is_base_of_v<Object, T>)
            SetCall(member, +[](A... a) -> Ref<T> { return New<T>(static_cast<A&&>(a)...); });
        else
            SetCall(member, +[](A... a) -> Held<T> { return Make<T>(static_cast<A&&>(a)...); });
    }
    template <Access access = Access::Full, class C, class... A>
    void Event(const char* name, host::Event<A...> C::* event)
    {
        Member& member = TypeTable::Add(type, name, Member::Role::Event);
        member.access = access;
        member.event = &EventsOf<A...>::kind;
        member.offset = OffsetOf(static_cast<host::Event<A...> T::*>(event));
    }
    template <Access access = Access::Full, class... A>
    void Event(const char* name, host::Event<A...>* event)
    {
        Member& member = TypeTable::Add(type, name, Member::Role::Event);
        member.access = access;
        member.event = &EventsOf<A...>::kind;
        member.isStatic = true;
        member.address = event;
    }
    template <class V>
    void Constant(const char* name, V value)
    {
        Member& member = TypeTable::Add(type, name, Member::Role::Constant);
        member.isStatic = true;
        member.constant = Value::Of(value);
    }

private:
    template <class F>
    static ptrdiff_t OffsetOf(F field)
    {
        return __builtin_bit_cast(ptrdiff_t, field);
    }
    template <class M, class C>
    Member& AddField(const char* name, M C::* field, Access access)
    {
        Member& member = TypeTable::Add(type, name, Member::Role::Field);
        member.access = access;
        member.field = &FieldsOf<std::remove_const_t<M>>::kind;
        member.offset = OffsetOf(static_cast<M T::*>(field));
        return member;
    }
    template <class M>
    Member& AddField(const char* name, M* field, Access access)
    {
        Member& member = TypeTable::Add(type, name, Member::Role::Field);
        member.access = access;
        member.field = &FieldsOf<std::remove_const_t<M>>::kind;
        member.isStatic = true;
        member.address = const_cast<std::remove_const_t<M>*>(field);
        return member;
    }
    template <class G, class S>
    Member& AddProperty(const char* name, G get, S set, Access access)
    {
        Member& member = TypeTable::Add(type, name, Member::Role::Property);
        uint8_t possible = 0;
        if constexpr (!std::is_null_pointer_v<G>) SetCall(member, get), possible |= 1;
        if constexpr (!std::is_null_pointer_v<S>) {
            Member setter;
            SetCall(setter, set);
            member.set = setter.call;
            member.setSignature = setter.signature;
            member.isStatic = setter.isStatic;
            __builtin_memcpy(member.setTarget, setter.target, sizeof setter.target);
            possible |= 2;
        }
        member.access = static_cast<Access>(static_cast<uint8_t>(access) & possible);
        return member;
    }

    template <class F, class C, class R, class... A>
    static void Put(Member& member, F f)
    {
        static_assert(sizeof(F) <= sizeof member.target);
        new (member.target) F(f);
        member.signature = &signatureOf<R, A...>;
        member.call = &Thunk<F, C, R, A...>::Call;
        member.isStatic = std::is_void_v<C>;
    }
    template <class C, class R, class... A>
    static void SetCall(Member& member, R (C::*f)(A...))
    {
        using F = R (T::*)(A...);
        Put<F, T, R, A...>(member, static_cast<F>(f));
    }
    template <class C, class R, class... A>
    static void SetCall(Member& member, R (C::*f)(A...) const)
    {
        using F = R (T::*)(A...) const;
        Put<F, T, R, A...>(member, static_cast<F>(f));
    }
    template <class R, class... A>
    static void SetCall(Member& member, R (*f)(A...))
    {
        Put<decltype(f), void, R, A...>(member, f);
    }
    template <class L>
        requires std::is_class_v<L>
    static void SetCall(Member& member, L lambda)  // without captures; an instance's when it takes one first
    {
        SetLambda(member, +lambda);
    }
    template <class R, class C, class... A>
        requires std::is_same_v<std::remove_const_t<C>, T>
    static void SetLambda(Member& member, R (*f)(C&, A...))
    {
        Put<decltype(f), T, R, A...>(member, f);
    }
    template <class R, class... A>
    static void SetLambda(Member& member, R (*f)(A...))
    {
        SetCall(member, f);
    }

    Type& type;
};

template <class T>
struct Describer {
    static Referable* Create()
    {
        T* object = new T;
        BeginObject(*object);
        return object;
    }
    static void Run(Type& type)
    {
        TypeBuilder<T> builder(type);
        if constexpr (std::is_enum_v<T>) {
            Describe(builder);
        } else {
            type.size = sizeof(T);
            type.hooks = HookMask<T>();
            type.isAbstract = std::is_abstract_v<T>;
            if constexpr (std::is_base_of_v<Referable, T> && std::is_default_constructible_v<T>) type.create = &Create;
            if constexpr (requires { T::Describe(builder); })
                T::Describe(builder);
            else
                Describe(builder);
        }
    }
};

/// Makes the descriptions of classes known. One static object of it stands at the end of their .cpp file.
template <class... T>
struct Registered {
    Registered() { (TypeTable::Register(typeOf<T>, &Describer<T>::Run), ...); }
};

}
