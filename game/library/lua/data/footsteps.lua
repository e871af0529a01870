-- What a step on each material leaves and how it sounds. The effects are named as in data/effects.lua.

local DEFAULT, GRASS, STONE, SAND, SNOW, WATER, WOOD, SLATE, SOIL, SHOAL, ICE = 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10

local function steps(material, name, sound, left, right)
    return {index = material, surfaceMaterial = name, soundEffect = sound,
            footLeftEffect = left or "", footRightEffect = right or "", rideEffect = ""}
end

return {
    steps(DEFAULT, "default", 0, "leftPrint", "rightPrint"),
    steps(GRASS, "grass", 1, "leftPrint", "rightPrint"),
    steps(STONE, "stone", 2),
    steps(SAND, "sand", 3, "leftPrint", "rightPrint"),
    steps(SNOW, "snow", 4, "leftPrint", "rightPrint"),
    steps(WATER, "ocean", 5),
    steps(WOOD, "wood", 2),
    steps(SLATE, "slate", 2),
    steps(SOIL, "soil", 0, "leftPrint", "rightPrint"),
    steps(SHOAL, "shoal", 5),
    steps(ICE, "ice", 2),
}
