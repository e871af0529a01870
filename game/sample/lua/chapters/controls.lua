-- The controls of a panel: a workbench on which a tool is chosen, ground, heated and forged.

local InputDriver = Host.InputDriver

local chapter = {title = "The workbench"}

local WORKBENCH = 17103
local TOOLS = {[0] = "Hoe", "Axe", "Saw", "Key"}

local function forge()
    local panel = dz.global.ui:open(WORKBENCH, "Workbench")
    tour.afterwards(function() dz.global.ui:close(WORKBENCH) end)
    tour.frames(2)
    local function part(name, class) return panel.transform:Find(name).gameObject:GetComponent("Host.UI." .. class) end
    local recipes, stone = part("Recipes", "UILoopScrollSnap"), part("Grindstone", "RingSlider")
    local fire, tempered, button = part("Fire", "UISlider"), part("Tempered", "UIToggle"), part("Forge", "UIButton")
    local quality, tool = part("Quality", "UIScoreIncrease"), TOOLS[0]

    recipes:Init()
    recipes.onValueChanged = function(index) tool = TOOLS[index] end
    button.actionClick = function()
        local sharp = math.min(math.abs(stone:GetTotalRotation()) / 360, 1)
        local traits = {sharp, fire.value, tempered.isOn and 1 or 0.5}
        part("Traits", "MultiDimensionalMap"):Refresh(traits)
        quality:Play(true, 0, math.floor(100 * (traits[1] + traits[2] + traits[3]) / 3 + 0.5))
    end

    local function stroke(control, from, steps)
        local scale = Draxen.AppFacade.uiManager.uiRootCanvas.scaleFactor
        for i, step in ipairs(steps) do steps[i] = step * scale end
        tour.touch(InputDriver.CentreOf(control.gameObject) + from * scale, steps)
    end

    stroke(recipes, Vector2(50, 0), {Vector2(-80, 0), Vector2(-80, 0)})
    wait(0.5)
    tour.checkEqual(tool, "Axe", "the tool to which the row has snapped")
    local toRight, toTop = Vector2(80, 80), Vector2(-80, 80)
    stroke(stone, Vector2(0, -80), {toRight, toTop, -toRight, -toTop, toRight, toTop})
    tour.checkNear(stone:GetTotalRotation(), 450, 1, "the degrees that the grindstone has turned")
    tour.touch(fire.gameObject)
    tour.touch(tempered.gameObject)
    tour.check(tempered.isOn, "the tool is tempered")
    tour.touch(button.gameObject)
    wait(1)
    tour.checkEqual(part("Quality", "UIText").text, "83", "the quality")
    tour.picture("workbench")
    return tool
end

function chapter.play()
    local tool = forge()
    return ("you forged an %s, ground sharp and tempered in the fire"):format(tool:lower())
end

return chapter
