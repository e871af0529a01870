/*
 * Fills described objects from JSON and writes them back, led by the member descriptions of their
 * `Type`. `Reader` and `Writer` share one scheme: members with a field go through its `FieldKind`,
 * records and lists recurse, and members without a field pass through their accessors as a
 * `Value`. References to objects are left to the caller's `References`; without it, reading one
 * throws and writing one gives null. A class may describe `OnBeforeSerialize` and
 * `OnAfterDeserialize`, which run before its members are written and after they are read.
 */
#include "host/object/json_fields.h"

#include "host/device/log.h"
#include "host/object/value_range.h"

#include <charconv>

namespace host
{

namespace
{

/// Runs what a class describes under this name: some turn stored lists into tables.
void CallIfDescribed(const Type& type, void* object, std::string_view name)
{
    const Member* member = type.FindMember(name);
    // A field or property that happens to have this name is passed over.
    if (member && member->role == Member::Role::Method) member->Call(object, {});
}

void WarnUnknown(const Type& type, std::string_view key)
{
    // Allocated once and never destroyed, so it can still be used while other statics are being
    // torn down. It remembers type and key together, so a thousand objects with the same stray key
    // give one warning.
    static auto& told = *new std::unordered_set<std::string>;
    const std::string name = std::string(type.name) + '.' + std::string(key);
    if (!told.insert(name).second) return;
    Log::Write(LogType::Warning, std::string(type.name) + " has no saved member \"" + std::string(key) + "\"");
}

/// Whether any bytes make a valid value: references, flags and enumerations must be read one by one.
bool IsNumbers(const FieldKind& kind)
{
    // A byte of 2 is no valid bool, and a `type` marks values of which only some are allowed. For
    // records the test goes down into the members; those without a field are accessors and do not
    // count.
    if (!kind.record) return kind.holds.kind != Kind::Bool && !kind.holds.type;
    return std::ranges::all_of(kind.record->Built().members(),
                               [](const Member* member) { return !member->field || IsNumbers(*member->field); });
}

class Reader
{
public:
    explicit Reader(JsonFields::References* references) : references(references) {}

    void ReadObject(JsonView fields, const Type& type, void* object, std::span<const std::string_view> otherKeys = {})
    {
        if (fields.kind() != Json::Kind::Object) Json::ThrowOther(fields.kind(), "an object");
        const auto members = type.members();
        size_t next = 0;  // content keeps the order of description
        for (const JsonView field : fields) {
            // These keys are left out before the search, so they give no warning and never fill a
            // member of the same name.
            if (!otherKeys.empty() && std::ranges::count(otherKeys, field.name())) continue;
            const Member* member = nullptr;
            // The search goes on behind the last match and wraps around, trying each member once
            // at most. With members a, b, c and keys a, c, the second search starts at b and finds
            // c in two steps. An unknown key costs a full round and leaves the place in effect
            // unchanged.
            for (size_t i = 0; i < members.size() && !member; ++i) {
                if (next == members.size()) next = 0;
                const Member* candidate = members[next++];
                if (candidate->saved && candidate->name == field.name()) member = candidate;
            }
            if (!member) {
                if (references) references->OnUnknownKey(type, field.name());
                WarnUnknown(type, field.name());
                continue;
            }
            try {
                // Without a field the setter is called with a value read for its first parameter;
                // null does not call it, which keeps the default.
                if (member->field)
                    ReadField(field, *member->field, member->In(object));
                else if (!field.IsNull())
                    member->Set(object, ReadValue(field, member->setSignature->params[0]));
            } catch (const std::exception& error) {
                // Each level puts its own member in front, so a nested failure shows its path:
                // "Outer.inner: Inner.target: no object can be referred to here". Members read
                // before the failure keep their new values.
                throw JsonError(std::string(type.ShortName()) + '.' + member->name + ": " + error.what());
            }
        }
        // Not reached when a member throws. Nested records have had their own call by now, so the
        // outer object finds them complete.
        CallIfDescribed(type, object, "OnAfterDeserialize");
    }

private:
    void ReadField(JsonView json, const FieldKind& kind, void* field)
    {
        // Must come before the other cases, as here an object stands for a list. An object without
        // "blob" falls through to `kind.set`, which refuses it.
        if (references && kind.element && kind.element->isPlain && json.kind() == Json::Kind::Object) {
            if (const JsonView blob = json.Find("blob")) return ReadBytes(references->Blob(blob.AsLong()), kind, field);
        }
        if (kind.record && json.kind() == Json::Kind::Object) return ReadObject(json, kind.record->Built(), field);
        // Lists of bool have no addressable items and go to `kind.set` as a whole. For the others
        // `resize` keeps the items already there, which are then read over: keys missing in an
        // item leave its present values, not fresh defaults.
        if (kind.element && json.kind() == Json::Kind::List && kind.element->holds.kind != Kind::Bool) {
            kind.resize(field, json.size());
            size_t place = 0;
            for (const JsonView item : json) ReadField(item, *kind.element, kind.at(field, place++));
            return;
        }
        // An empty list passes on to `kind.set`, which leaves a plain record untouched.
        if (kind.record && json.kind() == Json::Kind::List && json.size()) throw JsonError("has members with names, not a list");
        // Null keeps the default, but for a reference it is a value of its own and goes on to
        // `References::Read`.
        if (json.IsNull() && !kind.isReference) return;
        // Relies on the float kinds standing together in `Kind`, from Vector2 to Color.
        if (kind.holds.kind >= Kind::Vector2 && kind.holds.kind <= Kind::Color && json.kind() == Json::Kind::List)
            return ReadFloats(json, kind, static_cast<float*>(field));
        kind.set(field, ReadValue(json, kind.holds));
    }

