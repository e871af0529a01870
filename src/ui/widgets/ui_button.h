#pragma once

#include "host/object/callback.h"
#include "host/ui/selectable.h"

namespace Draxen
{
using namespace host;

/// The button of the interface.
class UIButton : public Selectable
{
public:
    Callback<void()> actionClick;

    static void Describe(TypeBuilder<UIButton>& t);
};

}
