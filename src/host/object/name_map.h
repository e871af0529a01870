#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace host
{

struct NameHasher {
    using is_transparent = void;
    size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
};

/// Finds by exact name, without building a text to ask with.
template <class T>
using NameMap = std::unordered_map<std::string, T, NameHasher, std::equal_to<>>;

}
