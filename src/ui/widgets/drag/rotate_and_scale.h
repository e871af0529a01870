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
    void Start() override;
    void OnDestroy() override { OnClear(); }

private:
    float Turn(Transform& target, Vector2 pointer) const;  // returns the degrees

    Ref<Transform> targetTransform;
    std::vector<Ref<Transform>> otherTargetTransform;
    float offsetAngle = 0;  // of the way from this handle to the target, as seen from that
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
