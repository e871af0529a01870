#pragma once

namespace Draxen
{

/// The one start of the scripts in each run of the game.
class LuaUtils
{
public:
    static bool initialized() { return isInitialized; }

    static void SignLuaScriptAsInited();  // errors of the scripts are thrown as `LuaException`
    static void LuaScriptDestroyed() { isInitialized = false; }

    static void SetProtocolKey(int keyType);  // 1 for the release key

private:
    static inline bool isInitialized = false;
};

}
