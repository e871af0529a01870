#pragma once

/// The slots of an effect's shared array. A flag is an integer of which only 1 means on.
namespace Draxen::Entites::EffectMemId
{

enum Slot : int {
    freezeWithAnimator = 1,      // flag
    createNewInstance = 2,       // flag
    trail = 3,                   // flag
    replaceMesh = 4,             // flag
    needLight = 5,               // flag
    useHitBone = 6,              // flag
    faceToSource = 7,            // flag
    keepWorldPos = 8,            // flag
    useModelSize = 9,            // flag
    flyRideAppendEffect = 10,    // flag
    skipFirstFrame = 11,         // flag
    hasModelScript = 12,         // int: 1 marks a special effect
    casterMainPlayer = 13,       // flag
    delay = 14,                  // double
    duration = 15,               // double: 0 or less loops
    speed = 16,                  // double
    instanceId = 17,             // for scripts only
    layer = 18,                  // int: `INVALID_LAYER` takes that of the owner's model
    mountType = 19,              // int: 4 is in the world
    skillType = 20,              // int
    bone = 21,                   // string
    effect = 22,                 // for scripts only
    path = 23,                   // string
    positionX = 24,              // double
    positionY = 25,              // double
    positionZ = 26,              // double
    rotationX = 27,              // double
    rotationY = 28,              // double
    rotationZ = 29,              // double
    scaleX = 30,                 // double
    scaleY = 31,                 // double
    scaleZ = 32,                 // double
    sourcePositionX = 33,        // double
    sourcePositionY = 34,        // double
    sourcePositionZ = 35,        // double
    linkEndOffsetX = 36,         // double
    linkEndOffsetY = 37,         // double
    linkEndOffsetZ = 38,         // double
    linkLength = 39,             // double
    effectGuid = 40,             // int: the only slot that the client writes
    effectLevel = 41,            // int
    effectPriority = 42,         // for scripts only
    isImportant = 43,            // flag: plays even when the budget of skill effects is spent
    audioParam3P = 44,           // double
    audioParamFocus = 45,        // double
    priority = 46,               // int: of a screen effect, as are the next three
    fadeinTime = 47,             // double
    fadeoutTime = 48,            // double
    lastTime = 49,               // double
    removeWhenDeform = 50,       // flag
    lifetimeExceedEntity = 51,   // flag: in the world it outlives its entity
    neverHide = 52,              // flag
    appearanceId = 53,           // int
    linkChangeLength = 54,       // double
    luaCallback = 55,            // flag
    hitRandomRotate = 56,        // double
    appearanceLodType = 57,      // int
    trailStopInIdle = 58,        // int
    screenAutoAdjust = 59,       // flag
    effectAlphaChangeOn = 60,    // flag
    effectAlpha = 61,            // double
    goMode = 62,                 // int
    anim = 63,                   // string
    addonAppendEffect = 64,      // flag
    needAdjustYDir = 65,         // flag
    yDir = 66,                   // double
    entId = 67,                  // int
    skillYDirOffset = 68,        // double
    linkParallelWithFloor = 69,  // flag
    skillYDirVersionId = 70,     // int
    loopInterval = 71,           // for scripts only
};

}
