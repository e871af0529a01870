-- Characters in panels: what they do, what stands around them, and the light that they stand in.

local effects = require "game.effects"
local looks = require "game.looks"

local chapter = {title = "Portraits"}

local PANEL = 17102
local SWORD, HORSE, SMITH = 5001, 40001, 20001
local ON_HORSE = 0  -- a type of vehicle
local FOOT_OFFSET = 0.5

local function openPortrait(template, path)
    local panel = dz.global.ui:open(PANEL, template)
    tour.afterwards(function() dz.global.ui:close(PANEL) end)
    dz.global.ui.enlarge(panel)
    return panel.transform:Find(path).gameObject:GetComponent("Host.UI.UIAvatar")
end

--- The last picture stays until `prepare` has everything in place.
local function change(avatar, prepare)
    avatar.isAvatarCameraActive = false
    prepare()
    tour.frames(2)  -- until whoever has got on or off his horse sits or stands
    avatar.isAvatarCameraActive = true
end

local function show(avatar, look, pose)
    change(avatar, function()
        local isLoaded = false
        avatar.actionOnModelLoaded = function() isLoaded = true end
        avatar:Show(looks.record(look))
        tour.await("the model", function() return isLoaded end)
        if pose then avatar:PlayOuterAction("", pose, false, true) end
    end)
end

local function zoom(avatar)
    local progress
    avatar.OnCameraMoving = function(share) progress = share end
    avatar:ScaleCamera(10)
    tour.await("the view of the whole figure", function()
        return progress and math.abs(avatar.avatarCamera.fieldOfView - 40) < 0.01
    end)
    avatar:SetCameraDefaultIndex(avatar.curCamIndex)
    tour.picture("player")
end

local function standOnPolishedFloor(avatar)
    change(avatar, function()
        avatar:EnableSpecialCameraData(true, 0, 1.2, 4, 10, 180, 0)
        avatar:SetReflectionOpacity(0.5)
        avatar:ShowReflection()
        tour.await("the floor", function() return avatar.avatarCamera.transform.parent:Find("UI_Mirror(Clone)") end)
    end)
    tour.frames(1)
    tour.picture("reflection")
    tour.show("On a polished floor")
    avatar:HideReflection()
    avatar:DisableSpecialCameraData(true)
end

local function act(avatar)
    local hand, head = avatar.modelView.skeletonView:GetBone("Bip001 R Hand"), avatar.modelView.skeletonView:GetBone("Bip001 Head")
    avatar:PlayOuterAction("", "10004_wave", true, false)
    tour.frames(1)  -- until then the skeleton may lie as its last owner left it
    tour.await("the raised hand", function() return hand.position.y > head.position.y end)
    avatar:PauseAnim()
    local height = hand.position.y
    tour.show("With a raised hand")
    tour.checkEqual(hand.position.y, height, "the hand in the pause")
    avatar:ResumeAnim()
    avatar:JumpOuterFrame(avatar:GetOutClipTotalFrame())
    tour.await("the lowered hand", function() return hand.position.y < head.position.y - 0.5 end)

    avatar:ChangeWeaponState(0, true)
    tour.checkEqual(avatar.modelView.skeletonView:GetBone("HP_hand_right").childCount, 1, "weapons in the hand")
    local spark = avatar:PlayEffect("spark", effects.describe("spark"), true)
    tour.await("the spark", function() return avatar:GetEffect(spark) end)
    avatar:EnableSpecialCameraData(true, 0.45, 1, 4.4, 0, 180, 0)  -- the whole blade
    tour.show("With your sword drawn")
    tour.picture("sword")
    avatar:StopEffectById(spark)
end

local function ride(avatar)
    avatar.getRideFootBottomOffset = function() return FOOT_OFFSET end
    avatar:EnableSpecialCameraData(true, 2.3, 1.6, 3.8, 6, 211, 0)
    show(avatar, {mount = HORSE}, "10004_ride")
    tour.check(avatar:CheckVehicleAnimControllerReady(ON_HORSE), "the horse's animations")
    tour.check(avatar:LuaPlayVehicleOuterAnim("", "40001_idle", ON_HORSE, true, false, 0), "that it plays one")
    tour.picture("rider")
    tour.show("On a horse")
    avatar:StopOuterAction()
    avatar:LuaStopVehicleOuterAnim(ON_HORSE)
    local foot = avatar.modelView.skeletonView:GetBone("HP_foot_bottom")
    tour.checkEqual(foot.localPosition.y, FOOT_OFFSET, "how high the rider's feet hang")
    avatar:DisableSpecialCameraData(true)
    show(avatar, {})
    tour.checkEqual(foot.localPosition.y, 0, "his feet on the ground")
end

