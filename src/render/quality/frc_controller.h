#pragma once

#include "core/names.h"

namespace Draxen
{

/// The way to the frame-rate converter.
class FRCController
{
public:
    static void SetNotRender(SkinnedMeshRenderer* renderer) {}  // TODO(render/quality): pause its motion vectors
};

}
