/*
 * Turns a line into typing steps and shows a growing number of them on the label, or shows the
 * line whole for a time. `BuildSteps` comes first in both cases. Then either a coroutine or the
 * caller's `ProcessToTime` drives `ShowSteps`. `StopEffect` closes a coroutine's run: it puts the
 * full line on the label and calls `endAction`. A new line ends the run before it without that
 * call.
 */
#include "ui/text/ui_text_type_effect.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/scene/game_object.h"
#include "ui/text/ui_dialogue_text.h"

namespace Draxen
{

void UITextTypeEffect::InitTextComponent()
{
    text = gameObject().GetComponent<UIDialogueText>();
    if (text) text->isRelyOnFontSize = true;
}

void UITextTypeEffect::InitDialogueSetting(float dialogueBreakTime, float interval)
{
    // `TypeLetters` waits by this object's own copies, while `ProcessToTime` and computed
    // durations use the shared values.
    letterWait = letterInterval = interval;
    breakWait = breakTime = dialogueBreakTime;
}

// ---- A line

std::string UITextTypeEffect::BuildSteps(std::string_view str)
{
    steps.clear();
    shownSteps = 0;
    shownText.clear();
    text->secondLineStartIndex = 0;

    std::u16string line = WithoutPictureSizes(ToUtf16(str));
    const size_t stop = line.find(StopMark);
    if (stop == line.npos) {
        text->SetText(ToUtf8(line));
        // The steps are made from the prepared text, so that a line break added by the label is
        // typed too.
        std::string prepared = text->PrepareForShow();
        AddTypingSteps(ToUtf16(prepared), false, steps);
        return prepared;
    }
    // Once the mark is erased, `stop` is the index of what followed it: with a mark at 5, units 0
    // to 4 come before the pause and the rest starts at 5.
    line.erase(stop, StopMark.size());
    AddTypingSteps(std::u16string_view(line).substr(0, stop), true, steps);
    AddTypingSteps(std::u16string_view(line).substr(stop), false, steps);
    return ToUtf8(line);
}

bool UITextTypeEffect::PausesAfter(size_t step) const
{
    return step + 1 < steps.size() && steps[step].isFirstLine != steps[step + 1].isFirstLine;
}

void UITextTypeEffect::ShowSteps(size_t count)
{
    // The label's text is compared too, so a text set by someone else is replaced even when the
    // count hasn't changed.
    if (count == shownSteps && text->text() == shownText) return;
    text->SetText(ToUtf8(TypedText(steps, count)));
    shownSteps = count;
    shownText = text->text();
}

void UITextTypeEffect::ShowText(std::string_view str)
{
    if (!text) InitTextComponent();  // it hasn't been shown yet
    EndRun();
    // `BuildSteps` may put the full line on the label to lay it out. The flag keeps that from
    // being seen until the label is empty again.
    text->isPrepareForTextEffect = true;
    originText = BuildSteps(str);
    text->SetText("");
    text->isPrepareForTextEffect = false;
    text->MarkVertices();
    if (originText.empty()) return endAction();

    if (letterInterval < 0) letterInterval = defaultInterval;
    if (!processByOutside) BeginRun(TypeLetters());
}

void UITextTypeEffect::ShowTextWithoutType(std::string_view str, float seconds, int wordCount)
{
    if (!text) InitTextComponent();
    EndRun();
    originText = BuildSteps(str);
    text->SetText(originText);
    if (seconds <= 0) {
        for (size_t step = 0; step < steps.size(); ++step) {
            if (PausesAfter(step)) seconds += breakTime;
        }
        // With no duration given, 10 steps at 0.1 and one pause of 0.5 last 1.5 seconds. A
        // negative duration shortens this: -0.2 gives 1.3.
        seconds += letterInterval * (wordCount >= 1 ? static_cast<float>(wordCount) : static_cast<float>(steps.size()));
        if (seconds < 0) seconds = breakTime;
    }
    duration = seconds;
    breakWait.reset();
    BeginRun(HoldText());
}

// ---- By its own clock

/// The routine may end within `BeginCoroutine`, and its `endAction` begin the next line: then that run's reference is kept.
void UITextTypeEffect::BeginRun(Routine routine)
{
    const int begun = run = ++lastRun;
    const RoutineRef started = AppFacade::coroutineManager->BeginCoroutine(std::move(routine), this);
    // Run numbers aren't reused. If run 4 ends inside the call and its `endAction` begins run 5,
    // `run` is 5 and the reference of run 4 is dropped.
    if (run == begun) coroutine = started;
}

void UITextTypeEffect::EndRun()
{
    run = 0;
    if (coroutine) AppFacade::coroutineManager->EndCoroutine(std::exchange(coroutine, {}), this);
}

Routine UITextTypeEffect::TypeLetters()
{
    for (size_t step = 0; step < steps.size(); ++step) {
        ShowSteps(step + 1);
        // At the stop mark this pause comes on top of the letter's own wait.
        if (PausesAfter(step)) co_await WaitSeconds{breakWait.value_or(0)};
        co_await WaitSeconds{letterWait.value_or(0)};
    }
    StopEffect();
}

Routine UITextTypeEffect::HoldText()
{
    co_await WaitSeconds{duration};
    StopEffect();
}

void UITextTypeEffect::StopEffect()
{
    if (!run) return;
    // The run is closed and the line taken out before `endAction`, which may begin the next line
    // on this object.
    EndRun();
    text->secondLineStartIndex = 0;
    text->SetText(std::exchange(originText, {}));
    endAction();
}

// ---- By the caller's clock

void UITextTypeEffect::ProcessToTime(double time)
{
    // At an interval of 0.25, time 0.6 gives 2 + 1 = 3 steps. Four steps are all shown from 0.75,
    // and `StopEffect` is called from 1.0. The count is clamped while still a double, since a
    // negative one can't be converted to `size_t`.
    const double count = static_cast<double>(steps.size()), typed = std::trunc(time / letterInterval) + 1;
    ShowSteps(static_cast<size_t>(std::max(0.0, std::min(count, typed))));
    if (typed > count) StopEffect();
}

void UITextTypeEffect::ProcessToTimeWithoutType(double time)
{
    if (duration <= 0)
        ProcessToTime(time);
    else if (time >= duration)
        StopEffect();
}

void UITextTypeEffect::Describe(TypeBuilder<UITextTypeEffect>& t)
{
    t.Name("UITextTypeEffect").Base<DZBehaviour>();
    t.Field<Access::Write>("endAction", &UITextTypeEffect::endAction);
    t.Field("processByOutside", &UITextTypeEffect::processByOutside);
    t.Method("InitTextComponent", &UITextTypeEffect::InitTextComponent);
    t.Method("InitDialogueSetting", &UITextTypeEffect::InitDialogueSetting);
    t.Method("ShowText", &UITextTypeEffect::ShowText);
    t.Method("ShowTextWithoutType", &UITextTypeEffect::ShowTextWithoutType);
    t.Method("StopEffect", &UITextTypeEffect::StopEffect);
    t.Method("ProcessToTime", &UITextTypeEffect::ProcessToTime);
    t.Method("ProcessToTimeWithoutType", &UITextTypeEffect::ProcessToTimeWithoutType);
    t.Method("OnClear", &UITextTypeEffect::OnClear);
}

static const Registered<UITextTypeEffect> registered;

}
