#include "platform/device/location_manager.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/object/json_fields.h"
#include "platform/device/user_permission_manager.h"
#include "platform/kit/rer_e3d.h"

namespace Draxen::Manager
{

namespace
{

void Request(std::string_view methodId, std::string_view serverId)
{
    KrHubSdk::RerE3d::krExtendFunc(
        Json::Object({{"methodId", methodId}, {"tag", "lbs"}, {"serverid", serverId}, {"googleIgnoreSettings", false}}).Write());
}

template <class Record>
void TellScripts(std::string_view function, const Json& fields)
{
    const Held<Record> record = Make<Record>();
    JsonFields::Read(fields, TypeOf<Record>(), record.Get());
    AppFacade::instance().CallLuaFunc(function, record);
}

}

void LocationManager::CheckLbsAuthorization()
{
    AppFacade::userPermissionManager->RequestPermission(UserPermissionManager::PermissionKey::Location, true, true);
}

void LocationManager::OnCheckLbsAuthorization(bool isAllowed)
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onLbsAuthorizationStatus", isAllowed);
}

void LocationManager::ReqGetLocation(std::string_view serverId)
{
    Request("getLocation", serverId);
}

void LocationManager::ReqGetReGEO(std::string_view serverId)
{
    Request("regeo", serverId);
}

void LocationManager::OnReqLocationCallback(const Json& answer)
{
    TellScripts<LocationInfo>("dz.cmd.onGetLocation", answer["location"]);
}

void LocationManager::OnReqReGEOCallback(const Json& answer)
{
    TellScripts<ReGEOInfo>("dz.cmd.onGetReGEO", answer["result"]);
}

void LocationManager::LocationInfo::Describe(TypeBuilder<LocationInfo>& t)
{
    t.Name("Draxen.Manager.LocationManager.LocationInfo").Base<Shared>();
    t.Saved("lat", &LocationInfo::lat);
    t.Saved("log", &LocationInfo::log);
}

void LocationManager::ReGEOInfo::Describe(TypeBuilder<ReGEOInfo>& t)
{
    t.Name("Draxen.Manager.LocationManager.ReGEOInfo").Base<Shared>();
    t.Saved("adCode", &ReGEOInfo::adCode);
    t.Saved("city", &ReGEOInfo::city);
    t.Saved("cityCode", &ReGEOInfo::cityCode);
    t.Saved("country", &ReGEOInfo::country);
    t.Saved("district", &ReGEOInfo::district);
    t.Saved("province", &ReGEOInfo::province);
}

void LocationManager::Describe(TypeBuilder<LocationManager>& t)
{
    t.Name("Draxen.Manager.LocationManager").Base<DZ::Core::BaseManager>();
    t.Method("CheckLbsAuthorization", &LocationManager::CheckLbsAuthorization);
    t.Method("ReqGetLocation", &LocationManager::ReqGetLocation);
    t.Method("ReqGetReGEO", &LocationManager::ReqGetReGEO);
}

static const Registered<LocationManager, LocationManager::LocationInfo, LocationManager::ReGEOInfo> registered;

}
