-- Updates and packs. The application is version 1.0.0; game/server has what its update server adds.

local chapter = {title = "Updates", place = Vector4(0, 0, -18, 0)}

local PACK, CAROUSEL, POSTER = "ext_0", "Updates/Carousel.prefab", "Updates/Poster.prefab"
local DYNAMIC_BUNDLES = "https://patch.game.example/dynamic/"
local UP_TO_DATE, INSTALL_STARTED, INSTALL_STEPS, INSTALL_FINISHED = 0, 0, 1000, 1007  -- failures lie below the steps

local function checkShows(bundle, child)
    local template = tour.check(Draxen.CommonInterface.LoadAsset(bundle, Host.GameObject, ""), bundle .. " loads")
    tour.afterwards(function() Draxen.CommonInterface.UnloadAsset(template, -1) end)
    tour.check(template.transform:Find(child), ("%s shows '%s'"):format(bundle, child))
end

local function installPack(versions)
    if Draxen.Manager.ResourcesManager.IsAssetExists(CAROUSEL) then return end  -- an earlier run in this folder has it
    if versions.StartInstallResPack(PACK) == INSTALL_STARTED then
        local told = notedCalls["clientUtils.onStartInstallResult"]
        tour.await("the end of the install", function() return told.code == INSTALL_FINISHED or told.code < INSTALL_STEPS end)
        tour.checkEqual(told.code, INSTALL_FINISHED, "the install's result")
    end
    versions.AddDz(PACK)
    versions.InvalidateBundleExistCache()
end

--- Its shape comes from the pack as well, its material from the application.
local function showCarousel()
    local carousel = tour.place(CAROUSEL)
    carousel.transform.position = dz.me.position + Vector3(2, 0, 5)
    tour.check(carousel:GetComponent("Host.MeshFilter").sharedMesh, "its shape")
    tour.check(carousel:GetComponent("Host.MeshRenderer").sharedMaterial, "its material")
    tour.picture("carousel")
end

--- Fetches it, and hangs it up.
local function fetchPoster()
    local patches = Draxen.AppFacade.dynamicPatchManager
    tour.awaitCall("clientUtils.onDynamicPatchListRefreshed", function() patches:TryRefreshPatchList(true) end)
    local file = tour.awaitCall("clientUtils.onDynamicPatchDownloadFinished", function()
        patches:AddPatchTask(POSTER, DYNAMIC_BUNDLES)
    end)
    tour.check(patches:CheckFileValid(POSTER, file.md5), "the poster is the listed one")
    local poster = tour.place(POSTER).transform
    poster:SetParent(Draxen.AppFacade.uiManager.uiRootCanvasRt, false)
    tour.check(poster:Find("Fireworks tonight"), "what it says")
    tour.picture("poster")
    tour.show("A poster has come for you")
end

function chapter.play()
    local versions = Draxen.Update.VersionInterface
    tour.say("The game asks for news")
    require_ex("version", false, true)
    tour.checkEqual(dz.global.luaVersion, versions.GetResVersion("base"), "the version of the patched script")
    checkShows("Updates/Signpost.prefab", "To the fair")

    local check = tour.awaitCall("dz.cmd.versionRecheck", function() versions.CheckUpdate(true) end)
    tour.checkEqual(check.result, UP_TO_DATE, "the answer to the update check")

    installPack(versions)
    showCarousel()
    fetchPoster()
    return "the game has asked for news, and fetched its newest parts"
end

return chapter
