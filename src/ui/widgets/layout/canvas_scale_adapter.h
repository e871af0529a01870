#pragma once

#include "core/names.h"
#include "host/ui/ui_component.h"

namespace Draxen
{

/// Keeps the canvas on its object fitted to the screen's shape and notch.
class CanvasScaleAdapter : public UiComponent
{
public:
    bool is3D = false, isPortrait = false;
    Ref<Camera> camera3DUI;

    void Scale();
    void ModifyScaleResolution(bool isNotch, Vector2 notchSize);

    static void Describe(TypeBuilder<CanvasScaleAdapter>& t);

protected:
    void Awake() override;

private:
    bool IsWide() const;  // at least as the design
};

}
