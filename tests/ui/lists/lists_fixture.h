/*
 * Builds scrolling views for the list tests, fills them with named cells and checks which cells
 * are there. `AddLayout` and `AddScrollRect` both start from `AddView`, which sets `content` and
 * numbers `data`, then install callbacks that make and destroy cells through `AddCell` and
 * `DropCell`. Tests may replace these callbacks before they fill the list.
 */
#pragma once

#include "core/names.h"
#include "host/ui/layout/grid_layout_group.h"
#include "host/ui/layout/size_fitter.h"
#include "support/clean_log.h"
#include "support/ui_test.h"

#include <numeric>

using namespace Draxen;

// A view of 500 placed here reaches from y = 290 to y = 790, the numbers that tests compare world
// positions with.
constexpr Vector2 ScreenCentre{960, 540};

/// A view of 500 to 500 units with cells of 100, each named after its entry in `data`.
struct Lists : UiTest {
    CleanLog log;
    // Belongs to the view added last; `AddCell`, `DropCell` and the checks work on that one only.
    Ref<RectTransform> content;
    // `requested` collects the indices asked for, in order, and grows until a test clears it.
    std::vector<int> data, requested;

    Ref<RectTransform> AddAtTopLeft(std::string_view name, Vector2 size, Component* parent)
    {
        RectTransform& rect = Add(name, size, {}, parent)->rectTransform();
        // With the pivot at the top left, `position()` is a cell's top left corner, and content
        // that grows does so downwards.
        rect.SetAnchorMin({0, 1}), rect.SetAnchorMax({0, 1}), rect.SetPivot({0, 1});
        return &rect;
    }
    template <class T>
    Ref<T> AddView(int axis, int entries)
    {
        const Ref<T> view = Add<T>("list", {500, 500});
        view->gameObject().template AddComponent<Image>();
        view->horizontal = axis == 0, view->vertical = axis == 1;
        view->content = content = AddAtTopLeft("content", {500, 500}, view.Get());
        data.resize(static_cast<size_t>(entries));
        std::iota(data.begin(), data.end(), 0);
        return view;
    }
    Ref<RectTransform> AddCell(int place)
    {
        return AddAtTopLeft(std::to_string(data.at(static_cast<size_t>(place))), {100, 100}, content.Get());
    }
    // The place must still be in `data`, or `at` throws; shrink `data` only after its cells are
    // dropped.
    void DropCell(int place) { DestroyNow(&content->Find(std::to_string(data.at(static_cast<size_t>(place))))->gameObject()); }
    void DropAllCells()
    {
        while (content->childCount() > 0) DestroyNow(&content->Child(0)->gameObject());
    }
    int count() const { return static_cast<int>(data.size()); }

    template <class T>
    Ref<T> AddLayout(int axis, int entries)
    {
        const Ref<T> list = AddView<T>(axis, entries);
        list->spacing = 10;
        list->onAddItem = [this](int index) -> Ref<Object> {
            requested.push_back(index);
            // Indices count from 1 here, and one outside 1 to `count()` gets null instead of a
            // cell.
            return index >= 1 && index <= count() ? &AddCell(index - 1)->gameObject() : nullptr;
        };
        list->onHideItem = [this](int index) {
            // The exchange clears the flag, so exactly one hide is let through without dropping a
            // cell.
            if (!std::exchange(isRemoving, false)) DropCell(index - 1);
        };
        return list;
    }
    bool isRemoving = false;  // the next cell to hide has gone with its entry

    template <class T>
    Ref<T> AddScrollRect(int axis, int entries, int perRow)
    {
        const Ref<T> list = AddView<T>(axis, entries);
        const Ref<GridLayoutGroup> grid = content->gameObject().AddComponent<GridLayoutGroup>();
        grid->SetConstraint(axis == 1 ? GridConstraint::FixedColumnCount : GridConstraint::FixedRowCount);
        grid->SetConstraintCount(perRow);
        // A vertical list fills along x first: with three per row, entries 0, 1 and 2 share the
        // top row.
        grid->SetStartAxis(1 - axis);
        const Ref<SizeFitter> fitter = content->gameObject().AddComponent<SizeFitter>();
        // The content takes the size of its cells, so six rows make it 600 high.
        fitter->SetHorizontalFit(FitMode::PreferredSize), fitter->SetVerticalFit(FitMode::PreferredSize);
        list->totalCount = entries;
        list->instantiateItem = [this](int index, bool atStart) {
            requested.push_back(index);
            AddCell(index)->SetSiblingIndex(atStart ? 0 : content->childCount());
        };
        list->returnItem = [this](int index) { DropCell(index); };
        return list;
    }

    void ExpectCells(int first, int end)
    {
        // `end` is the entry after the last. A failed ASSERT leaves only this function; the caller
        // goes on unless it checks for that.
        ASSERT_EQ(content->childCount(), end - first);
        for (int i = first; i < end; ++i)
            ASSERT_EQ(content->Child(i - first)->name(), std::to_string(data.at(static_cast<size_t>(i))));
    }
    /// Cells that were there before keep their distance from the finger, whatever comes and goes at the ends.
    void ExpectCellsFollowDrag(int axis, float step)
    {
        Vector2 move;
        move[axis] = step;
        InputDriver::TouchDown(0, ScreenCentre), Step();
        InputDriver::TouchMove(0, move), Step();
        for (int frame = 0; frame < 40; ++frame) {
            // The middle cell is measured because those at the ends may be returned during the
            // step.
            const Transform& middle = *content->Child(content->childCount() / 2);
            // The name is copied, as this cell may be bound to another entry in the next frame;
            // the entry is then looked up afresh.
            const std::string entry = middle.name();
            const Vector3 before = middle.position();
            InputDriver::TouchMove(0, move), Step();
            ASSERT_NEAR(content->Find(entry)->position()[axis] - before[axis], step, 0.01f) << frame;
        }
        InputDriver::TouchUp(0), Step();
    }
};
