#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Has the phone remind the player of what comes up while the game isn't in front.
class NotificationPushManager : public DZ::Core::BaseManager
{
public:
    void Init() override { CleanNotification(); }

    void OnPause(bool paused);
    void OnQuit() { CleanNotification(); }
    void CleanNotification();  // nothing is scheduled any more

    static void Describe(TypeBuilder<NotificationPushManager>& t);
};

}
