/*
 * Drives the kit manager through script lines or direct calls and compares what arrives at a Java
 * host under test control with literal texts, so member order and number form count as much as the
 * values. Answers travel the other way: they are posted as messages, frames are played, and the
 * script callbacks are then read back as one line of text. Steps within a test build on each
 * other, because Java methods, properties, the login and the log keep their state from one step to
 * the next. Moving a step can therefore change what later ones see.
 */
#include "platform_test.h"

#include "core/putil.h"
#include "host/kits/native_libraries.h"
#include "host/render/textures/texture.h"
#include "host/scene/application.h"
#include "host/scene/time.h"
#include "net/pictures/pictures.h"
#include "platform/kit/hub_sdk_config.h"
#include "platform/kit/rer_e3d.h"
#include "platform/kit/sdk_login_manager.h"

#include <thread>

using namespace Draxen;

namespace
{

// Both helpers are static, so lambdas that capture nothing can call them inside a test body.
class HubSdk : public PlatformTest
{
protected:
    /// The next logins answer with this auth JSON and code.
    static void AnswerLogin(std::string authJson, int code = 0)
    {
        // The handler runs long after this function has returned, so it holds copies of both
        // arguments. The JSON is stored before the answer is posted, so that it is already in
        // place when the login callback is handled.
        JavaHost::Define(Kit).Method("krLogin", [=] {
            KrHubSdk::RerE3d::setPropStr("KRAUTH_JSON", authJson);
            SdkPeer::Answer("OnLoginDone", code);
        });
    }

    /// The records that `step` sends, without their environment.
    template <class F>
    static Texts RecordsOf(F step)
    {
        Texts records;
        for (const std::string& call : CallsOf(Kit, step)) {
            constexpr std::string_view Start = "sendAnalyticsRecord(";
            if (!call.starts_with(Start)) continue;
            // Cuts off the call's name and its closing bracket: `sendAnalyticsRecord({"a":1})` has
            // 28 characters and the start has 20, so the 7 characters of `{"a":1}` remain.
            std::string record = call.substr(Start.size(), call.size() - Start.size() - 1);
            // The environment sits between a record's own members and its type, so
            // `{"status":0,"ip":"",...,"type":"X"}` shrinks to `{"status":0,"type":"X"}`. A record
            // without an "ip" member makes erase throw std::out_of_range, which fails the test
            // instead of passing an uncut record.
            const size_t environment = record.find(R"("ip":)");
            records.push_back(record.erase(environment, record.find(R"("type":)") - environment));
        }
        return records;
    }
};

}

TEST_ALONE(HubSdk, SetsUpTheRegionBeforeTheKitStarts)
{
    // The order is part of the check: the properties and the callback module have to be set before
    // initDL starts the kit.
    const Texts expected{"setPropStr(JF_LOG_KEY|sampleLogKey0123-sampleLogKey012)",
                         "setPropStr(JF_GAMEID|qz3hmt)",
                         "setPropStr(JF_OPEN_LOG_URL|https://log.game.example/client/sdk/open_log)",
                         "setPropStr(JF_PAY_LOG_URL|https://log.game.example/client/sdk/ff_log)",
                         "setPropInt(HUBSDK_JF_GATE|1)",
                         "setPropStr(HUBSDK_JF_GATE_URL|https://bill.game.example/qz3hmt/sdk)",
                         "setPropStr(HUBSDK_CREATEORDER_URL|https://bill.game.example/qz3hmt/sdk/create_order)",
                         "setPropStr(HUBSDK_QUERYORDER_URL|https://bill.game.example/qz3hmt/sdk/query_order)",
                         "setPropStr(HUBSDK_VKST_URL|https://analytics.game.example/)",
                         "setPropInt(ICAN_ACCOUNT_BIND_AUTO_LOGOUT|1)",
                         "setCallbackModule(GameManager)",
                         "initDL()"};
    // Init is called on a kit that counts as not started, so the flag has to be cleared first.
    HubSdkManager::isSDKInited = false;
    EXPECT_EQ(CallsOf(Kit, [] { kit().Init(); }), expected);
    EXPECT_EQ(KitCallsOf("kit:TryLogin()"), Texts{}) << "the kit hasn't answered yet";
    // The kit's answer to initDL arrives in a later frame. Until then TryLogin sends nothing, and
    // after these frames the start counts as finished.
    Play(0.1);
    EXPECT_TRUE(kit().IsInitFinished());

    // The other region's settings are applied directly, without Init. Their number and the last
    // call stand for the whole list here.
    const Texts other = CallsOf(Kit, [] { HubSdkConfigQZ31.SetSDKConfigBeforeSDKInit("GameManager"); });
    ASSERT_EQ(other.size(), 14u);
    EXPECT_EQ(other.back(), "setPropInt(CHANNEL_AUTH_MODE|1)");
}

