/*
 * Builds, reads and changes JSON values kept in one variant, whose active alternative is the kind.
 * Reading comes in two manners: the operators and the `As` functions throw `JsonError`, while the
 * getters with a default answer that default instead. Lookups by name share the const `Find`, so
 * its rule for repeated names holds for reading and for `Set` alike. `Set` and `Add` first turn a
 * null into an object or a list, so a value can be built up from nothing.
 */
#include "host/object/json.h"

namespace host
{

Json::Json() = default;
Json::Json(std::nullptr_t) {}
// The unnamed `Kind` only sets this constructor apart: a plain one taking `bool` would also accept
// pointers, which convert to it silently.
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

void Json::ThrowOther(Kind kind, const char* wanted)
{
    // Indexed by `Kind`, so the order must follow that enumeration. An Int read by `AsText` gives
    // "an int where a text is expected".
    static constexpr const char* names[] = {"null", "a bool", "an int", "a long", "a double", "a text", "a list", "an object"};
    throw JsonError(std::string(names[static_cast<size_t>(kind)]) + " where " + wanted + " is expected");
}

template <class T>
const T& Json::As(const char* wanted) const
{
    // Only the exact alternative matches; widening is up to the callers.
    if (const T* value = std::get_if<T>(&value_)) return *value;
    ThrowOther(kind(), wanted);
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
    // Both whole kinds go through `AsLong`. Beyond 2^53 a double cannot hold each whole number:
    // 9007199254740993 becomes 9007199254740992.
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
    // A Long is not narrowed, so a member of 3000000000 gives the default here.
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
    // The comparison relies on Int, Long and Double standing next to each other in `Kind`.
    return member && member->kind() >= Kind::Int && member->kind() <= Kind::Double ? member->AsDouble() : otherwise;
}

std::string Json::Text(std::string_view name, std::string_view otherwise) const
{
    const Json* member = Find(name);
    return member && member->kind() == Kind::Text ? member->AsText() : std::string(otherwise);
}

// The answer points into the vector of members, so appending a member may leave it dangling.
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
    // Casting const away is sound, as this overload runs only on a value that is not const.
    return const_cast<Json*>(std::as_const(*this).Find(name));
}

Json& Json::Set(std::string_view name, Json value)
{
    if (IsNull()) value_ = std::vector<Member>();
    // Without this check `Find` would answer nullptr for a list, and `std::get` below would throw
    // `std::bad_variant_access` instead of `JsonError`.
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
    // Called only to throw `JsonError` for anything but a list.
    Items();
    std::get<std::vector<Json>>(value_).push_back(std::move(value));
    return *this;
}

std::vector<Json> Json::TakeItems()
{
    auto* items = std::get_if<std::vector<Json>>(&value_);
    // The items are moved out, not copied, and the value stays a list.
    return items ? std::exchange(*items, {}) : std::vector<Json>();
}

}
