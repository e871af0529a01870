-- What the examples of docs/scripts.md and docs/examples.md promise, by their headings. scripts/try_examples plays them.

local actors = require "game.actors"
local ui, find = dz.global.ui, Host.GameObject.Find

local function person(name)
    for _, actor in ipairs(actors.everyone) do
        if actor.name == name then return actor end
    end
end

local function isWearing(actor, part)
    return Host.TransformEx.FindRecursive(actor.entity.modelView.skeletonView.skeletonRoot, part)
end

--- As the client does for the key.
local function escape(panel, what)
    tour.check(ui:isShown(panel), what)
    dz.cmd.keyEscapeDown()
    tour.check(not ui:isShown(panel) and not ui:isShown(ui.LEAVE), "Escape closes " .. what)
end

local examples = {}

examples["The first hour"] = function()
    local tom = person "Tom"
    dz.me:start(dz.me.walkTo, Vector3(-2, 0, -2))
    tour.await("Tom's greeting", function() return tom.lastWords == tom.greeting end)
    tour.await("the end of his way", function() return Vector3.Distance(tom.position, Vector3(-4, 0, -6)) < 0.5 end)
    dz.me:forceSyncPosition(Vector3(-1, 0, 1))
    tour.check(dz.me:walkTo(Vector3(-5, 0, 1)), "he finds his way round the well")
    tour.checkNear(dz.me.position, Vector3(-5, 0, 1), 0.5, "where he goes")
    person("Rosa"):onTap()
    tom:onTap()
    escape(2, "the shop")
    escape(1, "Rosa's answer")
end

examples["A place"] = function()
    local function height(x, z) return Draxen.AppFacade.voxelManager:GetVoxelHeight(Vector3(x, 9, z), 0) end
    tour.checkNear(Vector3(height(0, 6), height(8, 0), height(0, 0)), Vector3(3, 0.5, 2), 0.1, "the box, the ramp and the hill")
    dz.me:forceSyncPosition(Vector3(1.4, 0, 4))
    tour.await("the way through the door", function() return require("game.scene").name == "parlour" end)
end

examples["From a tap to a Lua function and back"] = function()
    ui:part(find("Name"), "Field", "UIInputField").text = "Ann"
    tour.touch(find("Done"))
    tour.afterwards(function() Draxen.Utility.PrefsUtil.SetString("name", "") end)
    tour.checkEqual(Draxen.Utility.PrefsUtil.GetString("name", ""), "Ann", "the name that is kept")
    tour.check(not ui:isShown(3), "the question has gone")

    require("game.controls").show()  -- anew, as after a race
    tour.afterwards(function() Draxen.Utility.PrefsUtil.SetString("key", "") end)
    local key = find("Key")
    local place = Draxen.AppFacade.cameraManager:WorldToScreenPositon(key.transform.position)
    tour.touch(Vector2(place.x, place.y))
    tour.check(not key.activeSelf, "he has taken the key")
end

examples["Checking your game"] = function() return require("village").play() end

examples["Clothes, hats and movements"] = function()
    dz.me:dress {body = 4, hat = 6001}
    tour.await("the coat and the hat", function() return isWearing(dz.me, "10004_4_body") and isWearing(dz.me, "hat") end)
    dz.me.entity:PlayOuterAction("", "10004_cheer", true, false, 0.1, false)
    tour.await("raised arms", function() return dz.me.entity:GetBone("Bip001 L UpperArm").localEulerAngles.z > 300 end)
    local rosa = person "Rosa"
    rosa:onTap()
    local face = isWearing(rosa, "10004_10000_face"):GetComponent("SkinnedMeshRenderer")
    tour.await("her smile", function() return face:GetBlendShapeWeight(0) > 50 end)
end

examples.Animals = function()
    tour.check(find("Swallows"), "there are birds")
    local rex = person "Rex"
    tour.await("his run", function()
        local from = rex.position
        wait(0.2)
        return Vector3.Distance(rex.position, from) > 0.8
    end)
end

examples.Gliding = function()
    require("game.scene").change(101)  -- he takes off as it begins
    local function height() return dz.me and dz.me.entity and dz.me.entity.positionAgent.position.y or 0 end
    tour.await("his flight", function() return height() > 1 and dz.me:isFlying() end)
    tour.await("his landing", function() return height() < 0.1 and not dz.me:isFlying() end, 20)
end

examples["Water and lamps"] = function()
    local clock = require "game.clock"
    tour.afterwards(function() clock.setHour(clock.DAY, 0) end)
    tour.check(not find("Lamp"), "no light by day")
    clock.setHour(clock.NIGHT, 0)
    tour.await("light", function() return find("Lamp") end)
    local function isLying() return math.abs((dz.me.entity:GetBone("Bip001 Pelvis").localEulerAngles.x + 180) % 360 - 180) > 30 end
    tour.check(not isLying(), "he stands in the village")
    dz.me:forceSyncPosition(Vector3(50, -0.4, 0))
    tour.await("his swimming", isLying)
end

examples.Furniture = function()
    tour.check(Draxen.AppFacade.navManager:FindPath(2, 0, 3, 2, 0, -1).Count > 2, "a way round the table")
    tour.await("him on the bench", function() return Vector3.Distance(dz.me.position, Vector3(2, 0, -3)) < 0.1 end)
    tour.frames(50)
    dz.me:holdStick(Vector3(0, 0, -1))
    tour.await("him on his way", function() return dz.me.position.z < -4 end)
    dz.me:holdStick()
