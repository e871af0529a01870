#include "host/scene/layers.h"

#include "host/scene/game_object.h"

#include <array>

namespace host
{

using LayerNames = std::array<std::string, 32>;

static LayerNames& Names()
{
    static LayerNames& names = *new LayerNames{"Default",
                                               "TransparentFX",
                                               "Ignore Raycast",
                                               "",
                                               "Water",
                                               "UI",
                                               "",
                                               "",
                                               "",
                                               "UI3DModel",
                                               "Ground",
                                               "",
                                               "",
                                               "",
                                               "WaterRefl",
                                               "",
                                               "",
                                               "OceanWater",
                                               "",
                                               "",
                                               "MainPlayer",
                                               "Player",
                                               "NPC",
                                               "",
                                               "",
                                               "",
                                               "",
                                               "",
                                               "",
                                               "VirtualOcclusion",
                                               "Monster",
                                               "HideEntity"};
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
        return false;
    });
}

}
