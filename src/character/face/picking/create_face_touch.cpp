#include "character/face/picking/create_face_touch.h"

#include "app/app_facade.h"
#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/events/pointer_event.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::GUIs
{

static Vector2 CanvasPositionOf(const Transform& node)
{
    return AppFacade::uiManager->WorldPositionToCanvasPosition(node.position().XY());
}

void CreateFaceTouch::Start()
{
    centerPointTransform = transform().Find("CenterPoint");
    moveAreaRect = transform().Find("MoveArea")->gameObject().rectTransform();
    halfArea = Vector2::Scale(moveAreaRect->rect().size(), transform().localScale().XY()) / 2;
}

void CreateFaceTouch::Update()
{
    if (!ignoreProcessKey) ProcessKey();
    if (isTouch && !isKeyNavigateActive) ProcessStick();
}

void CreateFaceTouch::OnDisable()
{
    if (isTouch) OnActionRelease();
}

void CreateFaceTouch::OnClear()
{
    actionNavigateChange = nullptr;
    actionBeginChange = actionEndChange = nullptr;
}

void CreateFaceTouch::OnPointerDown(PointerEvent& event)
{
    OnActionPress(event.pointerId);
}

void CreateFaceTouch::OnPointerUp(PointerEvent& event)
{
    if (event.pointerId == fingerId) OnActionRelease();
}

void CreateFaceTouch::OnActionPress(int pointerId)
{
    if (isTouch) return;
    isTouch = true;
    fingerId = pointerId;
    actionBeginChange();
}

void CreateFaceTouch::OnActionRelease()
{
    isTouch = false;
    actionEndChange();
}

/// Letting go of the keys is told once, as zero.
void CreateFaceTouch::ProcessKey()
{
    const Vector2 direction = Vector2{DeviceInput::axis(AxisId::Horizontal), DeviceInput::axis(AxisId::Vertical)}.Normalized();
    const bool wasActive = std::exchange(isKeyNavigateActive, direction != Vector2::Zero);
    if (wasActive || isKeyNavigateActive) actionNavigateChange(direction);
}

void CreateFaceTouch::ProcessStick()
{
    const Vector2 finger = AppFacade::inputManager->GetInputPosition(fingerId);
    if (finger == Vector2::Zero) return OnActionRelease();

    const Vector2 point = ClampPosition(AppFacade::uiManager->ScenePositionToCanvasPosition(finger), stickRadius);
    const Vector2 offset = point - CanvasPositionOf(*centerPointTransform);
    actionNavigateChange({halfArea.x == 0 ? 0 : offset.x / halfArea.x, halfArea.y == 0 ? 0 : offset.y / halfArea.y});
}

Vector2 CreateFaceTouch::ClampPosition(Vector2 pos, float radius) const
{
    const Vector2 middle = CanvasPositionOf(*moveAreaRect), reach = halfArea - Vector2::One * radius;
    return {Mathx::Clamp(pos.x, middle.x - reach.x, middle.x + reach.x),
            Mathx::Clamp(pos.y, middle.y - reach.y, middle.y + reach.y)};
}

void CreateFaceTouch::Describe(TypeBuilder<CreateFaceTouch>& t)
{
    t.Name("Draxen.GUIs.CreateFaceTouch").Base<Component>();
    t.Field<Access::Write>("actionNavigateChange", &CreateFaceTouch::actionNavigateChange);
    t.Field<Access::Write>("actionBeginChange", &CreateFaceTouch::actionBeginChange);
    t.Field<Access::Write>("actionEndChange", &CreateFaceTouch::actionEndChange);
    t.Saved<Access::None>("ignoreProcessKey", &CreateFaceTouch::ignoreProcessKey);
    t.Saved<Access::None>("stickRadius", &CreateFaceTouch::stickRadius);
    t.Saved<Access::None>("backgroundRadius", &CreateFaceTouch::backgroundRadius);
}

static const Registered<CreateFaceTouch> registered;

}
