-- Listening to the client's numbered messages. They take the place of calls by path where those would take too long.

local messages = {}

function messages.on(id, parameters, listener)
    onMessage(id, 2 * parameters, listener)
end

function messages.answer(id, parameters, listener)
    onMessage(id, 2 * parameters + 1, listener)
end

--- For a message that the game has no use for yet: its latest call is kept in `notedCalls["messages.NAME"]`.
function messages.note(id, signature)
    local functions = {}
    noteCalls(functions, "messages.", signature)
    local name, parameters = signature:match("([%w_]+)(%b())")
    messages.on(id, select(2, parameters:gsub("[%w_]+", "")), functions[name])
end

return messages
