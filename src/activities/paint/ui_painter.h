#pragma once

#include "core/names.h"

namespace Draxen::Painter
{

/// Draws with brushes into a picture of the interface.
class UIPainter
{
public:
    static void ClearRetainedObject() {
    }  // TODO(activities/paint): destroy the brushes, materials and pictures that outlived their painters
};

}
