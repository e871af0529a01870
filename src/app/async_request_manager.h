#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Starts asynchronous requests, a few in each frame, and updates them.
class AsyncRequestManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<AsyncRequestManager>& t);
};

}
