-- The scenes by their ids. Places are in metres, w is a direction in degrees.

local LOGIN, VILLAGE = 6, 101

return {
    [LOGIN] = {leadsTo = VILLAGE},  -- the client asks for this one first; nobody has to log in
    [VILLAGE] = {name = "village", start = Vector4(0, 0, 0, 0)},  -- of Level/village/village.scene
}
