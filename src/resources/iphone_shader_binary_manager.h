#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Prepares shader binaries where the platform keeps them apart.
class IphoneShaderBinaryManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<IphoneShaderBinaryManager>& t);
};

}