    static void ReadFloats(JsonView json, const FieldKind& kind, float* field)
    {
        const std::span floats(field, kind.size / sizeof(float));
        // Components that the list lacks become 0, except the fourth of a color, which becomes 1:
        // [1, 0.5] gives a color of 1, 0.5, 0, 1. Longer lists throw in `AsFloats`.
        for (size_t i = json.AsFloats(floats); i < floats.size(); ++i) floats[i] = kind.holds.kind == Kind::Color && i == 3;
    }

    static void ReadBytes(std::string_view bytes, const FieldKind& kind, void* field)
    {
        // With items of 12 bytes, 36 bytes make 3 items, while 40 are refused because 4 are left
        // over. Both checks come before `resize`, so a refused blob leaves the field as it was.
        const size_t size = kind.element->size, count = bytes.size() / size;
        if (bytes.size() % size || !IsNumbers(*kind.element)) throw JsonError("the bytes are no list of these values");
        kind.resize(field, count);
        // The bytes are taken as they stand, so they must have the memory layout of the items. An
        // empty list has no item 0 to take the address of.
        if (count) std::memcpy(kind.at(field, 0), bytes.data(), bytes.size());
    }

    Value ReadValue(JsonView json, const Holds& holds)
    {
        if (holds.kind == Kind::Object) {
            if (!references) throw JsonError("no object can be referred to here");
            return Value::Of(references->Read(json, holds.type));
        }
        if (holds.kind == Kind::Shared && json.kind() == Json::Kind::Object) {
            // The record is made anew from the declared type, so what the member held before is
            // replaced, not updated.
            const Held<Shared> record = holds.type->Make();
            ReadObject(json, *TypeOf(record.Get()), record.Get());
            return Value::Of(record);
        }
        // A text in this value is only borrowed from the JSON, so whoever sets it must copy what
        // is to last.
        Value value = JsonFields::ToValue(json);
        if (holds.kind == Kind::Integer && holds.type) ValueRange::Check(holds.type, value.OrDefault<int64_t>());
        return value;
    }

    JsonFields::References* references;
};

/// 0.1f is written as 0.1, not with the digits that a double shows of it.
double Shortest(float number)
{
    char text[32];
    // `std::to_chars` gives the shortest text that reads back as the same float. Reading that text
    // as a double yields 0.1, where widening 0.1f would yield 0.10000000149011612.
    const auto end = std::to_chars(text, text + sizeof text, number).ptr;
    double result = number;
    std::from_chars(text, end, result);
    return result;
}

class Writer
{
public:
    explicit Writer(JsonFields::References* references) : references(references) {}

