#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/describe.h"
#include "host/scene/component.h"
#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen::GUIs
{

/// A component that is dragged and tells the scripts its values: at the begin, at each step and at the end.
template <class... Values>
class DragReporter : public Component, public IClear, public IBeginDrag, public IDrag, public IEndDrag
{
public:
    using Report = Callback<void(Values...)>;
    Report actionChanged, actionBeginChange, actionEndChange;

    void OnBeginDrag(PointerEvent& event) override { Step(DragStep::Begin, event, actionBeginChange); }
    void OnDrag(PointerEvent& event) override { Step(DragStep::Move, event, actionChanged); }
    void OnEndDrag(PointerEvent& event) override { Step(DragStep::End, event, actionEndChange); }
    void OnClear() override { actionChanged = actionBeginChange = actionEndChange = nullptr; }

protected:
    void OnDestroy() override { OnClear(); }
    virtual void Follow(DragStep step, const PointerEvent& event, const Report& report) = 0;

    template <class T>
    static void DescribeReports(TypeBuilder<T>& t)
    {
        t.template Field<Access::Write>("actionChanged", &DragReporter::actionChanged);
        t.template Field<Access::Write>("actionBeginChange", &DragReporter::actionBeginChange);
        t.template Field<Access::Write>("actionEndChange", &DragReporter::actionEndChange);
    }

private:
    void Step(DragStep step, PointerEvent& event, const Report& report)
    {
        if (finger.Follows(step, event)) Follow(step, event, report);
    }

    FirstFinger finger{this};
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

    static void Describe(TypeBuilder<LimitPositionDrag>& t);

protected:
    void Start() override { limitOffset = screenCenter(); }
    void Follow(DragStep step, const PointerEvent& event, const Report& report) override;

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

    static void Describe(TypeBuilder<LimitRotateScaleDrag>& t);

protected:
    void Start() override;
    void Follow(DragStep step, const PointerEvent& event, const Report& report) override;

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

    static void Describe(TypeBuilder<RectangleHandleLocator>& t);

protected:
    void Follow(DragStep step, const PointerEvent& event, const Report& report) override;

private:
    Rect area() const;  // empty without a rectangle
};

}
