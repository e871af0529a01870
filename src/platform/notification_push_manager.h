#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Schedules local notifications.
class NotificationPushManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<NotificationPushManager>& t);
};

}
