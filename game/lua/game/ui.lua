-- Which panels are open, and which of them show.

local ui = {}

local open = {}    -- ids, the last one on top
local hiders = {}  -- by who hides: the ids that go on showing

local function find(id)
    for i, other in ipairs(open) do
        if other == id then return i end
    end
end

function ui:open(id)
    self:close(id)
    open[#open + 1] = id
end

function ui:close(id)
    local place = find(id)
    if place then table.remove(open, place) end
end

--- False when none is open.
function ui:closeLast()
    return table.remove(open) ~= nil
end

function ui:isShown(id)
    for _, except in pairs(hiders) do
        if not except[id] then return false end
    end
    return find(id) ~= nil
end

--- Hides all panels, also those to come, until the same one restores them. `except` has the ids that stay.
function ui:hideAllUIByUid(who, except)
    hiders[who] = except or {}
end

function ui:restoreAllUIByUid(who)
    hiders[who] = nil
end

ui.hud, ui.toplogo, ui.video_player = {}, {}, {}
noteCalls(ui.hud, "dz.global.ui.hud:", "hideHudComponentInEditor(isHidden)")
noteCalls(ui.toplogo, "dz.global.ui.toplogo:", "hideAllTopLogo() restoreAllTopLogo()")
noteCalls(ui.video_player, "dz.global.ui.video_player:", "onPlayVideo(video)")

return ui
