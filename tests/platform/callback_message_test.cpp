/*
 * Checks what the scripts and the main player get to hear when the kit sends a message. The tests
 * post JSON text to the GameManager object, or call the handlers directly, and compare the
 * recorded events with a table of expected ones. Posted messages are given a frame to arrive,
 * while the effects of direct calls are read at once. The tables cover the envelope with its
 * callback type, the answers told apart by their method, malformed input, and the commands of the
 * GM page.
 */
#include "platform_test.h"

#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "platform/kit/kr_order_info.h"
#include "platform/kit/rer_e3d_callback_message.h"

using namespace Draxen;
using KrHubSdk::RerE3dCallbackMessage;

namespace
{

class KitMessages : public PlatformTest
{
protected:
    static void Post(const char* method, std::string_view text) { HostMessages::Post("GameManager", method, text); }

    // The data is pasted in as it stands, so it must already be JSON: a text needs its own quotes,
    // and null or true go without.
    static std::string Message(std::string_view type, int code, std::string_view data)
    {
        return Format(R"({{"callbackType":"{0}","code":{1},"data":)", type, code) + std::string(data) + "}";
    }
    // Starts from a default order written out whole and changes just the status, because an order
    // with fields left out is refused, as the test of bad messages shows.
    static std::string Order(int status) { return KrHubSdk::KrOrderInfo().ToJsonData().Set("orderStatus", status).Write(); }
};

}

