-- Panels by the ids that everyone knows them by.
return {
    UI_ID_HUD = 1,
    UI_ID_JOYSTICK = 2,
    UI_ID_VIDEO_PLAYER = 3,
}
