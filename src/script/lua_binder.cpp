/*
 * Makes the described classes usable from Lua. `Bind` creates a table for each named class with a
 * provisional metatable; the first use of a class replaces that with one whose getters, setters
 * and methods are C closures carrying their member as upvalue. `Push` wraps an object in a
 * userdata and reuses it by object id, while `ReadObject` and `ToValue` go the other way. A call
 * checks its object, reads the arguments, runs the member and pushes the results. `Bind` must come
 * first, since it makes the two registry tables that the rest shares.
 */
#include "script/lua_binder.h"

#include "host/object/member.h"
#include "script/lua_message.h"
#include "script/lua_stack.h"
#include "script/lua_state.h"
#include "script/lua_table.h"

#include <lua.hpp>

namespace Draxen
{

namespace
{

/// What a userdata holds.
struct ScriptObject {
    const void* mark;  // tells it from the userdata of others
    const Type* type;
    Ref<Referable> object;
    // Filled only for classes derived from `Shared`. Other objects may end while scripts still
    // have the userdata, and `object` then reports that.
    Held<Shared> held;
};
// Only its address matters, as a value that no other code uses for its own userdata.
char scriptObjectMark;

char objectsKey;  // of a table in the registry: userdata by object id, weakly
// Also keeps the two look-up functions, `forObjects` at -1 and `forClass` at -2, so no type may
// have one of these numbers.
char classesKey;  // likewise: metatables by type number, class tables by type, types by class table

ScriptObject* ScriptObjectAt(lua_State* L, int position)
{
    auto* found = static_cast<ScriptObject*>(lua_touserdata(L, position));
    // The size is compared before the mark is read, so a shorter userdata isn't read past its end.
    // A light userdata has length 0 and fails here too.
    if (!found || lua_objlen(L, position) != sizeof(ScriptObject) || found->mark != &scriptObjectMark) return nullptr;
    return found;
}

/// The object that a member is used on.
void* Self(lua_State* L, const Member& member)
{
    if (member.isStatic) return nullptr;
    const ScriptObject* self = ScriptObjectAt(L, 1);
    if (!self || !(self->type == member.owner || self->type->Is(*member.owner))) {
        throw std::invalid_argument(std::string(member.owner->name) + " expected, got " + LuaBinder::KindName(L, 1) +
                                    " (a method is called with a colon)");
    }
    return self->object.operator->();  // throws when it has ended
}

/// The arguments of one call: builds and ends only those in use.
struct Arguments {
    // Raw memory, so that no `Value` is built before `Next` asks for it. There is room for 12,
    // which is the most parameters a signature may have.
    alignas(Value) std::byte raw[12 * sizeof(Value)];
    int count = 0;

