-- The player's bag: two tabs over a list, whose cells are recycled.

local ui = dz.global.ui

local bag = {ID = 17101, GOODS = 500, GIFTS = 3}

local GOODS = {  -- and their icons
    {"Apples", "apple"}, {"Carrots", "carrot"}, {"Trout", "fish"}, {"Tulips", "tulip"}, {"Bread", "bread"}, {"Cheese", "cheese"},
    {"Mushrooms", "mushroom"},
}
local GIVERS = {"Mira", "Old Ben", "Tomas"}

local function goodsAt(index)
    local name, icon = unpack(GOODS[(index - 1) % #GOODS + 1])
    return ("%s × %d"):format(name, index * 7 % 20 + 1), icon
end

local function giftAt(index) return "A gift from " .. GIVERS[index], "present" end

--- Gives the list cells from a pool.
local function serve(view)
    local list, spare = view.list, {}

    local function takeCell()
        if #spare > 0 then return table.remove(spare) end
        view.made = view.made + 1
        return Draxen.AppFacade.uiManager:InstantiateItem("GUI/prefabs/BagCell.prefab", list.Content, true)
    end

    local function hideCell(index)
        view.cells[index]:SetActive(false)
        table.insert(spare, view.cells[index])
        view.cells[index] = nil
    end

    list.onHideItem = hideCell
    list.onAddItem = function(index)
        if index < 1 or index > view.count then return nil end
        local cell = takeCell()
        cell:SetActive(true)
        local name, icon = view.entryAt(index)
        cell.transform:Find("Label").gameObject:GetComponent("Host.UI.Text").text = name
        cell.transform:Find("Icon").gameObject:GetComponent("Host.UI.Image").sprite =
            Draxen.Utility.UIUtil.GetAtlasSprite(bag.ID, icon, "goods_atlas")
        cell:GetComponent("Host.UI.UIButton").actionClick = function() view.picked = index end
        view.cells[index] = cell
        return cell
    end

    return function(count, entryAt)
        for index in pairs(view.cells) do hideCell(index) end
        view.count, view.entryAt = count, entryAt
        list:ForwardRefresh(count, 0)
    end
end

--- Returns the panel's parts, its present `cells`, how many were `made`, and which was `picked`.
function bag.open()
    local panel = ui:open(bag.ID, "Bag")
    local function part(path, class) return panel.transform:Find(path).gameObject:GetComponent(class) end
    local view = {
        list = part("List", "Host.UI.UILoopVerticalLayout"),
        goods = part("Tabs/Goods", "Host.UI.UITab"), gifts = part("Tabs/Gifts", "Host.UI.UITab"),
        close = part("Close", "Host.UI.UIButton"),
        count = 0, cells = {}, made = 0,
    }
    local fill = serve(view)
    view.goods.actionClick = function() fill(bag.GOODS, goodsAt) end
    view.gifts.actionClick = function() fill(bag.GIFTS, giftAt) end
    view.close.actionClick = function() ui:close(bag.ID) end
    fill(bag.GOODS, goodsAt)
    return view
end

return bag