TEST_ALONE(HubSdk, RestartLogsOutAndInWithoutStartingTheKitAgain)
{
    // Sets up two things that must not outlive the restart: a registered web view function and the
    // script global `before`.
    Run("kit:RegistWebViewMsgAct(print) before = true Draxen.CommonInterface.ChangeToGameClean()");
    // `before` turns nil once the scripts have a fresh state, and `dz.me` shows that the new
    // scripts have come far enough to have a player. Waiting for `dz.me` alone could succeed at
    // once with the old scripts.
    ASSERT_TRUE(PlayUntil("not before and dz and dz.me"));
    // The counts include what happened before the restart: one start of the kit that isn't
    // repeated, one logout, and one login on either side of it.
    EXPECT_EQ(JavaHost::Count(SdkPeer::PluginClass, "init"), 1);
    EXPECT_EQ(JavaHost::Count(Kit, "krLogout"), 1);
    EXPECT_EQ(JavaHost::Count(Kit, "krLogin"), 2);
    EXPECT_TRUE(kit().HasLogin());
    // With a registered function, OpenURL adds the member isCallBackWhenClickWebview to its
    // command. Its absence shows that the function from the old scripts is no longer held.
    const Texts opened = CallsOf(Kit, [] { kit().OpenURL("u", true, false); });
    EXPECT_EQ(opened.at(0).find("isCallBackWhenClickWebview"), std::string::npos) << "that function ended with its scripts";
}

TEST_ALONE(HubSdk, TellsTheScriptsHowALoginWent)
{
    // The frames are played inside the recorded step, because the second record is sent only when
    // the login's answer comes in.
    const auto logIn = [] {
        return RecordsOf([] {
            kit().TryLogin();
            Play(0.1);
        });
    };
    const std::string started = R"({"status":0,"type":"SDKLogin"})", failed = R"({"status":2,"type":"SDKLogin"})";

    AnswerLogin(R"({"sdkuid":"7"})");
    // Status 0 is sent when the login starts, then 1 for success or 2 for failure.
    EXPECT_EQ(logIn(), (Texts{started, R"({"status":1,"type":"SDKLogin"})"}));
    // The callback gets three parts with bars between them: the auth JSON, the guest account and
    // the account. The middle one stays empty until ORIGIN_GUEST_UID is set, as the next step
    // does.
    EXPECT_EQ(Heard(), R"(onSdkLoginDoneCallback({"sdkuid":"7"}||7@ad.kerrow.game.example) OnLoginDone(0))");

    KrHubSdk::RerE3d::setPropStr("ORIGIN_GUEST_UID", "g3");
    logIn();
    EXPECT_EQ(Heard(),
              R"(onSdkLoginDoneCallback({"sdkuid":"7"}|g3@ad.kerrow.game.example|7@ad.kerrow.game.example) OnLoginDone(0))");

    // A code other than 0 goes to the scripts unchanged, and the account callback is left out.
    AnswerLogin("{}", 5);
    EXPECT_EQ(logIn(), (Texts{started, failed}));
    EXPECT_EQ(Heard(), "OnLoginDone(5)");

    // The kit reports success here, but the JSON has no sdkuid, so the login counts as failed with
    // code 10. The log has to name the missing member without showing the JSON, which can hold a
    // session.
    AnswerLogin(R"({"session":"s3cret"})");
    EXPECT_EQ(logIn(), (Texts{started, failed}));
    EXPECT_EQ(Heard(), "OnLoginDone(10)");
    EXPECT_EQ(log.Take("s3cret"), 0);
    EXPECT_EQ(log.Take("no sdkuid"), 1);
    EXPECT_EQ(kit().GetSdkuid(), "sdkuid_error");

    // With this switch on, the answers to login, logout and genToken end in the login manager. It
    // logs one message for each of the three, the scripts hear nothing, and no success record
    // follows the start record.
    SDK::HubSdk::SdkLoginManager::Instance().EnablePreLogin = true;
    AnswerLogin(R"({"sdkuid":"7"})");
    EXPECT_EQ(logIn(), Texts{started});
    SdkPeer::Answer("onLogoutDone");
    SdkPeer::Post("OnExtendFuncCallback", Json::Object({{"methodId", "genToken"}}));
    EXPECT_EQ(HeardWithin(0.1), "");
    EXPECT_EQ(log.Count(LogType::Message, "SdkLoginManager.On"), 3);
}

