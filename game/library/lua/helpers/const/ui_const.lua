-- Panels by the ids that everyone knows them by. A game numbers its own from 1 on.
return {
    UI_ID_HUD = 9004,
    UI_ID_JOYSTICK = 9005,
    UI_ID_VIDEO_PLAYER = 9006,
}
