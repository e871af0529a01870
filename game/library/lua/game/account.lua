-- What a login screen does, with a player who takes the first of everything. The services are files of the application.

local AppFacade, Lists = Draxen.AppFacade, Draxen.Manager.ServerListUpdater

local account = {name = nil, server = nil, role = nil}

local PASSED = 200  -- of a review
local entering      -- the routine

--- Runs `cause()` and waits until the client calls the noted function. Returns the note.
local function answer(path, cause)
    local note = notedCalls[path]
    local before = note.times
    cause()
    waitUntil(function() return note.times > before end)
    return note
end

local function logIn(kit)
    waitUntil(function() return kit:IsInitFinished() end)
    answer("dz.cmd.onSdkConfigLoadDone", function() Lists.instance:StartDownloadSdkConfig() end)
    local code = answer("dz.cmd.OnLoginDone", function() kit:TryLogin() end).code
    assert(code == 0, "the login failed")
    local login = notedCalls["dz.cmd.onSdkLoginDoneCallback"]
    account.name = login.account
    kit:SetAccountInfoToSDK(login.auth, 1, account.name:match("[^@]*"), "")
    kit:GenIdentification()
    print("account: " .. account.name)
end

local function chooseServer()
    answer("dz.cmd.onServerListLoaded", function() Lists.instance:StartDownloadList("", true) end)
    local servers = Lists.serverList
    account.server = assert(servers[0], "there is no server")
    print(("server: %s, the first of %d"):format(account.server.serverName, servers.Count))
end

local function createRole(kit)
    local service = "file://" .. Host.HostPaths.streamingAssetsPath .. "/services/random_names.json"
    local serverId = account.server.serverId
    answer("dz.cmd.onRequestRandomNames", function()
        Lists.instance:StartRequestRandomNames(service, "sample", "sample", serverId, 1, -1, 0, 3)
    end)
    local names = Lists.randomNameList
    Draxen.CommonInterface.InitRodADU("sample", "sample")
    account.role = names[0]
    assert(AppFacade.envManager:ReviewNickname(account.role) == PASSED, "the name is not allowed")
    kit:SetRoleInfoToSDK("1", serverId)
    kit:UploadUserInfo({uid = "1", rolename = account.role, level = 1, hostId = serverId, hostName = account.server.serverName})
    print(("role: %s, chosen from %d names and reviewed"):format(account.role, names.Count))
end

local function leaveReminder()
    AppFacade.notificationPushManager:PushNotification({
        id = "dance", openTime = "2040-01-02 20:00:00", pushDes = "The dance begins in five minutes.", weekly = {6}})
    print("reminder: the dance on Saturday")
end

--- For routines: returns once the player is in. The login itself runs once, and goes on if the caller is stopped.
function account.enter()
    entering = entering or startRoutine(function()
        local kit = AppFacade.hubSdkManager
        kit:GenLoginUI()
        logIn(kit)
        chooseServer()
        createRole(kit)
        leaveReminder()
    end)
    waitUntil(function() return entering:hasEnded() end)
end

return account
