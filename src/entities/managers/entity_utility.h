#pragma once

#include "entities/names.h"

namespace Draxen::Utility
{

/// Gives entities their models.
class EntityUtility
{
public:
    static Ref<Transform> CreateModelRoot(Transform* parent, int layer);
};

}
