-- The map in the corner, with an icon for each actor. The player stays in its middle.

local AppFacade = Draxen.AppFacade

local MiniMap = class()

local GROUND_SIZE, SHOWN_SIZE, SHOWN_UNITS = 96, 32, 320  -- metres, and the size of the latter on the canvas
local EDGE = 0.45 * SHOWN_SIZE  -- from the middle; beyond it the picture has faded
local CLAMP = 1                 -- past its edge a texture goes on as it ends

local arguments

--- Before any panel with a map is made.
function MiniMap.open()
    local access
    arguments, access = share(2)
    Draxen.UIMiniMap.UIMiniMapManager.SetMiniMapArgAccess(access)
    AppFacade.uiMiniMapManager:SetEnable(true)
end

function MiniMap:init(transform)
    self.transform, self.icons = transform, {}
    self.picture = transform.gameObject:GetComponent("Draxen.UIMiniMap.UIMiniMapRawImage")
    self.picture.texture.wrapMode = CLAMP
end

function MiniMap:add(actor, owner)
    local isPlayer = actor == dz.me
    local icon = AppFacade.uiManager:InstantiateItem("GUI/parts/MiniMapIcon.prefab", self.transform, true)
        :GetComponent("Draxen.UIMiniMap.UIMiniMapImage")
    icon:SetSprite(Draxen.Utility.UIUtil.GetAtlasSprite(owner, isPlayer and "player" or "villager", "minimap_atlas"))
    icon:SetEnableRotation(isPlayer)
    self.icons[actor] = icon
end

function MiniMap:remove(actor)
    AppFacade.uiManager:DestroyItem(self.icons[actor].gameObject)
    self.icons[actor] = nil
end

function MiniMap:follow(middle)
    local share = SHOWN_SIZE / GROUND_SIZE
    self.picture:SetUvRect((1 - share) / 2 + middle.x / GROUND_SIZE, (1 - share) / 2 + middle.z / GROUND_SIZE, share, share)

    local origin, scale = self.transform.position, self.transform.parent.parent.localScale.x * SHOWN_UNITS / SHOWN_SIZE
    for actor, icon in pairs(self.icons) do
        local place = actor.entity.positionAgent.position
        local x, y = place.x - middle.x, place.z - middle.z
        arguments[1] = math.sqrt(x * x + y * y) < EDGE and 1 or 0
        icon:OnVisibleChanged()
        arguments[1], arguments[2] = origin.x + x * scale, origin.y + y * scale
        icon:OnPositionChanged()
    end
    arguments[1] = -middle.w
    self.icons[dz.me]:OnRotationChanged()
end

return MiniMap
