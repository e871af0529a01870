#pragma once

#include "core/names.h"
#include "host/object/json.h"

#include <algorithm>
#include <span>

namespace Draxen::Pack
{

/// A source that can't be packed: which file, why, and where that stands in it.
struct SourceError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// A source in JSON, which can tell the line of each of its values.
class SourceText
{
public:
    explicit SourceText(const std::string& path, Json::Kind root = Json::Kind::Object);  // throws `SourceError` for other texts

    const std::string path, text;
    Json json;  // values may be replaced, but none taken out while one could still be refused

    [[noreturn]] void Refuse(const Json& value, std::string_view why) const;

    struct Key {
        std::string_view name;
        Json::Kind kind;  // `Double` stands for any number, `Null` for any value
    };
    void CheckKeys(const Json& object, std::span<const Key> known) const;  // refuses other keys, and values of other kinds

    /// Shows `visit` a value and all those in it, in the order of their text, until it returns true.
    template <class F>
    static bool Visit(const Json& value, F&& visit)
    {
        if (visit(value)) return true;
        const auto visitAll = [&](const Json& each) { return Visit(each, visit); };
        if (value.kind() == Json::Kind::List) return std::ranges::any_of(value.Items(), visitAll);
        return value.kind() == Json::Kind::Object && std::ranges::any_of(value.Members(), visitAll, &Json::Member::value);
    }

private:
    int LineOf(const Json& value) const;
};

}
