#pragma once

#include "ui/lists/recycling/ui_loop_layout.h"

namespace Draxen
{

/// A recycling grid of three columns that can feature its first entries: one large cell, with two stacked beside it.
class LiveListLoopLayout : public UILoopLayout
{
public:
    bool spec = false;  // they are featured

    static void Describe(TypeBuilder<LiveListLoopLayout>& t);

protected:
    Slot SlotOf(int place) const override;
    void InitItemWithForward(Fill& fill) override;
    int runawayLogLevel() const override;
};

}
