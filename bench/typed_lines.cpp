/*
 * Times a typewriter that is scrubbed through a dialogue line, and next to it a label that is
 * given the same texts directly. Both build the same canvas, label and typewriter. The second runs
 * the typewriter once beforehand to collect the text of each step, so its timed loop holds nothing
 * but SetText.
 */
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "ratio.h"
#include "ui/text/ui_dialogue_text.h"
#include "ui/text/ui_text_type_effect.h"

#include <benchmark/benchmark.h>

using namespace Draxen;

namespace
{

constexpr int Letters = 120;

struct TypedLine {
    const Ref<GameObject> root = GameObject::Create("Canvas");
    Ref<UIDialogueText> label;
    Ref<UITextTypeEffect> typewriter;

    TypedLine()
    {
        root->AddComponent<Canvas>();
        const Ref<GameObject> object = GameObject::Create("line");
        object->AddComponent<RectTransform>()->SetParent(&root->transform(), false);
        object->rectTransform()->SetSizeDelta({800, 200});
        label = object->AddComponent<UIDialogueText>();
        typewriter = object->AddComponent<UITextTypeEffect>();
        typewriter->InitDialogueSetting(0, 1);
        // Set before the text is shown; the benchmarks then move the line on themselves with
        // ProcessToTime.
        typewriter->processByOutside = true;
        std::string line;
        // Without its colour tags the phrase has 24 characters, the two spaces at its end
        // included, so 120 / 24 = 5 repeats give exactly Letters. A new wording has to keep this
        // length.
        for (int i = 0; i < Letters / 24; ++i) line += "Will you stay, <color=#ffd700>friend</color>?  ";
        typewriter->ShowText(line);
    }
    ~TypedLine()
    {
        // The line hangs below the root and goes with it.
        DestroyNow(root.Get());
        FreeEnded();
    }
};

void ScrubLine(benchmark::State& state)
{
    const TypedLine line;
    for (auto _ : state) {
        // Runs from 0 to 119, and the next iteration jumps back to 0, so the line is rewound each
        // time.
        for (int step = 0; step < Letters; ++step) line.typewriter->ProcessToTime(step);
    }
}
BENCHMARK(ScrubLine)->Unit(benchmark::kMicrosecond);

void SetLineTexts(benchmark::State& state)
{
    const TypedLine line;
    std::vector<std::string> texts;
    for (int step = 0; step < Letters; ++step) {
        line.typewriter->ProcessToTime(step);
        texts.push_back(line.label->text());
    }
    for (auto _ : state) {
        for (const std::string& text : texts) line.label->SetText(text);
    }
}
BENCHMARK(SetLineTexts)->Unit(benchmark::kMicrosecond);

const Ratio scrubbing("ScrubLine", "SetLineTexts", 3);

}
