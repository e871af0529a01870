#include "platform/device/notification_push_manager.h"

#include "core/date.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "script/lua_table.h"

namespace Draxen::Manager
{

namespace
{

constexpr int DaysPerWeek = 7;
constexpr int DefaultOfflineTime = 300;  // seconds

NotificationPushManager::PushUnit ReadReminder(const LuaTable& reminder)
{
    NotificationPushManager::PushUnit unit;
    unit.id = reminder.GetStringField("id");
    unit.pushContent = reminder.GetStringField("pushDes");
    const std::optional<int64_t> openTime = ParseDate(reminder.GetStringField("openTime"));
    if (!openTime) throw std::invalid_argument(Format("the openTime of reminder {0} is no date", unit.id));
    unit.pushTime = *openTime - reminder.RawGetInt("offlineTime", DefaultOfflineTime) * Clock::TicksPerSecond;
    if (const Held<LuaTable> weekly = reminder.GetTable("weekly")) {
        for (const Value& day : weekly->ToArray()) unit.weekly.push_back(day.As<int>());
    }
    if (std::ranges::any_of(unit.weekly, [](int day) { return day < 0 || day > DaysPerWeek; }))
        throw std::invalid_argument(Format("the weekdays of reminder {0} must be 0 to 7", unit.id));
    return unit;
}

}

void NotificationPushManager::Init()
{
    krPushManager = JavaObject("com.draxen.qz31.krpush.KrPushManager");
    CleanNotification();
    pushDict.clear();
}

void NotificationPushManager::PushNotification(const LuaTable& reminder)
{
    PushUnit unit = ReadReminder(reminder);
    if (std::ranges::count(pushDict, unit.id, &PushUnit::id) == 0) pushDict.push_back(std::move(unit));
}

void NotificationPushManager::PushNotificationImmediately(const LuaTable& reminder, bool force)
{
    const PushUnit unit = ReadReminder(reminder);
    RemoveNotification(unit.id);
    NotificationMessage(unit, force);
}

void NotificationPushManager::RemoveNotification(std::string_view id)
{
    std::erase_if(pushDict, [id](const PushUnit& unit) { return unit.id == id; });
}

void NotificationPushManager::OnPause(bool paused)
{
    if (paused)
        ScheduleAll();
    else
        CleanNotification();
}

void NotificationPushManager::OnQuit()
{
    CleanNotification();
    ScheduleAll();
}

void NotificationPushManager::ScheduleAll()
{
    for (const PushUnit& unit : pushDict) NotificationMessage(unit, false);
}

void NotificationPushManager::NotificationMessage(const PushUnit& unit, bool force)
{
    for (const int weekday : unit.weekly) {
        const int64_t time = NextDayOfWeek(unit.pushTime, weekday);
        if (!force && time <= Clock::Now()) continue;
        const DateParts due = SplitDate(time);
        krPushManager.CallStatic("doLocalNotification", Format("{0}_{1}", unit.id, weekday), "", unit.pushContent, due.year,
                                 due.month - 1, due.day, due.hour, due.minute, due.second);
    }
}

int64_t NotificationPushManager::NextDayOfWeek(int64_t date, int weekday)
{
    if (weekday == 0) return date;
    constexpr int64_t TicksPerDay = 24 * 3600 * Clock::TicksPerSecond;
    return date + (weekday - SplitDate(date).weekday + DaysPerWeek) % DaysPerWeek * TicksPerDay;
}

void NotificationPushManager::CleanNotification()
{
    krPushManager.CallStatic("CleanNotification");
}

std::string NotificationPushManager::GetRegId()
{
    return krPushManager.CallStatic<std::string>("getDevId");
}

bool NotificationPushManager::IsUserAllowedNotification()
{
    return krPushManager.CallStatic<bool>("checkPermission");
}

void NotificationPushManager::GoToNotificationSetting()
{
    krPushManager.CallStatic("goToNotificationSetting");
}

void NotificationPushManager::Describe(TypeBuilder<NotificationPushManager>& t)
{
    t.Name("Draxen.Manager.NotificationPushManager").Base<DZ::Core::BaseManager>();
    t.Method("GetRegId", &NotificationPushManager::GetRegId);
    t.Method("IsUserAllowedNotification", &NotificationPushManager::IsUserAllowedNotification);
    t.Method("PushNotification", &NotificationPushManager::PushNotification);
    t.Method("RemoveNotification", &NotificationPushManager::RemoveNotification);
}

static const Registered<NotificationPushManager> registered;

}
