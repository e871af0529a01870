-- Panels, keys and pointers.

local InputDriver = Host.InputDriver

local chapter = {}

local BAG = 17101
local ESCAPE = 27
local ENTRIES, GIFTS = 500, 3

--- Returns a function that finds the panel's parts.
local function openBag()
    local panel = dz.global.ui:open(BAG, "Bag")
    tour.afterwards(function() dz.global.ui:close(BAG) end)
    tour.frames(2)
    return function(path, class) return panel.transform:Find(path).gameObject:GetComponent(class) end
end

local function closeByEscape()
    InputDriver.Key(ESCAPE, true)
    tour.frames(2)
    InputDriver.Key(ESCAPE, false)
    tour.frames(2)
    tour.check(not dz.global.ui:isShown(BAG), "Escape closes the panel")
end

--- Gives the list cells from a pool.
local function newBag(list)
    local bag = {count = 0, cells = {}, spare = {}, made = 0}

    local function takeCell()
        if #bag.spare > 0 then return table.remove(bag.spare) end
        bag.made = bag.made + 1
        return Draxen.AppFacade.uiManager:InstantiateItem("GUI/prefabs/BagCell.prefab", list.Content, true)
    end

    local function hideCell(index)
        bag.cells[index]:SetActive(false)
        table.insert(bag.spare, bag.cells[index])
        bag.cells[index] = nil
    end

    list.onHideItem = hideCell
    list.onAddItem = function(index)
        if index < 1 or index > bag.count then return nil end
        local cell = takeCell()
        cell:SetActive(true)
        cell.transform:Find("Icon").gameObject:GetComponent("Host.UI.Image").sprite =
            Draxen.Utility.UIUtil.GetAtlasSprite(BAG, index % 2 == 0 and "player" or "villager", "minimap_atlas")
        cell:GetComponent("Host.UI.UIButton").actionClick = function() bag.picked = index end
        bag.cells[index] = cell
        return cell
    end

    function bag.fill(count)
        for index in pairs(bag.cells) do hideCell(index) end
        bag.count = count
        list:ForwardRefresh(count, 0)
    end

    return bag
end

local function browseBag()
    local part = openBag()
    local list = part("List", "Host.UI.UILoopVerticalLayout")
    local goods, gifts = part("Tabs/Goods", "Host.UI.UITab"), part("Tabs/Gifts", "Host.UI.UITab")
    local bag = newBag(list)
    goods.actionClick = function() bag.fill(ENTRIES) end
    gifts.actionClick = function() bag.fill(GIFTS) end

    tour.touch(gifts.gameObject)
    tour.checkEqual(list.EndIndex, GIFTS, "the last gift")
    tour.touch(goods.gameObject)
    tour.check(goods.isOn and not gifts.isOn, "one tab is on")
    tour.touch(bag.cells[2])
    tour.checkEqual(bag.picked, 2, "the tapped entry")

    local up = Vector2(0, 80)
    tour.touch(list.gameObject, {up, up, up, up})
    local atRelease = list.StartIndex
    wait(1.5)
    tour.check(list.StartIndex > atRelease, "the list glides on after the fling")
    tour.check(bag.made < 20, "its cells are recycled")
    closeByEscape()
end

function chapter.play()
    tour.afterwards(dz.me:standAt(dz.me.bornAt))
    browseBag()
    return "a bag of 500 entries was tapped and flung"
end

return chapter
