-- What every script stands on. The client runs this file first and hands over its own few functions.
local client = ...

print = client.print
IsNull = client.isNull  -- nil, and an object of the client that has ended

--- Whether the client has a class, or this member of it. Scripts are updated more often than the client, so they ask before
--- they use something new: `has("Draxen.GUIs.JoyStick", "actionNavigateChange")`.
has = client.has

--- Loads a module, from its file again when `reload` is set. With `optional` a missing one gives nil.
function require_ex(name, optional, reload)
    if reload then package.loaded[name] = nil end
    if not optional then return require(name) end
    local found, module = pcall(require, name)
    return found and module or nil
end

require("base.classes")
require("base.vectors")
require("base.beats")
require("base.routines")
require("base.shared_arrays")

client.setVectorClasses(Vector2, Vector3, Vector4, Quaternion, Color)

--- Answers the client's message `id`. `sign` tells how its arguments lie in the message buffer: bit 0 a result, bits 1 to 3
--- the number of parameters, then 4 bits each, the result first: 0 one slot, 1 Vector2, 2 Vector3, 3 Color.
onMessage = client.registerMessage
offMessage = client.unregisterMessage
