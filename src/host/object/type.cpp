/*
 * Keeps what is known about classes at run time and lets callers find types and members by name,
 * read and write values, and call methods. Registering a type only stores its `describe` function;
 * `Type::Build` runs it later and merges the type's own members with those of its base. The lists
 * of all types and the name index live in one shared table, which `Type::All` fills when it is
 * first asked and again after a late registration. `Member` then works on a raw object pointer
 * with the accessors that the description left in it.
 */
#include "host/object/describe.h"

#include "host/object/value_range.h"

#include <algorithm>

namespace host
{

// `own` keeps the members in the order described, every overload included. `all` is what
// `members()` shows: one entry per name, with further overloads chained behind the first.
struct Type::Details {
    std::vector<Member*> own;
    std::vector<const Member*> all;  // the base's first
    std::vector<std::pair<const void*, const void*>> attributes;
};

namespace
{

struct Types {
    std::vector<Type*> known;
    // Index 0 stays empty because it is the default `typeNumber`, so an object without a type gets
    // nullptr from `TypeNumbered`.
    std::vector<const Type*> numbered{nullptr};
    std::vector<Type::OtherName> aliases;
    std::vector<const Type*> byName;  // empty until all are wanted, and again after a late registration
    std::unordered_map<std::string_view, const Type*> byAnyName;  // nullptr where several classes share the last part

