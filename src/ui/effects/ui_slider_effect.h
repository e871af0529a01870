#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// An experience bar: the back slider jumps to the target, and the front one follows after a pause, level by level.
class UISliderEffect : public Component
{
public:
    Ref<Slider> expFrontSlider, expBackSlider;
    float expIncreaseSpeed = 0.01f;  // each frame
    float delaySecond = 0.8f;
    bool enableMultipleLoop = false;  // fills once for each level gained

    void InitCur(int loop, float value);
    void SetTarget(int loop, float value);
    void Play();
    void SetSliderSpeed(float speed) { expIncreaseSpeed = speed; }
    void SetWaitInterval(float interval) { delaySecond = interval; }

    static void Describe(TypeBuilder<UISliderEffect>& t);

protected:
    void Update() override;

private:
    float backValue() const { return curLoop == targetLoop ? targetValue : 1; }
    void ShowOnBoth(float value);
    void Fill();

    int curLoop = 0, targetLoop = 0;
    float curValue = 0, targetValue = 0, waitTimer = 0;
    bool enableUpdate = false, isOnEffect = false;
};

}
