#include "host/object/json.h"

#ifdef __clang__  // the library's empty stack adds to a null pointer
#pragma clang attribute push(__attribute__((no_sanitize("pointer-overflow"))), apply_to = function)
#endif
#include <rapidjson/error/en.h>
#include <rapidjson/memorystream.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#ifdef __clang__
#pragma clang attribute pop
#endif

namespace host
{

namespace
{

/// Builds the value from the reader's events. A list or an object takes its parts from the end of those that wait for theirs.
class Builder
{
public:
    static constexpr int MaxDepth = 512;

    bool Null() { return Take(nullptr); }
    bool Bool(bool value) { return Take(value); }
    bool Int(int value) { return Take(value); }
    bool Uint(unsigned value) { return value <= INT32_MAX ? Int(static_cast<int>(value)) : Int64(value); }
    bool Int64(int64_t value) { return Take(value); }
    bool Uint64(uint64_t value) { return value <= INT64_MAX ? Int64(static_cast<int64_t>(value)) : Double(double(value)); }
    bool Double(double value) { return Take(value); }
    bool RawNumber(const char*, unsigned, bool) { return false; }
    bool String(const char* text, unsigned length, bool) { return Take(std::string(text, length)); }
    bool Key(const char* text, unsigned length, bool)
    {
        names.emplace_back(text, length);
        return true;
    }
    bool StartObject() { return ++depth <= MaxDepth; }
    bool StartArray() { return ++depth <= MaxDepth; }
    bool EndObject(unsigned count)
    {
        std::vector<Json::Member> members;
        members.reserve(count);
        for (unsigned i = count; i > 0; --i) members.push_back({std::move(*(names.end() - i)), std::move(*(values.end() - i))});
        names.resize(names.size() - count);
        return Close(count, Json::Object(std::move(members)));
    }
    bool EndArray(unsigned count)
    {
        std::vector<Json> items(std::make_move_iterator(values.end() - count), std::make_move_iterator(values.end()));
        return Close(count, Json::List(std::move(items)));
    }

    Json TakeResult() { return std::move(values.front()); }

private:
    bool Take(Json value)
    {
        values.push_back(std::move(value));
        return true;
    }
    bool Close(unsigned count, Json value)
    {
        --depth;
        values.resize(values.size() - count);
        return Take(std::move(value));
    }

