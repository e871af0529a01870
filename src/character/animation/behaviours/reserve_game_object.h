#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// A marker for scripts to look for.
class ReserveGameObject : public DZ::Core::DZBehaviour
{
public:
    static void Describe(TypeBuilder<ReserveGameObject>& t);
};

}