    Value* All() { return reinterpret_cast<Value*>(raw); }
    Value& Next() { return *new (All() + count++) Value; }
    ~Arguments()
    {
        while (count) All()[--count].~Value();
    }
};

/// Reads the arguments from `first` on. Answers how many fit.
int ReadArguments(lua_State* L, int first, const Member& member, Arguments& args)
{
    const Signature& s = *member.signature;
    // Defaults belong to the last parameters. With 5 parameters and 2 defaults this is 3, so
    // parameter 3, counted from 0, takes `defaults[0]`. An explicit nil takes the default just
    // like a missing argument.
    const int withoutDefault = s.count - static_cast<int>(member.defaults.size());
    for (int i = 0; i < s.count; ++i) {
        Value& arg = args.Next();
        if (i >= withoutDefault && lua_isnoneornil(L, first + i))
            arg = member.defaults[i - withoutDefault];
        else if (!ReadValue(L, first + i, s.params[i], arg))
            return i;
    }
    return s.count;
}

int PushResults(lua_State* L, const Signature& s, const Value& result, const Value* args)
{
    int count = 0;
    // A declared result is pushed even when the call left it empty, which keeps the out parameters
    // in their places. A method with a result and two out parameters thus always returns three
    // values, the result first.
    if (s.result.kind != Kind::None || result.kind != Kind::None) PushValue(L, result), ++count;
    for (int i = 0; i < s.count; ++i) {
        if (s.params[i].out) PushValue(L, args[i]), ++count;
    }
    return count;
}

std::string WrongArguments(lua_State* L, int first, const Member& member, int wrong)
{
    if (member.overload) return "no overload of " + std::string(member.name) + " takes these arguments";
    return "bad argument " + std::to_string(wrong + 1) + " of " + member.name + ": " + LuaBinder::KindName(L, first + wrong) +
           " doesn't fit";
}

/// The function of every method and constructor; its upvalue is the member.
int CallMethod(lua_State* L)
{
    // `lua_error` doesn't return and may skip destructors. The message is therefore put on the Lua
    // stack inside this block, and the error is raised only after the block has ended.
    try {
        const auto& member = *static_cast<const Member*>(lua_touserdata(L, lua_upvalueindex(1)));
        void* self = Self(L, member);
        const int first = member.isStatic ? 1 : 2;
        // For `obj:F(a, b)` the stack holds 3 values and `first` is 2, so 2 are given. A static
        // member starts at 1.
        const int given = lua_gettop(L) - first + 1;
        int fitting = 0;
        for (const Member* m = &member; m; m = m->overload) {
            const Signature& s = *m->signature;
            // Counts are compared only when there are overloads: one with 3 parameters and 1
            // default is tried for 2 or 3 arguments. A method without overloads ignores surplus
            // arguments and reports a missing one by its number.
            if (member.overload && (given > s.count || given < s.count - static_cast<int>(m->defaults.size()))) continue;
            Arguments args;
            fitting = ReadArguments(L, first, *m, args);
            // Too few fitting arguments move on to the next overload, so the first one that fits
            // wins and the order of the chain matters. `args` is ended before the next attempt.
            if (fitting < s.count) continue;
            Value result;
            m->call(m->target, self, args.All(), result);
            return PushResults(L, s, result, args.All());
        }
        lua_pushstring(L, WrongArguments(L, first, member, fitting).c_str());
    } catch (const std::exception& e) {
        lua_pushstring(L, e.what());
    }
    return lua_error(L);  // all locals have ended
}

/// Reads a field, property or event.
int GetMember(lua_State* L)
{
    try {
        const auto& member = *static_cast<const Member*>(lua_touserdata(L, lua_upvalueindex(1)));
        void* self = Self(L, member);
        Value value;
        if (member.role == Member::Role::Field)
            member.field->get(member.In(self), value);
        else
            member.call(member.target, self, nullptr, value);
        PushValue(L, value);
        return 1;
    } catch (const std::exception& e) {
        lua_pushstring(L, e.what());
    }
    return lua_error(L);
}

int SetMember(lua_State* L)
{
    try {
        const auto& member = *static_cast<const Member*>(lua_touserdata(L, lua_upvalueindex(1)));
        void* self = Self(L, member);
        Value value, nothing;
        // The value is at position 2 for static members as well, because the class look-up calls
        // their setters with nil in place of the object.
        const Holds& holds = member.role == Member::Role::Field ? member.field->holds : member.setSignature->params[0];
        if (ReadValue(L, 2, holds, value)) {
            if (member.role == Member::Role::Field)
                member.field->set(member.In(self), value);
            else
                member.set(member.setTarget, self, &value, nothing);
            return 0;
        }
        lua_pushfstring(L, "%s takes another kind of value than %s", member.name, LuaBinder::KindName(L, 2).c_str());
    } catch (const std::exception& e) {
        lua_pushstring(L, e.what());
    }
    return lua_error(L);
}

int GetEvent(lua_State* L)
{
    try {
        const auto& member = *static_cast<const Member*>(lua_touserdata(L, lua_upvalueindex(1)));
        // Called only for its check: it throws for a wrong or ended object, so the userdata
        // fetched next is known to be there.
        Self(L, member);
        Referable* owner = member.isStatic ? nullptr : ScriptObjectAt(L, 1)->object.Get();
        LuaBinder::Push(L, LuaState::current()->messages().EventOf(owner, member).Get());
        return 1;
    } catch (const std::exception& e) {
        lua_pushstring(L, e.what());
    }
    return lua_error(L);
}

/// `lamp.onLight = lamp.onLight + listener` has done its work by the time of the assignment.
int SetEvent(lua_State* L)
{
    const ScriptObject* event = ScriptObjectAt(L, 2);
    // Any event is accepted, since nothing remains to be stored: + and - have already changed the
    // listeners and returned the event.
    if (event && event->type == &typeOf<LuaEvent>) return 0;
    return luaL_error(L, "listeners are added to an event by + and taken away by -");
}

template <void (LuaEvent::*change)(int)>
int ChangeEvent(lua_State* L)
{
    try {
        // The event has to stand on the left. In `listener + event` position 1 holds a function,
        // which leads to the error below.
        const Held<LuaEvent> event = ScriptObjectAt(L, 1) ? ScriptObjectAt(L, 1)->held.As<LuaEvent>() : nullptr;
        if (!event || !lua_isfunction(L, 2)) throw std::invalid_argument("an event takes functions");
        (event.Get()->*change)(2);
        // Returns the event itself, so that the assignment that usually follows hands an event to
        // `SetEvent`.
        lua_settop(L, 1);
        return 1;
    } catch (const std::exception& e) {
        lua_pushstring(L, e.what());
    }
    return lua_error(L);
}

int Collect(lua_State* L)
{
    if (ScriptObject* object = ScriptObjectAt(L, 1)) {
        object->~ScriptObject();
        // Another finalizer may still reach this userdata. Without the mark it is no longer
        // recognised, and its ended references aren't touched.
        object->mark = nullptr;
    }
    return 0;
}

int ToText(lua_State* L)
{
    const ScriptObject* object = ScriptObjectAt(L, 1);
    lua_pushfstring(L, "%s %d%s", std::string(object->type->name).c_str(), object->object.Id(), object->object ? "" : " (ended)");
    return 1;
}

/// Look-ups are Lua functions over plain tables, so that the compiler of the virtual machine sees through them.
constexpr std::string_view Lookups = R"(
local tostring, error, rawset = tostring, error, rawset

local function forObjects(metatable, name, methods, getters, setters)
    function metatable.__index(object, key)
        local method = methods[key]
        if method ~= nil then return method end
        local get = getters[key]
        if get then return get(object) end
        error(name .. " has no " .. tostring(key) .. " to read", 2)
    end
    function metatable.__newindex(object, key, value)
        local set = setters[key]
        if not set then error(name .. " has no " .. tostring(key) .. " to write", 2) end
        set(object, value)
    end
end

local function forClass(metatable, name, methods, getters, setters)
    function metatable.__index(class, key)
        local method = methods[key]
        if method ~= nil then return method end
        local get = getters[key]
        if get then return get() end
    end
    function metatable.__newindex(class, key, value)
        local set = setters[key]
        if set then set(nil, value) else rawset(class, key, value) end
    end
    function metatable.__call(class, ...)
        return methods.New(...)
    end
end

return forObjects, forClass
)";

void PushRegistryTable(lua_State* L, char& key)
{
    lua_pushlightuserdata(L, &key);
    lua_rawget(L, LUA_REGISTRYINDEX);
}

/// Sets a field of the table at `table` to a function whose upvalue is the member.
void SetFunction(lua_State* L, int table, const Member& member, lua_CFunction function)
{
    lua_pushstring(L, member.name);
    // The closure holds a bare pointer, so the member has to outlive the virtual machine.
    lua_pushlightuserdata(L, const_cast<Member*>(&member));
    lua_pushcclosure(L, function, 1);
    lua_rawset(L, table);
}

/// Gathers what a class and its bases have, and pushes the metatable of its objects.
void PushNewMetatable(lua_State* L, const Type& type, int classes)
{
    lua_newtable(L);
    const int metatable = lua_gettop(L);
    lua_newtable(L);
    const int classMetatable = metatable + 1, methods = metatable + 2;
    // The stack now holds the two metatables, then the methods at `metatable` + 2 and the four
    // accessor tables at + 3 to + 6. Indexing `getters` and `setters` with `isStatic` picks the
    // object's table for 0 and the class's for 1.
    for (int i = 0; i < 5; ++i) lua_newtable(L);  // methods; getters and setters of objects, then of the class
    const int getters[] = {methods + 1, methods + 3}, setters[] = {methods + 2, methods + 4};

    for (const Member* member : type.members()) {
        const bool read = static_cast<int>(member->access) & static_cast<int>(Access::Read);
        const bool write = static_cast<int>(member->access) & static_cast<int>(Access::Write);
        switch (member->role) {
            case Member::Role::Constructor:
            case Member::Role::Method:
                if (member->access != Access::None) SetFunction(L, methods, *member, CallMethod);
                break;
            case Member::Role::Field:
            case Member::Role::Property:
                if (read) SetFunction(L, getters[member->isStatic], *member, GetMember);
                if (write) SetFunction(L, setters[member->isStatic], *member, SetMember);
                break;
            case Member::Role::Event:
                if (read) SetFunction(L, getters[member->isStatic], *member, GetEvent);
                // An event can be assigned wherever it can be read, because `x.e = x.e + f` ends
                // in an assignment.
                if (read) SetFunction(L, setters[member->isStatic], *member, SetEvent);
                break;
            case Member::Role::Constant:
                lua_pushstring(L, member->name);
                PushValue(L, member->constant);
                // Constants are stored among the methods as finished values, so objects and the
                // class both find them without a call.
                lua_rawset(L, methods);
                break;
        }
    }

    for (int i = 0; i < 2; ++i) {
        // The first round serves objects and the second the class. Both get the same `methods`
        // table but their own getters and setters, and the generated functions keep these tables
        // as upvalues.
        lua_rawgeti(L, classes, i == 0 ? -1 : -2);  // `forObjects` and `forClass`
        lua_pushvalue(L, i == 0 ? metatable : classMetatable);
        lua_pushlstring(L, type.name.data(), type.name.size());
        lua_pushvalue(L, methods);
        lua_pushvalue(L, getters[i]);
        lua_pushvalue(L, setters[i]);
        lua_call(L, 5, 0);
    }
    lua_pushcfunction(L, Collect);
    lua_setfield(L, metatable, "__gc");
    lua_pushcfunction(L, ToText);
    lua_setfield(L, metatable, "__tostring");

    if (&type == &typeOf<LuaEvent>) {
        lua_pushcfunction(L, ChangeEvent<&LuaEvent::Add>);
        lua_setfield(L, metatable, "__add");
        lua_pushcfunction(L, ChangeEvent<&LuaEvent::Remove>);
        lua_setfield(L, metatable, "__sub");
    }

    lua_pushvalue(L, metatable);
    lua_rawseti(L, classes, static_cast<int>(type.Number()));
    lua_pushlightuserdata(L, const_cast<Type*>(&type));
    lua_rawget(L, classes);
    // Unnamed types have no class table and are skipped here. For the others this replaces the
    // provisional metatable, also when the first use was an object being pushed and not the class
    // itself.
    if (lua_istable(L, -1)) {
        lua_pushvalue(L, classMetatable);
        lua_setmetatable(L, -2);
    }
    // Drops the helper tables and leaves just the metatable for the caller. The closures still
    // refer to the helper tables, so these live on.
    lua_settop(L, metatable);
}

void PushMetatable(lua_State* L, const Type& type)
{
    PushRegistryTable(L, classesKey);
    lua_rawgeti(L, -1, static_cast<int>(type.Number()));
    if (lua_isnil(L, -1)) {
        lua_pop(L, 1);
        // After the pop, the table of classes is on top, so its index is the current height of the
        // stack.
        PushNewMetatable(L, type, lua_gettop(L));
    }
    lua_remove(L, -2);
}

/// The first use of a class, in any way, fills it and is then repeated.
void Fill(lua_State* L)
{
    // The provisional metatable goes first, so the repeated access can't end up in these functions
    // again.
    lua_pushnil(L);
    lua_setmetatable(L, 1);
    PushMetatable(L, *LuaBinder::ClassAt(L, 1));
    lua_pop(L, 1);
}
int FillAndRead(lua_State* L)
{
    Fill(L);
    lua_gettable(L, 1);
    return 1;
}
int FillAndWrite(lua_State* L)
{
    Fill(L);
    lua_settable(L, 1);
    return 0;
}
int FillAndCall(lua_State* L)
{
    Fill(L);
    // The class is still at position 1 with the arguments above it, so it is called once more,
    // this time through its own `__call`. The results replace the whole stack, which makes its
    // height the number of results.
    lua_call(L, lua_gettop(L) - 1, LUA_MULTRET);
    return lua_gettop(L);
}

/// Pushes the table of a module, making those on the way that are missing.
void PushModule(lua_State* L, std::string_view path)
{
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    while (!path.empty()) {
        const std::string_view name = path.substr(0, path.find('.'));
        // From "A.B" this removes "A." and leaves "B". For the last name the minimum keeps the cut
        // within the text, which leaves it empty and ends the loop. An empty path gives the table
        // of globals.
        path.remove_prefix(std::min(path.size(), name.size() + 1));
        lua_pushlstring(L, name.data(), name.size());
        lua_pushvalue(L, -1);
        // Raw access matters here: the way may lead through a class that has its provisional
        // metatable, and an ordinary read would fill it. The name was pushed twice because this
        // read uses up one copy and storing a new table needs the other.
        lua_rawget(L, -3);
        if (!lua_istable(L, -1)) {
            lua_pop(L, 1);
            lua_newtable(L);
            lua_pushvalue(L, -2);
            lua_pushvalue(L, -2);
            lua_rawset(L, -5);
        }
        // The found or new table takes the place of its parent, so each round leaves exactly one
        // table on the stack.
        lua_replace(L, -3);
        lua_pop(L, 1);
    }
}

}

