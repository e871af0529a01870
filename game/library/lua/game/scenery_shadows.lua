-- The shadows of a streamed scene. Its scenery casts none into the moving picture of shadows, but is drawn into one of its own
-- whenever something has come, the sun has turned or the player has walked on.

local AppFacade, GameObject = Draxen.AppFacade, Host.GameObject

local sceneryShadows = {}

local PARTS, SIZE = 2, 2048   -- of the picture
local NEAR, REACH = 15, 60    -- metres around the player: what the first part shows, and both
local STEP = 20               -- metres after which the second one is drawn again
local TURN = 0.02             -- of the sun, after which both are: about a degree
local ALL = 1000              -- in one frame, as a part that is half drawn would show
local PAUSE = 0.2             -- seconds: a scene's first shadows are there before its curtain opens

local watch       -- the routine that looks for new scenery
local moving = 0  -- seconds for which some of it moves

--- Draws them when something has changed.
local function follow(cascades)
    local middle, way = Vector3(0, math.huge, 0), Vector3(0, 0, 0)
    while true do
        local me, sun, scenery = dz.me and dz.me.position, Host.RenderSettings.sun, GameObject.Find("root")
        if me and scenery and cascades:UpdateMainLightDir() then
            cascades:RemoveRenderer(nil)  -- all that have gone
            local here, shining = Vector3(me.x, me.y, me.z), sun.transform.forward
            if cascades:AddRenderers(scenery) then moving = math.max(moving, 2 * PAUSE) end  -- what it replaces fades out first
            local hasChanged = moving > 0 or Vector3.Distance(shining, way) > TURN
            if hasChanged then
                cascades:TriggerMainPlayerCascadeRender()
            end
            if hasChanged or Vector3.Distance(here, middle) > STEP then
                middle, way = here, shining
                cascades:TriggerRenderCascadeShadow(here, PARTS - 1)
            end
        end
        wait(PAUSE)
        moving = moving - PAUSE
    end
end

--- Something of the scenery begins to move, such as a gate: its shadow follows it for so long.
function sceneryShadows.expectMotion(seconds)
    moving = seconds + 1
end

function sceneryShadows.begin()
    local cascades = AppFacade.cascadeShadowManager
    cascades:ClearAll()  -- one that another script has left open would keep its own parts
    cascades:SetShadowDistance(REACH)
    cascades:OpenCascadeShadow(PARTS, SIZE)
    cascades:SetRenderSetting(ALL, PARTS, 1)
    cascades:SetShadowAABBSphereTestMaxCount(ALL)
    cascades:SetShadowPercentMeter(Vector3(NEAR, 0, 0))
    cascades:SetIsTriggerMainPlayerCascade(true)
    watch = startRoutine(follow, cascades)
end

function sceneryShadows.stop()
    if not watch then return end
    watch:stop()
    watch = nil
    AppFacade.cascadeShadowManager:ClearAll()
end

return sceneryShadows
