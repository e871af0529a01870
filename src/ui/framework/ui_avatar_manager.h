#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Keeps the characters shown in the interface.
class UIAvatarManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<UIAvatarManager>& t);
};

}
