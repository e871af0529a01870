-- The scenes by their ids. Places are in metres, w is a direction in degrees.

local LOGIN, MEADOW, VALLEY = 6, 101, 102

local meadow = {
    name = "meadow",  -- of its level; the ground that one walks on lies in AssetsExtra/Voxel
    hasMap = true,    -- the picture in GUI/prefabs/Hud.prefab
    start = Vector4(0, 0, -20, 0),
    stroll = {Vector3(0, 0, -4), Vector3(7, 0, 4), Vector3(4.5, 0, 9), Vector3(-5, 0, 9), Vector3(-5, 0, 0)},
    characters = {
        {
            name = "Mira", look = "gardener",
            says = {"Mind the tulips!", "The bees love it here.", "The mill turns well today."},
            speed = 1.5, rest = 2, round = {Vector3(6, 0, 2), Vector3(10, 0, 2), Vector3(10, 0, 6), Vector3(6, 0, 6)},
        },
        {
            name = "Old Ben", look = "grandfather",
            says = {"They don't bite today.", "Hush, the fish can hear us.", "That one was as long as my arm!"},
            speed = 0.8, rest = 5, round = {Vector3(-8, 0, 4), Vector3(-8, 0, 8)},
        },
        {
            name = "Tomas", look = "shepherd",
            says = {"From up there you can see it all.", "Fine weather for a walk.", "Down again, and up again."},
            speed = 2, rest = 3, round = {Vector3(16, 2, -16), Vector3(4, 0, -8)},
        },
    },
}

local valley = {
    name = "valley",  -- streamed; src/programs/lay_out_valley.cpp places its assets
    start = Vector4(0, 0, -5, 0),
    stroll = {Vector3(0, 0, 3), Vector3(45, 0, 10), Vector3(10, 0, -45)},
    characters = {},
}

return {
    [LOGIN] = {leadsTo = MEADOW},  -- nobody has to log in
    [MEADOW] = meadow,
    [VALLEY] = valley,
}
