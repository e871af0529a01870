#pragma once

#include "core/names.h"
#include "host/ui/ui_component.h"

namespace Draxen
{

/// Stands at a point of the interface camera's world, but never sticks out of the root canvas.
class UIScreenRangeAdaption : public UiComponent
{
public:
    Vector3 targetPosition;

    void SetTargetPosition(Vector3 position);
    void AdjustPosition();

    static void Describe(TypeBuilder<UIScreenRangeAdaption>& t);

protected:
    void Awake() override { isAwake = true; }
    void OnRectDimensionsChanged() override
    {
        if (isAwake) AdjustPosition();
    }

private:
    bool isAwake = false;
};

}
