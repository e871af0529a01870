#pragma once

#include "host/object/object.h"
#include "host/render/materials/property_values.h"

namespace host
{

/// Values that change how one renderer or one draw looks, over those of its material.
class PropertyBlock : public Shared, public PropertyValues
{
public:
    static void Describe(TypeBuilder<PropertyBlock>& t);
};

}
