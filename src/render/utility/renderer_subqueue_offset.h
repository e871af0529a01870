#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::GraphicUtility
{

/// Shifts the renderer on its object within the drawing order of a character.
class RendererSubqueueOffset : public Component
{
public:
    int subQueueOffset = 0;

    static void Describe(TypeBuilder<RendererSubqueueOffset>& t);
};

}
