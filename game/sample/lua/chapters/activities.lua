-- The pastimes: a dance, a home, a painting, a puzzle and the strategy map.

local AppFacade, InputDriver = Draxen.AppFacade, Host.InputDriver
local arrays = require "arrays"
local camera = require "game.camera"
local looks = require "game.looks"

local chapter = {title = "Pastimes", place = Vector4(0, 0, -14, 180)}

--- Also returns what finds its parts, and what closes it.
local function openPanel(name)
    local manager = AppFacade.uiManager
    local panel = manager:InstantiateItem("GUI/prefabs/" .. name .. ".prefab", manager.uiRootCanvas.transform, true)
    local function close()
        if panel then manager:DestroyItem(panel) end
        panel = nil
    end
    tour.afterwards(close)
    tour.frames(2)
    return panel, function(path, class) return panel.transform:Find(path).gameObject:GetComponent(class) end, close
end

--- A place or a way on the canvas, in pixels.
local function onCanvas(x, y) return Vector2(x, y) * AppFacade.uiManager.uiRootCanvas.scaleFactor end

local function dance()
    local manager = AppFacade.dancerManager
    manager:LoadMusicBeats {0, 0.5, 1, 1.5, 2, 2.5}
    local dancer = tour.check(manager:CreateDanceController(dz.me.id), "the player can dance")
    tour.afterwards(function() dancer:Destroy() end)
    dancer.physique = 10004

    local previous
    for _, clip in ipairs {"stride", "turn", "sidestep"} do
        local offset = dancer:EvaluateOffset(math.max(dancer.duration - 0.01, 0))
        local score = manager:AnalyzeClipScore(previous, clip, dancer.duration, 1, offset)
        tour.check(score > 50, clip .. " fits there")
        dancer:AddClip(clip, 1, 0.1, {{0.5, 0.5}}, -1, -1)
        previous = clip
    end

    local farthest, ended = 0, false
    dancer.actionUpdate = function() farthest = math.max(farthest, dancer.modelTransform.localPosition.z) end
    dancer.stopCallback = function() ended = true end
    dancer:Play()
    tour.await("the end of the dance", function() return ended end)
    tour.checkNear(farthest, 3, 0.4, "how far the dance leads")  -- in the last frame before its end
    tour.checkNear(dancer.modelTransform.localPosition, Vector3(0, 0, 0), 0.001, "the dancer afterwards")
    dancer:Destroy()
end

local RAISE, PAINT = 2, 3
local GRASS, SAND = "Home/TerrainLayer_jy_01_Edit_Grass.asset", "Home/TerrainLayer_jy_01_Edit_Sand.asset"

--- Makes a sandy hill at `place`.
local function shapeGround(editor, place)
    --- Strokes until the ground has changed: the mouse is also the player's, who may move it.
    local function stroke(what, apply, read)
        local before = read(editor)
        tour.await(what, function()
            local there = AppFacade.cameraManager:WorldToScreenPositon(place)
            InputDriver.MouseMove(Vector2(there.x, there.y))
            wait(0.05)  -- the ground can be hit from the next fixed step on
            editor:OnDrag()
            editor:OnEndDrag()
            apply(editor)
            return read(editor) ~= before
        end)
    end
    editor:ResetHeight()
    editor:SetAllLayers(GRASS, SAND, "", "")
    editor:ResetTexture()
    editor:EnterPaintMode(RAISE)
    editor:SetBrushSize(9)
    stroke("a hill", editor.ApplyHeightmapChange, editor.GetHeightmapBytes)
    editor:EnterPaintMode(PAINT)
    editor:SetBrushSize(5)  -- its foot stays green
    place = place + Vector3(0, 1, 0)
    editor:SetLayer(SAND)
    stroke("sand on it", editor.ApplyAlphamapChange, editor.GetAlphamapBytesWithCompress)
    editor:ExitPaintMode()
end

