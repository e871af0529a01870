#pragma once

#include "host/maths/values.h"
#include "host/scene/rect_transform.h"

namespace host
{

struct AnimatedProperty;
class Camera;
class Canvas;
class CanvasGroup;
class Graphic;
class GraphicMask;
class Material;
class RectMask;
class VertexStream;

/// What a component asks of the layout around it, along one axis. -1 is no opinion.
struct SizeHint {
    float minimum = -1, preferred = -1, flexible = -1;
    int priority = 0;  // the highest one counts; among equal ones the largest size
};

/// Where a graphic stands in the interface.
struct CanvasPlace {
    Canvas* canvas = nullptr;            // the nearest
    Canvas* layer = nullptr;             // the one that draws it: the nearest with an order of its own
    const CanvasGroup* group = nullptr;  // what fades it
    const RectMask* clip = nullptr;
    int masks = 0;                       // how many `GraphicMask`s are above
    const GraphicMask* shape = nullptr;  // the one whose shape it draws
};

/// The steps of `CanvasUpdates` that a queued component takes part in.
enum class CanvasStep : uint8_t { PreLayout, Layout, PostLayout, Graphic };

/// A component of the interface. Its object has a rectangle. All functions below are empty until a class overrides them, and
/// the notifications reach disabled components on active objects too. Axis 0 is the horizontal one, 1 the vertical.
class UiComponent : public Component
{
public:
    RectTransform& rectTransform() const { return static_cast<RectTransform&>(transform()); }
    bool IsActive() const { return IsActiveAndEnabled(); }

    // layout
    virtual void UpdateSizeHint(int axis) {}  // after all below have done it
    virtual SizeHint sizeHint(int axis) { return {}; }
    virtual void FitSize(int axis) {}  // sets the size of its own rectangle
    virtual void ArrangeChildren(int axis) {}

    // queued by `CanvasUpdates`
    virtual void Rebuild(CanvasStep step) {}

    /// False where it keeps pointers away from its object and all below.
    virtual bool IsHitAt(Vector2 screen, const Camera* camera) { return true; }
    // changes of the graphic on the same object
    virtual void ModifyMesh(VertexStream& mesh) {}

    template <class T>
    static constexpr uint64_t HooksOf();

    static void Describe(TypeBuilder<UiComponent>& t);

protected:
    virtual void OnCanvasHierarchyChanged() {}  // another canvas above, or none
    virtual void OnCanvasGroupChanged() {}      // a group above allows or forbids input
    virtual void OnAnimationApplied() {}        // an animation has written its fields
    /// What it is to the graphic on its object and to those below.
    virtual void Surround(CanvasPlace& own, CanvasPlace& below) const {}

    void OnAttached() override;  // sees to the rectangle
    /// Tells the other components on its object and below that something around them has changed.
    void NotifyBelow(uint64_t hook, void (UiComponent::*notification)()) const;

private:
    friend struct AnimatedProperty;
    friend class Canvas;
    friend class CanvasGroup;
    friend class CanvasUpdates;

    uint8_t queued = 0;  // bits of `CanvasUpdates`
};

template <class T>
constexpr uint64_t UiComponent::HooksOf()
{
    using Hook = void (UiComponent::*)();
    using Step = void (UiComponent::*)(int);
    uint64_t mask = Component::HooksOf<T>();
    if (!requires { requires std::is_same_v<decltype(&T::OnCanvasHierarchyChanged), Hook>; })
        mask |= Hooks::OnCanvasHierarchyChanged;
    if (!requires { requires std::is_same_v<decltype(&T::OnCanvasGroupChanged), Hook>; }) mask |= Hooks::OnCanvasGroupChanged;
    if (!requires { requires std::is_same_v<decltype(&T::OnAnimationApplied), Hook>; }) mask |= Hooks::OnAnimationApplied;
    if (!requires { requires std::is_same_v<decltype(&T::Surround), decltype(&UiComponent::Surround)>; }) mask |= Hooks::Surround;
    if (!requires { requires std::is_same_v<decltype(&T::IsHitAt), decltype(&UiComponent::IsHitAt)>; }) mask |= Hooks::IsHitAt;
    if (!requires { requires std::is_same_v<decltype(&T::ModifyMesh), decltype(&UiComponent::ModifyMesh)>; })
        mask |= Hooks::ModifyMesh;
    if (!requires { requires std::is_same_v<decltype(&T::sizeHint), decltype(&UiComponent::sizeHint)>; }) mask |= Hooks::SizeHint;
    if (!requires { requires std::is_same_v<decltype(&T::UpdateSizeHint), Step>; }) mask |= Hooks::SizeHint;
    if (!requires { requires std::is_same_v<decltype(&T::FitSize), Step>; }) mask |= Hooks::FitSize;
    if (!requires { requires std::is_same_v<decltype(&T::ArrangeChildren), Step>; }) mask |= Hooks::ArrangeChildren;
    if (std::is_base_of_v<Graphic, T>) mask |= Hooks::Graphic;
    return mask;
}

}
