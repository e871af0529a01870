/*
 * Checks the commands from three sides: script lines that must arrive at the kit, static functions
 * of the kit's wrapper called directly, and callbacks invoked as if a library had reported. The
 * first two compare the exact call text, the third looks at what the scripts hear and what is
 * logged. Properties set by an earlier step stay readable for later ones in the same test.
 */
#include "platform_test.h"

#include "host/scene/game_object.h"
#include "platform/kit/hw_interface.h"
#include "platform/kit/kr_order_info.h"
#include "platform/kit/rer_e3d.h"
#include "platform/kit/rer_e3d_callback_message.h"
#include "platform/kit/sdk_call_back_to_lua.h"
#include "platform/kit/social_records.h"

using namespace Draxen;
using KrHubSdk::RerE3dCallbackMessage;
using KrHubSdk::RerE3dImpl;

using KitCommands = PlatformTest;

TEST_ALONE(KitCommands, OfTheScriptsReachTheKit)
{
    const auto command = [](const char* json) { return Texts{Format("krExtendFunc({0})", json)}; };
    // N is set to 5 in this table and read back near the end of the test. The eight commands of
    // the last entry are accepted from scripts but must send nothing, even though the wrapper
    // itself has a krShowCompactView that does.
    const std::pair<const char*, Texts> cases[] = {
        {"kit:SwitchAccount()", {"krSwitchAccount()"}},
        {"kit:GuestBind()", {"krGuestBind()"}},
        {"kit:OpenManager()", {"krOpenManager()"}},
        {"kit:IsDarenUpdated()", {"krIsDarenUpdated()"}},
        {"kit:SetCompactUrl('u')", {"setPropStr(COMPACT_URL|u)"}},
        {"kit:SetPropInt('N', 5)", {"setPropInt(N|5)"}},
        {"kit:HideWebView()", command(R"({"methodId":"KRWebViewControl","action":"hidden"})")},
        {"kit:FinishJfKrauth()", command(R"({"methodId":"finishJfKrauth","isJfKrauth":true})")},
        {"kit:QexChannelAuthResult('t', 3)", command(R"({"methodId":"qexChannelAuthResult","token":"t","code":3})")},
        {"GMBridge.SetToken('t')", command(R"({"methodId":"krSetGenTokenResponse","response":"t"})")},
        {"kit:SetTestBillUrl()",
         {"setPropStr(HUBSDK_JF_GATE_URL|https://test-bill.game.example/qz3hmt/sdk)",
          "setPropStr(HUBSDK_CREATEORDER_URL|https://test-bill.game.example/qz3hmt/sdk/create_order)",
          "setPropStr(HUBSDK_QUERYORDER_URL|https://test-bill.game.example/qz3hmt/sdk/query_order)"}},
        {"kit:StartAntiAddictionTime() kit:StopAntiAddictionTime() kit:ShowAntiAddictionWindow() kit:ShowAuthenticationWindow() "
         "kit:ShowCompactView(true) kit:TrackEvent('e', '{}') kit:RavexSetOptionBool('k', true) kit:SetProp('p', 1)",
         {}},
    };
    for (const auto& [script, calls] : cases) EXPECT_EQ(KitCallsOf(script), calls) << script;
    // The form with bytes goes to the plugin class and not to the kit's class, so it is looked for
    // there.
    EXPECT_EQ(CallsOf(SdkPeer::PluginClass, [] { Run("kit:KrExtendFunc('{}', 'bytes')"); }), Texts{"krExtendFunc({}|bytes)"});

    // Compares just the 14 characters of the prefix; the rest of the version is left open.
    EXPECT_EQ(Lua<std::string>("kit:GetEngineVersion()").substr(0, 14), "trunk_android_");
    // The booleans need tostring, because table.concat takes only texts and numbers. N gives the
    // stored 5 and not the default, while M was never set and gives the default 7.
    EXPECT_EQ(
        Lua<std::string>("table.concat({kit:GetSDKVersion(), kit:GetAuthType(), kit:GetPropInt('N', 7), "
                         "kit:GetPropInt('M', 7), tostring(kit:HasPlatform('Weixin')), tostring(kit:HasNotification())}, ' ')"),
        "1.0.0 1 5 7 false false");
}

