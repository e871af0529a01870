#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "render/quality/quality_levels.h"

#include <string>

namespace Draxen::Quality
{

/// The base of the settings records. Each lists its fields in `Describe`, in the order of their slots; the two tags follow.
struct SetDetailQuality {
    explicit SetDetailQuality(const char* tag) : detailType(tag) {}

    std::string detailType;
    std::string childDetailType = "default";

    static void Describe(TypeBuilder<SetDetailQuality>& t);
};

}
