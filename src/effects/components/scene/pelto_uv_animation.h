#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Scrolls the main texture of the renderer beside it, thirty times a second.
class PeltoUvAnimation : public Component
{
public:
    void UpdateFrame();
    bool isEnable() const { return isEnable_; }
    void SetIsEnable(bool enable);

    float fTilingX = 1, fTilingY = 1;
    float fStartOffsetX = 0, fStartOffsetY = 0;
    float fScrollSpeedX = 0, fScrollSpeedY = 0;  // by the second; with a duration by the tick
    float fDurationTime = 0;                     // above 0, the curve shapes the speed over so much game time
    AnimationCurve scrollCurve = AnimationCurve::Linear(0, 0, 1, 1);

    static void Describe(TypeBuilder<PeltoUvAnimation>& t);

protected:
    void Awake() override;
    void Update() override { isEnable_ ? UpdateFrame() : SetEnabled(false); }

private:
    Ref<Renderer> renderer;
    float tickPassed = 0, offsetX = 0, offsetY = 0;
    bool isEnable_ = true;
};

}
