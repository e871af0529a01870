#pragma once

namespace host
{

class PointerEvent;

// What a component implements to receive events of pointers and keys. Components of the client call one another's functions
// too, so none may assume that the event system did. They are listed in scene/component.h.

class IPointerEnter
{
public:
    virtual void OnPointerEnter(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IPointerEnter::OnPointerEnter;
};
class IPointerExit
{
public:
    virtual void OnPointerExit(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IPointerExit::OnPointerExit;
};
class IPointerDown
{
public:
    virtual void OnPointerDown(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IPointerDown::OnPointerDown;
};
class IPointerUp
{
public:
    virtual void OnPointerUp(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IPointerUp::OnPointerUp;
};
class IPointerClick
{
public:
    virtual void OnPointerClick(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IPointerClick::OnPointerClick;
};

/// A press on something that could be dragged.
class IPotentialDrag
{
public:
    virtual void OnPotentialDrag(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IPotentialDrag::OnPotentialDrag;
};
class IBeginDrag
{
public:
    virtual void OnBeginDrag(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IBeginDrag::OnBeginDrag;
};
/// Only what has this one can be dragged.
class IDrag
{
public:
    virtual void OnDrag(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IDrag::OnDrag;
};
class IEndDrag
{
public:
    virtual void OnEndDrag(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IEndDrag::OnEndDrag;
};
/// Something else was dropped here.
class IDrop
{
public:
    virtual void OnDrop(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IDrop::OnDrop;
};
class IScroll
{
public:
    virtual void OnScroll(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IScroll::OnScroll;
};

class ISelect
{
public:
    virtual void OnSelect(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &ISelect::OnSelect;
};
class IDeselect
{
public:
    virtual void OnDeselect(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &IDeselect::OnDeselect;
};
// Return and Escape, to what is selected
class ISubmit
{
public:
    virtual void OnSubmit(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &ISubmit::OnSubmit;
};
class ICancel
{
public:
    virtual void OnCancel(PointerEvent& event) = 0;
    static constexpr auto handlerFunction = &ICancel::OnCancel;
};

}
