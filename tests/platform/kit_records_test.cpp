/*
 * Checks how the kit's records turn into JSON and back, and how C++ values are boxed as Java
 * objects, without the scripts or a running game. Most checks compare the written JSON as text, so
 * the order of members is fixed too. Products stay registered after a successful call, which is
 * why the refused calls are checked around it.
 */
#include "host/object/json.h"
#include "platform/kit/java_values.h"
#include "platform/kit/kr_order_info.h"
#include "platform/kit/social_records.h"
#include "support/captured_log.h"

#include <gtest/gtest.h>

using namespace KrHubSdk;

TEST(KrOrderInfo, ReadsNumbersInEitherFormAndNeedsItsMainMembers)
{
    // A price that isn't a number is read as 0, while a count may be a number in a text. The
    // status 9 has no name and is shown as its number.
    const Json minimal =
        Json::Parse(R"({"orderId":"o","sdkOrderId":"s","pid":"p","productCurrentPrice":"abc","productCount":"2",)"
                    R"("orderDesc":"d","orderStatus":9,"orderErrReason":"r","orderEtc":"e"})");
    KrOrderInfo order = KrOrderInfo::FromJsonData(minimal);
    EXPECT_EQ(order.productCurrentPrice, 0);
    EXPECT_EQ(order.productCount, 2);
    EXPECT_EQ(NameOf(order.orderStatus), "9");

    // 0.1f has no exact binary form, so it shows whether writing and reading a float keeps its
    // value.
    order.productCurrentPrice = 0.1f;
    order.jfExtInfo = "x";
    EXPECT_EQ(KrOrderInfo::FromJsonData(order.ToJsonData()).ToJsonData().Write(), order.ToJsonData().Write());

    // Each fault changes one member in a fresh copy. Unlike the price, a count of "two" is
    // refused; uid may be absent, as above, but must not be a number.
    const Json::Member faults[] = {{"orderEtc", nullptr}, {"productCount", "two"}, {"uid", 5}};
    for (const auto& [key, value] : faults)
        EXPECT_THROW(KrOrderInfo::FromJsonData(Json(minimal).Set(key, value)), JsonError) << key;
}

TEST(KrOrderInfo, RegistersAProductOnce)
{
    const CapturedLog log;
    const KrProduct::SdkPids pids{{"shop", "g60"}};
    // Without the shops' ids the call is refused before anything is stored, so the name is still
    // free for the next call.
    EXPECT_THROW(KrOrderInfo::regProduct("gems", "Gems", 1.5f, 10, nullptr), std::invalid_argument);
    EXPECT_EQ(KrOrderInfo::getProduct("gems"), nullptr);

    KrOrderInfo::regProduct("gems", "Gems", 1.5f, 10, &pids);
    EXPECT_EQ(JavaHost::calls().back().args.at(0).AsText(),
              R"({"pid":"gems","productName":"Gems","productPrice":1.5,"eRatio":10,"sdkPids":{"shop":"g60"}})");
    // The refused call must leave the first product as it was and not reach Java, so the count
    // stays at 1.
    EXPECT_THROW(KrOrderInfo::regProduct("gems", "Other", 2, 10), std::invalid_argument);
    EXPECT_EQ(KrOrderInfo::getProduct("gems")->name, "Gems");
    EXPECT_EQ(JavaHost::Count("com.kerrow.krhubsdk.base.OrderInfo", "regProduct"), 1);
}

TEST(SocialRecords, KeepTheKitsLayout)
{
    // "TRUE" and "1.5" come as texts and are written back as a boolean and a number. The rank
    // needs more than 32 bits, and remark is not written back.
    const auto accounts = AccountInfo::ListFromJsonData(Json::Parse(
        R"([{"accountId":"a","idType":"t","nickname":"n","icon":"i","inGame":"TRUE","rankScore":"1.5","rank":5000000000,"remark":"r"}])"));
    EXPECT_EQ(accounts.at(0).toJsonData().Write(),
              R"({"accountId":"a","idType":"t","nickname":"n","icon":"i","inGame":true,"rankScore":1.5,"rank":5000000000})");

    // The list of users is written as a text that itself holds JSON, hence the escaped quotes, and
    // not as a nested array.
    const ShareInfo share{.shareType = ShareInfo::TYPE_LINK, .toUserList = {"a", "b"}, .shareChannel = 101};
    EXPECT_EQ(share.ToJsonData().Write(),
              R"({"toUser":"","title":"","desc":"","image":"","text":"","link":"","toUserList":"[\"a\",\"b\"]",)"
              R"("u3dshareThumb":"","u3dShareBitmap":"","scope":"","type":"TYPE_LINK","shareChannel":101})");
}

TEST(JavaValues, BoxEachValueByItsType)
{
    // Java's Array.get wraps an element of a primitive array in its box type, so a byte read from
    // a byte array comes back as java.lang.Byte.
    const auto itemOf = [](const JavaObject& array, int index) {
        return JavaClass("java.lang.reflect.Array").CallStatic<JavaObject>("get", array, index);
    };
    const JavaObject array = JavaValues::ConvertArgsToJavaObject({int64_t(1), 2.0f, std::vector<uint8_t>{7, 8}});
    EXPECT_EQ(itemOf(array, 0).instance->type->name, "java.lang.Long");
    EXPECT_EQ(itemOf(array, 1).instance->type->name, "java.lang.Float");
    EXPECT_EQ(itemOf(itemOf(array, 2), 1).instance->type->name, "java.lang.Byte");
    EXPECT_EQ(itemOf(itemOf(array, 2), 1).Get<int>("value"), 8);

    // A null among the values makes the whole result empty instead of leaving a gap, and a plain
    // number isn't taken for an array.
    EXPECT_FALSE(JavaValues::ConvertArgsToJavaObject({1, nullptr}));
    EXPECT_FALSE(JavaValues::getAndroidArrObj(1));
}
