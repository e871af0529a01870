-- The player's bag: two tabs over a list, whose cells are recycled.

local ui = dz.global.ui

local GOODS = {  -- with their icons, and a word about each
    {"apples", "apple", "Crisp, and a little sour."}, {"carrots", "carrot", "Pulled up this morning."},
    {"trout", "fish", "Old Ben let these go."}, {"tulips", "tulip", "Not for eating."}, {"bread", "bread", "Baked at the mill."},
    {"cheese", "cheese", "It smells stronger than it is."}, {"mushrooms", "mushroom", "From below the pines."},
}
local SORTS = {"Fresh", "Mira's", "Small", "Yesterday's", "Large", "Tomas's", "Pickled", "Cheap"}
local GIFTS = {{"Mira", "tulip", "Tulips, of course!"}, {"Old Ben", "fish", "A trout, wrapped in paper!"}, {"Tomas", "cheese", "His best cheese!"}}

local bag = {ID = 17101, GOODS = #SORTS * #GOODS, GIFTS = #GIFTS}

local ROW = 100  -- the height of a cell, with the space below it
local PLAIN, PICKED = Color(0.98, 0.93, 0.83, 1), Color(1, 0.8, 0.45, 1)

--- The text and the icon of an entry. One that is picked tells more.
local function goodsAt(index, isPicked)
    local name, icon, word = unpack(GOODS[(index - 1) % #GOODS + 1])
    return isPicked and word or ("%s %s × %d"):format(SORTS[math.ceil(index / #GOODS)], name, index * 7 % 20 + 1), icon
end

local function giftAt(index, isPicked)
    local giver, icon, word = unpack(GIFTS[index])
    if isPicked then return word, icon end
    return "A gift from " .. giver, "present"
end

--- Gives the list cells from a pool.
local function serve(view)
    local list, spare = view.list, {}

    local function takeCell()
        if #spare > 0 then return table.remove(spare) end
        view.made = view.made + 1
        return Draxen.AppFacade.uiManager:InstantiateItem("GUI/prefabs/BagCell.prefab", list.Content, true)
    end

    local function showEntry(index)
        local cell, isPicked = view.cells[index], index == view.picked
        local text, icon = view.entryAt(index, isPicked)
        cell:GetComponent("Host.UI.Image").color = isPicked and PICKED or PLAIN
        cell.transform:Find("Label").gameObject:GetComponent("Host.UI.Text").text = text
        cell.transform:Find("Icon").gameObject:GetComponent("Host.UI.Image").sprite =
            Draxen.Utility.UIUtil.GetAtlasSprite(bag.ID, icon, "goods_atlas")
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
        cell:GetComponent("Host.UI.UIButton").actionClick = function()
            view.picked = index
            for shown in pairs(view.cells) do showEntry(shown) end
        end
        view.cells[index] = cell
        showEntry(index)
        return cell
    end

    --- Shows the entries after the first `skipped` ones.
    return function(skipped)
        for index in pairs(view.cells) do hideCell(index) end
        list:ForwardRefresh(view.count, skipped)
    end
end

--- On an upright screen it is drawn twice as large, as there is room across, and stays as tall: it has half as many rows.
local function fit(panel)
    local reach, size = panel.transform.anchorMax.y - 0.5, panel.transform.sizeDelta
    ui.keepFitting(panel, function(transform)
        local zoom = Host.Screen.height > Host.Screen.width and 2 or 1
        transform.localScale = Vector3(zoom, zoom, 1)
        transform.anchorMin, transform.anchorMax = Vector2(0.5, 0.5 - reach / zoom), Vector2(0.5, 0.5 + reach / zoom)
        transform.sizeDelta = Vector2(size.x, size.y / zoom)
    end)
end

--- Returns the panel's parts, its present `cells`, how many were `made`, and which was `picked`.
function bag.open()
    local panel = ui:open(bag.ID, "Bag")
    fit(panel)
    local function part(path, class) return panel.transform:Find(path).gameObject:GetComponent(class) end
    local view = {
        list = part("List", "Host.UI.UILoopVerticalLayout"),
        goods = part("Tabs/Goods", "Host.UI.UITab"), gifts = part("Tabs/Gifts", "Host.UI.UITab"),
        close = part("Close", "Host.UI.UIButton"),
        count = 0, cells = {}, made = 0,
    }
    local show, bar = serve(view), part("Bar", "UIScrollbar")
    local function rows() return view.list.transform.rect.w / ROW end
    bar.onValueChanged = bar.onValueChanged + function(value) show(math.ceil(value * (view.count - rows()))) end
    view.list.onValueChanged = view.list.onValueChanged + function()
        bar:SetValueWithoutNotify(math.min((view.list:GetFirstShowItemIndex() - 1) / math.max(view.count - rows(), 1), 1))
    end
    local function fill(count, entryAt)
        view.count, view.entryAt, view.picked = count, entryAt, nil
        bar.size = rows() / count
        show(0)
    end
    view.goods.actionClick = function() fill(bag.GOODS, goodsAt) end
    view.gifts.actionClick = function() fill(bag.GIFTS, giftAt) end
    view.close.actionClick = function() ui:close(bag.ID) end
    view.goods:Set(true)
    return view
end

return bag
