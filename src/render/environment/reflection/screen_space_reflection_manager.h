#pragma once

#include "app/base_manager.h"

namespace Draxen::ScreenSpaceReflection
{

/// Switches the reflections in screen space.
class ScreenSpaceReflectionManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<ScreenSpaceReflectionManager>& t);
};

}
