#pragma once

#include "character/animation/names.h"

namespace Draxen::Pack
{

/// Turns the source of a baked controller, in which everything goes by name, into its record. docs/toolbox.md has the form.
class ControllerBaker
{
public:
    /// Throws for unknown keys and names, and for values of the wrong kind.
    static DZ::Animations::ControllerData Bake(const Json& source);
};

}
