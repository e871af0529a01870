/*
 * Turns the described members of a class into Lua functions and runs them when a script uses them.
 * ClassTables stores closures that carry their Member as an upvalue, so a few generic functions
 * serve all classes. Such a function finds the object at position 1, reads the arguments into
 * Values, calls through the member's pointers and pushes the result. What doesn't fit is thrown,
 * and Safe makes a Lua error of it. Vectors travel as loose numbers between some of these
 * functions and a Lua wrapper, so both sides must agree on their kinds.
 */
#include "script/binding/lua_members.h"

#include "script/assignable_events.h"
#include "script/binding/lua_binder.h"
#include "script/binding/lua_stack.h"
#include "script/lua_message.h"
#include "script/lua_state.h"

#include <lua.hpp>

namespace Draxen
{

namespace
{

/// The object that a member is used on.
void* Self(lua_State* L, const Member& member)
{
    if (member.isStatic) return nullptr;
    const ScriptObject* self = ScriptObject::At(L, 1);
    // A script can take a function from one class and call it on an object of another. Without
    // this check the member would work on memory of the wrong type.
    if (!self || !(self->type == member.owner || self->type->Is(*member.owner))) {
        throw std::invalid_argument(std::string(member.owner->name) + " expected, got " + LuaBinder::KindName(L, 1) +
                                    " (a method is called with a colon)");
    }
    return self->object.operator->();  // throws when it has ended
}

/// The arguments of one call: builds and ends only those in use.
struct Arguments {
    // Raw bytes, so that a call with two arguments doesn't construct twelve Values. Nothing counts
    // against the size: a signature may have 12 parameters at most.
    alignas(Value) std::byte raw[12 * sizeof(Value)];
    int count = 0;