void LuaBinder::Bind(LuaState& state)
{
    lua_State* L = state.L();
    const KeepTop keep(L);

    lua_pushlightuserdata(L, &objectsKey);
    lua_newtable(L);
    lua_createtable(L, 0, 1);
    // Weak values let a userdata be collected once no script refers to it, although it is still
    // listed here.
    lua_pushliteral(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    lua_rawset(L, LUA_REGISTRYINDEX);

    lua_pushlightuserdata(L, &classesKey);
    lua_newtable(L);
    lua_rawset(L, LUA_REGISTRYINDEX);
    PushRegistryTable(L, classesKey);
    const int classes = lua_gettop(L);

    luaL_loadbuffer(L, Lookups.data(), Lookups.size(), "=classes");
    state.Run(0, 2);
    // Each store takes the top value, so `forClass`, returned last, goes to -2 first and
    // `forObjects` then to -1.
    lua_rawseti(L, classes, -2);
    lua_rawseti(L, classes, -1);

    lua_newtable(L);
    // One provisional metatable serves all classes, so start-up doesn't build getters and setters
    // for classes that scripts never touch.
    const int untouched = lua_gettop(L);
    const luaL_Reg first[] = {
        {"__index", FillAndRead}, {"__newindex", FillAndWrite}, {"__call", FillAndCall}, {nullptr, nullptr}};
    luaL_register(L, nullptr, first);

    for (const Type* type : Type::All()) {  // by name, so that a class comes before those nested in it
        if (type->name.empty()) continue;
        PushModule(L, type->name);
        lua_pushvalue(L, untouched);
        lua_setmetatable(L, -2);
        // Enters both directions: class table to type, which `ClassAt` reads, and type to class
        // table, which is needed for filling and for the other names below.
        lua_pushvalue(L, -1);
        lua_pushlightuserdata(L, const_cast<Type*>(type));
        lua_rawset(L, classes);
        lua_pushlightuserdata(L, const_cast<Type*>(type));
        lua_insert(L, -2);
        lua_rawset(L, classes);
    }
    for (const Type::OtherName& alias : Type::Aliases()) {
        const size_t dot = alias.name.rfind('.');
        PushModule(L, dot == alias.name.npos ? std::string_view() : alias.name.substr(0, dot));
        // Without a dot, `npos` + 1 wraps to 0 and the whole name is taken; "A.B" gives "B". The
        // other name gets the same table and not a copy, so filling the class under one name fills
        // it under both.
        const std::string_view last = alias.name.substr(dot + 1);
        lua_pushlstring(L, last.data(), last.size());
        lua_pushlightuserdata(L, const_cast<Type*>(alias.type));
        lua_rawget(L, classes);
        lua_rawset(L, -3);
        lua_pop(L, 1);
    }
    PushModule(L, "Live.Engine.TarnPlayer");  // scripts expect it, empty
}

void LuaBinder::Push(lua_State* L, Referable* object)
{
    if (!object || object->ended()) {
        lua_pushnil(L);
        return;
    }
    PushRegistryTable(L, objectsKey);
    const int32_t id = object->Id();
    // Looking here first gives scripts the same userdata for an object as long as it lives, so
    // comparing two references or using them as table keys works.
    lua_rawgeti(L, -1, id);
    if (lua_isnil(L, -1)) {
        const Type* type = TypeOf(object);
        if (!type) throw std::logic_error("an object without a class can't be handed to scripts");
        // A Lua table goes back to scripts as the table itself, not wrapped. The two values popped
        // are the nil of the failed look-up and the table of objects.
        if (type == &typeOf<LuaTable>) {
            lua_pop(L, 2);
            static_cast<LuaTable*>(object)->Push();
            return;
        }
        lua_pop(L, 1);
        auto* memory = lua_newuserdata(L, sizeof(ScriptObject));
        // Built before the metatable is set. A collection during `PushMetatable` thus can't run
        // `Collect` on unfinished memory.
        auto* made = new (memory) ScriptObject{&scriptObjectMark, type, Ref<Referable>::FromUntyped(object), {}};
        if (type->Is(typeOf<Shared>)) made->held = Held<Shared>::FromUntyped(object);
        PushMetatable(L, *type);
        lua_setmetatable(L, -2);
        lua_pushvalue(L, -1);
        lua_rawseti(L, -3, id);
    }
    lua_remove(L, -2);
}

Value LuaBinder::ToValue(lua_State* L, int position)
{
    Value value;
    if (const ScriptObject* found = ScriptObjectAt(L, position)) {
        if (found->held) return Value::Of(found->held);
        value.object = found->object.Get();
        value.kind = Kind::Object;
    }
    return value;
}

const Type* LuaBinder::ClassAt(lua_State* L, int position)
{
    // Copied first, because a position counted from the top would mean another value once the
    // registry table is pushed.
    lua_pushvalue(L, position);
    PushRegistryTable(L, classesKey);
    lua_insert(L, -2);
    lua_rawget(L, -2);
    // Null for a table that isn't a class, since the look-up then gives nil.
    const auto* type = static_cast<const Type*>(lua_touserdata(L, -1));
    lua_pop(L, 2);
    return type;
}

bool LuaBinder::ReadObject(lua_State* L, int position, const Holds& holds, Value& value)
{
    Referable* object = nullptr;
    const int kind = lua_type(L, position);
    if (kind == LUA_TTABLE) {
        // Where a type is expected, a class table stands for its type, and other tables are
        // refused. Elsewhere a table fits only a `LuaTable` parameter.
        if (holds.type == &typeOf<Type>) {
            value.object = const_cast<Type*>(ClassAt(L, position));
            value.kind = Kind::Object;
            return value.object;
        }
        if (holds.type != &typeOf<LuaTable>) return false;
        value = Value::Of(
            Make<LuaTable>(*LuaState::current(), position));  // its first bytes are the pointer that an object's value has
        return true;
    }
    // Nil is 0 and a missing argument -1, so both skip this block and leave the object null. That
    // is accepted only where the parameter is optional.
    if (kind > LUA_TNIL) {
        const ScriptObject* found = ScriptObjectAt(L, position);
        if (!found || !found->type->Is(*holds.type)) return false;
        object = found->object.Get();  // what has ended is none
    }
    if (!object && !holds.optional) return false;
    if (holds.kind == Kind::Object)
        value.object = object;
    else
        new (&value.shared) Held<Shared>(Held<Shared>::FromUntyped(object));
    // Set only once the matching content is in place, because the kind says which content the
    // value has.
    value.kind = holds.kind;
    return true;
}

std::string LuaBinder::KindName(lua_State* L, int position)
{
    // An ended object still has its type, so error messages can name its class.
    if (const ScriptObject* found = ScriptObjectAt(L, position)) {
        return (found->object ? "" : "an ended ") + std::string(found->type->name);
    }
    return luaL_typename(L, position);
}

}
