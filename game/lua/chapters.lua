-- The modules in chapters/, in the order in which the tour plays them.

return {
    "updates",
    "platform",
    "scenes",
    "walks",
    "entities",
    "player",
    "movement",
    "models",
    "appearance",
    "camera",
    "shots",
    "stage",
    "rendering",
    "environment",
    "effects",
    "weather",
    "world",
    "interface",
    "hud",
    "cutscenes",
    "audio",
    "media",
    "net",
    "tools",
    "application",  -- last: it restarts what the others have used
}
