#pragma once

#include "core/names.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace KrHubSdk
{

enum class OrderStatus : int {
    OS_PREPARING,
    OS_SDK_CHECKING,
    OS_SDK_CHECK_OK,
    OS_SDK_CHECK_ERR,
    OS_GS_CHECKING,
    OS_GS_CHECK_OK,
    OS_GS_CHECK_ERR,
    OS_WRONG_PRODUCT_ID
};

std::string NameOf(OrderStatus status);  // the number for an unknown one

/// Something that can be bought.
struct KrProduct {
    using SdkPids = std::map<std::string, std::string>;  // its ids in the channels' shops

    std::string id, name;
    float price = 0;
    int eRatio = 0;
    std::optional<SdkPids> sdkPids;
    std::string payChannel;
};

struct Payment {
    bool success = false;
    std::string order_id, error_msg;
};

/// One purchase, as it travels to the kit and back.
struct KrOrderInfo {
    static constexpr char ORDER_ID[] = "orderId", ORDER_SDK_ID[] = "sdkOrderId", PRODUCT_ID[] = "pid";
    static constexpr char PRODUCT_NAME[] = "productName", PRICE[] = "productPrice", ERATIO[] = "eRatio", SDKPIDS[] = "sdkPids";
    static constexpr char PRODUCT_PRICE[] = "productCurrentPrice", PRODUCT_COUNT[] = "productCount";
    static constexpr char ORDER_DESC[] = "orderDesc", ORDER_STATUS[] = "orderStatus", ORDER_ERR_REASON[] = "orderErrReason";
    static constexpr char ORDER_ETC[] = "orderEtc", SIGNATURE[] = "signature", ORDER_CHANNEL[] = "orderChannel";
    static constexpr char USER_DATA[] = "userData", TRANSACTION_RECEIPT[] = "transactionReceipt";
    static constexpr char UID[] = "uid", AID[] = "aid", SERVER_ID[] = "serverId", USER_NAME[] = "userName";
    static constexpr char JF_EXT_INFO[] = "jfExtInfo", HUBSDK_JF_EXT_CID[] = "hubsdkJfExtCid";

    std::string orderId, sdkOrderId, productId;
    float productCurrentPrice = -1;
    int productCount = 1;
    std::string orderDesc;
    OrderStatus orderStatus = OrderStatus::OS_PREPARING;
    std::string orderErrReason, orderEtc;
    std::string signature, orderChannel, transactionReceipt, userData, userName, serverId, uid, aid, jfExtInfo;
    std::string hubsdkJfExtCid;  // not part of the JSON

    Json ToJsonData() const;
    static KrOrderInfo FromJsonData(const Json& json);  // throws `JsonError`

    // These throw `std::invalid_argument` for an id that is registered already, and for null `sdkPids`.
    static void regProduct(std::string_view pId, std::string_view pName, float pPrice, int eRatio);
    static void regProduct(std::string_view pId, std::string_view pName, float pPrice, int eRatio,
                           const KrProduct::SdkPids* sdkPids);
    static const KrProduct* getProduct(std::string_view pId);  // null for an unknown one
    static bool hasProduct(std::string_view pId);              // asks the kit

private:
    static void AddProduct(const KrProduct& product);

    static inline std::map<std::string, KrProduct, std::less<>> productList;
};

}
