#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Chooses and draws the shadows of characters.
class ShadowManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<ShadowManager>& t);
};

}
