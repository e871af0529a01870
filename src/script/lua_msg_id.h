/*
 * Numbers the calls that the client makes into scripts: LuaMessage takes one of these names and
 * casts it to the int under which the message registry sends it.
 */
#pragma once

namespace Draxen::Const
{

/// Messages that scripts answer by number.
enum class LuaMsgId {
    // Scripts register for plain integers, so renumbering an entry would separate it from its
    // function.
    LuaMsgIdBase = 0,
    setCharacterLimit = 1,
    setMonsterLimit = 2,
    setMusicBoxLimit = 3,
    setMusicSpriteLimit = 4,
    setNpcLimit = 5,
    setSocialPlatformLimit = 6,
    getLeftCountForPet = 7,
    getLimiter = 8,
    getEntityOrActorTable = 9,
    useDynamicBone = 10,
    onTimelineEnd = 11,
    onTimelineDestroy = 12,
    updateDuration = 13,
    setFunctionKey = 14,
    onExitBackground = 15,
    onEnterBackground = 16,
    onAppGetFocus = 17,
    onAppLostFocus = 18,
    onQuitGame = 19,
    hideAllUI = 20,
    restoreAllUI = 21,
    getServerConfig = 22,
    onDestroyAllEffect = 23,
    onDestroyEffect = 24,
    getAnimEffectInfo = 25,
    getWeaponEffectInfo = 26,
    getPrefabLanguageData = 27,
    getAppearanceEffectInfo = 28,
};

}

namespace Draxen
{
using Const::LuaMsgId;
}
