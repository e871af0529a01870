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
};

}
