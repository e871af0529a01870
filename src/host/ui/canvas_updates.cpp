/*
 * Collects components whose layout or graphic has to be renewed and works through them together.
 * Run takes layouts before graphics, so graphics are rebuilt after the rectangles have been set.
 * The bits in `queued` mirror which list a component is in, so bits and lists must change
 * together. A layout queued while layouts run waits for the next Run, but a graphic queued then is
 * still done in this one.
 */
#include "host/ui/canvas_updates.h"

#include "host/device/log.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

namespace
{

int DepthOf(const Transform& transform)
{
    int depth = 0;
    for (const Transform* at = transform.parent(); at; at = at->parent()) ++depth;
    return depth;
}

/// Also in a hidden tree: a panel may be measured before it shows.
template <class F>
void VisitEnabled(const GameObject& object, uint64_t hooks, F&& visit)
{
    object.VisitHooked(hooks, [&](Component& component) {
        // The cast is unchecked, so pass only hooks that belong to UiComponents.
        if (component.enabled()) Log::Guard([&] { visit(static_cast<UiComponent&>(component)); });
    });
}

bool Has(const GameObject& object, uint64_t hooks)
{
    bool found = false;
    object.VisitHooked(hooks, [&](Component& component) { found = found || component.enabled(); });
    return found;
}

constexpr uint64_t LayoutHooks = Hooks::FitSize | Hooks::ArrangeChildren;  // what is below others is a layout of its own

template <class F>
void VisitChildren(const GameObject& object, F&& visit)
{
    // Stops where nothing fits or arranges, so a layout below a plain object must be queued by
    // itself.
    if (!Has(object, LayoutHooks)) return;
    const Transform& transform = object.transform();
    for (int i = 0; i < transform.childCount(); ++i) {
        // Asks the child's own switch, as a hidden parent must not stop the measuring.
        if (const GameObject& child = transform.Child(i)->gameObject(); child.activeSelf()) visit(child);
    }
}

/// From the bottom up: a layout asks for what its children need.
void UpdateHints(const GameObject& object, int axis)
{
    VisitChildren(object, [axis](const GameObject& child) { UpdateHints(child, axis); });
    VisitEnabled(object, Hooks::SizeHint, [axis](UiComponent& component) { component.UpdateSizeHint(axis); });
}

/// From the top down: a rectangle has its size before its children get theirs.
void Place(const GameObject& object, int axis)
{
    VisitEnabled(object, Hooks::FitSize, [axis](UiComponent& component) { component.FitSize(axis); });
    VisitEnabled(object, Hooks::ArrangeChildren, [axis](UiComponent& component) { component.ArrangeChildren(axis); });
    VisitChildren(object, [axis](const GameObject& child) { Place(child, axis); });
}

}

void CanvasUpdates::Queue(List& list, UiComponent& component, uint8_t bit)
{
    // Both layout bits share one list: a component marked as a root and for its own steps stands
    // there once, with both bits.
    const uint8_t ofThisList = bit == GraphicSteps ? GraphicSteps : LayoutSteps | LayoutRoot;
    if (!(component.queued & ofThisList)) list.emplace_back(&component);
    component.queued |= bit;
}

void CanvasUpdates::Remove(UiComponent& component)
{
    if (component.queued & (LayoutSteps | LayoutRoot)) std::erase(layouts, Ref<UiComponent>(&component));
    if (component.queued & GraphicSteps) std::erase(graphics, Ref<UiComponent>(&component));
    component.queued = 0;
}

void CanvasUpdates::MarkLayout(RectTransform& rect)
{
    const GameObject* outermost = &rect.gameObject();
    // A button in a row in a column climbs to the column, as its new size may move everything
    // there. The climb ends at the first parent that arranges nothing.
    for (const Transform* at = rect.parent(); at && Has(at->gameObject(), Hooks::ArrangeChildren); at = at->parent())
        outermost = &at->gameObject();
    UiComponent* layout = nullptr;
    // Any one component will do, since RebuildNow starts from its object; without one, nothing is
    // queued.
    VisitEnabled(*outermost, LayoutHooks, [&](UiComponent& component) {
        if (!layout) layout = &component;
    });
    if (layout) Queue(layouts, *layout, LayoutRoot);
}

void CanvasUpdates::RebuildNow(RectTransform& rect)
{
    // One axis is finished before the next, so heights can depend on widths that are already set,
    // as with wrapped text.
    for (const int axis : {0, 1}) {
        UpdateHints(rect.gameObject(), axis);
        Place(rect.gameObject(), axis);
    }
}

void CanvasUpdates::Run()
{
    if (updatingLayout || updatingGraphics) return;  // asked for by one of those it is renewing
    RunLayouts();
    RunGraphics();
}

void CanvasUpdates::RunLayouts()
{
    if (layouts.empty()) return;
    struct Root {
        Ref<UiComponent> component;
        int depth;
        size_t place;  // in the queue
        uint8_t bits;
    };
    static auto& roots = *new std::vector<Root>;
    roots.clear();
    for (const Ref<UiComponent>& waiting : layouts) {
        UiComponent* component = waiting.Get();
        if (!component) continue;
        const uint8_t bits = component->queued & (LayoutSteps | LayoutRoot);
        // Cleared before anything is rebuilt, so a new request can join the emptied list again.
        // Hidden components lose their request here as well.
        component->queued &= static_cast<uint8_t>(~bits);
        if (component->gameObject().activeInHierarchy())
            roots.push_back({waiting, DepthOf(component->transform()), roots.size(), bits});
    }
    layouts.clear();
    // Parents go before what is below them; the place in the queue settles ties, which this sort
    // alone would leave open.
    std::ranges::sort(roots, {}, [](const Root& root) { return std::pair(root.depth, root.place); });

    updatingLayout = true;
    for (const CanvasStep step : {CanvasStep::PreLayout, CanvasStep::Layout, CanvasStep::PostLayout}) {
        for (const Root& root : roots) {
            UiComponent* component = root.component.Get();
            // An earlier rebuild may have destroyed it.
            if (!component) continue;
            Log::Guard([&] {
                if (step == CanvasStep::Layout && (root.bits & LayoutRoot)) RebuildNow(component->rectTransform());
                if (root.bits & LayoutSteps) component->Rebuild(step);
            });
        }
    }
    updatingLayout = false;
}

void CanvasUpdates::RunGraphics()
{
    if (graphics.empty()) return;
    static List& now = *new List;
    // Swapped out, so that graphics queued by a rebuild do not grow the list being walked.
    now.swap(graphics);
    for (const Ref<UiComponent>& waiting : now) {
        if (UiComponent* component = waiting.Get()) component->queued &= static_cast<uint8_t>(~GraphicSteps);
    }
    updatingGraphics = true;
    for (const Ref<UiComponent>& waiting : now) {
        UiComponent* component = waiting.Get();
        if (component && component->gameObject().activeInHierarchy())
            Log::Guard([&] { component->Rebuild(CanvasStep::Graphic); });
    }
    updatingGraphics = false;
    now.clear();
}

}
