#pragma once

#include <string_view>

namespace Draxen
{

/// Lists the content that one run loads. Nothing starts it yet.
class DZBaseCollect
{
public:
    static inline bool valid = false;
    static void AddBundle(std::string_view name) {}
    static void AddStreamLevel(std::string_view name) {}
    static void End() { valid = false; }
};

}
