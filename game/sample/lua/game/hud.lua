-- What lies over the world: the stick, the touch pad, a skill, the minimap, name plates and damage numbers.

local AppFacade, InputDriver = Draxen.AppFacade, Host.InputDriver
local actors = require "game.actors"
local controls = require "game.controls"
local MiniMap = require "game.minimap"
local Plate = require "game.plates"
local scene = require "game.scene"
local scenes = require "data.scenes"

local hud = {}

local PANEL_ID = 2100      -- owns the sprites
local TALK = 1             -- an interaction, and its icon
local REACH, DAMAGE, COOLDOWN = 3, 25, 30  -- of the sword: metres; frames of the logic
local RECOVERY = 10        -- seconds until who was hurt is well again
local RETREAT = 8          -- metres
local SWORD = 5001         -- on his back, and in his hand for a strike
local SWING = -518604966  -- the hash of the state "swing"
local THUMB = 8            -- the finger on the stick

local damageRecord

function hud.open()
    Plate.open()
    MiniMap.open()
    local access
    damageRecord, access = share(20)
    DamageNumberManager.SetDamageNumberArgAccess(access)
    DamageNumberManager.InitRefConfig(PANEL_ID)
    DamageNumberManager.InitMaxCount(20)
end

function hud.showDamage(actor, amount)
    damageRecord[9], damageRecord[16], damageRecord[19], damageRecord[20] = actor.id, amount, "dn_monster", ""
    AppFacade.damageNumberManager:AddDamageNumber()
end

-- ---- the controls

local function distanceTo(actor)
    return (actor.entity.positionAgent.position - dz.me.entity.positionAgent.position):Length()
end

local function characterWithinReach()
    local nearest, least = nil, REACH
    for actor in pairs(hud.map.icons) do
        local distance = distanceTo(actor)
        if actor ~= dz.me and distance < least then nearest, least = actor, distance end
    end
    return nearest
end

--- Who has had enough walks away from him, and later back to what she did.
local function hurt(actor)
    actor.plate:setHealth(math.max(actor.plate.health - DAMAGE, 0))
    hud.showDamage(actor, DAMAGE)
    if actor.plate.health > 0 then
        actor:turnTo(dz.me.position)
        actor:say("Ouch!")
    else
        local at, from = actor.entity.positionAgent.position, dz.me.position
        actor:start(actor.walkTo, at + Vector3(at.x - from.x, 0, at.z - from.z):Normalized() * RETREAT)
        actor:say("I've had enough of you!")
    end
    if actor.recovering then actor.recovering:stop() end
    actor.recovering = actor:start(function()
        wait(RECOVERY)
        if actor.plate then actor.plate:setHealth(100) end
    end)
end

local function useSkill()
    hud.skill:SetSkillNf(Draxen.Core.CoreManager.GetWorldLogicFrame() + COOLDOWN, COOLDOWN, 0, 0)
    local entity = dz.me.entity
    entity:ChangeWeaponState(0, true)
    entity:PlaySkillAnim(SWING, 0.1, 1)  -- his legs run on
    dz.me:start(function()
        wait(1)
        entity:ChangeWeaponState(0, false)
    end)
    Host.Sound.RuntimeManager.PlayOneShot("event:/Fx/sword", entity.positionAgent.position)
    local target = characterWithinReach()
    if not target then return end
    local way = target.entity.positionAgent.position - entity.positionAgent.position
    entity:FaceTo(math.deg(math.atan2(way.x, way.z)))
    hurt(target)
end

--- Whoever is in sight hears him.
local function talkTo(id)
    local actor = actors.find(id)
    if actor then actor:greet(dz.me.entity) end
end

local function wireControls(me)
    local function part(name, class) return hud.panel.transform:Find(name).gameObject:GetComponent(class) end
    hud.stick, hud.pad = controls.connect(hud.panel)
    me.entity.actionClickInteractive = talkTo
    me.entity.actionShowInteractive = function(id) hud.viewedId = id end

    hud.skill = part("Skill", "Draxen.GUIs.SkillSlot")
    hud.skill:Init()
    hud.skill:SetSlotInfo(1, true, true)
    hud.skill:SetAccurateInfo(true, false)
    hud.skill.actionUseSkill = useSkill
end

--- Straight there by a finger on the stick.
function hud.steerTo(place)
    local me, finger = dz.me, Vector2(0, 0)
    me.entity:StopMove()
    InputDriver.TouchDown(THUMB, InputDriver.CentreOf(hud.stick.gameObject))
    repeat
        coroutine.yield()
        local way = Vector3(place.x - me.position.x, 0, place.z - me.position.z)
        local pushed = me:stickFor(way) * 80
        InputDriver.TouchMove(THUMB, pushed - finger)
        finger = pushed
    until way:Length() < 1 or not hud.stick
    hud.liftThumb()
end

function hud.liftThumb()
    InputDriver.TouchUp(THUMB)
    if not hud.stick then return end
    hud.stick.enabled = false  -- lets go at once
    hud.stick.enabled = true
end

-- ---- showing and hiding

--- Not over a cutscene, nor below the camera tool, nor while everything is hidden with the stick.
local function isWanted()
    local ui = dz.global.ui
    return AppFacade.cutsceneManager.playingCount == 0 and not ui:isHidden(ui.CONTROLS) and not ui:isShown(ui.CAMERA_TOOL)
end

local function mark(actor)
    actor.plate = Plate(actor)
    if actor.greeting then
        actor.plate:offer(TALK, TALK, "Talk")
        actor.onTap = function() talkTo(actor.id) end
    end
    if not actor.isPasserby then hud.map:add(actor, PANEL_ID) end
end

function hud.unmark(actor)
    actor.plate:remove()
    actor.plate = nil
    if hud.map.icons[actor] then hud.map:remove(actor) end
end

function hud.show()
    if hud.panel then return end
    local me = dz.me
    hud.panel = AppFacade.uiManager:InstantiateItem("GUI/prefabs/Hud.prefab", AppFacade.uiManager.uiRootCanvas.transform, true)
    hud.panel.transform:SetAsFirstSibling()
    hud.map = MiniMap(hud.panel.transform:Find("MiniMap"))
    wireControls(me)
    me.look.weapon = SWORD
    me:dress(me.look)
    me.hand, actors.onDisappear = hud, hud.unmark
    hud.following = startRoutine(function()
        local isShown = true
        while true do
            if isShown ~= isWanted() then
                isShown = not isShown
                hud.panel:SetActive(isShown)
            end
            local isHidden = dz.global.ui:isHidden()  -- perhaps but for the stick and the pad
            hud.skill.gameObject:SetActive(not isHidden)
            hud.map.transform.gameObject:SetActive(not isHidden and scenes[scene.id].hasMap == true)  -- not every scene has been drawn
            hud.stick.gameObject:SetActive(not (tour.hasPlayer and tour.caption()))  -- a chapter leads him, and a finger would stop him
            for _, actor in ipairs(actors.everyone) do
                if actor.entity and not actor.plate then mark(actor) end
                if actor.plate then actor.plate:fit() end
            end
            hud.map:follow(me.position)
            coroutine.yield()
        end
    end)
end

function hud.hide()
    if not hud.panel then return end
    hud.following:stop()
    hud.liftThumb()
    for _, actor in ipairs(actors.everyone) do
        if actor.plate then hud.unmark(actor) end
    end
    Host.Object.Destroy(hud.panel)  -- at a restart the interface's manager has ended already
    AppFacade.uiManager:RemoveAssetRef(PANEL_ID)
    hud.panel, hud.stick, hud.pad, hud.skill, hud.map, dz.me.hand = nil
end

return hud
