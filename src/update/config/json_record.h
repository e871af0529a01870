#pragma once

#include "core/names.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/object/json_fields.h"

namespace Draxen::Update
{

/// The described record in a file's text. None for a blank text and for "null"; throws `JsonError` for a damaged one.
template <class T>
std::optional<T> ParseRecord(std::string bytes)
{
    const std::string text = DecodeText(std::move(bytes));
    if (Trim(text).empty()) return std::nullopt;
    const Json json = Json::Parse(text);
    if (json.IsNull()) return std::nullopt;
    return JsonFields::Read<T>(json);
}

}
