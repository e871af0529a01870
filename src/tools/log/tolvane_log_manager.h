#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Writes the log for the maker's analysis.
class TolvaneLogManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<TolvaneLogManager>& t);
};

}
