--- Makes a class: `local Door = class()`, `function Door:init(width) ... end`, `Door(3)`.
function class(base)
    local new = {}
    new.__index = base and type(base.__index) == "function" and base.__index or new  -- such as the actors' `position`
    return setmetatable(new, {
        __index = base,
        __call = function(_, ...)
            local object = setmetatable({}, new)
            if object.init then object:init(...) end
            return object
        end,
    })
end
