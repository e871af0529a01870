/*
 * Changes the general grid layout in two places: where the first cells stand, and how the first
 * fill begins.
 */
#include "ui/lists/recycling/live_list_loop_layout.h"

#include "core/game_log.h"
#include "host/object/describe.h"

namespace Draxen
{

static constexpr int FeaturedCells = 3;

LiveListLoopLayout::Slot LiveListLoopLayout::SlotOf(int place) const
{
    Slot slot = UILoopLayout::SlotOf(place);
    if (!spec || StartIndex() != 1) return slot;
    // By place: 2 follows 1, 3 and 4 follow the large cell 0, and 5 follows 2. This fits only
    // while the list's first entry is held, hence the test of StartIndex().
    constexpr int None = -1, After[] = {None, None, 1, 0, 0, 2};
    constexpr int StackedColumn = 2;
    if (place < std::ssize(After)) slot.after = After[place];
    if (vertical && place > 0 && place < FeaturedCells) slot.column = StackedColumn;
    return slot;
}

void LiveListLoopLayout::InitItemWithForward(Fill& fill)
{
    for (int i = 0; spec && i < FeaturedCells && EndIndex() <= totalCount && AppendCell(); ++i) {
        // Only the first cell counts towards the length, since the two stacked ones stand beside
        // it.
        if (heldCount() == 1) fill.contentLength = spacing + GetChildSize(0)[axis()];
    }
    UILoopLayout::InitItemWithForward(fill);
}

int LiveListLoopLayout::runawayLogLevel() const
{
    return GameLog::LV_ERROR;
}

void LiveListLoopLayout::Describe(TypeBuilder<LiveListLoopLayout>& t)
{
    t.Name("Host.UI.LiveListLoopLayout").Base<UILoopLayout>();
    t.Saved("spec", &LiveListLoopLayout::spec);
}

static const Registered<LiveListLoopLayout> registered;

}
