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

/// The authored one, also while another ocean on the material has switched it off.
inline Vector4 ReflectionOf(const Material& material)
{
    Vector4 data = material.GetVector("_ReflectionDataSet"_id);
    if (data.x == 0) data.x = material.GetFloat("_ReflectionSwitchedOff"_id);
    return data;
}

inline void SetReflection(Material& material, Vector4 authored, bool reflects)
{
    material.SetFloat("_ReflectionSwitchedOff"_id, reflects ? 0 : authored.x);
    if (!reflects) authored.x = 0;
    material.SetVector("_ReflectionDataSet"_id, authored);
}

}
