// What the kit learns of the account and the role, and purchases.

#include "platform/hub_sdk_manager.h"

#include "app/const/branches.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/object/through.h"
#include "platform/kit/const_prop.h"
#include "platform/kit/kr_order_info.h"
#include "platform/kit/rer_e3d.h"
#include "script/lua_table.h"

namespace Draxen
{

using KrHubSdk::ConstProp;
using KrHubSdk::KrOrderInfo;
using KrHubSdk::RerE3d;

// Hands the kit the account, the role and the player's profile, and takes purchases to it. The kit
// reads its input from named properties, so a method here sets these on RerE3d first and then
// makes the call that acts on them. This table pairs members of the script's table with the kit
// properties they fill, and UploadUserInfo goes through it twice, once to read and once to write.
// An order needs a login. The orders that the kit has checked are kept by the kit, and are logged
// and removed from here by their ids.
static constexpr struct {
    const char *member, *property;
} roleProfile[] = {
    {"uid", ConstProp::USERINFO_UID},
    {"rolename", ConstProp::USERINFO_NAME},
    {"level", ConstProp::USERINFO_GRADE},
    {"hostId", ConstProp::USERINFO_HOSTID},
    {"hostName", ConstProp::USERINFO_HOSTNAME},
    {"typeId", ConstProp::USERINFO_ROLE_TYPE_ID},
    {"typeName", ConstProp::USERINFO_ROLE_TYPE_NAME},
    {"menpaiId", ConstProp::USERINFO_MENPAI_ID},
    {"menpaiName", ConstProp::USERINFO_MENPAI_NAME},
    {"guildName", ConstProp::USERINFO_ORG},
    {"vipLevel", ConstProp::USERINFO_VIP},
    {"money", ConstProp::USERINFO_BALANCE},
    {"regionId", ConstProp::USERINFO_REGION_ID},
    {"regionName", ConstProp::USERINFO_REGION_NAME},
    {"roleCreateTime", ConstProp::USERINFO_ROLE_CTIME},
    {"stage", ConstProp::USERINFO_STAGE},
    {"roleLvUpMTime", ConstProp::USERINFO_ROLE_LEVELMTIME},
    {"exp", ConstProp::USERINFO_EXP},
};

/// As in Lua itself, a number counts as its text.
static std::string TextOf(const LuaTable& table, std::string_view member)
{
    // The kind is tested first so that a number is turned into text here. Whatever else the member
    // holds, or its absence, is left to GetStringField.
    const Value value = table[member];
    return value.kind == Kind::Number ? ToText(value.number) : table.GetStringField(member);
}

// This stores properties and makes no call that acts on them, so the values wait for the next kit
// call that reads them.
void HubSdkManager::SetAccountInfoToSDK(std::string_view loginJson, int aid, std::string_view sdkUid,
                                        std::string_view accessToken)
{
    RerE3d::setPropStr(ConstProp::HUBSDK_LOGIN_JSON, loginJson);
    RerE3d::setPropInt(ConstProp::IS_NEW_PLAYER, 0);
    RerE3d::setPropInt(ConstProp::USERINFO_AID, aid);
    RerE3d::setPropStr(ConstProp::UID, sdkUid);
    // One channel gets the access token as its session. For the others the session property is
    // left as it is.
    if (GetChannel() == "coolpad_sdk") RerE3d::setPropStr(ConstProp::SESSION, accessToken);
}

void HubSdkManager::SetRoleInfoToSDK(std::string_view roleUID, int hostId)
{
    RerE3d::setPropStr(ConstProp::USERINFO_UID, roleUID);
    RerE3d::setPropInt(ConstProp::USERINFO_HOSTID, hostId);
    // The report comes last, so that the kit already holds the role's id and host when it hears
    // that the game login succeeded.
    RerE3d::krGameLoginSuccess();
}

void HubSdkManager::UploadUserInfo(const LuaTable& infoTable)
{
    std::vector<std::string> values;  // all are read first: a bad one must not leave half a profile
    for (const auto& entry : roleProfile) values.push_back(TextOf(infoTable, entry.member));
    // Also read before the first write. A table without this member counts as 0.
    const int combatValue = infoTable.RawGetInt("combatValue", 0);

    // Both lists have the same order: values[0] was read from "uid" and goes to USERINFO_UID,
    // values[1] from "rolename" to USERINFO_NAME. A new row in the table needs no change here.
    for (size_t i = 0; i < values.size(); ++i) RerE3d::setPropStr(roleProfile[i].property, values[i]);
    // This channel takes the combat value inside a JSON object, beside a pointValue of 0, and the
    // others take it as plain text. For 5200 that is {"combatValue":5200,"pointValue":0} or
    // "5200".
    if (GetChannel() == GameConst::APP_CHANNEL_OPPO)
        RerE3d::setPropStr(ConstProp::USERINFO_EXT, Json::Object({{"combatValue", combatValue}, {"pointValue", 0}}).Write());
    else
        RerE3d::setPropStr(ConstProp::USERINFO_CAPABILITY, ToText(combatValue));
    // The upload has no arguments, so it depends on all the properties being written by now.
    RerE3d::krUpLoadUserInfo();
}

// Uses the same upload as UploadUserInfo but sets just the money and the name. The other profile
// properties are not touched.
void HubSdkManager::UploadChargeInfo(const LuaTable& infoTable)
{
    const std::string roleName = TextOf(infoTable, "rolename");
    const std::optional<int> chargeCount = ParseInt(TextOf(infoTable, "chargeCount"));
    // Thrown before either property is written, so a bad count changes nothing in the kit.
    if (!chargeCount) throw std::invalid_argument("UploadChargeInfo: chargeCount is no integer");
    RerE3d::setPropInt(ConstProp::GAME_MONEY, *chargeCount);
    RerE3d::setPropStr(ConstProp::USERINFO_NAME, roleName);
    RerE3d::krUpLoadUserInfo();
}

void HubSdkManager::CheckOrder(std::string_view productId, std::string_view orderDesc, std::string_view userName,
                               std::string_view serverId, std::string_view uid, std::string_view aid, std::string_view jfExtInfo,
                               std::string_view lv)
{
    if (!HasLogin()) return GameLog::DevError("hubSDK 没有登录hubSDK 无法生成订单");
    KrOrderInfo order;
    order.productId = productId;
    order.orderDesc = orderDesc;
    order.userName = userName;
    order.serverId = serverId;
    order.uid = uid;
    order.aid = aid;
    order.jfExtInfo = jfExtInfo;
    GameLog::Debug("hubSDK 生成订单的信息: {0}", order.ToJsonData().Write());
    // The extra information goes to the kit twice, in the order and as a property. The property
    // has to be in place before the order is handed over.
    RerE3d::setPropStr(ConstProp::HUBSDK_EXT_INFO, jfExtInfo);
    RerE3d::krCheckOrder(order);
}

void HubSdkManager::FinishedOrders()
{
    std::string lines;
    for (const KrOrderInfo& order : RerE3d::getCheckedOrders())
        lines += Format("OrderId:{0}\nreciecpt:{1}\n", order.orderId, order.transactionReceipt);
    GameLog::Debug("finishedOrders: {0}", lines);
}

// Takes out, by its id, each order that FinishedOrders would log.
void HubSdkManager::ClearOrdersList()
{
    for (const KrOrderInfo& order : RerE3d::getCheckedOrders()) RerE3d::removeCheckedOrders(order.orderId);
}

// Callers by name depend on these strings, so a renamed method must keep its text here.
void HubSdkManager::DescribeAccount(TypeBuilder<HubSdkManager>& t)
{
    t.Method("SetAccountInfoToSDK", &HubSdkManager::SetAccountInfoToSDK);
    t.Method("SetRoleInfoToSDK", &HubSdkManager::SetRoleInfoToSDK);
    t.Method("UploadUserInfo", &HubSdkManager::UploadUserInfo);
    t.Method("UploadChargeInfo", &HubSdkManager::UploadChargeInfo);
    t.Method("CheckOrder", &HubSdkManager::CheckOrder);
    // Binds the name straight to the kit's function, without a method of this class in between.
    t.Method("RavexSetOptionBool", Through<HubSdkManager, &RerE3d::RavexSetOptionBool>());
}

}
