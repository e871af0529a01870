/*
 * Times flinging a recycling list through 10,000 entries against a plain scroll view that moves a
 * few fixed cells. Flung builds the canvas, view and content for either kind of view, and ToTheEnd
 * sets the speed and steps the frames. The list asks for its cells through callbacks, which take
 * them from a small ring, so both sides have few objects and the ratio shows the cost of
 * recycling.
 */
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/image.h"
#include "ratio.h"
#include "ui/lists/recycling/ui_loop_vertical_layout.h"

#include <benchmark/benchmark.h>

using namespace Draxen;

namespace
{

constexpr int Entries = 10'000, LiveCells = 16;
constexpr float CellHeight = 100, ViewHeight = 1000;
constexpr float Frame = 1 / 60.0f, Speed = 3000;  // a new row every second frame
// The way to scroll divided by the way of one frame: (1,000,000 - 1,000) / 50, about 19,980
// frames.
constexpr int Frames = static_cast<int>((Entries * CellHeight - ViewHeight) / (Speed * Frame));

GameObject& AddBelow(GameObject& parent, float height)
{
    GameObject& object = *GameObject::Create("part");
    RectTransform& rect = *object.AddComponent<RectTransform>();
    rect.SetParent(&parent.transform(), false);
    // Anchored at the upper left, so cells lie at negative y and the content moves up as it
    // scrolls.
    rect.SetAnchorMin({0, 1}), rect.SetAnchorMax({0, 1}), rect.SetPivot({0, 1});
    rect.SetSizeDelta({500, height});
    return object;
}

GameObject& AddCell(GameObject& content)
{
    return AddBelow(content, CellHeight).AddComponent<Image>()->gameObject();
}

/// A vertical view on a canvas of its own that never slows down.
template <class View>
struct Flung {
    // The three fields build on each other from canvas to view to content, so their order matters.
    const Ref<GameObject> canvas = &GameObject::Create("Canvas")->AddComponent<Canvas>()->gameObject();
    View& view = *AddBelow(*canvas, ViewHeight).template AddComponent<View>();
    GameObject& content = AddBelow(view.gameObject(), Entries* CellHeight);

    Flung()
    {
        view.content = content.rectTransform();
        view.horizontal = false;
        view.decelerationRate = 1;
    }
    ~Flung()
    {
        DestroyNow(canvas.Get());
        FreeEnded();
    }
    void ToTheEnd()
    {
        // With a deceleration rate of 1 the speed set here lasts for the whole way, so a fixed
        // number of frames is enough.
        view.velocity = {0, Speed};
        for (int i = 0; i < Frames; ++i) FrameLoop::Step(Frame);
    }
};

void FlingThroughAList(benchmark::State& state)
{
    Flung<UILoopVerticalLayout> list;
    std::vector<GameObject*> ring(LiveCells + 2);  // more than the list ever holds
    for (GameObject*& cell : ring) cell = &AddCell(list.content);
    // Entry 1 uses cell 1, entry 18 cell 0, and entry 19 cell 1 again. Two entries share a cell
    // only if they are 18 apart, so the ring must stay larger than the span of entries shown at
    // once.
    const auto cellOf = [&](int index) { return ring[static_cast<size_t>(index) % ring.size()]; };
    list.view.onHideItem = [&](int index) { cellOf(index)->SetActive(false); };
    list.view.onAddItem = [&](int index) -> Ref<Object> {
        // Entries count from 1; for anything outside the list there is no cell to give.
        if (index < 1 || index > Entries) return nullptr;
        cellOf(index)->SetActive(true);
        return cellOf(index);
    };
    for (auto _ : state) {
        // The last fling leaves cells active at the end of the list, so all are hidden before it
        // starts again from the top.
        for (GameObject* cell : ring) cell->SetActive(false);
        list.view.ForwardRefresh(Entries, 0);
        list.ToTheEnd();
    }
    // Guards the measurement: a list that stopped early would have done less work and looked
    // faster.
    if (list.view.EndIndex() != Entries) state.SkipWithError("the fling didn't reach the last entry");
}
BENCHMARK(FlingThroughAList)->Unit(benchmark::kMillisecond);

void FlingPlainCells(benchmark::State& state)
{
    Flung<ScrollView> plain;
    // Sixteen cells from y = 0 down to -1,500, which are never moved to another row.
    for (int i = 0; i < LiveCells; ++i)
        AddCell(plain.content).rectTransform()->SetAnchoredPosition({0, -CellHeight * static_cast<float>(i)});
    for (auto _ : state) {
        plain.view.content->SetAnchoredPosition({});
        plain.ToTheEnd();
    }
}
BENCHMARK(FlingPlainCells)->Unit(benchmark::kMillisecond);

const Ratio flinging("FlingThroughAList", "FlingPlainCells", 2);

}
