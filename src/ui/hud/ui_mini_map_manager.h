#pragma once

#include "app/base_manager.h"

namespace Draxen::UIMiniMap
{

/// Moves the icons of the minimap.
class UIMiniMapManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<UIMiniMapManager>& t);
};

}
