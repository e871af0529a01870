-- Weather and the time of day.

local WeatherLua, ShaderGlobals = Draxen.Weather.WeatherLua, Host.ShaderGlobals
local camera = require "game.camera"
local clock = require "game.clock"

local FADE = 0.5
local LAWN, HOLLOW, DOORSTEP = Vector4(0, 0, -10, 0), Vector4(-14, 0, -14, 0), Vector4(1.1, 0, 13.6, 180)
local chapter = {title = "Weather", place = LAWN}

local WIND_LEVELS = {[0] = "calm", "a breeze", "a gale"}
local COMPASS = {"east", "south-east", "south", "south-west", "west", "north-west", "north", "north-east"}

local function fogWeight() return ShaderGlobals.GetVector("_FogInfo").y end
local function rainAmount() return ShaderGlobals.GetVector("_RainSnowParams").x end
local function shows(name) return Host.GameObject.Find("_WeatherSystem/" .. name) ~= nil end

--- Returns a table of what the player was last told.
local function listen(entity)
    local told = {}
    local function note(what, describe)
        return function(value)
            told[what] = describe(value)
            print(("weather: %s %s"):format(what, told[what]))
        end
    end
    entity.actionBaseWindLevelChanged = note("wind", function(level) return WIND_LEVELS[level] end)
    entity.actionWindLevelChanged = note("gust", function(level) return WIND_LEVELS[level] end)
    entity.actionWindDirectionChanged = note("towards", function(point) return COMPASS[point] end)
    entity.actionInShelterChanged = note("standing", function(isInside) return isInside and "inside" or "outside" end)
    tour.afterwards(function()
        entity.actionBaseWindLevelChanged, entity.actionWindLevelChanged = nil, nil
        entity.actionWindDirectionChanged, entity.actionInShelterChanged = nil, nil
    end)
    return told
end

local function goTo(place)
    dz.me:forceSyncPosition(place)
    camera.setView {yaw = 0}  -- at once, or he would be out of the picture for a while
end

local function passADay()
    for _ = 1, 4 do
        clock.passHour(FADE)
        tour.frames(1)  -- scripts run before the weather
        local isNight = clock.hour == clock.NIGHT
        tour.checkEqual(ShaderGlobals.GetFloat("_NightScale"), isNight and 1 or 0, "the night's lightmaps")
        tour.checkEqual(shows("starry"), isNight, "the stars")
        tour.checkEqual(shows("sun"), not isNight, "the sun")
        if isNight then tour.picture("night") end
    end
end

local function visitTheHollow()
    tour.say("You go where it is misty")
    goTo(HOLLOW)
    tour.await("the mist in the hollow", function() return fogWeight() > 0.499 end)
    tour.picture("mist")
    tour.show("A patch of mist")
    goTo(LAWN)
    tour.say("The air is clear again")
    tour.await("the clear air of the lawn", function() return fogWeight() < 0.041 end)
end

local function sitOutAStorm(told)
    tour.say("A storm comes up")
    clock.setWeather(clock.STORM, FADE)
    tour.await("the rain", function() return rainAmount() == 1 end)
    tour.checkEqual(told.wind, "a gale", "the wind")
    tour.checkEqual(told.towards, "west", "its direction")
    tour.picture("storm")
    tour.await("a flash", function() return shows("_lightning") and ShaderGlobals.GetFloat("_CharacterLightningStrength") > 0 end)

    goTo(DOORSTEP)
    tour.await("the house's shelter", function() return told.standing == "inside" end)
    tour.checkEqual(ShaderGlobals.GetFloat("_RainRippleStrength"), 0, "the ripples under its roof")
    tour.picture("shelter")
    tour.show("Dry under the eaves")
    tour.say("The sun comes out again")
    clock.setWeather(clock.SUNNY, FADE)
    tour.await("the end of the rain", function() return not ShaderGlobals.IsKeywordEnabled("_RAINMAP") end)
    goTo(LAWN)
    tour.await("the open air", function() return told.standing == "outside" end)
end

function chapter.play()
    tour.afterwards(function()
        clock.setHour(clock.DAY, 0)
        clock.setWeather(clock.SUNNY, 0)
    end)
    tour.await("the sky", function() return shows("sun") end)
    local told = listen(dz.me.entity)

    tour.say("A day goes by")
    passADay()
    visitTheHollow()
    sitOutAStorm(told)

    tour.say("The sun goes dark")
    WeatherLua.ApplyCustomProfile("eclipse", 0)
    tour.afterwards(function() WeatherLua.CleanCustomProfile(0) end)
    tour.check(shows("skybox_legacy(Clone)"), "the eclipse has a sky of its own")
    return "a day went by, you sat out a thunderstorm under the eaves of the house, and the sun went dark"
end

return chapter
