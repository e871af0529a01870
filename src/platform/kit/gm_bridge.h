#pragma once

#include "core/names.h"

#include <string_view>

namespace Draxen
{

/// The web page of the game masters, which the platform kit shows inside the game.
class GMBridge
{
public:
    static void InitGMBridge();  // the page may ask the game for things from now on
    static void SetRoleId(std::string_view id);
    static void OpenWebView(std::string_view refer);
    static void SetToken(std::string_view token);  // answers the page's "genToken"
    static void CloseWebView();

    static void Describe(TypeBuilder<GMBridge>& t);
};

}
