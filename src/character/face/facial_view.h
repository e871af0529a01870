#pragma once

#include "core/names.h"

namespace Draxen::Game
{

/// Shapes and paints the face of one character.
class FacialView
{
public:
    static void ClearCacheWhenChangeScene() {}  // TODO(character/face): clear what all views share
};

}
