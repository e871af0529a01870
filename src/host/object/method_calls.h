/*
 * Lets functions of different signatures be called in one form, with an array of `Value` in and
 * one `Value` out. `ParamKind` and `ResultKind` tell for a C++ type what its value may hold and
 * how it is converted, and `signatureOf` gathers this in constant tables. `Thunk::Call` has the
 * form of `Member::Function`: it takes the function from `target`, and `Run` unpacks the
 * arguments.
 */
#pragma once

#include "host/object/member.h"

// How described methods are called with values instead of arguments.

namespace host
{

/// A parameter: most come straight from their `Value`. Objects taken by reference must be there.
template <class A>
struct ParamKind : ValueKind<std::remove_cvref_t<A>> {};
template <class A>
    requires(!HasKind<std::remove_const_t<A>>)
struct ParamKind<A&> {
    static constexpr Holds holds{Kind::Object, &typeOf<std::remove_const_t<A>>, nullptr, false};
    static A& From(const Value& v) { return *static_cast<A*>(v.object); }
};
template <class A>
    requires(HasKind<A> && !std::is_const_v<A>)
struct ParamKind<A&> {  // comes back as a further result
    static constexpr Holds holds{ValueKind<A>::holds.kind, ValueKind<A>::holds.type, ValueKind<A>::holds.element, true, true};
    struct Local {
        const Value& value;
        A a;
        operator A&() { return a; }
        // Runs after the function has returned, at the end of the calling expression: an `int&`
        // that came in as 3 and was set to 4 leaves 4 in `args`. The values there must therefore
        // be writable.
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

// One entry more than there are parameters, since an array can't be empty; `signatureOf` gives the
// true count.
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
        // `C` is void for a function without an object. A free function that has one takes it as
        // its first argument.
        if constexpr (std::is_member_function_pointer_v<F>)
            return (self->*f)(ParamKind<A>::From(args[I])...);
        else if constexpr (std::is_void_v<C>)
            return f(ParamKind<A>::From(args[I])...);
        else
            return f(*self, ParamKind<A>::From(args[I])...);
    }
    static void Call(const void* target, void* self, const Value* args, Value& result)
    {
        // `target` must hold exactly an `F`, and `self` must point to the `C` itself: casts from
        // `void*` neither check nor adjust.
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
// A const and a non-const method with the same parameters and result both match, which makes the
// call ambiguous.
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

}
