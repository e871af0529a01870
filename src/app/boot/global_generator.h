#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Starts the game. It stands in the first scene, which a restart loads again.
class GlobalGenerator : public Component
{
public:
    static void Describe(TypeBuilder<GlobalGenerator>& t);

protected:
    void Awake() override;
};

}
