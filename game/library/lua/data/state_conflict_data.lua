-- Which states of the player keep a command from running, and which ones it ends. A state is a method of the player.
return {
    data = {
        -- name for the player, and 1 when he may see it
        STATE_NAME_TABLE = {
            isFlying = {"flying", 1},
            isDiving = {"diving", 1},
        },
        CMD_NAME_TABLE = {
            EVENT_FLY = {"fly", 1},
            EVENT_DIVE = {"dive", 1},
        },
        EVENT_FLY = {block = {"isDiving"}},
        EVENT_DIVE = {cancel = {"isFlying"}},
    },
}
