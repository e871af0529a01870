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

inline Vector4 ReflectionOf(const Material& material)
{
    return material.GetVector("_ReflectionDataSet"_id);
}

inline void SetReflection(Material& material, Vector4 authored, bool reflects)
{
    if (!reflects) authored.x = 0;
    material.SetVector("_ReflectionDataSet"_id, authored);
}

}
