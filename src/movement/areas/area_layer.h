#pragma once

#include "movement/areas/shapes.h"
#include "script/names.h"

namespace Draxen::Area
{

/// A shape with the id under which the scripts know it.
struct Area {
    int areaId = 0;
    Vector3 center;     // its y is the floor
    float height = -1;  // above the floor; 0 or less is unlimited
    std::unique_ptr<IShape> shape;
    std::vector<int> listners;  // the entities recorded inside; one can be there twice

    bool Overlap(Vector3 point) const;
    bool Contains(int entId) const;
    bool Remove(int entId);  // one occurrence; false when there is none
};

/// Areas that are watched together. They never change once the layer is read.
struct AreaLayer {
    int layerId = 0;
    bool additive = false;  // an entity is in all areas that hold it, not only in the first
    std::vector<Area> areas;

    /// Reads the record at `slot` and leaves `slot` behind it. Areas of an unknown type are left out.
    static AreaLayer Read(const LuaCSMemory::LuaJitArrAccess& array, int& slot);
    Area* Cast(Vector3 point);  // the first that holds it
};

}
