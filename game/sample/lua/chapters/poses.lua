-- A face that speaks, a pose for a photo, and a picture that moves.

local actors = require "game.actors"
local arrays = require "arrays"
local camera = require "game.camera"

local AppFacade = Draxen.AppFacade

local chapter = {title = "Poses", place = Vector4(0, 0, -18, 0)}

local SMILE, JAW = 0, 19  -- blend shapes of the face
local HEAD, LEFT_FOREARM, LEFT_HAND = 6, 9, 10  -- bone ids
local WRIST_LIMIT = 35  -- degrees
local BONES, UNTOUCHED = 20, 9999

local function holdSmile(neighbour, face)
    local faceManager = AppFacade.facialAnimationManager
    faceManager:PlayGameFacialSpecificFrame(neighbour, "smile", 0.5, true)
    tour.await("the smile that she holds", function() return face:GetBlendShapeWeight(SMILE) > 50 end)
    local held = face:GetBlendShapeWeight(SMILE)
    tour.picture("smile")
    tour.frames(5)
    tour.checkEqual(face:GetBlendShapeWeight(SMILE), held, "the held smile")
    neighbour.modelView:StopGameFacial()
    tour.await("her face at rest again", function() return face:GetBlendShapeWeight(SMILE) == 0 end)
end

local function meetNeighbour()
    local faceManager = AppFacade.facialAnimationManager
    local rosa = actors.Actor("Rosa", Vector4(1, 0, -12, 180), 1, "neighbour")
    tour.afterwards(function() rosa:remove() end)
    rosa.greeting, rosa.line = "Good day!", {dialogue = 100, index = 1, seconds = 2}
    local node = tour.await("her face", function()
        local root = rosa.entity and rosa.entity.modelView.skeletonView.skeletonRoot
        return root and root:Find("10004_10000_face")
    end)
    local face = node:GetComponent("SkinnedMeshRenderer")

    startRoutine(function() dz.me:walkTo(Vector3(0, 0, -15)) end)
    tour.await("her lips", function() return face:GetBlendShapeWeight(JAW) > 0 end)

    local hasEnded = false
    local function onEnd() hasEnded = true end
    faceManager:PlayGameFacial(rosa.entity, "smile", false, true)
    faceManager:RegisterComplete(rosa.entity, onEnd)
    tour.await("her smile", function() return face:GetBlendShapeWeight(SMILE) > 0 end)
    tour.await("its end", function() return hasEnded end)
    tour.checkNear(face:GetBlendShapeWeight(SMILE), 0, 0.01, "her face at rest")
    faceManager:UnregisterComplete(rosa.entity, onEnd)
    holdSmile(rosa.entity, face)
end

--- `angles` has a Vector3 for each bone id that is to be turned.
local function takePose(view, angles)
    for id = 1, BONES do
        local turn = angles[id] or Vector3(UNTOUCHED, 0, 0)
        arrays.common[3 * id - 2], arrays.common[3 * id - 1], arrays.common[3 * id] = turn.x, turn.y, turn.z
    end
    view:LoadBodyBoneInfoFromShareMem(true)
end

local function dragHand(view)
    local hand = view:GetBodyBoneById(LEFT_HAND - 1)
    local target = hand.position:Lerp(view:GetBodyBoneById(HEAD - 1).position, 0.3)
    view:SetIkBoneByBoneId(LEFT_HAND)
    view:SetIKTarget(target, Quaternion.Euler(0, 0, 90), true)
    tour.checkNear(hand.position, target, 0.01, "the dragged hand")
    local function wristBend() return 180 - math.abs(hand.localEulerAngles.z - 180) end
    tour.check(wristBend() > WRIST_LIMIT + 1, "the overbent wrist")
    view:FixIkChainByBoneId(LEFT_HAND)
    tour.checkNear(wristBend(), WRIST_LIMIT, 0.1, "the clamped wrist")
end

local function poseForPhoto(me)
    local view = me.entity.modelView:GetCustomPoseView()
    local isPosing = false
    view.actionOnEnterCustomPoseMode = function() isPosing = true end
    tour.afterwards(function()
        view:QuitCustomPoseMode()
        view.actionOnEnterCustomPoseMode = nil
    end)
    tour.say("You strike a pose")
    camera.setView {yaw = 150, distance = 4}  -- before his face, past Rosa
    view:EnterCustomPoseMode("10004_idle", 0.5)
    tour.await("pose mode", function() return isPosing end)

    takePose(view, {[HEAD] = Vector3(0, 15, 0), [LEFT_FOREARM] = Vector3(0, 0, 30)})
    tour.frames(3)
    tour.checkNear(view:DumpBodyBoneInfo()[HEAD - 1].y, 15, 0.01, "the turn of his head")
    tour.check(view.isInCustomPoseMode, "that he holds still")
    tour.checkEqual(view:DumpHandBoneInfo().Count, BONES, "the bones of his fingers")
    dragHand(view)
    tour.picture("pose")
    tour.show("You hold still for a photograph")
    tour.checkNear(view:DumpBodyBoneWorldPos()[LEFT_HAND - 1], view:GetBodyBoneById(LEFT_HAND - 1).position, 0.001,
        "where his hand is")
    view:RefreshAllPose()
    tour.checkNear(view:DumpBodyBoneInfo()[LEFT_FOREARM - 1].z, 30, 0.01, "the forearm of the pose he took")

    view:QuitCustomPoseMode()
    camera.setView {yaw = 0}
    tour.check(me:walkTo(Vector3(0, 0, -18)), "that he walks on")
end

local function watchSign()
    local sign = tour.place("Props/Sign.prefab")
    tour.frames(2)
    sign:GetComponent("TessikPackRenderer"):PlayAnimation("stretch")
    tour.await("the sign to stretch", function() return sign:GetComponent("MeshRenderer").bounds.size.y > 1.8 end)
    tour.picture("sign")
end

function chapter.play()
    camera.setView {yaw = 0, distance = 3.5}  -- to see her smile
    tour.say("Rosa greets you, and smiles")
    meetNeighbour()
    poseForPhoto(dz.me)
    tour.say("The mill puts up its sign")
    watchSign()
    return "Rosa smiled at you, you held a pose, and the mill put up its sign"
end

return chapter
