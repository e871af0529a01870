require "dz"

--- The client calls it once, when everything is ready for the scripts.
function main()
    print("main")
    buffer, bufferAccess = share(32)
    Draxen.AppFacade.luaManager:SetMsgBufferAccess(bufferAccess)
end

--- The last call before the virtual machine closes.
function close()
end
