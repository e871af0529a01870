#include "platform/notification_push_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void NotificationPushManager::Describe(TypeBuilder<NotificationPushManager>& t)
{
    t.Name("Draxen.Manager.NotificationPushManager").Base<DZ::Core::BaseManager>();
}

static const Registered<NotificationPushManager> registered;

}