TEST_ALONE(KitCommands, WithoutACallerInTheGameKeepTheirForm)
{
    using E = RerE3dImpl;
    const KrHubSdk::KrOrderInfo order;
    // std::function is needed because the krConsume entry captures the order, which a plain
    // function pointer can't do. The fourth argument of krCheckOrder is dropped from the call, and
    // krShareLink fills in its own title and texts.
    const std::pair<std::function<void()>, std::string> cases[] = {
        {[] { E::setDebugMode(true); }, "setDebugMode(true)"},
        {[] { E::handleOnPause(); }, "handleOnPause()"},
        {[] { E::handleOnResume(); }, "handleOnResume()"},
        {[] { E::resetCommonProp(); }, "resetCommonProp()"},
        {[] { E::setUserInfo("p", "v"); }, "setUserInfo(p|v)"},
        {[] { E::krDoSdkRealNameRegister(); }, "krDoSdkRealNameRegister()"},
        {[] { E::krAntiAddiction("t"); }, "krAntiAddiction(t)"},
        {[] { E::krQueryMyAccount(); }, "krQueryMyAccount()"},
        {[] { E::krQueryFriendList(); }, "krQueryFriendList()"},
        {[] { E::krQueryAvailablesInvitees(); }, "krQueryAvailablesInvitees()"},
        {[] { E::krApplyFriend("a"); }, "krApplyFriend(a)"},
        {[] { E::krQueryRank({.queryRankType = "t", .queryRankScope = "s"}); },
         R"(krQueryRank({"queryRankType":"t","queryRankScope":"s"}))"},
        {[] { E::krUpdateRank("t", 1.5); }, "krUpdateRank(t|1.5)"},
        {[] { E::krCheckOrder("p", "o", "e", "unused"); }, "krCheckOrder(p|o|e)"},
        {[&] { E::krConsume(order); }, "krConsume(" + order.ToJsonData().Write() + ")"},
        {[] { E::krShare({}); }, "krShare(" + KrHubSdk::ShareInfo().ToJsonData().Write() + ")"},
        {[] { E::krShareLink(100, "l"); },
         R"(krShare({"title":"test title","desc":"test desc","text":"test text","link":"l","type":"TYPE_LINK","shareChannel":100}))"},
        {[] { E::krSetFloatBtnVisible(false); }, "krSetFloatBtnVisible(false)"},
        {[] { E::krShowDaren(); }, "krShowDaren()"},
        {[] { E::krShowCompactView(true); }, "krShowCompactView(true)"},
        {[] { E::krShowWeb("u"); }, "krShowWeb(u)"},
        {[] { E::krOpenPauseView(); }, "krOpenPauseView()"},
        {[] { E::krGetAnnouncementInfo(); }, "krGetAnnouncementInfo()"},
        {[] { E::krCollectEvent("e"); }, "krCollectEvent(e)"},
    };
    // A list with a single text also fails when a command sends a second call.
    for (const auto& [command, call] : cases) EXPECT_EQ(CallsOf(Kit, command), Texts{call});
    EXPECT_EQ(CallsOf(SdkPeer::PluginClass, [] { E::krOpenGMView("u"); }), Texts{"krOpenGMView(u)"});
    EXPECT_TRUE(E::getCheckedOrders().empty());
    // The joined text is empty only if each of the four getters returns an empty text.
    EXPECT_EQ(E::getPayChannel() + E::getPayChannelByPid("p") + E::getChannelByImsi() + E::getUserInfo("p"), "");
}

TEST_ALONE(KitCommands, TheExitViewIsTheKitsWhereItHasOne)
{
    // The name is compared, so other features stay off and can't be what brings up the kit's view.
    JavaHost::Define(Kit).Method("hasFeature", [](const std::string& name) { return name == "FEATURE_EXIT_VIEW"; });
    HubSdkManager::useSdk = true;
    EXPECT_EQ(KitCallsOf("kit:OpenExitView()"), Texts{"krOpenExitView()"});
}

TEST_ALONE(KitCommands, OtherLibrariesReportToTheSameHandlers)
{
    RerE3dCallbackMessage::onInitFinshed(1);
    // The text is Chinese for "hubsdk initialisation failed on PC", and the logout line below is
    // matched by its text in the same way.
    EXPECT_EQ(log.Count(LogType::Warning, "pc版hubsdk初始化失败"), 1);
    // Of the five codes, two reach the scripts and four leave this line in the log. The checks
    // hold these totals, not which code did what.
    for (const int code : {0, 1, 2, 3, 9}) RerE3dCallbackMessage::onLogoutFinish(code);
    EXPECT_EQ(Heard(), "onSdkLogoutDone() onSdkLogoutDone()");
    EXPECT_EQ(log.Take("pc版hubsdk登出回调"), 4);

    // The text "seven" arrives under two message names, but just one error may be logged, so a
    // text that isn't a number is no fault in itself.
    SDK::HWInterface::OnHWMessage("submitUpdateResult", "7");
    SDK::HWInterface::OnHWMessage("submitUpdateResult", "seven");
    SDK::HWInterface::OnHWMessage("other", "seven");
    EXPECT_EQ(log.Count(LogType::Message, "HWInterface.OnHWMessage submitUpdateResult 7"), 1);
    EXPECT_EQ(log.Take("HWInterface.OnHWMessage error"), 1);

    // Keeps an existing dz.global and replaces only its SdkAdapter, whose onLoginDone is then
    // heard as "adapter".
    Run("dz.global = dz.global or {} dz.global.SdkAdapter = {onLoginDone = hear('adapter')}");
    // Messages find their receiver by the object's name, so the object and its component must
    // exist before the post. The delivery comes with the next frame.
    GameObject::Create("Adapter")->AddComponent<SdkCallBackToLua>();
    HostMessages::Post("Adapter", "OnLoginDone", "{}");
    EXPECT_EQ(HeardWithin(FRAME), "adapter({})");
}

TEST_ALONE(KitCommands, ListsOfAccountsAreOnlyLogged)
{
    const Json accounts = Json::Parse(
        R"([{"accountId":"a7","idType":"","nickname":"","icon":"","inGame":true,"rankScore":1,"rank":2,"remark":""}])");
    // The three lists each log the account once, which makes the count 3. None of the five
    // callbacks may reach the scripts.
    RerE3dCallbackMessage::OnQueryFriendList(0, accounts);
    RerE3dCallbackMessage::OnQueryAvailablesInvitees(0, accounts);
    RerE3dCallbackMessage::OnQueryRank(0, accounts);
    RerE3dCallbackMessage::OnApplyFriend(0, true);
    RerE3dCallbackMessage::OnReceivedNotification(0, true);
    EXPECT_EQ(log.Count(LogType::Message, R"("accountId":"a7")"), 3);
    EXPECT_EQ(Heard(), "");
}
