/*
 * Clears the app's notifications by a static call into Java. This happens when the manager starts,
 * when the game returns from a pause, and on quitting, but not when a pause begins.
 */
#include "platform/notification_push_manager.h"

#include "host/kits/java.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

void NotificationPushManager::OnPause(bool paused)
{
    if (!paused) CleanNotification();
}

void NotificationPushManager::CleanNotification()
{
    JavaClass("com.draxen.qz31.krpush.KrPushManager").CallStatic("CleanNotification");
}

void NotificationPushManager::Describe(TypeBuilder<NotificationPushManager>& t)
{
    t.Name("Draxen.Manager.NotificationPushManager").Base<DZ::Core::BaseManager>();
}

static const Registered<NotificationPushManager> registered;

}
