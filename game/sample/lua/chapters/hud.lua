-- The player walks up to a character by the stick, is greeted, taps her icon and hits her with a skill.

local actors = require "game.actors"
local hud = require "game.hud"

local chapter = {title = "A chat with Nell", place = Vector4(0, 0, -22, 0)}

function chapter.open()
    if Draxen.AppFacade.uiMiniMapManager then hud.open() end
end

--- A game that nobody plays, as in tests, keeps its screen and its fingers free until `hud.show`.
function chapter.enterScene()
    dz.me:start(function()
        waitUntil(function() return tour.hasBegun end)
        hud.show()
    end)
end

chapter.leaveScene = hud.hide

local function isShown(transform)
    return transform.localScale.x > 0
end

local function findItem(actor)
    local root = Draxen.AppFacade.uiManager.toplogoRoot.transform
    for i = 0, root.childCount - 1 do
        local node = root:Child(i)
        local item = node.name == tostring(actor.id) and isShown(node) and node:Find("PosOffset/Item1")
        if item then return item.gameObject end
    end
end

--- Taps until she hears it: while the mouse holds the pad, another finger can't tap there.
local function tapForAnswer(actor, target, what)
    actor.lastWords = nil
    tour.await(what, function()
        tour.touch(target)
        return actor.lastWords
    end)
end

local function useSkillOn(actor)
    local hasEnded = false
    hud.skill.actionCDEnd = function() hasEnded = true end
    tour.touch(hud.skill.gameObject)
    tour.checkEqual(actor.plate.health, 75, "her health after the hit")
    tour.check(isShown(hud.skill.transform:Find("Slot/Scale/CD")), "the cooldown shows")
    tour.picture("hit")
    tour.touch(hud.skill.gameObject)
    tour.checkEqual(actor.plate.health, 75, "her health after a tap in the cooldown")
    tour.await("the end of the cooldown", function() return hasEnded end)
end

--- She has walked away from the sword, to where the stick lies over her.
local function tapBehindStick(actor)
    local me = dz.me.position
    actor:walkTo(Vector3(me.x - 2, 0, me.z - 3))
    tapForAnswer(actor, actor.entity.positionAgent.gameObject, "her answer from behind the stick")
end

function chapter.play()
    local nell = actors.Actor("Nell", Vector4(-0.9, 0, -13, 180), 1.5, "neighbour")
    nell.greeting = "Good day <#101000>"
    tour.afterwards(function() nell:remove() end)
    tour.await("her plate", function() return nell.plate and isShown(nell.plate.logo.transform) end)
    tour.await("her name", function() return nell.plate.info:GetTextMesh(1).text == "Nell" end)

    tour.say("You walk up to Nell")
    dz.me:steerTo(Vector3(0, 0, -14))
    tour.checkNear(dz.me.position, Vector3(0, 0, -14), 1.5, "where the stick took him")
    tour.checkEqual(nell.plate.dialog:GetTextMesh(100).text, nell.greeting, "her bubble")
    tour.await("his look at her", function() return hud.viewedId == nell.id end)
    tour.picture("greeting")

    local item = tour.await("her icon, once the bubble has gone", function() return findItem(nell) end)
    wait(0.3)
    tapForAnswer(nell, item, "her answer to the tap")

    tour.say("You try your sword, and Nell is in the way")
    useSkillOn(nell)
    if Host.Screen.width > Host.Screen.height then tapBehindStick(nell) end  -- an upright one shows nobody there
    return "you had a chat with Nell, until your sword got in the way"
end

return chapter