    Json WriteObject(const Type& type, void* object)
    {
        // Comes first because the method may change the very members that are written next.
        CallIfDescribed(type, object, "OnBeforeSerialize");
        Json json = Json::Object();
        for (const Member* member : type.members()) {
            if (!member->saved) continue;
            json.Set(member->name,
                     member->field ? WriteField(*member->field, member->In(object)) : WriteValue(member->Get(object)));
        }
        return json;
    }

private:
    Json WriteField(const FieldKind& kind, void* field)
    {
        if (kind.record) return WriteObject(kind.record->Built(), field);
        // Lists are written item by item, also those that were read from a blob. Lists of bool
        // have no item addresses and are fetched whole below.
        if (kind.element && kind.element->holds.kind != Kind::Bool) {
            Json list = Json::List();
            for (size_t i = 0; i < kind.count(field); ++i) list.Add(WriteField(*kind.element, kind.at(field, i)));
            return list;
        }
        Value value;
        kind.get(field, value);
        // A `Value` keeps each real number as a double, so the size of the field tells whether it
        // was a float.
        if (value.kind == Kind::Number && kind.size == sizeof(float)) return Shortest(static_cast<float>(value.number));
        return WriteValue(value);
    }
    Json WriteValue(const Value& value)
    {
        if (value.kind == Kind::Object)
            return references ? references->Write(dynamic_cast<Object*>(static_cast<Referable*>(value.object))) : Json();
        // The members written are those of the object's actual type, whose name is not stored. An
        // empty one ends up as null.
        if (value.kind == Kind::Shared && value.shared) return WriteObject(*TypeOf(value.shared.Get()), value.shared.Get());
        return JsonFields::ToJson(value);
    }

    JsonFields::References* references;
};

}

void JsonFields::Read(JsonView fields, const Type& type, void* object, References* references,
                      std::span<const std::string_view> otherKeys)
{
    Reader(references).ReadObject(fields, type, object, otherKeys);
}

void JsonFields::Read(const Json& fields, const Type& type, void* object, References* references)
{
    // The table lives until this call ends, so `References` must not keep a view that it was
    // given.
    Read(JsonTable(fields).root(), type, object, references);
}

Json JsonFields::Write(const Type& type, void* object, References* references)
{
    return Writer(references).WriteObject(type, object);
}

Value JsonFields::ToValue(JsonView json)
{
    Value value;
    switch (json.kind()) {
        case Json::Kind::Bool: return Value::Of(json.AsBool());
        case Json::Kind::Int:
        case Json::Kind::Long: return Value::Of(json.AsLong());
        case Json::Kind::Double: return Value::Of(json.AsDouble());
        case Json::Kind::Text:
            // The view shares its storage with other members of `Value`, so it is constructed in
            // place before `kind` names it.
            new (&value.view) std::string_view(json.AsText());
            value.kind = Kind::View;
            return value;
        case Json::Kind::List:
            value.list = new std::vector<Value>;
            value.kind = Kind::List;
            value.list->reserve(json.size());
            for (const JsonView item : json) value.list->push_back(ToValue(item));
            return value;
        default: return value;
    }
}

Json JsonFields::ToJson(const Value& value)
{
    switch (value.kind) {
        case Kind::Bool: return value.integer != 0;
        case Kind::Integer:
            // The value decides the kind, not the width of the field: 5 becomes an Int, while
            // 3000000000 does not survive the cast and stays a Long.
            if (value.integer == static_cast<int32_t>(value.integer)) return static_cast<int32_t>(value.integer);
            return value.integer;
        case Kind::Number: return value.number;
        case Kind::View:
        case Kind::Text: return value.AsText();
        case Kind::Vector2:
        case Kind::Vector3:
        case Kind::Vector4:
        case Kind::Quaternion:
        case Kind::Color: {
            Json json = Json::List();
            for (int i = 0; i < FloatCount(value.kind); ++i) json.Add(Shortest(value.floats[i]));
            return json;
        }
        case Kind::List: {
            Json json = Json::List();
            for (const Value& item : *value.list) json.Add(ToJson(item));
            return json;
        }
        default: return {};
    }
}

}
