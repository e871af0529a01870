#pragma once

#include <cstdint>
#include <type_traits>

namespace host
{

/// The functions of a component that the host calls by itself, one bit for each that its class overrides.
/// Other folders add theirs from `Free` on, in a `HooksOf` of their own base class.
struct Hooks {
    static constexpr uint64_t Awake = 1 << 0, OnEnable = 1 << 1, OnDisable = 1 << 2, OnDestroy = 1 << 3, Start = 1 << 4,
                              FixedUpdate = 1 << 5, Update = 1 << 6, LateUpdate = 1 << 7, OnApplicationPause = 1 << 8,
                              OnApplicationFocus = 1 << 9, OnApplicationQuit = 1 << 10, OnParentChanged = 1 << 11,
                              OnRectDimensionsChanged = 1 << 12, OnChildrenChanged = 1 << 13;
    static constexpr uint64_t Routines = 1 << 15;  // no function: the component has begun routines, which end with its activity
    static constexpr uint64_t OnPreCull = 1 << 16, OnPreRender = 1 << 17, OnPostRender = 1 << 18, OnWillRenderObject = 1 << 19,
                              OnBecameVisible = 1 << 20, OnBecameInvisible = 1 << 21;
    static constexpr uint64_t OnGui = 1 << 22;
    // of interface components (ui/ui_component.h)
    static constexpr uint64_t OnCanvasHierarchyChanged = 1 << 23, OnCanvasGroupChanged = 1 << 24, OnAnimationApplied = 1 << 25,
                              Surround = 1 << 26, IsHitAt = 1 << 27, ModifyMesh = 1 << 28, SizeHint = 1 << 29, FitSize = 1 << 30,
                              ArrangeChildren = 1ull << 31;
    static constexpr uint64_t Graphic = 1ull << 32;  // no function: the component is one
    // one for each interface of `EventHandlers`
    static constexpr int FirstHandler = 33;
    static constexpr int Free = 48;
    static constexpr uint64_t Handlers = (1ull << Free) - (1ull << FirstHandler);

    static constexpr uint64_t Passes = Start | FixedUpdate | Update | LateUpdate | OnGui;
    static constexpr uint64_t LifeCycle =
        Awake | OnEnable | OnDisable | OnDestroy | Passes | Routines | Handlers;  // those that follow activity
};

/// The small interfaces through which events of pointers and keys reach components of any kind: ui/event_handlers.h.
template <class... I>
struct Interfaces {};
using EventHandlers = Interfaces<class IPointerEnter, class IPointerExit, class IPointerDown, class IPointerUp,
                                 class IPointerClick, class IPotentialDrag, class IBeginDrag, class IDrag, class IEndDrag,
                                 class IDrop, class IScroll, class ISelect, class IDeselect, class ISubmit, class ICancel>;

/// The hooks of those interfaces that `T` has or is.
template <class T, class... I>
constexpr uint64_t HandlersIn(Interfaces<I...>)
{
    uint64_t bit = uint64_t(1) << Hooks::FirstHandler, mask = 0;
    ((mask |= std::is_base_of_v<I, T> ? bit : 0, bit <<= 1), ...);
    return mask;
}

}
