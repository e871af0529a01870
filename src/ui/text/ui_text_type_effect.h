#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"
#include "ui/framework/i_clear.h"
#include "ui/text/dialogue_markup.h"

#include <optional>

namespace Draxen
{

class UIDialogueText;

/// Types a line on the dialogue label of its object, by its own clock or as far as `ProcessToTime` says.
class UITextTypeEffect : public DZ::Core::DZBehaviour, public IClear
{
public:
    static constexpr float defaultInterval = 0.1f;

    // Seconds, for all typewriters: the last `InitDialogueSetting` counts.
    inline static float letterInterval = defaultInterval;
    inline static float breakTime = 0;  // at the stop mark

    Callback<void()> endAction;
    bool processByOutside = false;

    void InitTextComponent();
    void InitDialogueSetting(float dialogueBreakTime, float interval);
    void ShowText(std::string_view str);
    /// Shows it whole. A duration up to 0 is added to the time that typing takes, for `wordCount` letters or, below 1, for all.
    void ShowTextWithoutType(std::string_view str, float duration, int wordCount);
    void StopEffect();  // completes a run that goes by its own clock
    void ProcessToTime(double time);
    void ProcessToTimeWithoutType(double time);
    void OnClear() override { endAction = nullptr; }

    static void Describe(TypeBuilder<UITextTypeEffect>& t);

protected:
    void Awake() override { InitTextComponent(); }

private:
    std::string BuildSteps(std::string_view str);  // returns the line without its stop mark
    bool PausesAfter(size_t step) const;
    void ShowSteps(size_t count);
    void BeginRun(Routine routine);
    void EndRun();
    Routine TypeLetters();
    Routine HoldText();

    Ref<UIDialogueText> text;
    std::string originText;
    std::vector<TypingStep> steps;
    size_t shownSteps = 0;
    std::string shownText;  // what the label made of these

    std::optional<float> breakWait, letterWait;  // without one it waits a frame
    float duration = -1;                         // of a line that isn't typed
    RoutineRef coroutine;
    int run = 0, lastRun = 0;  // 0 while no routine runs
};

}
