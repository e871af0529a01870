#pragma once

#include "core/names.h"
#include "host/ui/controls/scrollbar.h"
#include "ui/framework/i_clear.h"

namespace Draxen
{

/// A scrollbar that tells when it is let go.
class UIScrollbar : public Scrollbar, public IClear
{
public:
    Callback<void()> actionRelease;

    void OnPointerUp(PointerEvent& event) override;
    void OnClear() override { actionRelease = nullptr; }

    static void Describe(TypeBuilder<UIScrollbar>& t);

protected:
    void OnDestroy() override { OnClear(); }
};

}