end

examples["A fight"] = function()
    local bandit = person "Bandit"
    tour.await("a blow that fells the player", function() return dz.me.isDown end, 20)
    tour.await("his getting up", function() return not dz.me.isDown end)
    dz.cmd.keyEscapeDown()
    dz.cmd.keyboardDown(("j"):byte())
    tour.checkEqual(bandit.plate.health, 100, "the bandit's health while the game asks whether to leave")
    escape(ui.LEAVE, "the question")
    tour.await("a jump", function()
        dz.cmd.keyboardDown(32)
        return dz.me.entity.positionAgent.position.y > 0.3
    end)
    tour.await("the bandit's end", function()
        dz.cmd.keyboardDown(("j"):byte())
        return bandit.hasLeft
    end, 30)
end

examples["A pause"] = function()
    dz.cmd.keyEscapeDown()
    local clock = startRoutine(wait, 0.1)
    tour.frames(100)
    tour.check(not clock:hasEnded(), "the time stands still")
    escape(ui.LEAVE, "the pause")
    tour.await("the time", function() return clock:hasEnded() end)
end

examples["A race"] = function()
    person("Rosa"):onTap()
    tour.await("the start", function() return ui:isShown(ui.CONTROLS) end)
    dz.me:setRide(false)
    person("Rosa"):onTap()
    tour.check(ui:isShown(ui.CONTROLS), "whoever gets off begins no second race")
    for _, corner in ipairs {Vector3(-5, 0, 0), Vector3(-5, 0, 11), Vector3(5, 0, 11), Vector3(5, 0, 0)} do dz.me:walkTo(corner) end
    tour.await("the finish", function() return ui:isShown(5) end)
    escape(5, "the result")
end

examples["A dance"] = function()
    person("Rosa"):onTap()
    tour.await("a step to the side", function() return dz.me.entity:GetBone("Bip001 Pelvis").position.x > 0.5 end)
    tour.await("the end", function() return ui:isShown(ui.CONTROLS) end, 20)
end

examples.Fireworks = function()
    local rosa = person "Rosa"
    rosa:onTap()
    tour.await("the firework in the sky", function() return find("WorldEffectRoot/firework(Clone)") end)
    tour.await("sparks from her hand", function() return rosa.entity:GetBone("HP_hand_right"):Find("firework(Clone)") end)
end

examples["A shop"] = function()
    require("shop").show()
    tour.afterwards(function() Draxen.Utility.PrefsUtil.SetInt("coins", 20) end)
    local function coins() return find("Coins"):GetComponent("Host.UI.UIText").text end
    tour.checkEqual(coins(), "20 coins", "at first")
    tour.frames(2)  -- until the rows lie below each other
    tour.touch(find("ShopRow"))
    tour.checkEqual(coins(), "18 coins", "after an apple")
    escape(2, "the shop")
    tour.check(ui:isShown(4), "the coins stay")
end

examples.Sounds = function()
    Host.Sound.RuntimeManager.PlayOneShot("event:/Village/dog", Vector3(0, 0, 5))
    Draxen.AppFacade.bgmManager:PlayBgm("event:/Village/tune", {}, Vector3(0, 0, 0))
    for _, name in ipairs {"bell", "tune", "dog"} do
        tour.check(Host.Sound.RuntimeManager.GetEventLength("event:/Village/" .. name) > 0, "there is a sound " .. name)
    end
    wait(1)
    Draxen.AppFacade.bgmManager:StopBgm()
end

examples["A photograph that is kept"] = function()
    local album, image = require "album", Host.GameObject.Create("Picture"):AddComponent("Host.UI.RawImage")
    tour.afterwards(function() image.gameObject:Destroy() end)
    album.photograph()
    tour.await("the photograph", function()
        album.show(image)
        return image.texture
    end)
end

examples["Two languages"] = function()
    require("language").choose "de"
    person("Rosa"):onTap()
    tour.checkEqual(ui:part(find("Talk"), "Window/Close/Label", "Host.UI.UIText").text, "Tschüss", "the button")
end

examples.Cutscenes = function()
    local function arm(object, side)
        return Host.TransformEx.FindRecursive(object.transform, "Bip001 " .. side .. " UpperArm").localEulerAngles.z
    end
    local double = require("game.cutscene_commands"):createDynamicNpc("Rosa")
    tour.checkNear(arm(double, "L"), 74, 5, "the arm of one who keeps his pose")
    double:Destroy()

    person("Rosa"):onTap()
    require("visit").begin()
    local manager = Draxen.AppFacade.cutsceneManager
    tour.await("her raised arm", function()
        local cutscene = manager.currentCutscene
        return cutscene and math.abs(arm(cutscene.cutsceneRoot, "R") - 50) < 1
    end)
    tour.check(not ui:isShown(1), "her answer doesn't lie over the picture")
    tour.await("the end", function() return manager.playingCount == 0 and ui:isShown(ui.CONTROLS) end)
end

examples["A large world"] = function()
    local scene = require "game.scene"
    scene.change(103)
    tour.await("the moor", function() return scene.name == "moor" and scene.isShown() end)
    tour.checkEqual(find("root/things").transform.childCount, 3, "the sky, the ground and the tree that is near")
    tour.check(dz.me:walkTo(Vector3(3, 0, 20)), "he walks on the moor")
end

--- These only have to load, and to log no error.
for _, heading in ipairs {"Calling the client", "Arrays and messages", "Other players"} do
    examples[heading] = function() wait(2) end
end

return examples
