#pragma once

#include "host/object/ref.h"

#include <tuple>

namespace host
{

template <class F>
class Callback;

/// The type of every callback field. It is called without a test: an empty one does nothing and returns the default.
/// It may be cleared, replaced or destroyed from inside its own call.
template <class R, class... A>
class Callback<R(A...)>
{
public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    template <class F>
        requires(!std::is_same_v<std::remove_cvref_t<F>, Callback> && std::is_invocable_r_v<R, F&, A...>)
    Callback(F function) : function(new Of<F>(std::move(function)))
    {}
    Callback(const Callback& other) : function(other.function)
    {
        if (function) ++function->users;
    }
    Callback(Callback&& other) noexcept : function(std::exchange(other.function, nullptr)) {}
    ~Callback()
    {
        if (function && --function->users == 0) delete function;
    }
    Callback& operator=(Callback other) noexcept
    {
        std::swap(function, other.function);
        return *this;
    }

    /// True while it is set and what it calls has not ended.
    explicit operator bool() const { return function && function->IsAlive(); }

    /// Whether both call the same method of the same object, or the same function of the scripts. With captures or values
    /// of their own they are equal only to their copies.
    friend bool operator==(const Callback& a, const Callback& b)
    {
        return a.function == b.function || (a.function && b.function && a.function->Equals(*b.function));
    }

    R operator()(A... args) const
    {
        if (!*this) return Nothing();
        const Callback keep = *this;
        return keep.function->Run(static_cast<A&&>(args)...);
    }

private:
    struct Function {
        int users = 1;
        virtual ~Function() = default;
        virtual bool IsAlive() const = 0;
        virtual bool Equals(const Function& other) const = 0;
        virtual R Run(A... args) = 0;
    };
    template <class F>
    struct Of final : Function {
        F f;
        explicit Of(F&& f) : f(std::move(f)) {}
        bool IsAlive() const override
        {
            if constexpr (requires { f.IsAlive(); })
                return f.IsAlive();
            else
                return true;
        }
        bool Equals(const Function& other) const override
        {
            if constexpr (requires { f == f; }) {
                const Of* const same = dynamic_cast<const Of*>(&other);
                return same && f == same->f;
            } else {
                return false;
            }
        }
        R Run(A... args) override { return static_cast<R>(f(static_cast<A&&>(args)...)); }
    };

    static R Nothing()
    {
        if constexpr (std::is_reference_v<R>)
            ThrowMissing(0, 0);
        else
            return R();
    }

    Function* function = nullptr;
};

/// What `Call` makes: a method of an object that it does not keep alive, with the first arguments given already.
template <class T, class M, class... B>
struct BoundCall {
    Ref<T> owner;
    M method;
    std::tuple<B...> bound;

    bool IsAlive() const { return static_cast<bool>(owner); }
    friend bool operator==(const BoundCall& a, const BoundCall& b)
        requires(sizeof...(B) == 0)
    {
        return a.owner == b.owner && a.method == b.method;
    }

    template <class... A>
    auto operator()(A&&... args) -> decltype((std::declval<T&>().*method)(std::declval<B&>()..., std::forward<A>(args)...))
    {
        T& object = *owner;
        return std::apply([&](B&... b) -> decltype(auto) { return (object.*method)(b..., std::forward<A>(args)...); }, bound);
    }
};

/// `onLevel = Call(this, &LampView::SetLevel)` does nothing once the view has ended.
template <class T, class C, class F, class... B>
    requires std::is_convertible_v<T*, C*>
BoundCall<C, F C::*, std::decay_t<B>...> Call(T* owner, F C::* method, B&&... first)
{
    return {Ref<C>(owner), method, {std::forward<B>(first)...}};
}

}
