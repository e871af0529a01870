/*
 * Times giving 200 labels a new text and laying them out, once with tagged lines in rich text
 * labels and once with plain lines in ordinary ones. Both go through the same template, so only
 * the label type and the line differ between them.
 */
#include "booted_game.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "ratio.h"
#include "ui/text/rich_text.h"

#include <benchmark/benchmark.h>

using namespace Draxen;

namespace
{

/// Gives 200 labels a new line each, and lays them out.
template <class Label>
void ShowLines(benchmark::State& state, const std::string& line)
{
    BootedGame::Ensure();
    const Ref<GameObject> root = GameObject::Create("Canvas");
    root->AddComponent<Canvas>();
    std::vector<Ref<Label>> labels;
    for (int i = 0; i < 200; ++i) {
        const Ref<GameObject> object = GameObject::Create("line");
        object->AddComponent<RectTransform>()->SetParent(&root->transform(), false);
        object->rectTransform()->SetSizeDelta({800, 60});
        labels.push_back(object->AddComponent<Label>());
    }
    // Two versions that differ in the last character. They alternate, so no label is ever given
    // the text it already has.
    const std::string lines[] = {line + "!", line + "?"};
    size_t turn = 0;
    for (auto _ : state) {
        for (const Ref<Label>& label : labels) label->SetText(lines[turn % 2]);
        // Forces the layout within the iteration, so its cost is timed here instead of waiting for
        // a frame that never comes.
        Canvas::ForceUpdate();
        ++turn;
    }
    // The labels hang below the root and are destroyed with it.
    DestroyNow(root.Get());
    FreeEnded();
}

void RichChatLines(benchmark::State& state)
{
    ShowLines<RichText>(state, "Nell: well done <#101000><#101000> now come to <a=7>the old mill</a> before dusk");
}
BENCHMARK(RichChatLines)->Unit(benchmark::kMicrosecond);

void PlainChatLines(benchmark::State& state)
{
    ShowLines<Text>(state, "Nell: well done :) now come to the old mill before dusk");
}
BENCHMARK(PlainChatLines)->Unit(benchmark::kMicrosecond);

const Ratio chatting("RichChatLines", "PlainChatLines", 3);

}