local function buildHome()
    local HomeUtils, here = Draxen.Home.HomeUtils, dz.me.entity.positionAgent.position
    local ground = tour.place("Home/Ground.prefab")
    ground.transform.position = Vector3(here.x - 16, -3.01, here.z - 16)  -- under the meadow, until a hill is raised
    local lawn = Vector3(here.x + 7.5, 0, here.z + 9.5)  -- beside the path
    shapeGround(ground:GetComponent("Draxen.Home.TerrainEdit.HomeTerrainManager"), lawn)
    local cabin = tour.place("Home/Cabin.prefab")
    cabin.transform.position = Vector3(here.x - 6, 0, here.z + 9)
    cabin.transform.localEulerAngles = Vector3(0, 20, 0)
    local tile = tour.place("Home/FloorTile.prefab")  -- the table stands on it
    tile.transform:SetParent(cabin.transform, false)
    tile.transform.localPosition = Vector3(2.1, -0.24, -3.2)
    tile.transform.localScale = Vector3(3, 3, 2.4)
    HomeUtils.CreateMultilayerTile(tile)
    HomeUtils.ChangeMeshColliderWithMeshFilter(tile)
    HomeUtils.AddOrUpdateBoxNavMeshObstacle(tile, Vector3(0.5, 0.5, 0.5), Vector3(1, 1, 1), true)
    Draxen.Home.HomeOcclusionManager.AddObject(1, tile)
    tour.afterwards(function() Draxen.Home.HomeOcclusionManager.RemoveObject(1) end)
    local corner = tile.transform.position
    local taken = Home.OBB.New(corner.x, corner.z, 3, 2.4, 0, 0.3)
    tour.check(taken:isCollision(Home.OBB.New(corner.x + 1, corner.z, 3, 2.4, 0, 0.3)), "a second tile doesn't fit there")
    tour.frames(1)
    tour.picture("home")

    HomeUtils.SetNavMeshSurfaceLayer(true, 0)
    HomeUtils.SetBakeVolume(here, Vector3(32, 20, 32))
    local mesh = HomeUtils.CreateEmptyNavMeshData()
    local baking = HomeUtils.BuildNavMeshDataAsync(mesh)
    tour.await("the home's navigation mesh", function() return baking.isDone end)
    local instance = HomeUtils.ApplyHomeNavMesh(mesh)
    tour.check(instance.valid, "it is walked on")
    HomeUtils.ResetNaviMesh2Static()
    tour.check(not instance.valid, "the world has its own mesh again")
    mesh:Destroy()
end

--- The player picks a colour and traces a line with it.
local function paint()
    local _, part, close = openPanel("Atelier")
    local wheel, sheet, pan = part("Wheel", "PalletMotion"), part("Sheet", "Draxen.Painter.UIPainter"), part("Sheet", "Draxen.GUIs.TouchPan")
    local chosen = part("Chosen", "Host.UI.Image")
    wheel.actionColorChanged = function(color)
        chosen.color = color
        sheet.brushColor = Color(color.r ^ 2.2, color.g ^ 2.2, color.b ^ 2.2, 1)  -- a linear one
    end
    wheel:OpenRadialPallet(Color(0.8, 0.2, 0.2, 1))
    sheet:LoadCheckData("Dash")
    sheet:Init(320, 320)
    local last, traced = nil, 0  -- percent
    pan.actionPress = function() last = pan.pos end
    pan.actionDrag = function()
        sheet:DrawLine(last, pan.pos)
        last = pan.pos
    end
    pan.actionRelease = function()
        traced = sheet:CheckProgress()
        if traced == 0 then sheet:LoadCheckData("Dash") end  -- too much lies beside it: who tries again begins anew
    end

    if not tour.isDoneByPlayer("Colour the line", function() return traced > 50 end) then
        sheet:LoadCheckData("Dash")  -- as nobody has drawn on it
        tour.touch(InputDriver.CentreOf(wheel.gameObject) + onCanvas(-140, 8))
        local steps = {}
        for step = 1, 20 do steps[step] = onCanvas(210 / 20, 0) end
        tour.await("the whole figure", function()  -- the mouse may have taken the brush away
            tour.touch(InputDriver.CentreOf(sheet.gameObject) + onCanvas(-105, 20), steps)
            return traced == 100
        end)
    end
    tour.picture("atelier")
    wait(1)
    close()
end

