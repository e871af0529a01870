-- The controls of a panel: a workbench on which a tool is chosen, ground, heated and forged.

local InputDriver = Host.InputDriver

local chapter = {title = "The workbench"}

local WORKBENCH = 17103
local TOOLS = {[0] = "a hoe", "an axe", "a saw", "a key"}

--- Returns the panel's parts, the `tool` that is chosen, and its `quality` once it is forged.
local function openWorkbench()
    local panel = dz.global.ui:open(WORKBENCH, "Workbench")
    dz.global.ui.enlarge(panel)
    tour.frames(2)
    local function part(name, class) return dz.global.ui:part(panel, name, "Host.UI." .. class) end
    local bench = {
        recipes = part("Recipes", "UILoopScrollSnap"), stone = part("Grindstone", "RingSlider"),
        fire = part("Fire", "UISlider"), tempered = part("Tempered", "UIToggle"), button = part("Forge", "UIButton"),
        shownQuality = part("Quality", "UIText"), tool = TOOLS[0],
    }
    bench.recipes:Init()
    bench.recipes.onValueChanged = function(index) bench.tool = TOOLS[index] end
    part("Previous", "UIButton").actionClick = function() bench.recipes:SetTargetValue(bench.recipes.targetValue - 1) end
    part("Next", "UIButton").actionClick = function() bench.recipes:SetTargetValue(bench.recipes.targetValue + 1) end
    bench.button.actionClick = function()
        local sharp = math.min(math.abs(bench.stone:GetTotalRotation()) / 360, 1)
        local traits = {sharp, bench.fire.value, bench.tempered.isOn and 1 or 0.5}
        part("Traits", "MultiDimensionalMap"):Refresh(traits)
        bench.quality = math.floor(100 * (traits[1] + traits[2] + traits[3]) / 3 + 0.5)
        part("Quality", "UIScoreIncrease"):Play(true, 0, bench.quality)
    end
    return bench
end

local function stroke(control, from, steps)
    local scale = Draxen.AppFacade.uiManager.uiRootCanvas.scaleFactor * control.transform.parent.localScale.x
    for i, step in ipairs(steps) do steps[i] = step * scale end
    tour.touch(InputDriver.CentreOf(control.gameObject) + from * scale, steps)
end

local function forgeAxe(bench)
    stroke(bench.recipes, Vector2(50, 0), {Vector2(-80, 0), Vector2(-80, 0)})
    wait(0.5)
    tour.checkEqual(bench.tool, "an axe", "the tool to which the row has snapped")
    local toRight, toTop = Vector2(80, 80), Vector2(-80, 80)
    stroke(bench.stone, Vector2(0, -80), {toRight, toTop, -toRight, -toTop, toRight, toTop})
    tour.checkNear(bench.stone:GetTotalRotation(), 450, 1, "the degrees that the grindstone has turned")
    tour.touch(bench.fire.gameObject)
    tour.touch(bench.tempered.gameObject)
    tour.check(bench.tempered.isOn, "the tool is tempered")
    tour.touch(bench.button.gameObject)
    wait(1)
    tour.checkEqual(bench.shownQuality.text, "83", "the quality")
    tour.picture("workbench")
end

function chapter.play()
    tour.afterwards(function() dz.global.ui:close(WORKBENCH) end)
    local bench = openWorkbench()
    if not tour.isDoneByPlayer("Forge a tool", function() return bench.quality end) then
        bench = openWorkbench()  -- as nobody has touched it
        forgeAxe(bench)
    end
    return ("you forged %s of quality %d"):format(bench.tool, bench.quality)
end

return chapter
