#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// Answers where one can walk, fly and dive.
class VoxelManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<VoxelManager>& t);
};

}