TEST_ALONE(HubSdk, UnitedLoginWaitsASecond)
{
    JavaHost::Define(Kit).Method("hasFeature", [](const std::string& name) { return name == "FEATURE_NEED_UNITED_LOGIN"; });
    Time::timeScale = 0;  // a pause doesn't hold it up
    kit().TryLogin();
    // The times add up from the first try: silence at 0.5 s and at 0.9 s, then the login's result
    // by 1.2 s. A wait restarted by the second try would last until 1.5 s and fail the last of
    // these checks.
    EXPECT_EQ(HeardWithin(0.5), "");
    const int before = JavaHost::Count(Kit, "krLogin");
    kit().TryLogin();
    EXPECT_EQ(HeardWithin(0.4), "");
    EXPECT_TRUE(HeardWithin(0.3).ends_with("OnLoginDone(0)"));
    // A separate wait for the second try would end within this second and raise the count to two.
    Play(1);
    EXPECT_EQ(JavaHost::Count(Kit, "krLogin"), before + 1) << "the second try joins the first";

    // The logout comes while the wait is running, and 1.2 s is longer than that wait, so a login
    // that was still pending would show up in the count.
    kit().TryLogin();
    kit().Logout();
    Play(1.2);
    EXPECT_EQ(JavaHost::Count(Kit, "krLogin"), before + 1) << "a logout ends the wait";
}

