#pragma once

#include "core/names.h"

namespace Draxen::Game
{

/// Turns a character's head to what it looks at.
class LookAtView
{
public:
    static void Clear() {}  // TODO(character/animation): forget the data that all views share
};

}
