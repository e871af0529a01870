/*
 * Pairs the numbers of surface materials with their texts, the number being the index.
 */
#pragma once

#include <string_view>

namespace Draxen::Const::PhysxDef
{

/// Materials of surfaces, by number.
inline constexpr int DEFAULT = 0, GRASS = 1, STONE = 2, SAND = 3, SNOW = 4, WATER = 5, WOOD = 6, SLATE = 7, SOIL = 8, SHOAL = 9,
                     ICE = 10;
// Order matters: `WATER`, 5, reads "ocean"; index 11, "custom", has no constant above.
inline constexpr std::string_view PHYXS_MATERIALS[] = {"default", "grass", "stone", "sand",  "snow", "ocean",
                                                       "wood",    "slate", "soil",  "shoal", "ice",  "custom"};

}
