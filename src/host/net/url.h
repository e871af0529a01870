#pragma once

#include <string>
#include <string_view>

namespace host
{

/// An absolute address, checked and taken apart.
struct Url {
    explicit Url(std::string_view address);  // throws `std::invalid_argument` for a text that is none

    static bool IsWellFormed(std::string_view address);  // and nothing in it needs escaping
    /// Callers give addresses as they read them: with spaces, or in any language.
    static std::string Escape(std::string_view address);
    /// For the log, since queries hold tokens.
    static std::string_view WithoutQuery(std::string_view address) { return address.substr(0, address.find('?')); }

    std::string text;  // escaped
    std::string scheme, host, path;
    std::string port, query;  // empty when it has none
};

}
