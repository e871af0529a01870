#pragma once

#include "core/names.h"

#include <string>
#include <string_view>

namespace Draxen
{

/// How the game introduces itself and the player to its web pages, in whichever web view they open.
struct WebPages {
    static constexpr char gameUserAgent[] = "QZ31WebView";  // follows the system's user agent

    /// Enciphered for the web login service, in Base64. Throws for an empty text.
    static std::string LoginToken(std::string_view text);
};

}
