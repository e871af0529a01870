#include "platform/gm_bridge.h"

#include "host/object/json.h"
#include "platform/rer_e3d.h"

namespace Draxen
{

void GMBridge::InitGMBridge()
{
    KrHubSdk::RerE3d::SetExtendFuncCallback("com.draxen.qz31.ExtentFuncCallback");
}

void GMBridge::SetRoleId(std::string_view id)
{
    KrHubSdk::RerE3d::krExtendFunc(Json::Object({{"methodId", "krSetRoleId"}, {"roleId", id}}).Write());
}

}
