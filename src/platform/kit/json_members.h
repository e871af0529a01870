#pragma once

#include "core/names.h"
#include "host/object/json.h"

#include <optional>

namespace KrHubSdk
{

/// The kit writes some numbers and booleans in quotes. This gives the same text with and without them.
inline std::string TextForm(const Json& value)
{
    return value.kind() == Json::Kind::Text ? value.AsText() : value.Write();
}

/// Reads a member from its text form. Throws `JsonError` when it is missing or doesn't parse.
template <class T>
T ParseMember(const Json& json, const char* key, std::optional<T> (*parse)(std::string_view))
{
    const std::optional<T> value = parse(TextForm(json[key]));
    if (!value) throw JsonError(std::string("\"") + key + "\" has an invalid value");
    return *value;
}

/// Empty for a missing member. Throws `JsonError` for one that is no text.
inline std::string OptionalText(const Json& json, std::string_view key)
{
    const Json* member = json.Find(key);
    return member ? member->AsText() : std::string();
}

/// What a message of the kit is about. Its other members may hold a ticket or a token, so logs name only this one.
inline std::string MethodIdOf(std::string_view message)
{
    try {
        return Json::Parse(message).Text("methodId");
    } catch (const JsonError&) {
        return {};
    }
}

}
