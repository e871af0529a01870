-- The hour of the day and the weather. The client shows them; here they are decided.

local WeatherLua = Draxen.Weather.WeatherLua

local clock = {
    MORNING = 0, DAY = 1, DUSK = 2, NIGHT = 3,
    -- The tags of Scene/weather/weather_template.asset:
    SUNNY = 0, PARTLY_CLOUDY = 1, OVERCAST = 2, LIGHT_RAIN = 3, RAIN = 4, SHOWER = 5, LIGHT_SNOW = 6, SNOW = 7, FOG = 8, GALE = 9,
    BLOOD_MOON = 10, METEORS = 11, STORM = 12, SUN_SHOWER = 13,
}
clock.hour, clock.weather = clock.DAY, clock.SUNNY

local areMeteorsFalling = false

--- They need a `MeteorShower` in the scene.
local function showMeteors()
    local wereFalling = areMeteorsFalling
    areMeteorsFalling = clock.weather == clock.METEORS and clock.hour == clock.NIGHT
    if areMeteorsFalling then
        WeatherLua.PlayMeteorShower(math.huge)
    elseif wereFalling then
        WeatherLua.StopMeteorShower()
    end
end

--- A scene's object "Lamplight" may have a child "In the evening", with lamps that shine from dusk until the morning.
function clock.setHour(hour, seconds)
    clock.hour = hour
    WeatherLua.SetHour(hour, seconds)
    showMeteors()
    local light = Host.GameObject.Find("Lamplight")
    local lamps = light and light.transform:Find("In the evening")
    if lamps then lamps.gameObject:SetActive(hour >= clock.DUSK) end
end

function clock.setWeather(weather, seconds)
    clock.weather = weather
    WeatherLua.SetWeather(weather, seconds)
    showMeteors()
end

--- Fades to the next hour, and waits until it has come.
function clock.passHour(seconds)
    clock.setHour((clock.hour + 1) % 4, seconds)
    wait(seconds + 0.1)
end

return clock
