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
    struct Place {
        Vector2 position, scale;  // the position as anchored, which holds also after the window was turned
    };

    Place On(const GameObject& object) const;
    bool Fly(Place from, Place to);
    void Put(const Place& place);

    Place original, start, target;
    float passTime = 0;
    bool playAnim = false;
};

}
