-- The square of a busy town, in the streamed valley: everybody is dressed and walks, and has a name plate, a shadow and a spark.
-- Benchmarks and tests fill it to see what a crowd costs.

local actors = require "game.actors"
local effects = require "game.effects"
local hud = require "game.hud"
local scene = require "game.scene"

local square = {}

local RADIUS, SPEED = 14, 1.5
local ROUND = {Vector3(1.5, 0, 0), Vector3(1.5, 0, 1.5), Vector3(0, 0, 1.5), Vector3(0, 0, 0)}
local ROUNDS = 25  -- for two minutes

square.people = {}

--- The player stands at its edge, and the head-up display shows. Wait for `square.isEntered()`.
function square.enter()
    scene.change(scene.find("valley"))
    startRoutine(function()
        waitUntil(function() return dz.me end)
        dz.me:standAt(Vector4(0, 0, -RADIUS, 0))
        hud.show()
    end)
end

function square.isEntered() return dz.me and hud.panel ~= nil end

--- They spread evenly, however many they are.
local function placeOf(number, count)
    local distance, angle = RADIUS * math.sqrt((number - 0.5) / count), 2.4 * number
    return Vector4(distance * math.cos(angle), 0, distance * math.sin(angle), 0)
end

local function walkRound(person, home)
    local way = {}
    for _ = 1, ROUNDS do
        for _, corner in ipairs(ROUND) do way[#way + 1] = Vector3(home.x, 0, home.z) + corner end
    end
    world.Walk(person.id, way)
    person.entity:StartMoveAnim()
end

--- Brings people until there are `count`. Wait for `square.isReady()`.
function square.gather(count)
    for number = 1, count do
        local home = placeOf(number, count)
        local person = actors.Actor("Citizen " .. number, home, SPEED, "citizen")
        person.isPasserby = true
        square.people[number] = person
        person:start(function()
            waitUntil(function() return person.isDressed end)
            walkRound(person, home)
            effects.play(person.entity, "spark")
            person.isReady = true
        end)
    end
end

function square.isReady()
    for _, person in ipairs(square.people) do
        if not person.isReady or not person.plate then return false end
    end
    return true
end

function square.clear()
    for _, person in ipairs(square.people) do person:remove() end
    square.people = {}
end

return square
