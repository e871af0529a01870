#pragma once

#include "host/object/object.h"

#include <vector>

namespace host
{

bool IsDestroyedLater(const Object& object);  // it lives to the end of this frame: `DestroyLater`

// For leak checks. Both are slow.

/// Every scene object, component and asset that has an id and has not been destroyed. It gets its id from the first `Ref` to it.
std::vector<Ref<Object>> LivingObjects();

struct LivingCount {
    const Type* type;
    int count;
};
/// How many of each `Shared` class are held. A class without a description counts as its nearest described base.
std::vector<LivingCount> LivingShared();

}
