/*
 * Looks up layer numbers in a short fixed table and renumbers the objects of a subtree, inactive
 * ones included.
 */
#include "host/scene/layers.h"

#include "host/scene/game_object.h"

#include <utility>

namespace host
{

static constexpr std::pair<std::string_view, int> numbers[] = {
    {"Default", 0},   {"TransparentFX", 1}, {"Ignore Raycast", 2},    {"Water", 4},       {"UI", 5},
    {"UI3DModel", 9}, {"Ground", 10},       {"WaterRefl", 14},        {"OceanWater", 17}, {"MainPlayer", 20},
    {"Player", 21},   {"NPC", 22},          {"VirtualOcclusion", 29}, {"Monster", 30},    {"HideEntity", 31},
};

int Layers::Index(std::string_view name)
{
    for (const auto& [its, number] : numbers) {
        if (its == name) return number;
    }
    return -1;
}

void Layers::Change(Transform& root, int to, int from)
{
    root.gameObject().Visit(true, [=](GameObject& object) {
        // With `from` 10 and `to` 5, an object on 10 goes to 5 and one on 0 stays, but the objects
        // below it are still looked at.
        if (from == -1 || object.layer == from) object.layer = to;
    });
}

}
