#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Smooths the positions of entities that the logic moves.
class FilterManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<FilterManager>& t);
};

}
