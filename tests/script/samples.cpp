/*
 * Collects one live object per class by walking the reflected type descriptions, and makes each
 * available to scripts under a number. Types, objects and the Lua table share that number: a class
 * gets its place when its first object is added and keeps it. AddReachable() starts from static
 * members and living objects and follows members from there; AddForParameters() then builds bare
 * objects only for classes still lacking one, so it is best run afterwards. Expression() turns a
 * class into the Lua text that fetches its sample.
 */
#include "script/samples.h"

#include "host/object/describe.h"
#include "host/object/living_objects.h"
#include "host/scene/game_object.h"
#include "script/lua_state.h"

#include <algorithm>

using namespace host;
using Draxen::LuaState;

Samples::Samples()
{
    // Needs a current Lua state, and replaces any earlier `samples` table in it.
    LuaState::current()->DoString("samples = {} function keepSample(number, object) samples[number] = object end");
}

void Samples::Add(const Value& value)
{
    if (value.kind == Kind::Object) AddObject(static_cast<Referable*>(value.object));
    if (value.kind == Kind::Shared) AddObject(value.shared.Untyped());
    if (value.kind != Kind::List) return;
    for (const Value& item : *value.list) Add(item);
}

void Samples::AddObject(Referable* object)
{
    const Type* type = object && !object->ended() ? object->Class() : nullptr;
    if (!type || type->name.empty() || type == &TypeOf<ScriptHandle>()) return;
    // emplace() leaves an existing entry alone, so the place equals the size of the list only for
    // a new class. With three classes known, a fourth gets place 3, and both lists grow together.
    const size_t place = places.emplace(type, types.size()).first->second;
    if (place == types.size()) types.push_back(type), objects.emplace_back();
    Ref<Referable>& kept = objects[place];
    // A reference whose object has ended is false, so a later object of that class takes over the
    // same number.
    if (kept) return;

    kept = object;
    const bool isShared = type->Is(TypeOf<Shared>());
    const Value args[] = {Value::Of(static_cast<int>(place)),
                          isShared ? Value::Of(Held<Shared>::FromUntyped(object)) : Value::Of(Ref<Object>::FromUntyped(object))};
    LuaState::current()->Call("keepSample", args);
}

/// What the members hold that scripts can read, and what their simplest methods return.
void Samples::AddMembers(const Type& type, void* self)
{
    for (const Member* member : type.members()) {
        const bool isRead = static_cast<int>(member->access) & static_cast<int>(Access::Read);
        // Without an object only static members are read, and with one only the others, so no
        // instance member is called on null.
        if (!isRead || member->isStatic != !self) continue;
        const std::string_view name = member->name;
        // Only methods without parameters that return an object or a later kind are called, and
        // only when their name suggests a plain read, as others might change the game.
        const bool isGetter = member->role == Member::Role::Method && !member->signature->count &&
                              member->signature->result.kind >= Kind::Object && (name.starts_with("Get") || name == "Instance");
        try {
            if (isGetter) Add(member->Call(self, {}));
            if (member->role == Member::Role::Field || member->role == Member::Role::Property) Add(member->Get(self));
        } catch (const std::exception&) {  // there is none at the moment
        }
    }
}

void Samples::AddReachable()
{
    for (const Type* type : Type::All()) AddMembers(*type, nullptr);
    for (const Ref<Object>& object : LivingObjects()) AddObject(object.Get());
    // Indexes are used because reading members may add classes, which can move the lists and would
    // invalidate iterators. The loop still ends, as each class is added only once.
    for (size_t i = 0; i < objects.size(); ++i) {  // it grows on the way
        if (objects[i]) AddMembers(*types[i], objects[i].Get());
    }
}

void Samples::AddForParameters()
{
    for (const Type* type : Type::All()) {
        for (const Member* member : type->members()) {
            if (!member->signature) continue;
            // Only parameters of an object kind whose class has no sample yet, not even of a
            // derived class, lead to a new object.
            for (const Holds& holds : std::span(member->signature->params, static_cast<size_t>(member->signature->count))) {
                if ((holds.kind != Kind::Object && holds.kind != Kind::Shared) || !Expression(holds.type->Built()).empty())
                    continue;
                try {
                    Add(MakeBare(*holds.type));
                } catch (const std::exception&) {  // nobody can make one
                }
            }
        }
    }
}

bool Samples::Has(const Type& type) const
{
    return places.contains(&type);
}

std::string Samples::Expression(const Type& type) const
{
    auto found = std::ranges::find(types, &type);
    // The exact class is preferred; otherwise the first derived class found serves, since its
    // object can stand in for the base.
    if (found == types.end()) found = std::ranges::find_if(types, [&](const Type* its) { return its->Is(type); });
    return found == types.end() ? "" : "samples[" + std::to_string(found - types.begin()) + "]";
}

Value MakeBare(const Type& type)
{
    // The special cases come first: a scene object needs a name, and a component can only exist on
    // a scene object. The rest is created according to whether it is an engine object or a shared
    // one.
    if (&type == &TypeOf<GameObject>()) return Value::Of(GameObject::Create("bare"));
    if (type.Is(TypeOf<Component>())) return Value::Of(GameObject::Create("bare")->AddComponent(type));
    if (type.Is(TypeOf<Object>())) return Value::Of(type.Create());
    return Value::Of(type.Make());
}
