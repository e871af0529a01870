#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Reports every release of the left mouse button, wherever it happens.
class MouseEventListen : public Component
{
public:
    Callback<void()> actionClick;

    static void Describe(TypeBuilder<MouseEventListen>& t);

protected:
    void LateUpdate() override;
};

}
