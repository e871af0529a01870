#pragma once

#include "movement/areas/area_component.h"

namespace Draxen
{

/// A field in which the player leaves a trail. Leaving any such field ends it.
class FlowmapArea : public Area::AreaComponent
{
public:
    static void Describe(TypeBuilder<FlowmapArea>& t);

protected:
    void Awake() override;
};

}