local PAINT_CLUE, TABLET, NEAR_VIEW = 2, 60001, 1

local function solvePuzzle()
    local panel, part, close = openPanel("Puzzle")
    local puzzle, avatar = panel:GetComponent("Draxen.GUIs.PuzzleAvatarHanlder"), part("Avatar", "Host.UI.UIMultiAvatar")
    avatar.transform.localPosition = Vector3(-420, 0, 0)  -- beside the player
    avatar:CreateRenderTexture(1280, 720, false)
    avatar:EnableSpecialCameraData(true, 0, 0, 4, 0, 180, 0)
    avatar:Show(looks.record {model = TABLET})
    tour.await("the tablet", function() return avatar.modelView.skeletonView.skeletonRoot end)
    part("Avatar", "Host.UI.RawImage").enabled = true

    local view, solved
    puzzle.actionViewModeChanged = function(mode) view = mode end
    puzzle.actionPickClue = function(clue) solved = clue end
    puzzle:AddClue("Inscription", true, 60, 7, PAINT_CLUE, panel.transform:Find("Icon"), 0, 0.04)
    puzzle:Init(avatar, part("TouchPan", "Draxen.GUIs.TouchPan"), 4, Vector2(0.5, 0.5), 1)
    puzzle:FocusOnClue(7, 2, 0.3)
    tour.await("the near view", function() return view == NEAR_VIEW end)
    wait(0.5)

    local wipe = {onCanvas(40, 0), onCanvas(160, 0), onCanvas(-180, -180), onCanvas(180, 0)}
    local low = 0
    tour.await("the clue under the dust", function()
        tour.touch(InputDriver.CentreOf(avatar.gameObject) + onCanvas(-110, 90 - low), wipe)  -- the first step is long enough for a drag
        low = (low + 25) % 100
        return solved == 7
    end)
    wait(0.6)  -- the rest of the dust fades
    tour.picture("puzzle")
    tour.show("A clue, under the dust of an old stone")
    puzzle:OnClose()
    close()
end

local FIELD, SIDE = 1, 6

--- Over the fields in front of the home, seen from above.
local function march()
    local map, cameras, unit = AppFacade.slgManager, AppFacade.cameraManager, dz.me.entity
    local start = unit.positionAgent.position
    cameras:StartSlgMode(start - Vector3(-1, 0, 4), Vector3(50, 0, 0), 20, 10, 40, 1)
    tour.afterwards(function()
        map:Clear()
        cameras:EndSlgMode()
    end)
    map:InitSceneInfo(SIDE, 2, start - Vector3(4, 0, 11))  -- he stands in the last row, on the second cell
    map:AddAssetInfo(FIELD, "Props/MapField")
    map:SetGridCamp(3, 3, 3)
    map.actionReqGridInfo = function(x, y) map:AddGridInfo(x, y, start.y, 0, FIELD) end
    map:InitViewingPosition(start)
    map:SelectGrid(3, 3)
    tour.await("the fields", function() return not IsNull(Host.GameObject.Find("MapField")) end)
    wait(1)

    local now = world.ServerTime() / 1000
    map:AddPlayer(1, unit, start)
    map:SetArgAccess(arrays.lend {2, 60004, now + 1, 40004, now + 2})
    map:AddPlayerMovePath(1)
    map:SetViewMovingPlayerId(1)
    wait(2.5)
    tour.picture("fields")
    tour.checkNear(unit.positionAgent.position, start + Vector3(4, 0, -4), 0.01, "the unit after its march")
    tour.show("Your march over the fields of a map")
end

function chapter.play()
    camera.setView {yaw = 0}  -- he dances towards it
    tour.say("You dance")
    dance()
    tour.say("You get a hill and a cabin")
    if Host.Screen.height > Host.Screen.width then camera.setView {yaw = 0, distance = 15, fov = 70} end  -- they stand beside the path
    buildHome()
    tour.show("You get a hill and a cabin")
    paint()
    tour.say("You wipe the dust from an old stone")
    solvePuzzle()
    tour.say("The fields of a map, seen from above")
    march()
    return "you danced, built a cabin, painted, found an old stone and marched over the fields"
end

return chapter