local function visitWorkshop(avatar)
    avatar:EnableSpecialCameraData(true, 0.5, 1.1, 4.2, 0, 180, 0)  -- both
    avatar:LoadStaticModel("GUI/scenes/Workshop.prefab")
    local workshop = avatar.staticScene
    avatar:SetAvatarFace(SMITH, 0, "Smith")
    local face = workshop:Find("Smith/smith_face"):GetComponent("SkinnedMeshRenderer").sharedMaterial
    tour.checkEqual(face:GetTexture("_MainTex").name, "weathered", "the smith's face")

    avatar:PlayTargetNodeParticles("Forge")
    avatar:PlayTargetNodeAni("Bell", "GUI/scenes/Toll.anim", "Toll", 2)
    local clapper = workshop:Find("Bell/Clapper")
    tour.await("the bell", function() return clapper.localPosition.x > 0.1 end)
    avatar:PauseTargetPlayGraph("Bell")
    tour.check(workshop:Find("Forge"):GetComponent("ParticleSystem").particleCount > 0, "the forge's sparks")
    tour.picture("workshop")
    tour.show("At the smith's")
    avatar:StopTargetNodeParticles("Forge")

    avatar:UnLoadAvatarFace(SMITH, 0)
    avatar:UnloadStaticModel()
    avatar:DisableSpecialCameraData(true)
    tour.check(not avatar.staticScene, "that the workshop has gone")
end

local function meetFriend(avatar)
    local FRIEND = 0  -- a slot
    change(avatar, function()
        avatar:InitMultiModels(1)
        avatar:SetMultiViewInfo(FRIEND, looks.record {body = 3, hair = 2, mount = HORSE})
        tour.await("the friend", function() return avatar.multiModelTargets[FRIEND].isModelReady end)
        local friend = avatar:GetMultiModelViewInfo(FRIEND).transform
        friend.localPosition = Vector3(0.9, 0, 0)  -- beside the player
        friend.localEulerAngles = Vector3(0, 35, 0)  -- else the horse hides his face
        avatar.avatarCamera.transform.localPosition = Vector3(0.7, 1.4, 5.6)  -- the horse has a long head
        local foot = avatar:GetMultiModelViewInfo(FRIEND).skeletonView:GetBone("HP_foot_bottom")
        tour.checkEqual(foot.localPosition.y, FOOT_OFFSET, "how high the friend's feet hang")
        avatar:PlayMultiModelAction(FRIEND, "", "10004_wave", false, true)
        tour.await("the friend's wave", function() return avatar:MultiModelGetOutClipFrame(FRIEND) > 1 end)
        avatar:PlayMultiModelAction(FRIEND, "", "10004_ride", false, true)
    end)
    tour.picture("friend")
    tour.show("With a friend on his horse")
    avatar:DestroyMultiTargetModel(FRIEND)
end

local function switchLightEffects(on)
    Draxen.AppFacade.qualityManager:OnApplyUIGodray(on)
    Draxen.AppFacade.qualityManager:OnApplyUIHalo(on)
end

--- The character hides the lens flare, and throws a shadow into the rays.
local function stepIntoLimelight()
    switchLightEffects(true)  -- only the highest quality has them
    tour.afterwards(function() switchLightEffects(false) end)
    local avatar = openPortrait("Limelight", "Stage/Portrait/Avatar")
    avatar:CreateRenderTexture(400, 600, false)
    avatar:SetGodRayShadowActive(true, nil)
    avatar:SetUIHaloActive(true)
    local limelight = avatar.transform.parent.parent.parent
    limelight:Find("Stage/Portrait/Backdrop").gameObject:SetActive(false)  -- the rays need none of its own
    show(avatar, dz.me.look)
    local star = tour.await("the lens flare", function()
        return avatar.transform:Find("ef_ui_avatar_lensflare(Clone)/Flares/Star")
    end)
    tour.frames(3)
    local rays = limelight:Find("Rays"):GetComponent("RawImage").material
    tour.check(rays:GetTexture("_UIGodrayTex"), "the rays")
    local flare = star:GetComponent("Image").material
    tour.check(flare:GetTexture("_MaskTex"), "the character that hides the flare")
    tour.picture("limelight")
    tour.show("In the limelight")
    avatar.model.localEulerAngles = Vector3(0, 60, 0)
    tour.frames(2)
    tour.checkNear(flare:GetFloat("_Rotation"), math.rad(60) / 10, 0.001, "the flare's turn with the character")
end

local function showHeadIcons()
    local avatar = openPortrait("Portrait", "Avatar")
    avatar:CreateRenderTexture(400, 600, false)
    show(avatar, dz.me.look)
    avatar:ShowDialogueBakedHeadIcon("villager")
    tour.checkEqual(avatar.avatarImage.texture.name, "villager", "the baked icon")
    avatar:ShowDialogueAvatarHeadIcon(Vector3(0, 1.6, 0.5), Vector3(0, 180, 0), "10004_wave")
    tour.checkEqual(avatar.avatarImage.texture, avatar.renderTexture, "the live icon")
    tour.checkNear(avatar.avatarCamera.transform.localPosition, Vector3(0, 1.6, 0.5), 0.001, "the camera's place")
    wait(0.3)  -- until its picture has been taken
end

function chapter.play()
    local avatar = openPortrait("Portrait", "Avatar")
    avatar:CreateRenderTexture(400, 600, true)
    avatar:SetCameraSettingsConfig("Portrait")
    show(avatar, {hair = 1, weapon = SWORD})
    tour.checkEqual(avatar.avatarImage.texture, avatar.renderTexture, "what the image shows")
    tour.frames(2)
    tour.picture("portrait")
    tour.show("Your face")
    zoom(avatar)
    standOnPolishedFloor(avatar)
    act(avatar)
    ride(avatar)
    visitWorkshop(avatar)
    meetFriend(avatar)
    stepIntoLimelight()
    showHeadIcons()
    return "your portrait rode a horse, visited a smith and stood in the limelight"
end

return chapter
