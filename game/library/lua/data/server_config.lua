-- Switches and numbers by their id in the client. A real game gets them from its server; what isn't listed is off, or 0.
return {
    [25048] = 1,     -- how dense the grass in front is
    [25156] = true,  -- animations keep their bindings
    [25623] = true,  -- streamed things fade into another detail
    [25801] = true,  -- hidden grass isn't drawn
    [30079] = true,  -- the camera glides round obstacles
}
