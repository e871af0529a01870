#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Draws the mask of the scene seen from above.
class TopViewMaskManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<TopViewMaskManager>& t);
};

}
