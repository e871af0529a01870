#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Runs HTTP tasks, a few at a time.
class HttpManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<HttpManager>& t);
};

}
