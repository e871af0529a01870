local global = dz.global

global.ui = require "game.ui"
global.socketMgr = Draxen.AppFacade.socketManager  -- the developers' console

--- `name` is "zhs", the language of the client's own templates, or "hmt". Panels that open from now on are translated by
--- data/texts/.
function global.setLanguage(name)
    local locales = Draxen.AppFacade.localeManager
    locales:SetCurLocaleByName(name)
    locales.UseLuaString = true  -- again, as it can't be set in the templates' own language
end

--- The settings of this phone, before the first scene.
function global.initLocalSettings()
    Draxen.AppFacade.localeManager.UseLuaString = true
    clientQualityUtils.initQuality()
    clientQualityUtils.applyCacheSizes()
end

global.SdkAdapter = {}
noteCalls(global.SdkAdapter, "dz.global.SdkAdapter.", "onLoginDone(auth)")
