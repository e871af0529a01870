#pragma once

#include "core/names.h"
#include "host/scene/routine.h"

#include <string>
#include <string_view>

namespace Draxen::Update
{

/// Where packages lie, and what to do when they are broken.
class DzUtil
{
public:
    static std::string GetDzPrefix(std::string_view resType);
    static std::string GetDzRootPath(std::string_view resType);

    static Routine ShowForceRepair();          // the game ends; its next start begins with a repair
    static void StartRepairClient(bool full);  // notes that repair

    static void DeleteStartMarker();  // of the code loader
};

}
