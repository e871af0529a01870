-- Arrays that the client and the scripts read and write in place. The client keeps an accessor to each.
-- These two serve everyone; a subject adds its own in its module's `open`.

local arrays = {}

function arrays.open()
    local access
    arrays.messages, access = share(32)
    Draxen.AppFacade.luaManager:SetMsgBufferAccess(access)

    arrays.common, access = share(256)  -- tables of any kind, read within the next call
    Draxen.Utility.PUtil.SetCommonArrAccess(access)
end

return arrays
