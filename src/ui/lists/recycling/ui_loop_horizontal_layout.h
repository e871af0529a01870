#pragma once

#include "ui/lists/recycling/content_status.h"
#include "ui/lists/recycling/ui_loop_layout.h"

namespace Draxen
{

/// A recycling list whose columns go to the right. Unlike the vertical one it measures each status at the opposite edge, tells
/// pulls in widths of the view, and never tells the end of a pull. The scripts count on all three.
class UILoopHorizontalLayout : public UILoopLayout, public ListEndCallbacks
{
public:
    ContentStatus LeftStatus{}, RightStatus{};

    void OnClear() override;

    static void Describe(TypeBuilder<UILoopHorizontalLayout>& t);

protected:
    void TellContentStatus() override;

private:
    void TellLeft();
    void TellRight();
};

}
