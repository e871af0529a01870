#pragma once

#include "host/ui/ui_component.h"

#include <vector>

namespace host
{

/// Remembers which layouts and pictures are stale, and renews each once per frame, layouts first. What becomes stale while
/// its own kind is being renewed waits for the next frame.
class CanvasUpdates
{
public:
    // The component's `Rebuild` gets the steps of the layout or that of the picture. One is queued once.
    static void QueueLayout(UiComponent& component) { Queue(layouts, component, LayoutSteps); }
    static void QueueGraphic(UiComponent& component) { Queue(graphics, component, GraphicSteps); }
    static void Remove(UiComponent& component);

    /// Something in the rectangle asks for another size, or it has one: queues the outermost layout that this concerns.
    static void MarkLayout(RectTransform& rect);
    static void RebuildNow(RectTransform& rect);  // that subtree only

    static void Run();
    static bool IsUpdatingLayout() { return updatingLayout; }
    static bool IsUpdatingGraphics() { return updatingGraphics; }

    // what waits, for tools that look for causes; some of it may have been destroyed
    static const std::vector<Ref<UiComponent>>& pendingLayout() { return layouts; }
    static const std::vector<Ref<UiComponent>>& pendingGraphics() { return graphics; }

private:
    enum Bits : uint8_t { LayoutSteps = 1, LayoutRoot = 2, GraphicSteps = 4 };
    using List = std::vector<Ref<UiComponent>>;

    static void Queue(List& list, UiComponent& component, uint8_t bit);
    static void RunLayouts();
    static void RunGraphics();

    inline static List &layouts = *new List, &graphics = *new List;  // that wait
    inline static bool updatingLayout = false, updatingGraphics = false;
};

}
