-- The client's vectors, rotations and colours. They are plain tables: the client takes and gives them by value.

local sqrt, sin, cos, rad, format = math.sqrt, math.sin, math.cos, math.rad, string.format

local Vector2, Vector3, Vector4, Quaternion, Color

local function valueClass(new)
    local class = {New = new}
    class.__index = class
    return setmetatable(class, {__call = function(_, ...) return new(...) end})
end

local function clamp(t) return math.min(math.max(t, 0), 1) end  -- the share of a `Lerp`

-- ---- Vector2

local function vector2(x, y) return setmetatable({x = x or 0, y = y or 0}, Vector2) end
Vector2 = valueClass(vector2)

function Vector2.__add(a, b) return vector2(a.x + b.x, a.y + b.y) end
function Vector2.__sub(a, b) return vector2(a.x - b.x, a.y - b.y) end
function Vector2.__mul(a, f) return vector2(a.x * f, a.y * f) end
function Vector2.__div(a, f) return vector2(a.x / f, a.y / f) end
function Vector2.__unm(a) return vector2(-a.x, -a.y) end
function Vector2.__eq(a, b) return a.x == b.x and a.y == b.y end
function Vector2.__tostring(a) return format("(%g, %g)", a.x, a.y) end
function Vector2:Length() return sqrt(self.x * self.x + self.y * self.y) end
function Vector2.Distance(a, b) return (a - b):Length() end
function Vector2.Lerp(a, b, t) return a + (b - a) * clamp(t) end

-- ---- Vector3

local function vector3(x, y, z) return setmetatable({x = x or 0, y = y or 0, z = z or 0}, Vector3) end
Vector3 = valueClass(vector3)

function Vector3.__add(a, b) return vector3(a.x + b.x, a.y + b.y, a.z + b.z) end
function Vector3.__sub(a, b) return vector3(a.x - b.x, a.y - b.y, a.z - b.z) end
function Vector3.__mul(a, f) return vector3(a.x * f, a.y * f, a.z * f) end
function Vector3.__div(a, f) return vector3(a.x / f, a.y / f, a.z / f) end
function Vector3.__unm(a) return vector3(-a.x, -a.y, -a.z) end
function Vector3.__eq(a, b) return a.x == b.x and a.y == b.y and a.z == b.z end
function Vector3.__tostring(a) return format("(%g, %g, %g)", a.x, a.y, a.z) end
function Vector3:Length() return sqrt(self.x * self.x + self.y * self.y + self.z * self.z) end
function Vector3:Normalized()
    local length = self:Length()
    return length > 1e-5 and self / length or vector3()
end
function Vector3.Dot(a, b) return a.x * b.x + a.y * b.y + a.z * b.z end
function Vector3.Cross(a, b) return vector3(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x) end
function Vector3.Distance(a, b) return (a - b):Length() end
function Vector3.Lerp(a, b, t) return a + (b - a) * clamp(t) end

-- ---- Vector4

local function vector4(x, y, z, w) return setmetatable({x = x or 0, y = y or 0, z = z or 0, w = w or 0}, Vector4) end
Vector4 = valueClass(vector4)

-- The w of a place is a direction, which the way between two places hasn't.
Vector4.__add, Vector4.__sub = Vector3.__add, Vector3.__sub

--- Rectangles come as one, too.
function Vector4.__index(v, key) return key == "width" and v.z or key == "height" and v.w or Vector4[key] end
function Vector4.__eq(a, b) return a.x == b.x and a.y == b.y and a.z == b.z and a.w == b.w end
function Vector4.__tostring(a) return format("(%g, %g, %g, %g)", a.x, a.y, a.z, a.w) end

-- ---- Quaternion

local function quaternion(x, y, z, w) return setmetatable({x = x or 0, y = y or 0, z = z or 0, w = w or 1}, Quaternion) end
Quaternion = valueClass(quaternion)

--- Turns by `degrees` around an axis of length 1.
function Quaternion.AngleAxis(degrees, axis)
    local half = rad(degrees) / 2
    local s = sin(half)
    return quaternion(axis.x * s, axis.y * s, axis.z * s, cos(half))
end

--- Degrees around x, y and z: z turns first, then x, then y.
function Quaternion.Euler(x, y, z)
    local hx, hy, hz = rad(x) / 2, rad(y) / 2, rad(z) / 2
    return quaternion(0, sin(hy), 0, cos(hy)) * quaternion(sin(hx), 0, 0, cos(hx)) * quaternion(0, 0, sin(hz), cos(hz))
end

--- `a * b` turns by `b` first; `a * vector` turns the vector.
function Quaternion.__mul(a, b)
    if getmetatable(b) == Vector3 then
        local axis = vector3(a.x, a.y, a.z)
        local side = axis:Cross(b) * 2
        return b + side * a.w + axis:Cross(side)
    end
    return quaternion(
        a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y,
        a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
        a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x,
        a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z)
end
function Quaternion.__eq(a, b) return a.x == b.x and a.y == b.y and a.z == b.z and a.w == b.w end
function Quaternion.__tostring(a) return format("(%g, %g, %g, %g)", a.x, a.y, a.z, a.w) end
function Quaternion:Inverse() return quaternion(-self.x, -self.y, -self.z, self.w) end

-- ---- Color

local function color(r, g, b, a) return setmetatable({r = r or 0, g = g or 0, b = b or 0, a = a or 1}, Color) end
Color = valueClass(color)

function Color.__eq(a, b) return a.r == b.r and a.g == b.g and a.b == b.b and a.a == b.a end
function Color.__tostring(c) return format("RGBA(%g, %g, %g, %g)", c.r, c.g, c.b, c.a) end
function Color.Lerp(a, b, t)
    t = clamp(t)
    return color(a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t)
end

_G.Vector2, _G.Vector3, _G.Vector4, _G.Quaternion, _G.Color = Vector2, Vector3, Vector4, Quaternion, Color
