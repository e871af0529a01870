#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/scene/component.h"

#include <string_view>

namespace Draxen
{

/// Carries one callback that scripts set and invoke.
class ClickListener : public Component
{
public:
    inline static Callback<void(std::string_view)> onValueChange;

    static void Describe(TypeBuilder<ClickListener>& t);
};

}