    std::vector<Json> values;
    std::vector<std::string> names;
    int depth = 0;
};

template <class Writer>
void WriteTo(Writer& writer, const Json& json)
{
    switch (json.kind()) {
        case Json::Kind::Null: writer.Null(); break;
        case Json::Kind::Bool: writer.Bool(json.AsBool()); break;
        case Json::Kind::Int: writer.Int(json.AsInt()); break;
        case Json::Kind::Long: writer.Int64(json.AsLong()); break;
        case Json::Kind::Double:
            if (std::isfinite(json.AsDouble())) {
                writer.Double(json.AsDouble());
            } else {
                writer.Null();
            }
            break;
        case Json::Kind::Text: writer.String(json.AsText().data(), static_cast<unsigned>(json.AsText().size())); break;
        case Json::Kind::List:
            writer.StartArray();
            for (const Json& item : json.Items()) WriteTo(writer, item);
            writer.EndArray();
            break;
        case Json::Kind::Object:
            writer.StartObject();
            for (const auto& [name, value] : json.Members()) {
                writer.Key(name.data(), static_cast<unsigned>(name.size()));
                WriteTo(writer, value);
            }
            writer.EndObject();
            break;
    }
}

}

Json::Json() = default;
Json::Json(std::nullptr_t) {}
Json::Json(Kind, bool value) : value_(value) {}
Json::Json(int32_t value) : value_(value) {}
Json::Json(int64_t value) : value_(value) {}
Json::Json(double value) : value_(value) {}
Json::Json(const char* text) : value_(std::string(text)) {}
Json::Json(std::string_view text) : value_(std::string(text)) {}
Json::Json(std::string text) : value_(std::move(text)) {}
Json::Json(const Json&) = default;
Json::Json(Json&&) noexcept = default;
Json& Json::operator=(const Json&) = default;
Json& Json::operator=(Json&&) noexcept = default;
Json::~Json() = default;

Json Json::List()
{
    return List({});
}

Json Json::Object()
{
    return Object({});
}

Json Json::List(std::vector<Json> items)
{
    Json json;
    json.value_ = std::move(items);
    return json;
}

Json Json::Object(std::vector<Member> members)
{
    Json json;
    json.value_ = std::move(members);
    return json;
}

Json Json::Parse(std::string_view text)
{
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    rapidjson::MemoryStream stream(text.data(), text.size());
    rapidjson::Reader reader;
    Builder builder;
    const rapidjson::ParseResult parsed = reader.Parse<rapidjson::kParseFullPrecisionFlag>(stream, builder);
    if (!parsed) {
        const std::string_view before = text.substr(0, parsed.Offset());
        throw JsonSyntaxError(std::string(GetParseError_En(parsed.Code())) + " Line " +
                              std::to_string(1 + std::count(before.begin(), before.end(), '\n')) + ", column " +
                              std::to_string(before.size() - (before.rfind('\n') + 1) + 1));
    }
    return builder.TakeResult();
}

std::string Json::Write(bool indented) const
{
    rapidjson::StringBuffer buffer;
    if (indented) {
        rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(buffer);
        WriteTo(writer, *this);
    } else {
        rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
        WriteTo(writer, *this);
    }
    return {buffer.GetString(), buffer.GetSize()};
}

size_t Json::size() const
{
    if (const auto* items = std::get_if<std::vector<Json>>(&value_)) return items->size();
    if (const auto* members = std::get_if<std::vector<Member>>(&value_)) return members->size();
    return 0;
}

const Json& Json::operator[](std::string_view name) const
{
    if (const Json* member = Find(name)) return *member;
    throw JsonError("no member \"" + std::string(name) + "\"");
}

const Json& Json::operator[](size_t index) const
{
    const std::vector<Json>& items = Items();
    if (index < items.size()) return items[index];
    throw JsonError("no item " + std::to_string(index) + " in a list of " + std::to_string(items.size()));
}

template <class T>
const T& Json::As(const char* wanted) const
{
    if (const T* value = std::get_if<T>(&value_)) return *value;
    static constexpr const char* names[] = {"null", "a bool", "an int", "a long", "a double", "a text", "a list", "an object"};
    throw JsonError(std::string(names[value_.index()]) + " where " + wanted + " is expected");
}

bool Json::AsBool() const
{
    return As<bool>("a bool");
}

int32_t Json::AsInt() const
{
    return As<int32_t>("an int");
}

int64_t Json::AsLong() const
{
    return kind() == Kind::Int ? AsInt() : As<int64_t>("a long");
}

double Json::AsDouble() const
{
    return kind() == Kind::Int || kind() == Kind::Long ? static_cast<double>(AsLong()) : As<double>("a number");
}

const std::string& Json::AsText() const
{
    return As<std::string>("a text");
}

const std::vector<Json>& Json::Items() const
{
    return As<std::vector<Json>>("a list");
}

const std::vector<Json::Member>& Json::Members() const
{
    return As<std::vector<Member>>("an object");
}

bool Json::Bool(std::string_view name, bool otherwise) const
{
    const Json* member = Find(name);
    return member && member->kind() == Kind::Bool ? member->AsBool() : otherwise;
}

int32_t Json::Int(std::string_view name, int32_t otherwise) const
{
    const Json* member = Find(name);
    return member && member->kind() == Kind::Int ? member->AsInt() : otherwise;
}

int64_t Json::Long(std::string_view name, int64_t otherwise) const
{
    const Json* member = Find(name);
    return member && (member->kind() == Kind::Int || member->kind() == Kind::Long) ? member->AsLong() : otherwise;
}

double Json::Double(std::string_view name, double otherwise) const
{
    const Json* member = Find(name);
    return member && member->kind() >= Kind::Int && member->kind() <= Kind::Double ? member->AsDouble() : otherwise;
}

std::string Json::Text(std::string_view name, std::string_view otherwise) const
{
    const Json* member = Find(name);
    return member && member->kind() == Kind::Text ? member->AsText() : std::string(otherwise);
}

const Json* Json::Find(std::string_view name) const
{
    const auto* members = std::get_if<std::vector<Member>>(&value_);
    if (!members) return nullptr;
    // from the end: of two equal names in a text the last one counts
    const auto found =
        std::find_if(members->rbegin(), members->rend(), [&](const Member& member) { return member.name == name; });
    return found == members->rend() ? nullptr : &found->value;
}

Json* Json::Find(std::string_view name)
{
    return const_cast<Json*>(std::as_const(*this).Find(name));
}

Json& Json::Set(std::string_view name, Json value)
{
    if (IsNull()) value_ = std::vector<Member>();
    Members();  // throws for another kind
    if (Json* member = Find(name)) {
        *member = std::move(value);
    } else {
        std::get<std::vector<Member>>(value_).push_back({std::string(name), std::move(value)});
    }
    return *this;
}

Json& Json::Add(Json value)
{
    if (IsNull()) value_ = std::vector<Json>();
    Items();
    std::get<std::vector<Json>>(value_).push_back(std::move(value));
    return *this;
}

std::vector<Json> Json::TakeItems()
{
    auto* items = std::get_if<std::vector<Json>>(&value_);
    return items ? std::exchange(*items, {}) : std::vector<Json>();
}

std::vector<Json::Member> Json::TakeMembers()
{
    auto* members = std::get_if<std::vector<Member>>(&value_);
    return members ? std::exchange(*members, {}) : std::vector<Member>();
}

}
