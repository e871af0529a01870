#pragma once

#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

/// Turns objects so that their x axis points away from the pointer.
class UIRotateByDragComponent : public Component, public IBeginDrag, public IDrag, public IEndDrag, public IClear
{
public:
    Callback<void(float)> onRotateChanged;  // a fraction of a full turn
    Callback<void()> actionBeginChange, actionEndChange;

    void SetTarget(Transform* target);
    void SetRotate(float angle) {}  // scripts still call it
    void OnClear() override;
    void OnBeginDrag(PointerEvent& event) override { finger.Tell(DragStep::Begin, event, actionBeginChange); }
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override { finger.Tell(DragStep::End, event, actionEndChange); }

    static void Describe(TypeBuilder<UIRotateByDragComponent>& t);

protected:
    void OnDestroy() override { OnClear(); }

private:
    float AngleBeside(const Transform& target) const;      // of the way from this handle, as seen from the target
    float Turn(Transform& target, Vector2 pointer) const;  // returns the degrees

    Ref<Transform> targetTransform;
    std::vector<Ref<Transform>> otherTargetTransform;
    std::optional<float> offsetAngle;  // from the first drag on: a panel that pops up begins without a size
    FirstFinger finger{this};
};

/// Scales a rectangle by a distance, in halves of its diagonal.
class DistanceScaler : public Component
{
protected:
    void Start() override;
    void TakeTarget(Transform* target);
    float Scale(Transform& target, Vector2 way) const;  // returns the scale

    Ref<RectTransform> targetRectTransform;
    float fmaxScale = 2, fminScale = 0.5f;

private:
    Vector2 originalSize;
};

class UIScalerByDragComponent : public DistanceScaler, public IBeginDrag, public IDrag, public IEndDrag, public IClear
{
public:
    Callback<void(Vector2)> onScaleChanged;
    Callback<void()> actionBeginChange, actionEndChange;

    void SetTarget(Transform* target, float maxScale, float minScale);
    void SetScale(float scale);
    void OnClear() override;
    void OnBeginDrag(PointerEvent& event) override { finger.Tell(DragStep::Begin, event, actionBeginChange); }
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override { finger.Tell(DragStep::End, event, actionEndChange); }

    static void Describe(TypeBuilder<UIScalerByDragComponent>& t);

protected:
    void OnDestroy() override { OnClear(); }

private:
    std::vector<Ref<RectTransform>> otherTargetRectTransform;
    FirstFinger finger{this};
};

class UIScalerByFingerComponent : public DistanceScaler
{
public:
    void SetScale(float maxScale, float minScale) { fmaxScale = maxScale, fminScale = minScale; }
    void SetTarget(Transform* target) { TakeTarget(target); }

    static void Describe(TypeBuilder<UIScalerByFingerComponent>& t);

protected:
    void Update() override;
    void OnDisable() override { startScaler = false; }  // the fingers may leave unseen

private:
    bool startScaler = false;
};

}
