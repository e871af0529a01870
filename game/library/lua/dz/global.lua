local global = dz.global

global.ui = require "game.ui"
global.socketMgr = Draxen.AppFacade.socketManager  -- the developers' console

--- The settings of this phone, before the first scene.
function global.initLocalSettings()
    Draxen.AppFacade.localeManager.UseLuaString = true  -- without effect in the templates' own language
    clientQualityUtils.initQuality()
    clientQualityUtils.applyCacheSizes()
end

global.SdkAdapter = {}
noteCalls(global.SdkAdapter, "dz.global.SdkAdapter.", "onLoginDone(auth)")
