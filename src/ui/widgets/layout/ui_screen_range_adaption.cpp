/*
 * Places an element at a world position and pushes it back inside the root canvas.
 * SetTargetPosition stores the target and AdjustPosition does the work, once per call, so it must
 * be called again when the element or the canvas changes size.
 */
#include "ui/widgets/layout/ui_screen_range_adaption.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "ui/framework/ui_manager.h"

namespace Draxen
{

void UIScreenRangeAdaption::SetTargetPosition(Vector3 position)
{
    targetPosition = position;
    AdjustPosition();
}

void UIScreenRangeAdaption::AdjustPosition()
{
    if (!AppFacade::uiManager) return;
    const Vector2 pivot = AppFacade::uiManager->WorldPositionToCanvasPosition(targetPosition.XY());
    const Rect canvas = AppFacade::uiManager->uiRootCanvasRect();
    RectTransform& rect = rectTransform();
    // Starts from the target each time, so earlier shifts don't add up.
    rect.SetPosition(targetPosition);

    // One that is larger than the canvas shows its left and its top.
    const Vector2 low = pivot + rect.rect().position(), high = low + rect.rect().size();
    // With the pivot at 1850, an element from -100 to 100 around it and a canvas 1920 wide, the
    // right edge is at 1950 and dx is -30.
    const float dx = low.x < 0 ? -low.x : high.x > canvas.width ? canvas.width - high.x : 0;
    const float dy = high.y > canvas.height ? canvas.height - high.y : low.y < 0 ? -low.y : 0;
    rect.SetLocalPosition(rect.localPosition() + Vector3{dx, dy, 0});
}

void UIScreenRangeAdaption::Describe(TypeBuilder<UIScreenRangeAdaption>& t)
{
    t.Name("Host.UI.UIScreenRangeAdaption").Base<UiComponent>();
    t.Saved("targetPosition", &UIScreenRangeAdaption::targetPosition);
    t.Method("SetTargetPosition", &UIScreenRangeAdaption::SetTargetPosition);
    t.Method("AdjustPosition", &UIScreenRangeAdaption::AdjustPosition);
}

static const Registered<UIScreenRangeAdaption> registered;

}