TEST_ALONE(KitMessages, EachTypeHasItsEffect)
{
    // Types are matched exactly. A capital O in the logout type, or the usual spelling of
    // "Addition", makes the message unknown, and it is then handed to the scripts whole.
    const std::string unknown = Message("OnLogoutDone", 0, "1"), misspelt = Message("OnAntiAdditionCall", 0, "{}");
    // An empty effect means that nothing may be heard. The code decides in some rows: logout is
    // told for 0 and 3 but not for 2, which the kit answers when nobody was logged in, and the
    // protocol is finished with 3 but not with 4 or -1. The data of a web view call is a text that
    // itself holds JSON, so it is parsed a second time.
    const std::pair<std::string, std::string> cases[] = {
        {Message("onLogoutDone", 0, R"("")"), "onSdkLogoutDone()"},
        {Message("onLogoutDone", 3, R"("")"), "onSdkLogoutDone()"},
        {Message("onLogoutDone", 2, R"("")"), ""},
        {unknown, "onSdkMsgCallback(" + unknown + ")"},
        {misspelt, "onSdkMsgCallback(" + misspelt + ")"},
        {Message("OnQueryRank", 0, "[]"), ""},
        {Message("OnLeaveSdk", 0, R"("")"), "onLeaveSdk()"},
        {Message("OnShare", 0, "true"), "onShareSuccess()"},
        {Message("OnShare", 0, "false"), ""},
        {Message("OnProtocolFinish", 3, "null"), "onSdkProtocolFinish()"},
        {Message("OnProtocolFinish", 4, "null"), ""},
        {Message("OnProtocolFinish", -1, "null"), ""},
        {Message("OnOrderCheck", 0, Order(2)), ""},
        {Message("OnOrderCheck", 0, Order(5)), "chargeOrderFailed()"},
        {Message("OnWebViewNativeCall", 0, R"("{\"action\":\"finish\"}")"), "onSdkQuestionnaireFinish()"},
        {Message("OnWebViewNativeCall", 0, R"("{}")"), ""},
        {Message("OnCreateQRCodeDone", 1, R"("p")"), "onCreateQRCodeDone(1|p)"},
        {Message("OnCodeScannerFinish", 0, R"("t")"), "onScannerFinish(0|t)"},
        {Message("OnGuestBindFail", 2, R"("m")"), "onGuestBindFail(2|m)"},
        {Message("OnTarnLive", 4, R"("{}")"), "onGetMsgFromHubsdkTarn(4|{})"},
        {Message("OnQuillonCall", 0, R"({"result":{"a":1}})"), R"(onQuillonServer({"a":1}))"},
        {Message("OnQuillonCall", 0, "{}"), ""},
        {Message("OnAntiAddtionCall", 0, R"({"methodId":"getRealnameStatus","status":2})"), "onGetAuthenticationStatus(true)"},
        {Message("OnGMBridgeJsCall", 0, R"({"methodId":"x"})"), R"(onGMBridgeExtendFuncCall({"methodId":"x"}))"},
        {Message("OnExtendFuncCall", 6, R"({"methodId":"x","result":1})"), R"(onExtendFuncCall(6|{"methodId":"x","result":1}))"},
        {Message("OnExtendFuncCall", 0, R"({"methodId":"x"})"), ""},
        {Message("OnExtendFuncCall", 0, R"({"methodId":"krVoiceInit","result":{}})"), ""},
    };
    for (const auto& [message, effect] : cases) {
        Post("OnSdkMsgCallback", message);
        EXPECT_EQ(HeardWithin(FRAME), effect) << message;
    }

    // This stands apart from the table and comes last because it quits the application.
    Post("OnSdkMsgCallback", Message("OnExitView", 0, R"("")"));
    Play(0.1);
    EXPECT_EQ(JavaHost::Count(Kit, "exit"), 1);
    EXPECT_TRUE(Application::hasQuit());
}

TEST_ALONE(KitMessages, AnswersToCommandsGoByTheirMethod)
{
    Run("kit:RegistWebViewMsgAct(hear('web'))");
    // The two location handlers receive a table, so each picks out one field to show that the
    // answer was unpacked and not passed on as text.
    Run("function dz.cmd.onGetLocation(place) hear('onGetLocation')(place.lat) end");
    Run("function dz.cmd.onGetReGEO(place) hear('onGetReGEO')(place.city) end");
    // The same answer goes through both entrances. The first four rows end alike on both; after
    // them Windows hands the whole answer to the scripts, while Android sorts it further. A
    // "regeo" without a result is silent on Android only.
    const struct {
        std::string answer, onAndroid, onWindows;  // "#" stands for the answer
    } cases[] = {
        {R"({"methodId":"genToken"})", "onRequestToken()", "onRequestToken()"},
        {R"({"methodId":"share"})", "onGMBridgeExtendFuncCall(#)", "onGMBridgeExtendFuncCall(#)"},
        {R"({"methodId":"quillonOnQuillonServer","result":1})", "onQuillonServer(1)", "onQuillonServer(1)"},
        {R"({"methodId":"krVoiceInit","result":{}})", "", ""},
        {R"({"methodId":"regeo"})", "", "onPcExtendFuncCallback(#)"},
        {R"({"methodId":"getLocation","location":{"lat":1.5}})", "onGetLocation(1.5)", "onPcExtendFuncCallback(#)"},
        {R"({"methodId":"regeo","result":{"city":"Elm"}})", "onGetReGEO(Elm)", "onPcExtendFuncCallback(#)"},
        {R"({"methodId":"krwebviewClickTips"})", "web(krwebviewClickTips)", "onPcExtendFuncCallback(#)"},
        {R"({"methodId":"showRealnameDialog","result":0})", "onGetAuthenticationStatus(false)", "onPcExtendFuncCallback(#)"},
        {R"({"methodId":"getUserTicket","result":"t"})", "onGetMsgFromHubsdkTarn(1|#)", "onPcExtendFuncCallback(#)"},
        {R"({"methodId":"other"})", "onAndroidExtendFuncCallback(#)", "onPcExtendFuncCallback(#)"},
    };
    for (const auto& [answer, onAndroid, onWindows] : cases) {
        Post("OnExtendFuncCallback", answer);
        EXPECT_EQ(HeardWithin(FRAME), Replace(onAndroid, "#", answer));
        RerE3dCallbackMessage::OnPCExtendFuncCallback(answer);
        EXPECT_EQ(Heard(), Replace(onWindows, "#", answer));
    }

    // Two unusable answers, but only one log entry between them.
    RerE3dCallbackMessage::OnPCExtendFuncCallback("");
    RerE3dCallbackMessage::OnPCExtendFuncCallback("{");
    EXPECT_EQ(log.Take("OnPCExtendFuncCallback Error"), 1);
    RerE3dCallbackMessage::onLoginFinish(2);
    // A failed check reaches the scripts as a bare event; the code and the text are not part of
    // it.
    RerE3dCallbackMessage::onCheckOrderCallback(3, "no money");
    EXPECT_EQ(Heard(), "OnLoginDone(2) chargeOrderFailed()");
    EXPECT_EQ(log.Take("用户名或密码错误"), 1);
}

TEST_ALONE(KitMessages, ABadOneIsLoggedAndTheNextArrives)
{
    // Each row breaks one expectation: text that does not parse, a missing field, a number or a
    // boolean sent as text, an order without its other fields, or broken JSON inside a text.
    const std::pair<const char*, std::string> cases[] = {
        {"OnSdkMsgCallback", "{"},
        {"OnSdkMsgCallback", R"({"callbackType":"OnLeaveSdk","code":0})"},
        {"OnSdkMsgCallback", R"({"callbackType":"OnLeaveSdk","code":"0","data":""})"},
        {"OnSdkMsgCallback", Message("OnShare", 0, R"("true")")},
        {"OnSdkMsgCallback", Message("OnOrderCheck", 0, R"({"orderId":"1"})")},
        {"OnSdkMsgCallback", Message("OnWebViewNativeCall", 0, R"("{")")},
        {"OnExtendFuncCallback", "[1"},
        {"OnExtendFuncCallback", R"({"methodId":"onRecordFinish","result":{"success":"yes"}})"},
    };
    for (const auto& [method, text] : cases) {
        Post(method, text);
        // The good message is posted right behind the bad one. Hearing exactly one event shows
        // both that the bad one did nothing and that it did not hold up the next.
        Post("OnSdkMsgCallback", Message("OnShare", 0, "true"));
        EXPECT_EQ(HeardWithin(FRAME), "onShareSuccess()") << text;
        EXPECT_EQ(log.Take(""), 1) << text;
    }
}

TEST_ALONE(KitMessages, GMCommandsCloseThePageAndReachTheMainPlayer)
{
    // Collects the calls made to the kit while a command is handled, so an empty list means that
    // the page was left open.
    const auto closings = [](std::string_view command) {
        return CallsOf(Kit, [&] { kit().callBack->OnExtendFuncCallback(command); });
    };
    // With no main player registered the command is dropped with a warning, and the page stays.
    AppFacade::entityManager->UnRegisterMainPlayer();
    EXPECT_EQ(closings(R"({"methodId":"gmQuickShop","ID":"5"})"), Texts{});
    EXPECT_EQ(log.Count(LogType::Warning, "onQuickShop is dropped"), 1);

    std::string done;
    const auto player = Make<Entites::EntityMainPlayer>(GameObject::Create("player").Get());
    player->actionGMBridgeFunc1 = [&](std::string_view name, std::string_view a) { done = Format("{0} {1}", name, a); };
    player->actionGMBridgeFunc2 = [&](std::string_view name, std::string_view a, std::string_view b) {
        done = Format("{0} {1} {2}", name, a, b);
    };
    AppFacade::entityManager->RegisterMainPlayer(player.Get());
    // A command that lacks an argument neither acts nor closes the page. The live room's type is
    // passed before its number, whatever their order in the JSON, and a numeric navId arrives as
    // text.
    const std::pair<const char*, std::string> cases[] = {
        {R"({"methodId":"InterfaceOpen","interface_no":"3","openInfo":"i"})", "onInterfaceOpen 3 i"},
        {R"({"methodId":"InterfaceOpen","interface_no":"3"})", ""},
        {R"({"methodId":"gmLiveroomOpen","liveroom_no":"n","liveroom_type":"t"})", "openLiveRoom t n"},
        {R"({"methodId":"gmQuickShop"})", ""},
        {R"({"methodId":"FriendAdd","friend_no":"8"})", "onFriendAdd 8"},
        {R"({"methodId":"gmCopathfind","navId":17})", "onAutopathfind 17"},
    };
    for (const auto& [command, action] : cases) {
        // Cleared for each row, or the action of the row before could pass for this one's.
        done.clear();
        EXPECT_EQ(closings(command), action.empty() ? Texts{} : Texts{R"(krExtendFunc({"methodId":"krDestroy"}))"}) << command;
        EXPECT_EQ(done, action);
    }
    // The timeout reaches the player but does not close the page. The trailing space comes from
    // the format, whose second argument is empty.
    EXPECT_EQ(closings(R"({"methodId":"didReachAasTimeout"})"), Texts{});
    EXPECT_EQ(done, "onReachAasTimeout ");
    AppFacade::entityManager->UnRegisterMainPlayer();
}
