#include "host/object/json_fields.h"

#include "host/device/log.h"

#include <charconv>

namespace host
{

namespace
{

/// Runs what a class describes under this name: some turn stored lists into tables.
void CallIfDescribed(const Type& type, void* object, std::string_view name)
{
    const Member* member = type.FindMember(name);
    if (member && member->role == Member::Role::Method) member->Call(object, {});
}

void WarnUnknown(const Type& type, const std::string& key)
{
    static auto& told = *new std::unordered_set<std::string>;
    if (!told.insert(std::string(type.name) + '.' + key).second) return;
    Log::Write(LogType::Warning, std::string(type.name) + " has no saved member \"" + key + "\"");
}

class Reader
{
public:
    explicit Reader(JsonFields::References* references) : references(references) {}

    void ReadObject(const Json& fields, const Type& type, void* object)
    {
        size_t next = 0;
        const auto members = type.members();
        for (const Json::Member& field : fields.Members()) {
            const Member* member = nullptr;
            for (size_t i = 0; i < members.size() && !member; ++i) {  // content keeps the order of description
                const Member* candidate = members[(next + i) % members.size()];
                if (candidate->saved && candidate->name == field.name) member = candidate, next += i + 1;
            }
            if (!member) {
                WarnUnknown(type, field.name);
                continue;
            }
            try {
                if (member->field)
                    ReadField(field.value, *member->field, member->In(object));
                else if (!field.value.IsNull())
                    member->Set(object, ReadValue(field.value, member->setSignature->params[0]));
            } catch (const std::exception& error) {
                throw JsonError(std::string(type.ShortName()) + '.' + field.name + ": " + error.what());
            }
        }
        CallIfDescribed(type, object, "OnAfterDeserialize");
    }

private:
    void ReadField(const Json& json, const FieldKind& kind, void* field)
    {
        if (references && kind.element && kind.element->isPlain && json.kind() == Json::Kind::Object) {
            if (const auto bytes = references->Bytes(json)) return ReadBytes(*bytes, kind, field);
        }
        if (kind.record && json.kind() == Json::Kind::Object) return ReadObject(json, kind.record->Built(), field);
        if (kind.element && json.kind() == Json::Kind::List && kind.element->holds.kind != Kind::Bool) {
            kind.resize(field, json.size());
            for (size_t i = 0; i < json.size(); ++i) ReadField(json[i], *kind.element, kind.at(field, i));
            return;
        }
        if (json.IsNull() && !kind.isReference) return;
        kind.set(field, ReadValue(json, kind.holds));
    }

    static void ReadBytes(std::string_view bytes, const FieldKind& kind, void* field)
    {
        const size_t size = kind.element->size, count = bytes.size() / size;
        if (bytes.size() % size || kind.element->isReference) throw JsonError("the bytes are no list of these values");
        kind.resize(field, count);
        if (count) std::memcpy(kind.at(field, 0), bytes.data(), bytes.size());
    }

    Value ReadValue(const Json& json, const Holds& holds)
    {
        if (holds.kind == Kind::Object) {
            if (!references) throw JsonError("no object can be referred to here");
            return Value::Of(references->Read(json, holds.type));
        }
        if (holds.kind == Kind::Shared && json.kind() == Json::Kind::Object) {
            const Held<Shared> record = holds.type->Make();
            ReadObject(json, *TypeOf(record.Get()), record.Get());
            return Value::Of(record);
        }
        return JsonFields::ToValue(json);
    }

    JsonFields::References* references;
};

class Writer
{
public:
    explicit Writer(JsonFields::References* references) : references(references) {}

    Json WriteObject(const Type& type, void* object)
    {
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
        if (kind.element && kind.element->holds.kind != Kind::Bool) {
            Json list = Json::List();
            for (size_t i = 0; i < kind.count(field); ++i) list.Add(WriteField(*kind.element, kind.at(field, i)));
            return list;
        }
        Value value;
        kind.get(field, value);
        if (value.kind == Kind::Number && kind.size == sizeof(float)) return Shortest(static_cast<float>(value.number));
        return WriteValue(value);
    }
    Json WriteValue(const Value& value)
    {
        if (value.kind == Kind::Object)
            return references ? references->Write(dynamic_cast<Object*>(static_cast<Referable*>(value.object))) : Json();
        if (value.kind == Kind::Shared && value.shared) return WriteObject(*TypeOf(value.shared.Get()), value.shared.Get());
        return JsonFields::ToJson(value);
    }

public:
    /// 0.1f is written as 0.1, not with the digits that a double shows of it.
    static double Shortest(float number)
    {
        char text[32];
        const auto end = std::to_chars(text, text + sizeof text, number).ptr;
        double result = number;
        std::from_chars(text, end, result);
        return result;
    }

private:
    JsonFields::References* references;
};

}

void JsonFields::Read(const Json& fields, const Type& type, void* object, References* references)
{
    Reader(references).ReadObject(fields, type, object);
}

Json JsonFields::Write(const Type& type, void* object, References* references)
{
    return Writer(references).WriteObject(type, object);
}

Value JsonFields::ToValue(const Json& json)
{
    switch (json.kind()) {
        case Json::Kind::Bool: return Value::Of(json.AsBool());
        case Json::Kind::Int:
        case Json::Kind::Long: return Value::Of(json.AsLong());
        case Json::Kind::Double: return Value::Of(json.AsDouble());
        case Json::Kind::Text: return Value::Of(json.AsText());
        case Json::Kind::List: {
            std::vector<Value> items;
            items.reserve(json.size());
            for (const Json& item : json.Items()) items.push_back(ToValue(item));
            return Value::Of(items);
        }
        default: return {};
    }
}

Json JsonFields::ToJson(const Value& value)
{
    const auto list = [&](int count) {
        Json json = Json::List();
        for (int i = 0; i < count; ++i) json.Add(Writer::Shortest(value.floats[i]));
        return json;
    };
    switch (value.kind) {
        case Kind::Bool: return value.integer != 0;
        case Kind::Integer:
            if (value.integer == static_cast<int32_t>(value.integer)) return static_cast<int32_t>(value.integer);
            return value.integer;
        case Kind::Number: return value.number;
        case Kind::View:
        case Kind::Text: return value.AsText();
        case Kind::Vector2: return list(2);
        case Kind::Vector3: return list(3);
        case Kind::Vector4:
        case Kind::Quaternion:
        case Kind::Color: return list(4);
        case Kind::List: {
            Json json = Json::List();
            for (const Value& item : *value.list) json.Add(ToJson(item));
            return json;
        }
        default: return {};
    }
}

}
