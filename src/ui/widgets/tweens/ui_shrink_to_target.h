#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/ui/ui_component.h"

namespace Draxen
{

/// Lets a panel fly into an object while it shrinks to nothing, and out again. Requests during a flight are ignored.
class UIShrinkToTarget : public UiComponent
{
public:
    float duration = 0.3f;  // seconds

    float ShrinkToTarget(const GameObject& object);  // returns the duration, or 0 when ignored
    void ShowFromTarget(const GameObject& object);

    static void Describe(TypeBuilder<UIShrinkToTarget>& t);

protected:
    void Awake() override;
    void LateUpdate() override;
    void OnDisable() override;

private:
    Vector2 PlaceOf(const GameObject& object) const;
    bool Fly(const GameObject& object, bool out);
    void Put(float part);  // of the flight

    Vector2 original, icon;  // as anchored, which holds also after the window was turned
    Vector2 originalScale;
    float passTime = 0;
    bool playAnim = false, shows = false;
};

}
