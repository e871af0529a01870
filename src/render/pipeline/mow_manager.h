#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Remembers where grass was mown.
class MowManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<MowManager>& t);
};

}
