-- A panel with a long list.

local bag = require "game.bag"

local chapter = {title = "The bag", place = Vector4(4, 0, 0, 30)}

local function browseBag()
    local view = bag.open()
    tour.afterwards(function() dz.global.ui:close(bag.ID) end)
    tour.frames(2)
    local list = view.list
    tour.touch(view.gifts.gameObject)
    tour.checkEqual(list.EndIndex, bag.GIFTS, "the last gift")
    tour.touch(view.goods.gameObject)
    tour.check(view.goods.isOn and not view.gifts.isOn, "one tab is on")
    tour.touch(view.cells[2])
    tour.checkEqual(view.picked, 2, "the tapped entry")

    local up = Vector2(0, 80)
    tour.touch(list.gameObject, {up, up, up, up})
    tour.await("the fling", function() return list.StartIndex > 1 end)
    tour.check(view.made < bag.GOODS / 2, "its cells are recycled")
    tour.picture("bag")
    tour.touch(view.close.gameObject)
    tour.check(not dz.global.ui:isShown(bag.ID), "the panel has closed")
end

function chapter.play()
    browseBag()
    return ("you found %d kinds of food and %d gifts in your bag"):format(bag.GOODS, bag.GIFTS)
end

return chapter
