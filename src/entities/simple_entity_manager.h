#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Keeps the entities that need no views of their own.
class SimpleEntityManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<SimpleEntityManager>& t);
};

}