TEST_ALONE(HubSdk, SendsRecordsWithTheirMembersInOrder)
{
    // This record is compared whole, since RecordsOf cuts the environment away. "Repair" brings no
    // members of its own, so everything before the type is environment.
    EXPECT_EQ(
        CallsOf(Kit, [] { kit().GenLog("Repair"); }),
        Texts{R"(sendAnalyticsRecord({"ip":"","ipv6":"","os_name":"Android","os_ver":"Android OS 13 ",)"
              R"("app_channel":"official","imei":"","location":"","udid":"00000000000000000000000000000000",)"
              R"("source":"kerrow_p1","project":"qz31","device_model":"Headless Phone#Handheld#ARM64#8#2400#8192#Headless",)"
              R"("app_ver":"1.0.0","mac_addr":"","network":"wifi","oaid":"getPropStr is Empty","branch":"trunk","queue":0,)"
              R"("type":"Repair"}))"});

    const Texts records = RecordsOf([] {
        // Sets the clock to 100.5 s whatever the start-up took. The records carry whole seconds,
        // cut and not rounded: 100 here, and 140 after the 40 s below.
        TimeSource::Advance(100.5 - Time::realtimeSinceStartup());
        kit().GenUpdate(0, 5);
        kit().StartLoading();
        TimeSource::Advance(40);
        kit().UpdateClientLog(3, 5);
        // Five billion doesn't fit in 32 bits, so a narrower type on the way would change the
        // written number.
        kit().GenUpdateSize(23, 5'000'000'000);
        kit().GenLog("Step", "42", 1, true);
        Run(R"(kit:GenLoad() kit:GenIdentification() kit:GenLogVKST("Free", '{"a":[1]}', true))");
        // "{" can't be parsed and "[]" isn't an object that could take a timestamp or type.
        // Neither may be sent, and each leaves one error in the log.
        Run(R"(kit:GenLogVKST("Broken", "{", false) kit:GenLogVKST("List", "[]", false))");
    });
    const std::string account = R"("headless@ad.kerrow.game.example")";
    EXPECT_EQ(
        records,
        (Texts{
            R"({"update_time":100,"use_time":0,"update_status":0,"reach_update_time":100,"type":"Update"})",
            R"({"update_time":140,"use_time":40,"update_status":3,"reach_update_time":100,"type":"Update"})",
            R"({"update_status":23,"patch_size":5000000000,"use_time":0,"update_time":0,"reach_update_time":0,"type":"Update"})",
            R"({"gbId":"42","status":1,"timestamp":140,"type":"Step"})",
            R"({"reach_game_time":140,"load_time_long":40,"account_id":)" + account + R"(,"old_accountid":)" + account +
                R"(,"auth_type_name":"native","type":"Load"})",
            R"({"reach_login_time":140,"account_id":)" + account +
                R"(,"country_code":"HK","auth_type_name":"native","type":"Identification"})",
            R"({"a":[1],"timestamp":140,"type":"Free"})"}));
    EXPECT_EQ(log.Take("GenLogVKST failed"), 2);
}

TEST_ALONE(HubSdk, SendsOrdersSharesAndCommands)
{
    // The cases run in this order on one kit. RegistWebViewMsgAct stays in force after its case,
    // so the OpenURL without a callback has to come before it. An empty list means that nothing
    // may reach the kit: a charge count of 'many' raises a script error before the first property
    // is set. LinkShare splits its text at spaces, and parts that aren't given are sent as empty
    // texts.
    const std::pair<const char*, Texts> cases[] = {
        {"kit:CheckOrder('p', 'desc', 'Ann', '7', 'u', 'a', 'ext', '9')",
         {"setPropStr(HUBSDK_EXT_INFO|ext)",
          R"(krCheckOrder({"orderId":"","sdkOrderId":"","pid":"p","productCurrentPrice":-1.0,"productCount":1,"orderDesc":"desc",)"
          R"("orderStatus":0,"orderErrReason":"","orderEtc":"","signature":"","orderChannel":"","transactionReceipt":"",)"
          R"("userData":"","userName":"Ann","serverId":"7","uid":"u","aid":"a","jfExtInfo":"ext"}))"}},
        {"kit:SetAccountInfoToSDK('{}', 4, 'u', 'token')",
         {"setPropStr(HUBSDK_LOGIN_JSON|{})", "setPropInt(IS_NEW_PLAYER|0)", "setPropInt(USERINFO_AID|4)", "setPropStr(UIN|u)"}},
        {"kit:UploadChargeInfo({rolename = 'Ann', chargeCount = '60'})",
         {"setPropInt(GAME_MONEY|60)", "setPropStr(USERINFO_NAME|Ann)", "krUpLoadUserInfo()"}},
        {"assert(not pcall(kit.UploadChargeInfo, kit, {chargeCount = 'many'}))", {}},
        {"kit:LinkShare(105, 'url title text pic')",
         {R"(krShare({"title":"title","desc":"text","text":"text","link":"url","image":"pic","type":"TYPE_LINK","shareChannel":105}))"}},
        {"kit:LinkShare(201, 'url')",
         {R"(krShare({"title":"","desc":"","text":"","link":"url","u3dshareThumb":"","type":"TYPE_LINK","shareChannel":201}))"}},
        {"kit:VideoShare(303, 'film', 'text', 'tag', '{}')",
         {R"(krShare({"text":"text","videoUrl":"film","type":"TYPE_VIDEO","shareChannel":303,"extJson":"{}"}))"}},
        {"kit:InviteShare(101, 'a', 'b')", {R"(krShare({"title":"a","text":"b","type":"TYPE_INVITE","shareChannel":101}))"}},
        {"kit:OpenURL('u', true, false)",
         {R"(krExtendFunc({"methodId":"KRWebViewOpenURL","URLString":"u","additionalUserAgent":"QZ31WebView",)"
          R"("navigationBarVisible":0,"shouldRestoreOrientation":1}))"}},
        {"kit:RegistWebViewMsgAct(print) kit:OpenURL('u', false, true)",
         {R"(krExtendFunc({"methodId":"KRWebViewOpenURL","URLString":"u","additionalUserAgent":"QZ31WebView",)"
          R"("navigationBarVisible":1,"isCallBackWhenClickWebview":1,"orientation":1,"shouldRestoreOrientation":1}))"}},
        {"kit:OpenQuestionnaire('u', '')", {"krOpenWebView(u?)"}},
        {"kit:JumpToThirdApp('i', 'a', 'p')", {R"(krExtendFunc({"methodId":"toApp","android":"a","ios":"i","package":"p"}))"}},
        {"kit:SetHUBSDKLanguage('')", {}},
        {"GMBridge.OpenWebView('r')",
         {R"(krExtendFunc({"methodId":"krSetGMProp","theme_translucent":"1"}))",
          R"(krExtendFunc({"methodId":"krOpenGMPage","refer":"r"}))"}},
        {"Draxen.AppFacade.locationManager:ReqGetLocation('2')",
         {R"(krExtendFunc({"methodId":"getLocation","tag":"lbs","serverid":"2","googleIgnoreSettings":false}))"}},
    };
    for (const auto& [script, calls] : cases) EXPECT_EQ(KitCallsOf(script), calls) << script;

    // The script's numbers for level and combat value arrive as texts. The positions 2 and 18 hold
    // only while the upload keeps its order of 20 calls.
    Texts profile = KitCallsOf("kit:UploadUserInfo({level = 12, exp = '5', combatValue = 7})");
    ASSERT_EQ(profile.size(), 20u);
    EXPECT_EQ(profile[2], "setPropStr(USERINFO_GRADE|12)");
    EXPECT_EQ(profile[18], "setPropStr(USERINFO_CAPABILITY|7)");
    // On this channel the combat value travels inside a JSON text instead, with pointValue filled
    // in as 0 when the script gives none.
    JavaHost::Define(Kit).Method("getChannel", [] { return "oppo"; });
    EXPECT_EQ(KitCallsOf("kit:UploadUserInfo({combatValue = 7})").at(18),
              R"(setPropStr(USERINFO_EXT|{"combatValue":7,"pointValue":0}))");

    // Has to stay last, since the orders above need the login that this ends.
    kit().Logout();
    EXPECT_EQ(KitCallsOf("kit:CheckOrder('p', '', '', '', '', '', '', '')"), Texts{});
}

TEST_ALONE(HubSdk, SharesAPictureOnlyWhenItWasWritten)
{
    const std::string path = Utility::PUtil::persistentDataPath() + "/imageshare.png";
    const auto share = [] { kit().ImageShare(101, *New<Texture2D>(2, 2), "a", "b", "c", "d"); };
    EXPECT_EQ(CallsOf(Kit, share), Texts{R"(krShare({"title":"a","desc":"b","text":"c","link":"d","u3dShareBitmap":")" + path +
                                         R"(","type":"TYPE_IMAGE","shareChannel":101}))"});
    // Both shares write to the same path, so a width of 3 proves that this texture replaced the 2
    // by 2 picture of the first share, even after Apply(true, true).
    const Ref<Texture2D> onDevice = New<Texture2D>(3, 2);
    onDevice->Apply(true, true);
    kit().ImageShare(101, *onDevice, "", "", "", "");
    EXPECT_EQ(Pictures::FromFile(path, "")->width(), 3);

    // A directory now stands where the picture should be written, so writing fails. The file has
    // to go first, because create_directories can't pass through a regular file, and the inner
    // directory keeps the outer one from being empty.
    std::filesystem::remove(path);
    std::filesystem::create_directories(path + "/in the way");
    EXPECT_EQ(CallsOf(Kit, share), Texts{});
    EXPECT_GT(log.Take(""), 0);
}

