#pragma once

#include "core/names.h"

namespace Draxen
{

/// Lights all characters alike, from an object of its own.
class CharacterLightController
{
public:
    static void DestroyInstance() {}  // TODO(character/lighting): destroy the controller at once
};

}
