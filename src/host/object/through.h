#pragma once

#include <functional>
#include <type_traits>
#include <utility>

namespace host
{

template <class Method>
struct PassedOn;

template <class R, class C, class... A>
struct PassedOn<R (C::*)(A...)> {
    template <class Owner, auto part, auto method>
    static R Call(Owner& owner, A... arguments)
    {
        auto&& one = std::invoke(part, owner);
        if constexpr (std::is_class_v<std::remove_cvref_t<decltype(one)>> &&
                      std::is_base_of_v<C, std::remove_cvref_t<decltype(one)>>) {
            return std::invoke(method, one, std::forward<A>(arguments)...);
        } else {
            if (!one) return R();
            return std::invoke(method, *one, std::forward<A>(arguments)...);
        }
    }
    template <class Owner, auto part, auto method>
    static constexpr auto For()
    {
        return [](Owner& owner, A... arguments) -> R { return Call<Owner, part, method>(owner, std::forward<A>(arguments)...); };
    }
};
template <class R, class C, class... A>
struct PassedOn<R (C::*)(A...) const> : PassedOn<R (C::*)(A...)> {};

template <class R, class... A>
struct PassedOn<R (*)(A...)> {
    template <class Owner, auto function>
    static constexpr auto For()
    {
        return [](Owner&, A... arguments) -> R { return function(std::forward<A>(arguments)...); };
    }
};

template <class Member>
struct OwnerOf;
template <class M, class C>
struct OwnerOf<M C::*> {
    using Type = C;
};

/// For `Describe`: a method that merely passes the call on. `part` is a field or accessor of the described class; without the
/// part the answer is the default.
///     t.Method("SetFollowBone", Through<&CameraManager::cameraView, &CameraView::SetFollowBone>());
template <auto part, auto method>
constexpr auto Through()
{
    return PassedOn<decltype(method)>::template For<typename OwnerOf<decltype(part)>::Type, part, method>();
}
/// The same for a static function.
///     t.Method("GuestBind", Through<HubSdkManager, &RerE3d::krGuestBind>());
template <class Owner, auto function>
constexpr auto Through()
{
    return PassedOn<decltype(function)>::template For<Owner, function>();
}

}
