#include "host/scene/layers.h"

#include "host/scene/game_object.h"

#include <array>

namespace host
{

using LayerNames = std::array<std::string, 32>;

static LayerNames StandardNames()
{
    LayerNames names;
    names[0] = "Default";
    names[1] = "TransparentFX";
    names[2] = "Ignore Raycast";
    names[4] = "Water";
    names[5] = "UI";
    names[9] = "UI3DModel";
    names[10] = "Ground";
    names[14] = "WaterRefl";
    names[17] = "OceanWater";
    names[20] = "MainPlayer";
    names[21] = "Player";
    names[22] = "NPC";
    names[29] = "VirtualOcclusion";
    names[30] = "Monster";
    names[31] = "HideEntity";
    return names;
}

static LayerNames& Names()
{
    static LayerNames& names = *new LayerNames(StandardNames());
    return names;
}

int Layers::Index(std::string_view name)
{
    const LayerNames& names = Names();
    const auto found = name.empty() ? names.end() : std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

std::string_view Layers::Name(int layer)
{
    return layer >= 0 && layer < 32 ? Names()[static_cast<size_t>(layer)] : std::string_view();
}

void Layers::SetName(int layer, std::string_view name)
{
    Names().at(static_cast<size_t>(layer)) = name;
}

void Layers::Change(Transform& root, int to, int from)
{
    root.gameObject().Visit(true, [=](GameObject& object) {
        if (from == -1 || object.layer == from) object.layer = to;
    });
}

}
