#pragma once

#include "host/object/field_kinds.h"
#include "host/object/method_calls.h"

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
    /// Throws `std::logic_error` when two of the classes share a name or one saves a field that content can't hold.
    static void Check(std::span<const Type* const> types);
};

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
        Member& member = AddProperty(name, get, set, Access::Full);
        member.saved = true;
        SetField(member, field);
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
    static void SetField(Member& member, M C::* field)
    {
        member.field = &FieldsOf<std::remove_const_t<M>>::kind;
        member.offset = OffsetOf(static_cast<M T::*>(field));
    }
    template <class M, class C>
    Member& AddField(const char* name, M C::* field, Access access)
    {
        Member& member = TypeTable::Add(type, name, Member::Role::Field);
        member.access = access;
        SetField(member, field);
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
