#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/scene/component.h"
#include "host/ui/events/event_handlers.h"
#include "ui/framework/i_clear.h"

namespace Draxen::GUIs
{

/// The stick of the character creation screen, inside its child "MoveArea" and around its child "CenterPoint". It tells the
/// scripts each frame where the finger or the direction keys point; the keys win.
class CreateFaceTouch : public Component, public IPointerDown, public IPointerUp, public IClear
{
public:
    Callback<void(Vector2)> actionNavigateChange;  // in halves of the area, or a direction of length 1 from the keys
    Callback<void()> actionBeginChange, actionEndChange;

    bool ignoreProcessKey = false;
    float stickRadius = 0;  // kept clear of the area's border
    float backgroundRadius = 137;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnClear() override;
    void OnActionPress(int pointerId);
    void OnActionRelease();  // tells the end of a touch once, also when the finger lifts later

    static void Describe(TypeBuilder<CreateFaceTouch>& t);

protected:
    void Start() override;
    void Update() override;
    void OnDisable() override { OnActionRelease(); }
    void OnDestroy() override { OnClear(); }

private:
    void ProcessKey();
    void ProcessStick();

    Ref<Transform> centerPointTransform;
    Ref<RectTransform> moveAreaRect;
    bool isKeyNavigateActive = false, isTouch = false;
    int fingerId = 0;
};

}
