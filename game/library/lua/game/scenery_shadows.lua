-- The shadows of a streamed scene. Its scenery casts none into the moving picture of shadows, but is drawn into one of its own
-- whenever something has come or the player has walked on.

local AppFacade, GameObject = Draxen.AppFacade, Host.GameObject

local sceneryShadows = {}

local PARTS, SIZE = 2, 2048   -- of the picture
local NEAR, REACH = 15, 60    -- metres around the player: what the first part shows, and both
local STEP = 20               -- metres after which the second one is drawn again

local watch  -- the routine that looks for new scenery

local function follow(cascades)
    local middle
    while true do
        local me, scenery = dz.me and dz.me.position, GameObject.Find("root")
        if me and scenery and cascades:UpdateMainLightDir() then
            cascades:RemoveRenderer(nil)  -- all that have gone
            local hasGrown = cascades:AddRenderers(scenery)
            local here = Vector3(me.x, me.y, me.z)
            if hasGrown then cascades:TriggerMainPlayerCascadeRender() end
            if hasGrown or not middle or Vector3.Distance(here, middle) > STEP then
                middle = here
                cascades:TriggerRenderCascadeShadow(here, PARTS - 1)
            end
        end
        wait(1)
    end
end

function sceneryShadows.begin()
    local cascades = AppFacade.cascadeShadowManager
    cascades:SetShadowDistance(REACH)
    cascades:OpenCascadeShadow(PARTS, SIZE)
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
