#pragma once

#include "core/names.h"
#include "host/render/materials/material.h"

#include <vector>

namespace Draxen::Const
{
class ShaderConfigData;
}

namespace Draxen::Game
{

/// One material for each slot of a renderer. Entries may be null.
using Materials = std::vector<Ref<Material>>;

template <class F>
void ForEachMaterial(const Materials& materials, F&& visit)
{
    for (const Ref<Material>& entry : materials) {
        if (Material* material = entry.Get()) visit(*material);
    }
}

/// The shaders that characters treat specially, each with its variants of lesser quality.
enum class ShaderKind {
    Other,
    CharacterPBR,
    CharacterPBRTransparent,
    ScenePBR,
    Skin,
    Hair,
    HairSimple,
    Fur,
    Eyeball,
    Eyelash,
    Eyewetness
};

/// What the name of a material's shader says about it. Names are examined once per shader.
struct ShaderTraits {
    ShaderKind kind = ShaderKind::Other;
    bool allowsLateDepth = false;

    static ShaderTraits Of(const Material* material);
    static void Forget();
};

inline ShaderKind KindOf(const Material* material)
{
    return ShaderTraits::Of(material).kind;
}

/// The shipped configuration, or its defaults while that cannot be loaded.
const ShaderConfigData& ShaderConfig();

/// The bit of a material slot in a renderer's 32-bit masks. Slots from 32 on have none.
constexpr uint32_t SlotBit(size_t slot)
{
    return slot < 32 ? 1u << slot : 0;
}

}
