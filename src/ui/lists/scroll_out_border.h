#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/scene/component.h"
#include "host/ui/events/event_handlers.h"
#include "ui/framework/i_clear.h"

namespace Draxen
{

/// Tells when the player lets go of a scroll view far beyond one of its ends.
class ScrollOutBorder : public Component, public IEndDrag, public IClear
{
public:
    Ref<ScrollView> rect;
    float offsetThreshold = 200;
    Callback<void()> onOutBorderMin, onOutBorderMax;  // left or bottom, right or top

    void OnEndDrag(PointerEvent& event) override;
    void OnClear() override { onOutBorderMin = onOutBorderMax = nullptr; }

    static void Describe(TypeBuilder<ScrollOutBorder>& t);

protected:
    void OnDestroy() override { OnClear(); }
};

}
