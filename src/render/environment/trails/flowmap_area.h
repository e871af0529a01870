#pragma once

#include "movement/areas/area_component.h"

namespace Draxen
{

/// A field in which the player leaves a trail. Where several overlap, leaving the last one ends it.
class FlowmapArea : public Area::AreaComponent
{
public:
    static void Describe(TypeBuilder<FlowmapArea>& t);

protected:
    void ApplyValue(bool) override;
    void ApplyDefault(bool) override;
    AreaList* areaList() override;
};

}
