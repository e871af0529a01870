#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Updates the components of characters.
class CharacterComponentManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<CharacterComponentManager>& t);
};

}