    static Types& Get()
    {
        // Made at the first call, so static registrations may run in whatever order the source
        // files are initialised.
        static Types& types = *new Types;
        return types;
    }
};

}

const Type* TypeNumbered(uint32_t number)
{
    // There is no range check: a number must be 0 or come from `TakeNumber`.
    const Type* type = Types::Get().numbered[number];
    return type ? &type->Built() : nullptr;
}

void TypeTable::Register(Type& type, void (*describe)(Type&))
{
    // The first description wins; registering the type again changes nothing.
    if (type.describe) return;
    type.describe = describe;
    // The type may have been built while it was only declared, which left it empty but marked as
    // built. Without this reset its description would never run.
    type.isBuilt = false;
    Types::Get().known.push_back(&type);
    Types::Get().byName.clear();
}

Member& TypeTable::Add(Type& type, const char* name, Member::Role role)
{
    if (!type.details) type.details = new Type::Details;
    Member* member = new Member;
    member->name = name;
    member->owner = &type;
    member->role = role;
    type.details->own.push_back(member);
    return *member;
}

void TypeTable::Attribute(Type& type, const void* key, const void* value)
{
    if (!type.details) type.details = new Type::Details;
    type.details->attributes.emplace_back(key, value);
}

void TypeTable::Alias(Type& type, std::string_view name)
{
    // This doesn't empty `byName`, so an alias added after `All` has filled the index is found
    // only once another registration causes a refill.
    Types::Get().aliases.push_back({name, &type});
}

void TypeTable::Check(std::span<const Type* const> types)
{
    std::unordered_set<std::string_view> names;
    for (const Type* type : types) {
        const std::string name(type->Built().name);
        // The set stores views, so it is given `type->name`: the local string `name` is gone after
        // this turn. Classes without a name may be many.
        if (!name.empty() && !names.insert(type->name).second) throw std::logic_error("two classes are described as " + name);
        for (const Member* member : type->members()) {
            if (!member->saved || !member->field) continue;
            // Unwraps nested lists down to the innermost element, as only that one decides whether
            // the field can be saved.
            const FieldKind* kind = member->field;
            while (kind->element) kind = kind->element;
            if (kind->record && !kind->record->describe)
                throw std::logic_error(name + "." + member->name + " can't be saved: it is no value, list or registered record");
        }
    }
}

void Type::Build() const
{
    // Marked before `describe` runs, so that a description which leads back to this type doesn't
    // start it a second time.
    isBuilt = true;
    if (!describe) return;  // only declared so far, as the classes of other rooms may be
    Type& self = const_cast<Type&>(*this);
    describe(self);
    if (!details) self.details = new Details;

    // `members()` builds the base first, so its list is complete before it is copied.
    if (base) details->all.assign(base->members().begin(), base->members().end());
    // If the base has `Play` and `Stop` and this class describes `Play` twice, the first `Play`
    // takes over the base's entry at its old position. The second finds an entry owned by this
    // class and joins its overload chain. The base's own overloads of `Play` can't be reached
    // through this type any more.
    for (Member* member : details->own) {
        const bool isMethod = member->role == Member::Role::Method || member->role == Member::Role::Constructor;
        const auto same = std::find_if(details->all.begin(), details->all.end(),
                                       [&](const Member* m) { return std::string_view(m->name) == member->name; });
        if (same == details->all.end()) {
            details->all.push_back(member);
        } else if (isMethod && (*same)->owner == this && (*same)->role == member->role) {
            Member* last = const_cast<Member*>(*same);
            while (last->overload) last = const_cast<Member*>(last->overload);
            last->overload = member;
        } else {
            *same = member;  // described again by the derived class
        }
    }
}

uint32_t Type::TakeNumber() const
{
    auto& numbered = Types::Get().numbered;
    number = static_cast<uint32_t>(numbered.size());
    numbered.push_back(this);
    return number;
}

Referable* Type::CreateBlank() const
{
    if (!Built().create) throw std::logic_error("no object can be made of " + std::string(name));
    return create();
}

Ref<Object> Type::Create() const
{
    Object* object = dynamic_cast<Object*>(CreateBlank());
    if (!object) throw std::logic_error(std::string(name) + " is no class of objects");
    ObjectTable::Created(*object);
    return object;
}

Held<Shared> Type::Make() const
{
    // Taking hold throws on an object that is still plain, so `create` must already have passed it
    // through `ObjectTable::Begin`.
    return dynamic_cast<Shared*>(CreateBlank());
}

std::span<const Member* const> Type::members() const
{
    Built();
    return details ? std::span<const Member* const>(details->all) : std::span<const Member* const>();
}

const Member* Type::FindMember(std::string_view memberName) const
{
    for (const Member* member : members()) {
        if (member->name == memberName) return member;
    }
    return nullptr;
}

const void* Type::FindAttribute(const void* key) const
{
    // Goes from the class towards its bases, so the nearest attribute wins. Keys are compared by
    // address, not by content.
    for (const Type* type = &Built(); type; type = type->base) {
        if (!type->details) continue;
        for (const auto& [its, value] : type->details->attributes) {
            if (its == key) return value;
        }
    }
    return nullptr;
}

std::string_view Type::ValueName(int64_t value) const
{
    // When several constants share a value, the first in member order gives the name.
    for (const Member* member : members()) {
        if (member->role == Member::Role::Constant && member->constant.integer == value) return member->name;
    }
    return {};
}

std::optional<int64_t> Type::ValueOf(std::string_view valueName) const
{
    const Member* member = FindMember(valueName);
    return member && member->role == Member::Role::Constant ? std::optional(member->constant.integer) : std::nullopt;
}

std::span<const Type* const> Type::All()
{
    Types& types = Types::Get();
    if (types.byName.empty()) {
        // Counts by index, since a description may register further types: that can move the
        // vector's memory, and the new types must be built as well.
        for (size_t i = 0; i < types.known.size(); ++i) types.known[i]->Built();
        // Comes before `byName` is filled: if it throws, the list stays empty and the next call
        // checks again.
        TypeTable::Check({types.known.data(), types.known.size()});
        types.byName.assign(types.known.begin(), types.known.end());
        std::sort(types.byName.begin(), types.byName.end(), [](const Type* a, const Type* b) { return a->name < b->name; });

        types.byAnyName.clear();
        for (const Type* type : types.byName) {
            // The entry stays as nullptr instead of being erased, or a third class with the same
            // short name would seem to be the only one.
            const auto [same, isNew] = types.byAnyName.emplace(type->ShortName(), type);
            if (!isNew) same->second = nullptr;
        }
        // Later writes win: an alias replaces a short name, even an ambiguous one, and a full name
        // replaces both.
        for (const OtherName& alias : types.aliases) types.byAnyName[alias.name] = alias.type;
        for (const Type* type : types.byName) types.byAnyName[type->name] = type;
    }
    return types.byName;
}

std::span<const Type::OtherName> Type::Aliases()
{
    All();
    return Types::Get().aliases;
}

const Type* Type::Find(std::string_view name)
{
    All();
    const auto found = Types::Get().byAnyName.find(name);
    return found == Types::Get().byAnyName.end() ? nullptr : found->second;
}

std::vector<const Type*> Type::Derived() const
{
    std::vector<const Type*> found;
    for (const Type* type : All()) {
        if (type != this && type->Is(*this)) found.push_back(type);
    }
    return found;
}

Value Member::Get(void* self) const
{
    Value value;
    switch (role) {
        case Role::Constant: return constant;
        case Role::Field: field->get(In(self), value); break;
        case Role::Property:
            if (!call) throw std::invalid_argument(std::string(name) + " can't be read");
            call(target, self, nullptr, value);
            break;
        default: throw std::invalid_argument(std::string(name) + " has no value");
    }
    return value;
}

void Member::Set(void* self, const Value& value) const
{
    if (role == Role::Field) {
        Value converted;
        // The conversion only tests the class here; the field is given the original value.
        if (field->isReference && !value.Convert(field->holds, converted))
            throw std::invalid_argument(std::string(name) + " takes another class of object");
        if (field->holds.kind == Kind::Integer) ValueRange::Check(field->holds.type, value.OrDefault<int64_t>());
        field->set(In(self), value);
    } else if (role == Role::Property && set) {
        Value converted, ignored;
        if (!value.Convert(setSignature->params[0], converted))
            throw std::invalid_argument(std::string(name) + " takes another kind of value");
        set(setTarget, self, &converted, ignored);
    } else {
        throw std::invalid_argument(std::string(name) + " can't be written");
    }
}

Value Member::Call(void* self, std::span<const Value> args) const
{
    for (const Member* member = this; member; member = member->overload) {
        const Signature& s = *member->signature;
        // With three parameters, two defaults and one argument, `missing` is 2 and the overload
        // fits. Parameter 1 then takes default 2 - (3 - 1) = 0 and parameter 2 takes default 1, as
        // defaults belong to the last parameters. Too many arguments make `missing` negative.
        const int missing = s.count - static_cast<int>(args.size());
        if (missing < 0 || missing > static_cast<int>(member->defaults.size())) continue;
        constexpr int Few = 4;  // these need no memory of their own
        Value few[Few];
        std::vector<Value> many(s.count > Few ? s.count : 0);
        Value* const converted = s.count > Few ? many.data() : few;
        int i = 0;
        for (; i < s.count; ++i) {
            const Value& given =
                i < static_cast<int>(args.size()) ? args[i] : member->defaults[member->defaults.size() - (s.count - i)];
            // The first overload whose arguments all convert is called, not the closest one, so
            // the order of description matters.
            if (!given.Convert(s.params[i], converted[i])) break;
        }
        if (i < s.count) continue;
        Value result;
        member->call(member->target, self, converted, result);
        return result;
    }
    throw std::invalid_argument("no overload of " + std::string(name) + " takes these arguments");
}

}