    Value* All() { return reinterpret_cast<Value*>(raw); }
    Value& Next() { return *new (All() + count++) Value; }
    ~Arguments()
    {
        while (count) All()[--count].~Value();
    }
};

// Most of what passes is numbers: they take the short way.

inline bool Read(lua_State* L, int position, const Holds& holds, Value& value)
{
    // Integers with a type of their own go the long way, because ReadValue also checks their
    // range.
    const bool isInteger = holds.kind == Kind::Integer && !holds.type;
    if ((!isInteger && holds.kind != Kind::Number) || lua_type(L, position) != LUA_TNUMBER)
        return ReadValue(L, position, holds, value);
    value.number = lua_tonumber(L, position);
    value.kind = holds.kind;
    // 3.7 becomes 3. NaN and numbers beyond about 9.2e18 are refused.
    return !isInteger || ToInteger(value);
}

inline void Push(lua_State* L, const Value& value)
{
    if (value.kind == Kind::Number)
        lua_pushnumber(L, value.number);
    else
        PushValue(L, value);
}

const Member& MemberOf(lua_State* L)
{
    // The upvalue is a plain pointer that ClassTables::Add has bound. Lua doesn't own it, so the
    // Member must outlive the closure.
    return *static_cast<const Member*>(lua_touserdata(L, lua_upvalueindex(1)));
}

// Vectors pass as plain numbers where that is possible: a Lua function around the one from here opens and makes them.

/// Moves the position behind the value. When that is of another kind it stays at what doesn't fit, and the answer is false.
inline bool ReadOpen(lua_State* L, int& position, const Holds& holds, Value& value)
{
    // A Vector3 at position 2 takes 2, 3 and 4, and the next parameter starts at 5. Other kinds
    // take one position.
    const int count = FloatCount(holds.kind);
    if (!count) return Read(L, position, holds, value) && ++position;
    value.kind = holds.kind;
    for (int i = 0; i < count; ++i, ++position) {
        if (lua_type(L, position) != LUA_TNUMBER) return false;
        value.floats[i] = static_cast<float>(lua_tonumber(L, position));
    }
    return true;
}

inline int PushOpen(lua_State* L, const Holds& holds, const Value& value)
{
    // A result of another kind than declared, such as none, goes out as one value. The answer is
    // the number of Lua results: 3 for a Vector3, otherwise at least 1.
    const int count = value.kind == holds.kind ? FloatCount(value.kind) : 0;
    for (int i = 0; i < count; ++i) lua_pushnumber(L, value.floats[i]);
    if (!count) Push(L, value);
    return std::max(count, 1);
}

std::string Expected(const Holds& holds, lua_State* L, int position)
{
    return LuaBinder::KindName(holds) + " expected, got " + LuaBinder::KindName(L, position);
}

std::string BadArgument(lua_State* L, int position, const Member& member, int index)
{
    // The index counts parameters and the position counts stack places. Behind the object and a
    // Vector3, the second parameter stands at position 5 but is called argument 2.
    return "bad argument " + std::to_string(index + 1) + " of " + member.name + ": " +
           Expected(member.signature->params[index], L, position);
}

// Gets only methods without overloads, defaults and outputs, as AddMethod sees to it. So the
// signature alone tells where each argument starts.
int CallMethod(lua_State* L)
{
    const Member& member = MemberOf(L);
    void* self = Self(L, member);
    int position = member.isStatic ? 1 : 2;
    Arguments args;
    for (int i = 0; i < member.signature->count; ++i) {
        if (ReadOpen(L, position, member.signature->params[i], args.Next())) continue;
        throw std::invalid_argument(BadArgument(L, position, member, i));
    }
    Value result;
    member.call(member.target, self, args.All(), result);
    return PushOpen(L, member.signature->result, result);
}

/// Calls a method that has overloads, default values or further results. Its vectors are tables.
int ChooseMethod(lua_State* L)
{
    const Member& member = MemberOf(L);
    void* self = Self(L, member);
    // With an object and three arguments the top is 4, and `given` is 4 - 2 + 1 = 3.
    const int first = member.isStatic ? 1 : 2, given = lua_gettop(L) - first + 1;
    int fitting = 0;
    for (const Member* m = &member; m; m = m->overload) {
        const Signature& s = *m->signature;
        const int withoutDefault = s.count - static_cast<int>(m->defaults.size());
        // The number of arguments decides only where there is a choice. With 4 parameters and 1
        // default, 3 or 4 arguments fit. A method without overloads goes on, so that the message
        // can name the bad argument.
        if (member.overload && (given > s.count || given < withoutDefault)) continue;

        Arguments args;
        // Counted outside the loop: after a failed try it is the index of the parameter that
        // didn't fit, which the last message needs.
        for (fitting = 0; fitting < s.count; ++fitting) {
            Value& arg = args.Next();
            const bool isAbsent = lua_isnoneornil(L, first + fitting);
            if (isAbsent && fitting >= withoutDefault) {
                // An explicit nil takes the default too. With 4 parameters and 1 default, index 3
                // reads defaults[0].
                arg = m->defaults[fitting - withoutDefault];
                if (arg.kind == Kind::None) arg.object = nullptr;  // a pointer is read from there
            } else if (isAbsent && s.params[fitting].out) {
                continue;  // an output: Lua passes nothing for it
            } else if (!Read(L, first + fitting, s.params[fitting], arg)) {
                break;
            }
        }
        if (fitting < s.count) continue;

        Value result;
        m->call(m->target, self, args.All(), result);
        Push(L, result);
        int results = 1;
        // Outputs follow the result in the order of the parameters, also those that the script
        // gave a value for.
        for (int i = 0; i < s.count; ++i) {
            if (s.params[i].out) PushValue(L, args.All()[i]), ++results;
        }
        return results;
    }
    if (member.overload) throw std::invalid_argument("no overload of " + std::string(member.name) + " takes these arguments");
    throw std::invalid_argument(BadArgument(L, first + fitting, member, fitting));
}

const Holds& HoldsOf(const Member& member)  // of a field or property
{
    if (member.role == Member::Role::Field) return member.field->holds;
    // A property that can be set goes by its setter's parameter, for reading as well.
    // ClassTables::Add takes its letter from here too, so the wrapper and these functions agree on
    // the vector's kind.
    return member.set ? member.setSignature->params[0] : member.signature->result;
}

int GetMember(lua_State* L)
{
    const Member& member = MemberOf(L);
    void* self = Self(L, member);
    Value value;
    if (member.role == Member::Role::Field)
        member.field->get(member.In(self), value);
    else
        member.call(member.target, self, nullptr, value);
    // The value must be pushed by the same Holds that gave the wrapper its letter, or it would
    // gather the wrong number of floats.
    return PushOpen(L, HoldsOf(member), value);
}

int SetMember(lua_State* L)
{
    const Member& member = MemberOf(L);
    void* self = Self(L, member);
    Value value, nothing;
    // The value stands at 2 for static members too: Add describes the parameters of every setter
    // as "." and then the value's letter.
    int position = 2;
    if (!ReadOpen(L, position, HoldsOf(member), value))
        throw std::invalid_argument(std::string(member.name) + ": " + Expected(HoldsOf(member), L, position));
    const bool isField = member.role == Member::Role::Field;
    if (isField && member.field->resize && value.kind == Kind::None)
        member.field->resize(member.In(self), 0);  // nil empties a list
    else if (isField)
        member.field->set(member.In(self), value);
    else
        member.set(member.setTarget, self, &value, nothing);
    return 0;
}

int GetEvent(lua_State* L)
{
    const Member& member = MemberOf(L);
    auto* owner = static_cast<Referable*>(Self(L, member));
    // A static event has no owner: Self answers null, and EventOf is asked with that.
    LuaBinder::Push(L, LuaState::current()->messages().EventOf(owner, member).Get());
    return 1;
}

/// `lamp.onLight = lamp.onLight + listener` has done its work by the time of the assignment.
int SetEvent(lua_State* L)
{
    const ScriptObject* event = ScriptObject::At(L, 2);
    if (event && event->type == &typeOf<LuaEvent>) return 0;
    const Member& member = MemberOf(L);
    // Only classes with the AssignableEvents attribute let a script assign a function or nil
    // directly.
    if (!member.owner->Attribute<AssignableEvents>() || !(lua_isfunction(L, 2) || lua_isnil(L, 2)))
        throw std::invalid_argument("listeners are added to an event by + and taken away by -");

    const Held<LuaEvent> assigned = LuaState::current()->messages().EventOf(static_cast<Referable*>(Self(L, member)), member);
    // Assigning replaces: earlier listeners go first, and nil adds none.
    assigned->RemoveAll();
    if (lua_isfunction(L, 2)) assigned->Add(L, 2);
    return 0;
}

template <void (LuaEvent::*change)(lua_State*, int)>
int ChangeEvent(lua_State* L)
{
    const ScriptObject* object = ScriptObject::At(L, 1);
    const Held<LuaEvent> event = object ? object->held.As<LuaEvent>() : nullptr;
    if (!event || !lua_isfunction(L, 2)) throw std::invalid_argument("an event takes functions");
    (event.Get()->*change)(L, 2);
    // Leaves the event itself as the result. So additions can be chained, and SetEvent recognises
    // what is assigned afterwards.
    lua_settop(L, 1);
    return 1;
}

// Each kind that ReadOpen spreads into floats needs a letter here. With "." alone no wrapper would
// open its table.
char Letter(const Holds& holds)
{
    switch (holds.kind) {
        case Kind::Vector2: return '2';
        case Kind::Vector3: return '3';
        case Kind::Vector4: return '4';
        case Kind::Quaternion: return 'q';
        case Kind::Color: return 'c';
        default: return '.';
    }
}

}

ScriptObject* ScriptObject::At(lua_State* L, int position)
{
    auto* found = static_cast<ScriptObject*>(lua_touserdata(L, position));
    // The order matters: a light userdata has length 0 and is turned away before its pointer is
    // read. The address of Mark then tells our userdata from others of the same size.
    if (!found || lua_objlen(L, position) != sizeof(ScriptObject) || found->mark != &Mark) return nullptr;
    return found;
}

int CollectObject(lua_State* L)
{
    if (ScriptObject* object = ScriptObject::At(L, 1)) {
        object->~ScriptObject();
        // The memory can still be reached after its destructor has run. Without its mark `At` no
        // longer finds it, so a second call does nothing.
        object->mark = nullptr;
    }
    return 0;
}

int ObjectToText(lua_State* L)
{
    const ScriptObject* object = ScriptObject::At(L, 1);
    if (!object) throw std::invalid_argument("an object of the client is expected");
    // The name comes from the stored type and not from the object, so this also works for one that
    // has ended: "Draxen.Entites.Entity 42 (ended)".
    const std::string text =
        std::string(object->type->name) + " " + std::to_string(object->object.Id()) + (object->object ? "" : " (ended)");
    lua_pushlstring(L, text.data(), text.size());
    return 1;
}

int AddListener(lua_State* L)
{
    return ChangeEvent<&LuaEvent::Add>(L);
}

int RemoveListener(lua_State* L)
{
    return ChangeEvent<&LuaEvent::Remove>(L);
}

// `table` and `withVectors` must be absolute positions, because the pushes below would shift
// relative ones.
void ClassTables::Add(int table, const Member& member, LuaCall function, std::string_view params, char result) const
{
    const bool hasVectors = result != '.' || params.find_first_not_of('.') != params.npos;
    lua_pushstring(L, member.name);
    // Pushed before the closure, which becomes its first argument. The call replaces the function
    // and its five arguments with the wrapped member, just above the name that rawset needs.
    if (hasVectors) lua_pushvalue(L, withVectors);
    lua_pushlightuserdata(L, const_cast<Member*>(&member));
    lua_pushcclosure(L, function, 1);
    if (hasVectors) {
        lua_pushlstring(L, params.data(), params.size());
        lua_pushlstring(L, &result, 1);
        lua_pushstring(L, member.name);
        // Methods pass the number of objects ahead of their arguments, 0 or 1. Getters and setters
        // pass false.
        if (table == methods)
            lua_pushinteger(L, member.isStatic ? 0 : 1);
        else
            lua_pushboolean(L, false);
        lua_call(L, 5, 1);
    }
    lua_rawset(L, table);
}

void ClassTables::AddMethod(const Member& member) const
{
    const Signature& s = *member.signature;
    bool isSimple = !member.overload && member.defaults.empty();
    // An object's method that takes a Vector3 and a number and returns a Color gives ".3." and
    // 'c'. The first "." is the object.
    std::string params(member.isStatic ? 0 : 1, '.');
    for (int i = 0; i < s.count; ++i) params += Letter(s.params[i]), isSimple &= !s.params[i].out;
    if (isSimple)
        Add(methods, member, Safe<CallMethod>, params, Letter(s.result));
    else
        Add(methods, member, Safe<ChooseMethod>);
}

void ClassTables::Add(const Member& member) const
{
    const bool read = static_cast<int>(member.access) & static_cast<int>(Access::Read);
    const bool write = static_cast<int>(member.access) & static_cast<int>(Access::Write);
    // The flag is the index: 0 for the tables of objects, 1 for those of the class.
    const int getter = getters[member.isStatic], setter = setters[member.isStatic];
    switch (member.role) {
        case Member::Role::Constructor:
        case Member::Role::Method:
            if (member.access != Access::None) AddMethod(member);
            break;
        case Member::Role::Field:
        case Member::Role::Property: {
            const char letter = Letter(HoldsOf(member));
            if (read) Add(getter, member, Safe<GetMember>, member.isStatic ? "" : ".", letter);
            if (write) Add(setter, member, Safe<SetMember>, std::string{'.', letter});
            break;
        }
        case Member::Role::Event:
            if (!read) break;
            Add(getter, member, Safe<GetEvent>);
            // An event gets a setter although only reading is asked for, because `event = event +
            // listener` ends in an assignment.
            Add(setter, member, Safe<SetEvent>);
            break;
        case Member::Role::Constant:
            lua_pushstring(L, member.name);
            // A constant is stored as a plain value once, so reading it calls nothing here.
            PushValue(L, member.constant);
            lua_rawset(L, methods);
            break;
    }
}

}
