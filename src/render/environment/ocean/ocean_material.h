#pragma once

#include "host/render/materials/material.h"
#include "render/property_id.h"

// What all oceans switch on their material.

namespace FastOcean
{

using Draxen::operator""_id;

/// The surface has one pass for each side.
inline void SetOceanPasses(Material& material, bool underWater)
{
    material.SetShaderPassEnabled("ForwardBase", underWater);
    material.SetShaderPassEnabled("Always", !underWater);
}

/// The material keeps the authored strength while the reflection is off: any ocean on it can switch it on again.
inline void SetReflection(Material& material, bool reflects)
{
    Vector4 data = material.GetVector("_ReflectionDataSet"_id);
    const float authored = data.x != 0 ? data.x : material.GetFloat("_ReflectionSwitchedOff"_id);
    data.x = reflects ? authored : 0;
    material.SetFloat("_ReflectionSwitchedOff"_id, reflects ? 0 : authored);
    material.SetVector("_ReflectionDataSet"_id, data);
}

}
