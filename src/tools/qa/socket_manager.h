#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Connects to the quality assurance's websocket channel.
class SocketManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<SocketManager>& t);
};

}
