#pragma once

#include "host/object/callback.h"
#include "host/ui/ui_component.h"

namespace Draxen
{
using namespace host;

/// The button of the interface.
class UIButton : public UiComponent
{
public:
    Callback<void()> actionClick;

    static void Describe(TypeBuilder<UIButton>& t);
};

}
