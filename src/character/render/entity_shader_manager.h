#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Updates the effects on the materials of characters.
class EntityShaderManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<EntityShaderManager>& t);
};

}
