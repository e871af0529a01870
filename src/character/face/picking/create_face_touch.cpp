/*
 * Turns a held finger or the direction keys into a direction and hands it to callbacks. A press
 * starts a touch and remembers its finger, Update then follows that finger each frame, and a
 * release, a lost finger or disabling the component ends it. The keys and the stick report through
 * the same callback, and isKeyNavigateActive decides which of them speaks.
 */
#include "character/face/picking/create_face_touch.h"

#include "app/app_facade.h"
#include "host/device/device_input.h"
#include "host/device/screen_keyboard.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/events/pointer_event.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::GUIs
{

void CreateFaceTouch::Start()
{
    centerPointTransform = transform().Find("CenterPoint");
    moveAreaRect = transform().Find("MoveArea")->gameObject().rectTransform();
}

void CreateFaceTouch::Update()
{
    // Comes first because it sets the flag that silences the stick in the same frame.
    if (!ignoreProcessKey) ProcessKey();
    if (isTouch && !isKeyNavigateActive) ProcessStick();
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
    // Other fingers may lift without ending the touch.
    if (event.pointerId == fingerId) OnActionRelease();
}

void CreateFaceTouch::OnActionPress(int pointerId)
{
    // A second finger is ignored while the first one is held.
    if (isTouch) return;
    isTouch = true;
    fingerId = pointerId;
    actionBeginChange();
}

void CreateFaceTouch::OnActionRelease()
{
    // The flag falls before the callback runs, so a callback that releases again doesn't report a
    // second end.
    if (std::exchange(isTouch, false)) actionEndChange();
}

/// Letting go of the keys is told once, as zero.
void CreateFaceTouch::ProcessKey()
{
    const Vector2 keys{DeviceInput::axis(AxisId::Horizontal), DeviceInput::axis(AxisId::Vertical)};
    // A diagonal (1, 1) becomes about (0.71, 0.71), no longer than a straight direction. An open
    // keyboard counts as letting go, so a held direction still ends with its zero.
    const Vector2 direction = ScreenKeyboard::isVisible ? Vector2::Zero : keys.Normalized();  // they may be those of a name
    const bool wasActive = std::exchange(isKeyNavigateActive, direction != Vector2::Zero);
    if (wasActive || isKeyNavigateActive) actionNavigateChange(direction);
}

/// Measures in the units of its panel, which may be drawn larger.
void CreateFaceTouch::ProcessStick()
{
    const Vector2 finger = AppFacade::inputManager->GetInputPosition(fingerId);
    // A position of exactly zero is taken as a finger that is gone.
    if (finger == Vector2::Zero) return OnActionRelease();

    const auto measure = [this](Vector2 inArea) { return Vector2::Scale(inArea, transform().localScale().XY()); };
    const Vector2 half = measure(moveAreaRect->rect().size()) / 2, reach = half - Vector2::One * stickRadius;
    const Vector2 point = measure(AppFacade::uiManager->ScreenPointToLocalPoint(*moveAreaRect, finger));
    const Vector2 centre = measure(moveAreaRect->InverseTransformPoint(centerPointTransform->position()).XY());
    // With a half width of 100, a radius of 20 and the centre at 0, a finger at 150 is held at 80
    // and reported as 0.8. The clamp is against the area, before the centre is taken off.
    const float x = Mathx::Clamp(point.x, -reach.x, reach.x) - centre.x;
    const float y = Mathx::Clamp(point.y, -reach.y, reach.y) - centre.y;
    // An area without width or height gives 0 on that axis instead of a division by zero.
    actionNavigateChange({half.x == 0 ? 0 : x / half.x, half.y == 0 ? 0 : y / half.y});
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
