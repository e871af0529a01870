#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/describe.h"
#include "host/scene/component.h"
#include "host/ui/events/event_handlers.h"
#include "host/ui/events/pointer_event.h"
#include "ui/framework/i_clear.h"

namespace Draxen::GUIs
{

/// A component that is dragged and tells the scripts its values: at the begin, at each step and at the end.
template <class... Values>
class DragReporter : public Component, public IClear, public IBeginDrag, public IDrag, public IEndDrag
{
public:
    using Report = Callback<void(Values...)>;
    Report actionChanged, actionBeginChange, actionEndChange;

    void OnClear() override { actionChanged = actionBeginChange = actionEndChange = nullptr; }

protected:
    void OnDestroy() override { OnClear(); }

    template <class T>
    static void DescribeReports(TypeBuilder<T>& t)
    {
        t.template Field<Access::Write>("actionChanged", &DragReporter::actionChanged);
        t.template Field<Access::Write>("actionBeginChange", &DragReporter::actionBeginChange);
        t.template Field<Access::Write>("actionEndChange", &DragReporter::actionEndChange);
    }
};

/// Moves an element about the screen. It reports the element's local position in halves of the screen's size.
class LimitPositionDrag : public DragReporter<Vector2>
{
public:
    Ref<RectTransform> target;

    Vector2 GetScreenPosition() const { return mousePos; }  // of the last drag
    void SetScreenPosition(Vector2 screenPos);
    Vector2 GetNormalizeOffsetPosition() const;
    void SetNormalizeOffsetPosition(Vector2 normalize) { ProcessMove(NormalizeToLocal(normalize)); }

    void ProcessMove(Vector2 local);
    static Vector2 screenCenter();
    Vector2 NormalizeToLocal(Vector2 normalize) const { return Vector2::Scale(normalize, limitOffset); }
    Vector2 LocalToNormalize(Vector2 local) const { return {local.x / limitOffset.x, local.y / limitOffset.y}; }

    void OnBeginDrag(PointerEvent&) override { actionBeginChange(GetNormalizeOffsetPosition()); }
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent&) override { actionEndChange(GetNormalizeOffsetPosition()); }

    static void Describe(TypeBuilder<LimitPositionDrag>& t);

protected:
    void Start() override { limitOffset = screenCenter(); }

private:
    Vector2 limitOffset = screenCenter();
    Vector2 mousePos;
};

/// Turns and scales an element by a handle. It reports the clockwise degrees, and the scale from 0 to 1 between its limits.
class LimitRotateScaleDrag : public DragReporter<float, float>
{
public:
    Ref<RectTransform> target, center, dragScalePoint;
    float minScale = 0.8f, maxScale = 1.3f;
    float standardScale = 1;  // multiplies both

    float GetNormalizeRotate() const;  // 360 for one that isn't turned
    void SetNormalizeRotate(float normalize);
    float GetNormalizeScale() const;
    void SetNormalizeScale(float normalize);
    void SetStandardScale(float scale) { standardScale = scale; }

    void ProcessRotate(const PointerEvent& event);
    void ProcessScale(const PointerEvent& event);

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent&) override { actionEndChange(GetNormalizeRotate(), GetNormalizeScale()); }

    static void Describe(TypeBuilder<LimitRotateScaleDrag>& t);

protected:
    void Start() override;

private:
    Vector3 FromCenter(const PointerEvent& event) const;

    float originSize = 1;  // half the target's diagonal
    Vector2 pressedVector;
    Quaternion pressedRotation;
};

/// A pad with a handle. It reports the handle's place from (-1, -1) at its lower left to (1, 1) at its upper right.
class RectangleHandleLocator : public DragReporter<Vector2>
{
public:
    Ref<Transform> handleTransform;

    void SetHandlePos(Vector2 normalizePos) { UpdateHandlePosition(NormalizeToLocal(normalizePos)); }  // reports nothing
    void UpdateHandlePosition(Vector2 localPos);
    Vector2 NormalizeToLocal(Vector2 normalize) const;
    Vector2 LocalToNormalize(Vector2 local) const;

    void OnBeginDrag(PointerEvent& event) override { Follow(event, actionBeginChange); }
    void OnDrag(PointerEvent& event) override { Follow(event, actionChanged); }
    void OnEndDrag(PointerEvent& event) override { Follow(event, actionEndChange); }

    static void Describe(TypeBuilder<RectangleHandleLocator>& t);

private:
    Rect area() const;  // empty without a rectangle
    void Follow(const PointerEvent& event, const Report& report);
};

}
