/*
 * Converts between Values and what stands on the Lua stack. PushValue chooses by the value's kind,
 * ToValue by the Lua type and ReadValue by what a parameter asks for; lists go through PushValue
 * and ReadValue again for their elements. Vectors are tables with named number fields, and their
 * metatables tell the kinds apart. These are found in the registry once SetVectorClasses has run;
 * before that, vectors are pushed as plain tables. Errors are prepared by PushError and raised
 * separately by RaiseError.
 */
#include "script/binding/lua_stack.h"

#include "host/object/type.h"
#include "host/object/value_range.h"
#include "script/binding/lua_binder.h"
#include "script/binding/lua_members.h"
#include "script/lua_function.h"
#include "script/lua_table.h"
#include "script/message_registry.h"
#include "script/value_list.h"

#include <lua.hpp>

#include <cstdio>

namespace Draxen
{

namespace
{

const char* const* FieldsOf(Kind kind)
{
    // One row serves all sizes, since callers read only the first FloatCount names: a Vector2 uses
    // x and y.
    static constexpr const char *Vector[] = {"x", "y", "z", "w"}, *Paint[] = {"r", "g", "b", "a"};
    return kind == Kind::Color ? Paint : Vector;
}

// Only its address counts, which no other registry key can share.
char vectorClasses;  // the key of the table with their metatables, by kind

void PushFloats(lua_State* L, const Value& value)
{
    const int count = FloatCount(value.kind);
    const char* const* fields = FieldsOf(value.kind);
    lua_createtable(L, 0, count);
    for (int i = 0; i < count; ++i) {
        lua_pushstring(L, fields[i]);
        lua_pushnumber(L, value.floats[i]);
        lua_rawset(L, -3);
    }
    lua_pushlightuserdata(L, &vectorClasses);
    lua_rawget(L, LUA_REGISTRYINDEX);
    if (lua_istable(L, -1)) {
        lua_rawgeti(L, -1, static_cast<int>(value.kind));
        // The stack holds the vector, the class table and the metatable. This takes the metatable
        // off, and the pop below removes the class table, or the nil found in its place.
        lua_setmetatable(L, -3);
    }
    lua_pop(L, 1);
}

/// None for a table that is no vector.
Kind VectorKind(lua_State* L, int position)
{
    if (!lua_getmetatable(L, position)) return Kind::None;
    Kind found = Kind::None;
    lua_pushlightuserdata(L, &vectorClasses);
    lua_rawget(L, LUA_REGISTRYINDEX);
    if (lua_istable(L, -1)) {
        lua_pushvalue(L, -2);
        // The table works both ways; here the metatable is the key and the kind is the answer.
        lua_rawget(L, -2);
        // An unknown metatable finds nil, which reads as 0: Kind::None has to be that number.
        found = static_cast<Kind>(lua_tointeger(L, -1));
        lua_pop(L, 1);
    }
    lua_pop(L, 2);
    return found;
}

bool ReadFloats(lua_State* L, int position, Kind kind, Value& value)
{
    if (!lua_istable(L, position)) return false;
    const Kind its = VectorKind(L, position);
    // A plain table with the right fields will do, but a Vector4 is no Quaternion, although both
    // have x, y, z and w.
    if (its != Kind::None && its != kind) return false;
    const char* const* fields = FieldsOf(kind);
    for (int i = 0; i < FloatCount(kind); ++i) {
        lua_pushstring(L, fields[i]);
        // The key is already pushed, so `position` must not be relative to the top. Raw access
        // ignores fields that a metatable would supply.
        lua_rawget(L, position);
        const bool isNumber = lua_type(L, -1) == LUA_TNUMBER;
        value.floats[i] = static_cast<float>(lua_tonumber(L, -1));
        lua_pop(L, 1);
        // The kind is set only after all fields were numbers, so a failed read leaves it
        // unchanged.
        if (!isNumber) return false;
    }
    value.kind = kind;
    return true;
}

Held<ValueList> ValueListAt(lua_State* L, int position)
{
    const ScriptObject* object = ScriptObject::At(L, position);
    return object ? object->held.As<ValueList>() : nullptr;
}

/// From a table, or from a list that the client has handed out.
bool ReadList(lua_State* L, int position, const Holds* element, Value& value)
{
    const Held<ValueList> list = lua_isuserdata(L, position) ? ValueListAt(L, position) : nullptr;
    if (!list && !lua_istable(L, position)) return false;
    const int count = list ? list->Count() : static_cast<int>(lua_objlen(L, position));
    value.list = new std::vector<Value>(count);
    // Set before the elements are read, so that a failure midway leaves a value that already
    // counts as a list.
    value.kind = Kind::List;
    for (int i = 0; i < count; ++i) {
        // Elements of a client's list are pushed and read back, so they pass the same checks as
        // those of a script's table.
        if (list)
            PushValue(L, list->At(i));
        else
            lua_rawgeti(L, position, i + 1);
        Value& item = (*value.list)[i];
        const bool fits = !element || ReadValue(L, lua_gettop(L), *element, item);
        if (item.kind == Kind::View) item = Value(item);  // the text leaves the stack
        lua_pop(L, 1);
        if (!fits) return false;
    }
    return true;
}

/// Calls a callback of the client that scripts got hold of.
int CallHandle(lua_State* L)
{
    // The upvalue is the userdata that PushValue bound to this function. The local Held keeps the
    // handle alive during the call.
    const Held<ScriptHandle> handle = LuaBinder::ToValue(L, lua_upvalueindex(1)).As<Held<ScriptHandle>>();
    std::vector<Value> args(lua_gettop(L));
    for (size_t i = 0; i < args.size(); ++i) args[i] = ToValue(L, static_cast<int>(i) + 1);
    Value result;
    handle->Invoke(args.data(), static_cast<int>(args.size()), result);
    PushValue(L, result);
    return 1;
}

}

void SetVectorClasses(lua_State* L)
{
    lua_pushlightuserdata(L, &vectorClasses);
    lua_newtable(L);
    // Relies on the five kinds having consecutive numbers in the order of the arguments: position
    // 1 is Vector2, position 5 is Color.
    for (int i = 0; i < 5; ++i) {
        const int kind = static_cast<int>(Kind::Vector2) + i;
        lua_pushvalue(L, i + 1);
        lua_rawseti(L, -2, kind);
        lua_pushvalue(L, i + 1);
        lua_pushinteger(L, kind);
        lua_rawset(L, -3);
    }
    lua_rawset(L, LUA_REGISTRYINDEX);
}

void PushValue(lua_State* L, const Value& value)
{
    switch (value.kind) {
        case Kind::None: lua_pushnil(L); break;
        case Kind::Bool: lua_pushboolean(L, value.integer != 0); break;
        case Kind::Integer:
            // 9007199254740992 still goes as a number, 9007199254740993 as text. ReadValue takes
            // such text back for integers without a type.
            if (FitsNumber(value.integer))
                lua_pushnumber(L, static_cast<double>(value.integer));
            else
                lua_pushstring(L, std::to_string(value.integer).c_str());
            break;
        case Kind::Number: lua_pushnumber(L, value.number); break;
        case Kind::Vector2:
        case Kind::Vector3:
        case Kind::Vector4:
        case Kind::Quaternion:
        case Kind::Color: PushFloats(L, value); break;
        case Kind::View:
        case Kind::Text: lua_pushlstring(L, value.AsText().data(), value.AsText().size()); break;
        case Kind::Object: LuaBinder::Push(L, static_cast<Referable*>(value.object)); break;
        case Kind::Shared: LuaBinder::Push(L, value.shared.Untyped()); break;
        // The new list is held only by this temporary, so the userdata has to keep it alive
        // afterwards.
        case Kind::List: LuaBinder::Push(L, Make<ValueList>(*value.list).Get()); break;
        case Kind::Script:
            // A function that came from a script goes back as itself. Other handles become a
            // closure over CallHandle.
            if (const auto* function = dynamic_cast<const LuaFunction*>(value.script.Get())) {
                function->Push();
            } else {
                LuaBinder::Push(L, value.script.Untyped());
                lua_pushcclosure(L, Safe<CallHandle>, 1);
            }
            break;
    }
}

Value OfScript(Held<ScriptHandle> handle)
{
    Value value;
    // Constructed in place, because the fresh Value holds no handle yet that an assignment could
    // replace. The kind follows once the handle exists.
    new (&value.script) Held<ScriptHandle>(std::move(handle));
    value.kind = Kind::Script;
    return value;
}

Value ToValue(lua_State* L, int position)
{
    Value value;
    switch (lua_type(L, position)) {
        case LUA_TBOOLEAN: return Value::Of(lua_toboolean(L, position) != 0);
        case LUA_TNUMBER: return Value::Of(lua_tonumber(L, position));
        case LUA_TSTRING: {
            size_t length;
            const char* text = lua_tolstring(L, position, &length);
            return Value::Of(std::string_view(text, length));
        }
        case LUA_TTABLE:
            if (const Kind kind = VectorKind(L, position); kind != Kind::None) {
                // ReadFloats pushes keys before it looks into the table, so it gets a copy at an
                // absolute position.
                lua_pushvalue(L, position);
                ReadFloats(L, lua_gettop(L), kind, value);
                lua_pop(L, 1);
                return value;
            }
            return Value::Of(Make<LuaTable>(L, position));
        case LUA_TFUNCTION: return OfScript(Make<LuaFunction>(L, position));
        case LUA_TUSERDATA: return LuaBinder::ToValue(L, position);
        default: return value;
    }
}

bool ReadValue(lua_State* L, int position, const Holds& holds, Value& value)
{
    const int type = lua_type(L, position);
    switch (holds.kind) {
        case Kind::None: value = ToValue(L, position); return true;
        case Kind::Bool:
            value.integer = lua_toboolean(L, position);
            if (type != LUA_TBOOLEAN) return false;
            break;
        case Kind::Integer:
            if (type == LUA_TSTRING) return !holds.type && ToValue(L, position).Convert(holds, value);
            value.number = lua_tonumber(L, position);
            if (type != LUA_TNUMBER || !ToInteger(value)) return false;
            // Only after ToInteger does the value hold the integer that is checked.
            ValueRange::Check(holds.type, value.integer);
            break;
        case Kind::Number:
            value.number = lua_tonumber(L, position);
            if (type != LUA_TNUMBER) return false;
            break;
        case Kind::Vector2:
        case Kind::Vector3:
        case Kind::Vector4:
        case Kind::Quaternion:
        case Kind::Color: return ReadFloats(L, position, holds.kind, value);
        case Kind::View:
        case Kind::Text: {
            // Covers nil and a missing argument alike, here and for lists and functions.
            if (type <= LUA_TNIL) return holds.optional;
            if (type == LUA_TTABLE) {  // a class goes by its name
                const Type* named = LuaBinder::ClassAt(L, position);
                if (named) new (&value.view) std::string_view(named->name), value.kind = Kind::View;
                return named;
            }
            // Numbers are refused first, since lua_tolstring would turn them into strings on the
            // stack itself.
            if (type != LUA_TSTRING) return false;
            size_t length;
            const char* text = lua_tolstring(L, position, &length);
            new (&value.view) std::string_view(text, length);
            value.kind = Kind::View;
            return true;
        }
        case Kind::Object:
        case Kind::Shared: return LuaBinder::ReadObject(L, position, holds, value);
        case Kind::List: return type <= LUA_TNIL ? holds.optional : ReadList(L, position, holds.element, value);
        case Kind::Script:
            if (type <= LUA_TNIL) return true;
            if (type != LUA_TFUNCTION) return false;
            // A client callback that comes back from a script is unwrapped to its original handle,
            // instead of being wrapped a second time.
            if (lua_tocfunction(L, position) == Safe<CallHandle>) {
                lua_getupvalue(L, position, 1);
                value = OfScript(LuaBinder::ToValue(L, -1).As<Held<ScriptHandle>>());
                lua_pop(L, 1);
            } else {
                value = OfScript(LuaState::current()->messages().CallbackOf(L, position, holds));
            }
            return true;
    }
    // Only Bool, Integer and Number get here; the other kinds have returned above.
    value.kind = holds.kind;
    return true;
}

/// What `at` throws names functions of the standard library: scripts read which place of how long a list they asked for.
static std::string TextOf(const std::exception& error)
{
    size_t place, size;
    // From "__n (which is 5) >= this->size() (which is 3)" this reads 5 and 3. Any other wording
    // doesn't give two numbers and is passed on as it is.
    if (!dynamic_cast<const std::out_of_range*>(&error) ||
        std::sscanf(error.what(), "%*[^(](which is %zu) >= %*s (which is %zu)", &place, &size) != 2)
        return error.what();
    // The signed cast shows an index of -1 as -1, not as a huge unsigned number.
    return "there is no element " + std::to_string(static_cast<int64_t>(place)) + " in a list of " + std::to_string(size);
}

void PushError(lua_State* L, const std::exception& error)
{
    // Puts the place in the script first, as in "village:12: ".
    luaL_where(L, 1);
    lua_pushstring(L, TextOf(error).c_str());
    lua_concat(L, 2);
}

int RaiseError(lua_State* L)
{
    // Doesn't return, and may jump past destructors. So Safe calls it outside its try block, when
    // the exception and the locals are gone.
    return lua_error(L);
}

// With 7 values on the stack and `pushed` 2, the destructor goes back to 5.
KeepTop::KeepTop(lua_State* L, int pushed) : L(L), top(lua_gettop(L) - pushed) {}

KeepTop::~KeepTop()
{
    lua_settop(L, top);
}

}
