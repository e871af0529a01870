#include "tools/console/state_conflict_const.h"

#include "core/text.h"
#include "host/device/host_paths.h"

#include <stdexcept>

namespace Draxen::Tools::StateConflict
{

std::string StateConflictConst::GetStoreKey(std::string_view key)
{
    if (key != IP_STORE_KEY && key != PORT_STORE_KEY) throw std::out_of_range(host::Format("no store key \"{0}\"", key));
    return host::Format("{0}.{1}", host::HostPaths::dataPath(), key);
}

// None may begin with a line feed: the console takes that for an empty line.

constexpr std::string_view StateConflictConst::GET_ACTIVE_STATE = R"lua(local p = dz.me
local conflicts = require_ex("data.state_conflict_data").data
p.stateTable = p.stateTable or {}
local changes = {}
for state in pairs(conflicts.STATE_NAME_TABLE) do
    local value = p[state] and p[state](p) and 1 or 0
    if p.stateTable[state] ~= value then
        p.stateTable[state] = value
        changes[state] = value
    end
end
local text = dz.cjson.encode(changes)
dz.global.socketMgr:SendString("[CHANGE]" .. (text == "[]" and "{}" or text) .. "[END]")
)lua";

constexpr std::string_view StateConflictConst::RECORD_START = R"lua(local p = dz.me
local conflicts = require_ex("data.state_conflict_data").data
p.checkStatus_check_origin = p.checkStatus_check_origin or p.checkStatus_check
p.checkStatus_cancel_origin = p.checkStatus_cancel_origin or p.checkStatus_cancel

local function report(tag, state, event)
    local record = {state = state, command = event, frameCount = tostring(Host.Time.frameCount), traceback = debug.traceback()}
    dz.global.socketMgr:SendString(tag .. dz.cjson.encode(record) .. "[END]")
end

function p:checkStatus_check(event, showMsg, exclude)
    if not conflicts[event] then return true end
    for _, state in pairs(conflicts[event].block or {}) do
        if not (exclude and exclude[state] ~= nil) and self[state] and self[state](self) then
            if event ~= self.preBlockEvent or self.preBlockFrame + 30 < Host.Time.frameCount then
                self.preBlockEvent, self.preBlockFrame = event, Host.Time.frameCount
                report("[BLOCK]", state, event)
            end
            local eventName, stateName = conflicts.CMD_NAME_TABLE[event] or {}, conflicts.STATE_NAME_TABLE[state] or {}
            if showMsg and eventName[2] == 1 and stateName[2] == 1 then
                facade:SendMessageCommand(messageName.SHOW_NOTICE, {noticeDef.STATE_CONFLICT, {stateName[1], eventName[1]}})
            end
            return false
        end
    end
    return true
end

function p:checkStatus_cancel(event, exclude)
    if not conflicts[event] then return true end
    for _, state in pairs(conflicts[event].cancel or {}) do
        local cancel = not (exclude and exclude[state] ~= nil) and self:getCancelMethod(state)
        if cancel then
            if self.stateTable and self.stateTable[state] == 1 then report("[CANCEL]", state, event) end
            cancel(self)
        end
    end
end
)lua";

constexpr std::string_view StateConflictConst::RECORD_END = R"lua(local p = dz.me
if p.checkStatus_check_origin then
    p.checkStatus_check, p.checkStatus_cancel = p.checkStatus_check_origin, p.checkStatus_cancel_origin
    p.checkStatus_check_origin, p.checkStatus_cancel_origin = nil, nil
end
)lua";

}
