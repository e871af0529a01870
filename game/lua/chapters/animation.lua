-- Characters look at what they are shown, and greet.

local chapter = {}

local function turnHead(entity)
    local looks = Draxen.AppFacade.lookatManager
    local head, body = entity:GetBone("Bip001 Head"), entity.modelView.skeletonView.skeletonRoot
    local function turned() return math.deg(math.acos(math.min(Vector3.Dot(head.forward, body.forward), 1))) end

    looks:LoadConfig(entity, "dialogue/Lookat_10004")
    tour.afterwards(function() looks:SetLookAtTarget(entity, nil, 1) end)
    looks:SetEntityLookAtPos(entity, Vector3(3, 1.6, 3), 1)
    tour.await("his head's turn", function() return turned() > 40 end)
    looks:DisableLookat(entity, 0)
    tour.await("the end of his look", function() return not looks:IsLookingAt(entity) end)
    tour.checkNear(turned(), 0, 0.5, "the turn of his head afterwards")
end

local function wave(entity)
    local hand = entity:GetBone("Bip001 R Hand")
    entity:PlayOuterAction("", "10004_wave", true, false, 0.1, true)
    tour.await("his raised hand", function() return hand.localPosition.y > 0.1 end)
    tour.await("the end of the wave", function() return hand.localPosition.y < 0.01 end)
end

function chapter.play()
    tour.afterwards(dz.me:standAt(Vector4(2, 0, 2, 0)))
    turnHead(dz.me.entity)
    wave(dz.me.entity)
    return "the player turned his head to a point and back, and waved"
end

return chapter
