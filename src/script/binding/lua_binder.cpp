/*
 * Makes the client's classes and objects usable from Lua. Bind must come first: it creates the
 * registry tables and a global table for each named type, all sharing one metatable that fills a
 * class at its first use. From then on PushMetatable builds a type's metatables once and finds
 * them by type number. Push wraps an object in userdata that is remembered by object id, while
 * ReadObject and ToValue lead from Lua values back to objects.
 */
#include "script/binding/lua_binder.h"

#include "script/binding/class_lookups.h"
#include "script/binding/lua_members.h"
#include "script/binding/lua_stack.h"
#include "script/lua_message.h"
#include "script/lua_state.h"
#include "script/lua_table.h"

#include <lua.hpp>

namespace Draxen
{

namespace
{

char objectsKey;  // of a table in the registry: userdata by object id, weakly
char classesKey;  // likewise: metatables by type number, class tables by type, types by class table, and these:
// These share a table with the type numbers, so the two ranges must not meet.
enum { ForObjects = -1, ForClass = -2, WithVectors = -3 };

void PushRegistryTable(lua_State* L, char& key)
{
    lua_pushlightuserdata(L, &key);
    lua_rawget(L, LUA_REGISTRYINDEX);
}

/// Gathers what a class and its bases have, and pushes the metatable of its objects.
void PushNewMetatable(lua_State* L, const Type& type, int classes)
{
    // Stack positions are fixed here and must match the seven tables and one function pushed next.
    // From a top of 1, the metatables are at 2 and 3, the methods at 4, the getters at 5 and 7,
    // the setters at 6 and 8, and the function at 9; the first of each pair is for objects, the
    // second for the class.
    const int metatable = lua_gettop(L) + 1, classMetatable = metatable + 1, tables = metatable + 2;
    for (int i = 0; i < 7; ++i) lua_newtable(L);
    lua_rawgeti(L, classes, WithVectors);
    const ClassTables members{L, tables + 5, tables, {tables + 1, tables + 3}, {tables + 2, tables + 4}};
    for (const Member* member : type.members()) members.Add(*member);

    for (int i = 0; i < 2; ++i) {
        lua_rawgeti(L, classes, i == 0 ? ForObjects : ForClass);
        lua_pushvalue(L, i == 0 ? metatable : classMetatable);
        lua_pushlstring(L, type.name.data(), type.name.size());
        lua_pushvalue(L, members.methods);
        lua_pushvalue(L, members.getters[i]);
        lua_pushvalue(L, members.setters[i]);
        lua_call(L, 5, 0);
    }
    const luaL_Reg always[] = {{"__gc", Safe<CollectObject>}, {"__tostring", Safe<ObjectToText>}, {nullptr, nullptr}};
    const luaL_Reg events[] = {{"__add", Safe<AddListener>}, {"__sub", Safe<RemoveListener>}, {nullptr, nullptr}};
    lua_pushvalue(L, metatable);
    luaL_register(L, nullptr, always);
    // Lua looks for operators in the metatable itself and not through __index, so they are copied
    // there. A class without one just stores nil.
    for (const char* name : {"__add", "__eq"}) {
        lua_getfield(L, members.methods, name);
        lua_setfield(L, -2, name);
    }
    // Has to follow the loop above, which would otherwise overwrite these __add entries.
    if (&type == &typeOf<LuaEvent>) luaL_register(L, nullptr, events);
    lua_rawseti(L, classes, static_cast<int>(type.Number()));

    // The class table gives up its first-use metatable here, even if the class was first reached
    // by pushing an object. A type without a name has no class table.
    lua_pushlightuserdata(L, const_cast<Type*>(&type));
    lua_rawget(L, classes);
    if (lua_istable(L, -1)) {
        lua_pushvalue(L, classMetatable);
        lua_setmetatable(L, -2);
    }
    lua_settop(L, metatable);
}

void PushMetatable(lua_State* L, const Type& type)
{
    PushRegistryTable(L, classesKey);
    lua_rawgeti(L, -1, static_cast<int>(type.Number()));
    if (lua_isnil(L, -1)) {
        lua_pop(L, 1);
        PushNewMetatable(L, type, lua_gettop(L));
    }
    lua_remove(L, -2);
}

/// The first use of a class, in any way, fills it and is then repeated.
void Fill(lua_State* L)
{
    const Type* type = lua_istable(L, 1) ? LuaBinder::ClassAt(L, 1) : nullptr;
    if (!type) luaL_error(L, "a class of the client is expected");
    // The first-use metatable is taken off before anything else, so the repeated access can't end
    // up here again.
    lua_pushnil(L);
    lua_setmetatable(L, 1);
    PushMetatable(L, *type);
    lua_pop(L, 1);
}
int FillAndRead(lua_State* L)
{
    Fill(L);
    lua_settop(L, 2);
    lua_gettable(L, 1);
    return 1;
}
int FillAndWrite(lua_State* L)
{
    Fill(L);
    lua_settop(L, 3);
    lua_settable(L, 1);
    return 0;
}
int FillAndCall(lua_State* L)
{
    Fill(L);
    // The class table at position 1 is itself what gets called, now through its new __call. With
    // two arguments the top is 3, so 2 are passed; the results replace them all, and the top is
    // then their number.
    lua_call(L, lua_gettop(L) - 1, LUA_MULTRET);
    return lua_gettop(L);
}

/// Pushes the table of a module, making those on the way that are missing.
void PushModule(lua_State* L, std::string_view path)
{
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    while (!path.empty()) {
        const std::string_view name = path.substr(0, path.find('.'));
        // The last name has no dot after it, so the length is capped. "A.B" leaves "B" after the
        // first round and nothing after the second.
        path.remove_prefix(std::min(path.size(), name.size() + 1));
        lua_pushlstring(L, name.data(), name.size());
        lua_pushvalue(L, -1);
        // Raw access matters: the parent may be a class table with the first-use metatable, and an
        // ordinary read or write would fill that class.
        lua_rawget(L, -3);
        if (!lua_istable(L, -1)) {
            lua_pop(L, 1);
            lua_newtable(L);
            lua_pushvalue(L, -2);
            lua_pushvalue(L, -2);
            lua_rawset(L, -5);
        }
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
    lua_pushliteral(L, "v");
    // Weak values let Lua collect userdata that scripts have dropped; Push then makes a new one.
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    lua_rawset(L, LUA_REGISTRYINDEX);

    lua_pushlightuserdata(L, &classesKey);
    lua_newtable(L);
    lua_rawset(L, LUA_REGISTRYINDEX);
    PushRegistryTable(L, classesKey);
    const int classes = lua_gettop(L);

    luaL_loadbuffer(L, ClassLookups.data(), ClassLookups.size(), "=classes");
    state.Run(0, 3);
    // The chunk returns forObjects, forClass and withVectors, so the last is on top and the keys
    // run in reverse.
    for (const int key : {WithVectors, ForClass, ForObjects}) lua_rawseti(L, classes, key);

    lua_newtable(L);
    const int untouched = lua_gettop(L);
    const luaL_Reg first[] = {
        {"__index", FillAndRead}, {"__newindex", FillAndWrite}, {"__call", FillAndCall}, {nullptr, nullptr}};
    luaL_register(L, nullptr, first);

    for (const Type* type : Type::All()) {  // by name, so that a class comes before those nested in it
        if (type->name.empty()) continue;
        PushModule(L, type->name);
        lua_pushvalue(L, untouched);
        lua_setmetatable(L, -2);
        // Stores both directions, class table to type for ClassAt and type to class table for
        // PushNewMetatable and the aliases.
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
        // Without a dot, npos + 1 wraps to 0 and the whole name is kept. The alias gets the same
        // table as the class, so a first use under either name fills both.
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
    lua_rawgeti(L, -1, id);
    const Type* type = TypeOf(object);
    if (auto* known = static_cast<ScriptObject*>(lua_touserdata(L, -1)); known && known->type != type) {
        known->type = type;  // a transform has become a rectangle
        PushMetatable(L, *type);
        lua_setmetatable(L, -2);
    } else if (!known) {
        if (!type) throw std::logic_error("an object without a class can't be handed to scripts");
        if (type == &typeOf<LuaTable>) {
            lua_pop(L, 2);
            static_cast<LuaTable*>(object)->Push();
            return;
        }
        lua_pop(L, 1);
        auto* memory = lua_newuserdata(L, sizeof(ScriptObject));
        // For types derived from Shared, held keeps the object alive as long as the userdata.
        // Others are only referred to, so a script can still have the userdata after the object
        // has ended. The metatable with __gc is set after construction, so the collector never
        // meets raw memory.
        auto* made = new (memory) ScriptObject{&ScriptObject::Mark, type, Ref<Referable>::FromUntyped(object), {}};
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
    if (const ScriptObject* found = ScriptObject::At(L, position)) {
        if (found->held) return Value::Of(found->held);
        value.object = found->object.Get();
        if (value.object) value.kind = Kind::Object;  // what has ended is none
    }
    return value;
}

const Type* LuaBinder::ClassAt(lua_State* L, int position)
{
    // Copied before anything else is pushed, so a negative position still means the right value.
    lua_pushvalue(L, position);
    PushRegistryTable(L, classesKey);
    lua_insert(L, -2);
    lua_rawget(L, -2);
    const auto* type = static_cast<const Type*>(lua_touserdata(L, -1));
    lua_pop(L, 2);
    return type;
}

bool LuaBinder::ReadObject(lua_State* L, int position, const Holds& holds, Value& value)
{
    Referable* object = nullptr;
    const int kind = lua_type(L, position);
    if (kind == LUA_TTABLE) {
        if (holds.type == &typeOf<Type>) {
            value.object = const_cast<Type*>(ClassAt(L, position));
            value.kind = Kind::Object;
            return value.object;
        }
        if (holds.type != &typeOf<LuaTable>) return false;
        value = Value::Of(Make<LuaTable>(L, position));  // its first bytes are the pointer that an object's value has
        return true;
    }
    // Absent (-1) and nil (0) both skip this and leave object null, as does an object that has
    // ended. Null is then accepted only where the parameter is optional.
    if (kind > LUA_TNIL) {
        const ScriptObject* found = ScriptObject::At(L, position);
        if (!found || !found->type->Is(*holds.type)) return false;
        object = found->object.Get();  // what has ended is none
    }
    if (!object && !holds.optional) return false;
    if (holds.kind == Kind::Object)
        value.object = object;
    else
        new (&value.shared) Held<Shared>(Held<Shared>::FromUntyped(object));
    value.kind = holds.kind;
    return true;
}

std::string LuaBinder::KindName(lua_State* L, int position)
{
    if (const ScriptObject* found = ScriptObject::At(L, position)) {
        return (found->object ? "" : "an ended ") + std::string(found->type->name);
    }
    return luaL_typename(L, position);
}

std::string LuaBinder::KindName(const Holds& holds)
{
    switch (holds.kind) {
        case Kind::None: return "any value";
        case Kind::Bool: return "boolean";
        case Kind::Integer:
        case Kind::Number: return "number";
        case Kind::Vector2: return "Vector2";
        case Kind::Vector3: return "Vector3";
        case Kind::Vector4: return "Vector4";
        case Kind::Quaternion: return "Quaternion";
        case Kind::Color: return "Color";
        case Kind::View:
        case Kind::Text: return "string";
        case Kind::Object:
        case Kind::Shared: return std::string(holds.type->Built().name);
        case Kind::List: return "table";
        case Kind::Script: break;
    }
    std::string name = "function(";
    // Parameters start at element 1, so two of them, a number and a text, give "function(number,
    // string)".
    for (int i = 1; i <= holds.params; ++i) name += (i > 1 ? ", " : "") + KindName(holds.element[i]);
    return name + ")";
}

std::string LuaBinder::CallingLine()
{
    lua_State* L = ScriptCall::innermost;
    lua_Debug frame;
    for (int level = 0; L && lua_getstack(L, level, &frame); ++level) {
        lua_getinfo(L, "Sl", &frame);
        // Wrappers generated by withVectors carry this chunk name, and C functions have no current
        // line; both are passed over to reach the script's own line. With no script running the
        // answer is empty.
        const bool isOfBinding = frame.source == std::string_view("=member");
        if (frame.currentline > 0 && !isOfBinding) return std::string(frame.short_src) + ":" + std::to_string(frame.currentline);
    }
    return {};
}

}
