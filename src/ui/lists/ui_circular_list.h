#pragma once

#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

/// Items on an arc that the player turns. Angles are degrees against the clock, from the right.
class UICircularList : public UiComponent, public IBeginDrag, public IDrag, public IEndDrag, public IClear
{
public:
    Ref<RectTransform> content;
    Vector2 centerOffset;  // of the circle in the content
    float radius = 50;
    float baseAngle = 0;  // of the first item before any turn
    float spacingAngle = 10;
    float minAngleOffset = 0, maxAngleOffset = 0;  // what is visible around the base angle
    bool reverse = false;                          // the items follow each other against the clock
    bool symmetry = false;                         // the arc is centred on the base angle

    bool enableDrag = true;
    bool lockTarget = false;           // it turns to `targetValue`
    float speedScale = 2;              // of the list against the pointer
    float slidingFactor = 0.5f;        // the part of the remaining turn that a frame makes
    float slidingSpeedThreshold = 10;  // a faster last step of a drag chooses an item that is still coming
    float limitAngle = 20;             // how far it can be pulled beyond its range

    int value = 0, targetValue = 0;
    Callback<void(int)> actionDragEnd;  // with the nearest item

    void Init();  // after the content was filled
    void SetValueImmediately(int v);
    void SetTargetValue(int target);
    void CheckAndMoveItemInRange(int index);  // turns it into view

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnClear() override { actionDragEnd = nullptr; }

    static void Describe(TypeBuilder<UICircularList>& t);

protected:
    void Update() override;
    void OnDestroy() override { actionDragEnd = nullptr; }

private:
    float TurnFor(int item) const { return (reverse ? -spacingAngle : spacingAngle) * static_cast<float>(item); }
    void PlaceItems();
    void Turn(float by);
    float CalMove(float turn);  // within the limits; returns how far it did turn
    float AngleFromBase(const Transform& item) const;
    float BackIntoRange() const;
    void ChooseNearest();
    void StartGlide(float turn);
    void Glide();
    void GlideToTarget();

    std::vector<Ref<Transform>> listBox;
    float curAngle = 0, minAngle = 0, maxAngle = 0, symmetryAngle = 0;
    float deltaAngleLeft = 0;  // of the glide; during a drag its last step
    FirstFinger finger{this};
    Vector2 lastInputPos;
    bool dragging = false, keepSliding = false;
    bool startClamp = false;  // it has to turn back into its range
    bool isChosen = false;    // `targetValue` was chosen since, be it `value` again
};

}
