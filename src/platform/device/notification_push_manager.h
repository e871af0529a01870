#pragma once

#include "app/base_manager.h"
#include "host/kits/java.h"

namespace Draxen
{
class LuaTable;
}

namespace Draxen::Manager
{

/// Has the phone remind the player of what comes up. Reminders are scheduled only while the game isn't in front.
class NotificationPushManager : public DZ::Core::BaseManager
{
public:
    struct PushUnit {
        std::string id;
        int64_t pushTime = 0;  // local ticks
        std::string pushContent;
        std::vector<int> weekly;  // 0: the day of `pushTime`; 1 to 7: the first Monday to Sunday from then on
    };

    void Init() override;

    // A reminder has "id", "openTime", "pushDes", "weekly" and "offlineTime", the seconds before "openTime" at which it is due.
    void PushNotification(const LuaTable& reminder);  // the first one of an id stays
    void PushNotificationImmediately(const LuaTable& reminder, bool force);
    void RemoveNotification(std::string_view id);

    void OnPause(bool paused);
    void OnQuit();
    void NotificationMessage(const PushUnit& unit, bool force);  // with `force` also for days that are past
    void CleanNotification();                                    // withdraws all that is scheduled

    std::string GetRegId();
    bool IsUserAllowedNotification();
    void GoToNotificationSetting();
    static int64_t NextDayOfWeek(int64_t date, int weekday);

    static void Describe(TypeBuilder<NotificationPushManager>& t);

private:
    void ScheduleAll();

    std::vector<PushUnit> pushDict;
    JavaObject krPushManager;
};

}
