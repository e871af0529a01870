#pragma once

#include "ui/lists/recycling/content_status.h"
#include "ui/lists/recycling/ui_loop_layout.h"

namespace Draxen
{

/// A recycling list whose rows go down the screen. Pulls are told in units of the interface.
class UILoopVerticalLayout : public UILoopLayout, public ListEndCallbacks
{
public:
    bool autoScroll = true;  // a list whose end is in view stays at its end when it grows
    ContentStatus TopStatus{}, BottomStatus{};

    bool IsFull() const { return viewRect().rect().height <= GetBounds().size().y; }
    void AutoScrollToEnd(int count);  // as `UpdateCount`
    void RefreshView() override;
    void OnClear() override;

    static void Describe(TypeBuilder<UILoopVerticalLayout>& t);

protected:
    void TellContentStatus() override;

private:
    void TellTop();
    void TellBottom();
    bool IsAtEnd() const;
    void StayAtEnd(bool wasAtEnd);
};

}
