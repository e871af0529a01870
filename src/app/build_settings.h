#pragma once

#include <string_view>

namespace Draxen::Const
{

/// A text that belongs to a build and not to the source: a key, a secret, the address of a service. It stands under its name
/// in "build_settings.json" among the installed application's assets. An empty one switches its feature off.
class BuildSetting
{
public:
    constexpr explicit BuildSetting(const char* name) : name(name) {}

    operator std::string_view() const;
    bool empty() const { return std::string_view(*this).empty(); }
    bool Matches(std::string_view text) const { return !empty() && text == std::string_view(*this); }

    /// The first use reads the file. Tests call this after they have written another one.
    static void ReadFile();

private:
    const char* name;
};

}
