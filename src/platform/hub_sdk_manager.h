#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// The client's side of the platform kit: login, reports, payment.
class HubSdkManager : public DZ::Core::BaseMonoManager
{
public:
    static void Describe(TypeBuilder<HubSdkManager>& t);
};

}
