#include "platform/kit/kr_order_info.h"

#include "core/text.h"
#include "host/device/log.h"
#include "host/kits/java.h"
#include "platform/kit/json_members.h"
#include "platform/kit/rer_e3d.h"

namespace KrHubSdk
{

namespace
{

/// The members that an answer may leave out, in the order in which they are written.
constexpr std::pair<const char*, std::string KrOrderInfo::*> optionalTexts[] = {
    {KrOrderInfo::SIGNATURE, &KrOrderInfo::signature},
    {KrOrderInfo::ORDER_CHANNEL, &KrOrderInfo::orderChannel},
    {KrOrderInfo::TRANSACTION_RECEIPT, &KrOrderInfo::transactionReceipt},
    {KrOrderInfo::USER_DATA, &KrOrderInfo::userData},
    {KrOrderInfo::USER_NAME, &KrOrderInfo::userName},
    {KrOrderInfo::SERVER_ID, &KrOrderInfo::serverId},
    {KrOrderInfo::UID, &KrOrderInfo::uid},
    {KrOrderInfo::AID, &KrOrderInfo::aid},
    {KrOrderInfo::JF_EXT_INFO, &KrOrderInfo::jfExtInfo},
};

template <class R = void, class... A>
R CallOrderClass(std::string_view method, const A&... args)
{
    Log::Write(LogType::Message, Format("Host callRawSdkApi{0}{1} calling...", RerE3d::SDK_JAVA_CLASS_ORDERINFO, method));
    return JavaClass(RerE3d::SDK_JAVA_CLASS_ORDERINFO).CallStatic<R>(method, args...);
}

}

std::string NameOf(OrderStatus status)
{
    constexpr const char* names[] = {"OS_PREPARING",   "OS_SDK_CHECKING", "OS_SDK_CHECK_OK", "OS_SDK_CHECK_ERR",
                                     "OS_GS_CHECKING", "OS_GS_CHECK_OK",  "OS_GS_CHECK_ERR", "OS_WRONG_PRODUCT_ID"};
    const int number = static_cast<int>(status);
    return number >= 0 && number < std::ssize(names) ? names[number] : ToText(number);
}

Json KrOrderInfo::ToJsonData() const
{
    Json json = Json::Object({{ORDER_ID, orderId},
                              {ORDER_SDK_ID, sdkOrderId},
                              {PRODUCT_ID, productId},
                              {PRODUCT_PRICE, productCurrentPrice},
                              {PRODUCT_COUNT, productCount},
                              {ORDER_DESC, orderDesc},
                              {ORDER_STATUS, static_cast<int>(orderStatus)},
                              {ORDER_ERR_REASON, orderErrReason},
                              {ORDER_ETC, orderEtc}});
    for (const auto& [key, field] : optionalTexts) json.Set(key, this->*field);
    return json;
}

KrOrderInfo KrOrderInfo::FromJsonData(const Json& json)
{
    KrOrderInfo order;
    order.orderId = json[ORDER_ID].AsText();
    order.sdkOrderId = json[ORDER_SDK_ID].AsText();
    order.productId = json[PRODUCT_ID].AsText();
    order.productCurrentPrice = static_cast<float>(ParseDouble(TextForm(json[PRODUCT_PRICE])).value_or(0));
    order.productCount = ParseMember(json, PRODUCT_COUNT, ParseInt);
    order.orderDesc = json[ORDER_DESC].AsText();
    order.orderStatus = static_cast<OrderStatus>(ParseMember(json, ORDER_STATUS, ParseInt));
    order.orderErrReason = json[ORDER_ERR_REASON].AsText();
    order.orderEtc = json[ORDER_ETC].AsText();
    for (const auto& [key, field] : optionalTexts) order.*field = OptionalText(json, key);
    return order;
}

void KrOrderInfo::regProduct(std::string_view pId, std::string_view pName, float pPrice, int eRatio)
{
    AddProduct({std::string(pId), std::string(pName), pPrice, eRatio});
    CallOrderClass("regProduct", pId, pName, pPrice, eRatio);
}

void KrOrderInfo::regProduct(std::string_view pId, std::string_view pName, float pPrice, int eRatio,
                             const KrProduct::SdkPids* sdkPids)
{
    if (!sdkPids) throw std::invalid_argument(Format("product {0} has no sdkPids", pId));
    AddProduct({std::string(pId), std::string(pName), pPrice, eRatio, *sdkPids});
    Json pids = Json::Object();
    for (const auto& [channel, pid] : *sdkPids) pids.Set(channel, pid);
    const Json product =
        Json::Object({{PRODUCT_ID, pId}, {PRODUCT_NAME, pName}, {PRICE, pPrice}, {ERATIO, eRatio}, {SDKPIDS, pids}});
    CallOrderClass("regProduct", product.Write());
}

void KrOrderInfo::AddProduct(const KrProduct& product)
{
    if (!productList.emplace(product.id, product).second)
        throw std::invalid_argument(Format("product {0} is already registered", product.id));
}

const KrProduct* KrOrderInfo::getProduct(std::string_view pId)
{
    const auto found = productList.find(pId);
    return found == productList.end() ? nullptr : &found->second;
}

bool KrOrderInfo::hasProduct(std::string_view pId)
{
    return CallOrderClass<bool>("hasProduct", pId);
}

}
