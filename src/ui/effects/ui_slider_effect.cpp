/*
 * Animates two sliders towards a target made of a loop and a value. InitCur sets the current and
 * the target state together, while SetTarget changes just the target and starts the run. Update
 * waits out the pause, then calls Fill once a frame until the current state has reached the
 * target, where it switches itself off.
 */
#include "ui/effects/ui_slider_effect.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/ui/controls/slider.h"

namespace Draxen
{

// A value above 1 shows as a full slider, and a missing slider is skipped.
static void Show(const Ref<Slider>& slider, float value)
{
    if (slider) slider->SetValue(std::min(value, 1.0f));
}

void UISliderEffect::ShowOnBoth(float value)
{
    Show(expFrontSlider, value);
    Show(expBackSlider, value);
}

void UISliderEffect::InitCur(int loop, float value)
{
    curLoop = targetLoop = loop;
    curValue = targetValue = value;
    ShowOnBoth(value);
}

void UISliderEffect::SetTarget(int loop, float value)
{
    targetLoop = loop;
    targetValue = value;
    enableUpdate = true;
    Show(expBackSlider, backValue());
}

void UISliderEffect::Play()
{
    if (curValue > 1 || targetValue > 1 || (curValue > targetValue && targetLoop < curLoop)) return;
    ShowOnBoth(curValue);
    enableUpdate = true;
}

void UISliderEffect::Update()
{
    if (!enableUpdate) {
        isOnEffect = false;
    } else if (!expFrontSlider || !expBackSlider) {
        GameLog::Warn("Slider is null. Cannot proceed effect on it!");
        enableUpdate = false;
    } else if (std::pair(curLoop, curValue) >= std::pair(targetLoop, targetValue)) {
        // Pairs compare by loop first, so (2, 0.1) is already past (1, 0.9). A target at or behind
        // the current state is shown at once, without a pause.
        InitCur(targetLoop, targetValue);
        enableUpdate = false;
    } else if (curValue <= 1 || targetValue <= 1) {
        waitTimer += Time::deltaTime;
        // The pause holds back just the first step of a run: isOnEffect lets the later frames
        // through until an idle Update clears it.
        if (!isOnEffect && waitTimer < delaySecond) return;
        waitTimer = 0;
        isOnEffect = true;
        Fill();
    }
}

// At speed 0.25, going from loop 1 at 0.5 to loop 3 at 0.25 shows the front at 0.75, then at 0 in
// loop 3, then at 0.25. With enableMultipleLoop it runs through loop 2 in between.
void UISliderEffect::Fill()
{
    Show(expBackSlider, backValue());
    if (curValue < backValue()) curValue = std::min(curValue + expIncreaseSpeed, backValue());
    if (curValue >= 1 && curLoop < targetLoop) {
        curLoop = enableMultipleLoop ? Mathx::ToInt(curLoop + 1.0) : targetLoop;
        curValue = 0;
    }
    Show(expFrontSlider, targetValue > 1 && curValue <= 0 ? 1 : curValue);
}

void UISliderEffect::Describe(TypeBuilder<UISliderEffect>& t)
{
    t.Name("UISliderEffect").Base<Component>();
    t.Saved("expFrontSlider", &UISliderEffect::expFrontSlider);
    t.Saved("expBackSlider", &UISliderEffect::expBackSlider);
    t.Saved("expIncreaseSpeed", &UISliderEffect::expIncreaseSpeed);
    t.Saved("delaySecond", &UISliderEffect::delaySecond);
    t.Saved("enableMultipleLoop", &UISliderEffect::enableMultipleLoop);
    t.Method("InitCur", &UISliderEffect::InitCur);
    t.Method("SetTarget", &UISliderEffect::SetTarget);
    t.Method("Play", &UISliderEffect::Play);
    t.Method("SetSliderSpeed", &UISliderEffect::SetSliderSpeed);
    t.Method("SetWaitInterval", &UISliderEffect::SetWaitInterval);
}

static const Registered<UISliderEffect> registered;

}