TEST_ALONE(HubSdk, CloudPipeCountsBytesAndAnswersOnTheMainThread)
{
    using Receiver = void (*)(const char*, int);
    Receiver receive = nullptr;
    int startResult = 7;
    // The functions capture by reference, so the test can change the start result between calls
    // and see which receiver was registered.
    NativeLibrary& pipe = NativeLibraries::Define("AliPipeClient")
                              .AcceptAll()
                              .Function("InitPipeClient", [&] { return startResult; })
                              .Function("RegisterDataCallBack", [&](Receiver receiver) { receive = receiver; });
    // A failed start hands its result back unchanged and must not register a receiver.
    EXPECT_EQ(kit().InitAliPipe(), 7);
    EXPECT_EQ(receive, nullptr);
    startResult = 0;
    ASSERT_EQ(kit().InitAliPipe(), 0);

    Run("kit:SendDataToAliPipe('云端')");
    // The length is counted in bytes: the two characters take three bytes each in UTF-8.
    EXPECT_EQ(pipe.calls.back().args.at(1).integer, 6);

    // The library may call its receiver from its own thread. After the join the three calls are
    // surely done, so the empty result below means that their data waits for the main thread's
    // next frame.
    std::thread([receive] {
        // The length limits what is read, so 3 of "abcdef" gives "abc". A null pointer or a
        // negative length gives an empty text, but the scripts are still called.
        receive("abcdef", 3);
        receive(nullptr, 3);
        receive("abc", -1);
    }).join();
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(HeardWithin(0.1), "onGetAliPipeData(abc) onGetAliPipeData() onGetAliPipeData()");

    Application::arguments = {"a", "b"};
    // The separator follows each argument, the last one included.
    EXPECT_EQ(kit().GetCommandArg(), "a$_$b$_$");
}
