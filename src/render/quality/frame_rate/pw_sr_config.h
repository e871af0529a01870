#pragma once

#include "core/names.h"

#include <string>
#include <vector>

namespace Draxen
{

struct SRItem {
    std::string name, owner;
    int cmd = 0, type = 0, hsize = 0, vsize = 0, value1 = 0, value2 = 0, value3 = 0, value4 = 0;

    static void Describe(TypeBuilder<SRItem>& t);
};

/// The command that switches the display processor's super resolution.
struct PWSRConfig {
    std::vector<SRItem> sr_config;  // exactly one

    static std::string GetSRConfig(bool isFRCOn, bool isSROn, std::string_view packageName, int hsize, int vsize);  // as JSON

    static void Describe(TypeBuilder<PWSRConfig>& t);
};

}
