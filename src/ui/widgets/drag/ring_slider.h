#pragma once

#include "core/names.h"
#include "host/ui/controls/selectable.h"
#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

enum class RingSliderStartPoint : int { Left, Right, Top, Bottom };

/// A knob that is dragged around a ring, for any number of turns. Angles are in degrees.
class RingSlider : public Selectable, public IBeginDrag, public IDrag, public IEndDrag, public IClear
{
public:
    Ref<RectTransform> handle;
    Ref<Image> background;
    RingSliderStartPoint startPoint = RingSliderStartPoint::Left;
    bool needReset = false;  // at the start of each drag
    float radius = 100, sensitivity = 1;
    Callback<void()> actionBeginChange, actionEndChange;
    Callback<void(float)> onValueChanged;  // the total rotation

    void UpdateHandlePosition(float degrees);
    void ResetRotation();
    float GetTotalRotation() const { return cumulativeRotation; }
    float GetNormalizedRotation() const { return Mathx::Repeat(cumulativeRotation, 360); }
    float GetSensitivity() const { return sensitivity; }
    void OnClear() override;

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override { finger.Tell(DragStep::End, event, actionEndChange); }

    static void Describe(TypeBuilder<RingSlider>& t);

protected:
    void Start() override;
    void OnDestroy() override { OnClear(); }

private:
    std::optional<float> AngleOf(const PointerEvent& event) const;

    Vector2 Centre() const;

    float cumulativeRotation = 0, lastAngle = 0;
    float shownRotation = 0;  // of the knob, which scripts may place before its first frame
    FirstFinger finger{this};
};

}
