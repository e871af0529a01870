/*
 * Exercises the services around the device: reminders, web pages, haptics, word review, error
 * reports, cloud play and scene hints. A test acts through a script or a direct call, then looks
 * at what reached the pretended Java classes, native library or network, or at the events the
 * scripts heard. Script globals such as push, web and haptics are set by one call and used by
 * later ones in the same test, so the order within a test matters. The crash reporter's settings
 * must exist before start-up, so its tests use a fixture that boots late.
 */
#include "platform_test.h"

#include "app/const/services.h"
#include "core/date.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "host/codecs/crypto.h"
#include "host/device/screen_info.h"
#include "host/device/system_info.h"
#include "host/device/web_view.h"
#include "host/kits/native_libraries.h"
#include "host/net/http_client.h"
#include "host/render/textures/texture.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "platform/device/acc_kit_manager.h"
#include "platform/device/cloud_game_helper.h"
#include "platform/device/location_manager.h"
#include "platform/device/notification_push_manager.h"
#include "platform/device/sdk_device_info.h"
#include "platform/device/uni_web_manager.h"
#include "platform/device/vibrate_manager.h"
#include "platform/reporting/crash_warden.h"
#include "platform/reporting/warden_4cs.h"
#include "platform/review/rod_adu.h"
#include "script/lua_table.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"

using namespace Draxen;
using Manager::CloudGameHelper;
using Utility::FileUtil;

using Device = PlatformTest;

TEST(Dates, AreReadInTheUsualForms)
{
    // With the year first, dashes and slashes both work and single digits are allowed. With the
    // year last, the month comes before the day, so 5/6/2024 is the sixth of May. Twelve in the
    // morning is hour 0. 29 February passes in the leap year 2024 and fails in 2023, and hour 24
    // is refused.
    const std::pair<const char*, const char*> cases[] = {
        {"2024-05-06 20:00:00", "2024-05-06 20:00:00"},
        {" 2024/5/6 ", "2024-05-06 00:00:00"},
        {"2024-02-29T7:05", "2024-02-29 07:05:00"},
        {"5/6/2024 8:00:30 PM", "2024-05-06 20:00:30"},
        {"5/6/2024 12:10 am", "2024-05-06 00:10:00"},
        {"2023-02-29", "none"},
        {"2024-05-06 24:00", "none"},
        {"soon", "none"},
        {"", "none"},
    };
    for (const auto& [text, expected] : cases) {
        const std::optional<int64_t> date = ParseDate(text);
        EXPECT_EQ(date ? FormatDate(*date, "yyyy-MM-dd HH:mm:ss") : "none", expected) << text;
    }
    // Zones are taken into account: 20:00 at +08:00 and 12:00 UTC are the same moment.
    EXPECT_EQ(ParseDate("2024-05-06T20:00+08:00"), ParseDate("2024-05-06T12:00Z"));
}

TEST_ALONE(Device, RemindersAreScheduledOnlyInTheBackground)
{
    // Only the first reminder is ever scheduled. The second has an id already in use, the third
    // lies in the past and the fourth names no days. An unreadable time or a weekday above 7
    // raises an error in the script.
    Run(R"(push = Draxen.AppFacade.notificationPushManager
           push:RemoveNotification("dance")
           push:PushNotification({id = "fest", openTime = "2024-05-06 20:00:00", pushDes = "Now", weekly = {0, 1, 3, 7}})
           push:PushNotification({id = "fest", openTime = "2030-01-01", pushDes = "Second", weekly = {0}})
           push:PushNotification({id = "past", openTime = "1970-01-01 00:01", offlineTime = 60, weekly = {0}})
           push:PushNotification({id = "never", openTime = "2030-01-01"})
           assert(not pcall(push.PushNotification, push, {id = "a", openTime = "soon", weekly = {0}}))
           assert(not pcall(push.PushNotification, push, {id = "b", openTime = "2030-01-01", weekly = {8}})))");
    const auto pause = [](bool paused) {
        return CallsOf("com.draxen.qz31.krpush.KrPushManager", [paused] {
            Application::SetPaused(paused);
            Play(0.1);
        });
    };
    // Each notice is set five minutes early, so 20:00 becomes 19:55, and months count from 0, so
    // May is 4. Day 0 keeps the date itself, while 1 to 7 run from Monday to Sunday: 6 May 2024 is
    // a Monday, which puts day 3 on the 8th and day 7 on the 12th.
    EXPECT_EQ(pause(true),
              (Texts{"doLocalNotification(fest_0||Now|2024|4|6|19|55|0)", "doLocalNotification(fest_1||Now|2024|4|6|19|55|0)",
                     "doLocalNotification(fest_3||Now|2024|4|8|19|55|0)", "doLocalNotification(fest_7||Now|2024|4|12|19|55|0)"}));
    // Coming back to the foreground clears what was scheduled; going to the background is what
    // schedules it.
    EXPECT_EQ(pause(false), Texts{"CleanNotification()"});

    const auto now = [](std::string_view script) {
        return CallsOf("com.draxen.qz31.krpush.KrPushManager", [script] { Run(script); });
    };
    EXPECT_EQ(now("Draxen.AppFacade.userPermissionManager:GoToAppPermissionSetting(3)"), Texts{"goToNotificationSetting()"});
    EXPECT_EQ(now("Draxen.AppFacade.userPermissionManager:GoToAppPermissionSetting(1)"), Texts{});
    EXPECT_EQ(now("assert(push:IsUserAllowedNotification() and push:GetRegId() == '')"), Texts{"checkPermission()"});
    // Five minutes before 00:05 is midnight, hence the zeros for hour and minute below. Unlike the
    // ordinary push, this one replaces a reminder with the same id, so the next pause schedules
    // nothing.
    Run("reminder = {id = 'fest', openTime = '1970-01-01 00:05', pushDes = 'At once', weekly = {0}}");
    const auto atOnce = [] {
        AppFacade::notificationPushManager->PushNotificationImmediately(*AppFacade::luaManager->GetLuaTable("reminder"), true);
    };
    EXPECT_EQ(CallsOf("com.draxen.qz31.krpush.KrPushManager", atOnce),
              Texts{"doLocalNotification(fest_0||At once|1970|0|1|0|0|0)"});
    EXPECT_EQ(pause(true), Texts{}) << "it has taken the place of the one before";
}

TEST_ALONE(Device, WebPagesTalkToTheScriptsAndOnlyTheNewestCounts)
{
    Run("web = Draxen.AppFacade.uniWebManager web:RegistMsgAct(hear('page')) web:OpenURL('https://a/1', false)");
    const Ref<WebView> older = GameObject::Find("UniWebView")->GetComponent<WebView>();
    EXPECT_TRUE(older->isShown() && older->toolbar.isShown && older->userAgent.ends_with("537.36 QZ31WebView"));
    // The page must refit itself to the screen after a turn either way; the short play gives it
    // time to do so.
    for (const auto& [width, height] : {std::pair{1080, 1920}, {1920, 1080}}) {
        ScreenInfo::SetResolution(width, height, true);
        Play(0.1);
        EXPECT_EQ(older->frame, Rect(0, 0, width, height));
    }
    // A link with this scheme is a message and not a page: the script gets the rest of the link,
    // and the address stays as it was.
    older->Follow("tarn://shop/7");
    EXPECT_EQ(Heard(), "page(shop/7)");
    EXPECT_EQ(older->address(), "https://a/1");

    Run("web:OpenURL('https://a/2', true)");
    // Closing the older page must not disturb the newer one, so the hiding that follows has to act
    // on the newer page. A hidden page still counts as existing until it is closed.
    older->Close();
    Play(0.1);
    Run("web:HideWebView()");
    const Ref<WebView> newer = GameObject::Find("UniWebView")->GetComponent<WebView>();
    EXPECT_FALSE(newer->isShown() || newer->toolbar.isShown);
    EXPECT_TRUE(Lua<bool>("web:IsWebViewExist()"));
    newer->Close();
    EXPECT_FALSE(Lua<bool>("web:IsWebViewExist()"));

    for (const char* page : {"https://a/below", "https://a/above"}) Run(Format("web:OpenURL('{0}', true)", page));
    std::vector<Ref<WebView>> views;
    GameObject::Find("UniWebView")->AddComponentsTo(views);
    // The screen is turned while one page covers the other. The lower page was opened at 1920 by
    // 1080 and must have the new size when it shows again.
    ScreenInfo::SetResolution(1080, 1920, true);
    Play(0.1);
    views.back()->Close();
    Play(0.1);
    EXPECT_TRUE(Lua<bool>("web:IsWebViewExist()")) << "the page below shows again";
    EXPECT_EQ(GameObject::Find("UniWebView")->GetComponent<WebView>()->frame, Rect(0, 0, 1080, 1920));
    Run("web:HideWebView()");
    EXPECT_FALSE(GameObject::Find("UniWebView")->GetComponent<WebView>()->isShown());
    GameObject::Find("UniWebView")->GetComponent<WebView>()->Close();
    Play(0.1);

    // Opening a second address with preload must not leave the first page in front.
    for (const char* page : {"https://a/3", "https://a/4"}) AppFacade::uniWebManager->OpenURLWithPreload(page, true);
    const Ref<WebView> only = GameObject::Find("UniWebView")->GetComponent<WebView>();
    EXPECT_TRUE(only->isShown() && only->address() == "https://a/4");

    // The script manager and the kit must give the same token. Decrypting it with the shared key
    // and vector has to return the name, which is not ASCII, so its bytes must survive the round
    // trip.
    const auto token = Lua<std::string>("web:CalWebLoginToken('玩家')");
    EXPECT_EQ(kit().CalWebLoginToken("玩家"), token);
    EXPECT_EQ(Crypto::AesDecrypt(Crypto::FromBase64(token), GameConst::DOWNLOADER_WEB_AES_KEY, GameConst::DOWNLOADER_WEB_AES_IV),
              "玩家");
}

TEST_ALONE(Device, APatternFileIsReadOnce)
{
    const auto& calls = NativeLibraries::Find("RichTap").calls;
    // The library's list may already hold calls, so the test compares with the count at the start.
    // The reference keeps showing new calls as they come.
    const size_t before = calls.size();
    // No file, no call to the library. The failure isn't remembered either, as the same name plays
    // once the file is there.
    Run("haptics = Draxen.AppFacade.vibrateManager haptics:playFilePattern('hit', 1, 255)");
    EXPECT_EQ(calls.size(), before);

    const std::string path = Utility::PUtil::persistentDataPath() + "/patch_res/AssetsExtra/VibrationRes/hit.he";
    FileUtil::WriteFile(path, "thump");
    Run("haptics:playFilePattern('hit', 1, 255)");
    // With the file gone, the second play can only come from memory. The library is given the
    // file's contents in place of its name.
    std::filesystem::remove(path);
    Run("haptics:playFilePattern('hit', 2, 30, 255, 60)");
    ASSERT_EQ(calls.size(), before + 2);
    EXPECT_EQ(JsonFields::ToJson(Value::Of(calls.back().args)).Write(), R"(["thump",2,30,255,60])");

    FileUtil::WriteFile(path, "knock");  // by an update, at a restart
    // Contents are kept until the manager is destroyed, so without this pair of calls the old
    // "thump" would be played again.
    AppFacade::vibrateManager->Destroy();
    AppFacade::vibrateManager->Init();
    Run("haptics:playFilePattern('hit', 2, 30, 255, 60)");
    EXPECT_EQ(JsonFields::ToJson(Value::Of(calls.back().args)).Write(), R"(["knock",2,30,255,60])");
}

TEST_ALONE(Device, TheHapticsLibraryPlaysWhatItIsTold)
{
    Vibrate::VibrateManager& haptics = *AppFacade::vibrateManager;
    // The rows must run in this order, since the first one creates the script's haptics variable.
    // Rows with the same function differ in how many arguments are given, and the library must
    // receive just those, with no defaults filled in.
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[] { Run("haptics = Draxen.AppFacade.vibrateManager haptics:playPattern('p', 1)"); }, R"(playPattern["p",1])"},
        {[] { Run("haptics:playPattern('p', 1, 255)"); }, R"(playPattern["p",1,255])"},
        {[] { Run("haptics:playPattern('p', 1, 30, 255)"); }, R"(playPattern["p",1,30,255])"},
        {[] { Run("haptics:sendLoopParameter(255, 30)"); }, "sendLoopParameter[255,30]"},
        {[] { Run("haptics:playExtPreBaked(1, 2)"); }, "playExtPreBaked[1,2]"},
        {[] { Run("haptics:playExtPrebakedForHe(1, 2)"); }, "playExtPrebakedForHe[1,2]"},
        {[] { Run("haptics:playOneShot(200, 255)"); }, "playOneShot[200,255]"},
        {[] { Run("haptics:useNonRichTap(true)"); }, "useNonRichTap[true]"},
        {[] { Run("haptics:stop()"); }, "stop[]"},
        {[] { Run("assert(not haptics:supportRichTap())"); }, "supportRichTap[]"},
        {[] { Run("assert(not haptics:isNonRichTapMode())"); }, "isNonRichTapMode[]"},
        {[] { Run("assert(haptics:getVersionName() == '')"); }, "getVersionName[]"},
        {[] { Run("assert(haptics:getVersionCode() == 0)"); }, "getVersionCode[]"},
        {[&] { haptics.playRTPStream("f"); }, R"(playRTPStream["f"])"},
        {[&] { haptics.playRTPStream("f", 9); }, R"(playRTPStream["f",9])"},
        {[&] { haptics.playEnvelope({1}, {1}, {1}, true); }, "playEnvelope[null,null,null,true]"},  // arrays aren't recorded
        {[&] { haptics.playEnvelope({1}, {1}, {1}, true, 9); }, "playEnvelope[null,null,null,true,9]"},
        {[&] { haptics.playWaveform({1}, 2); }, "playWaveform[null,2]"},
        {[&] { haptics.playWaveform({1}, {1}, 2); }, "playWaveform[null,null,2]"},
    };
    for (const auto& [act, expected] : cases) {
        act();
        const NativeLibrary::Call& call = NativeLibraries::Find("RichTap").calls.back();
        EXPECT_EQ(call.function + JsonFields::ToJson(Value::Of(call.args)).Write(), expected);
    }
}

TEST_ALONE(Device, DescribesItselfAndItsPlace)
{
    // The model number has to be compared as a number: as text, "iPhone10" would sort before
    // "iPhone9" and pass for an old phone. A name without the iPhone prefix is never old.
    const std::pair<const char*, bool> models[] = {
        {"iPhone8,1", true}, {"iPhone9,1", false}, {"iPhone10,3", false}, {"Phone", false}};
    for (const auto& [model, isOld] : models) {
        SystemInfo::current().deviceModel = model;
        EXPECT_EQ(SDK::SdkDeviceInfo::IsIPhoneOlderThanIPhone7(), isOld) << model;
    }

    float brightness = 0;
    JavaHost::Define("android.app.Activity").Method("setAttributes", [&](const JavaObject& attributes) {
        brightness = attributes.Get<float>("screenBrightness");
    });
    // The script counts brightness to 255 and the window attribute to 1, so 51 becomes 51 / 255 =
    // 0.2.
    Run("DeviceInfo.SetBrightness(51)");
    EXPECT_FLOAT_EQ(brightness, 0.2f);
    EXPECT_EQ(Lua<int>("DeviceInfo.GetBrightness()"), 128);

    // The device's identifier is shown by its length alone, 32. The double space before it is the
    // empty IMSI.
    EXPECT_EQ(
        Lua<std::string>("(function(d) return table.concat({d.DeviceName(), d.AndroidDeviceName(), d.AndroidProcessorCount(), "
                         "d.AndroidProcessorFrequency(), d.ScreenWidth(), d.ScreenHeight(), d.AppChannel(), d.GetSDKVersion(), "
                         "d.GetIMSI(), #d.UDID(), DeviceInfo.GetBatteryLife()}, ' ') end)(Draxen.SDK.SdkDeviceInfo)"),
        "Phone phone 8 2400 1920 1080 official 1.0.0  32 -1");
    EXPECT_FALSE(SDK::SdkDeviceInfo::IsMobileSefrin());
    Run("Draxen.SDK.SdkDeviceInfo.GetAddressAsync()");
    EXPECT_TRUE(HeardWithin(0.5).starts_with("onGetAddress("));

    // Joining a nil would raise an error in Lua, so fields missing from the answer must have
    // defaults: "Tai", 7, an empty country and a city code of 0 give "Tai70".
    Run("function dz.cmd.onGetReGEO(place) found = place.city .. place.adCode .. place.country .. place.cityCode end");
    AppFacade::locationManager->OnReqReGEOCallback(Json::Parse(R"({"result":{"city":"Tai","adCode":7}})"));
    EXPECT_EQ(Lua<std::string>("found"), "Tai70");
    Run("function dz.cmd.onGetLocation(place) found = place.lat .. ' ' .. place.log end");
    AppFacade::locationManager->OnReqLocationCallback(Json::Parse(R"({"location":{"lat":25.5,"log":121}})"));
    EXPECT_EQ(Lua<std::string>("found"), "25.5 121");
}

TEST_ALONE(Device, ReviewsUseTheMethodsOfTheApplicationsVersion)
{
    constexpr char Reviews[] = "com.kerrow.environment.EnvManager";
    // The script passes the word first, but the Java method takes it last. The result is 200 even
    // when reviewing is switched off and no call is made.
    const auto review = [] { Run("assert(Draxen.AppFacade.envManager:ReviewWord('word', '3', 'guild') == 200)"); };
    // The application's version picks the method: 1.10.9 still uses the old one, and 1.11.0 the
    // second.
    Update::VersionManager::Instance().AppVersion = Update::Version::Create(1, 10, 9);
    EXPECT_EQ(CallsOf(Reviews, review), Texts{"reviewWords(3|guild|word)"});
    Update::VersionManager::Instance().AppVersion = Update::Version::Create(1, 11, 0);
    EXPECT_EQ(CallsOf(Reviews, review), Texts{"reviewWordsV2(3|guild|word)"});
    RodADU::RodAdu::enableReviewWord = false;
    EXPECT_EQ(CallsOf(Reviews, review), Texts{});

    Run("Draxen.CommonInterface.InitRodADU('other', 'key')");
    EXPECT_EQ(JavaHost::Count(Reviews, "initSDK"), 1);
}

TEST_ALONE(Device, ErrorsAreReportedOnceAndNotInAFlood)
{
    constexpr char Crashes[] = "com.kerrow.androidcrashhandler.KRCrashWardenKit";
    // Returns how many files this one log entry caused to be posted, as the difference of two
    // running counts.
    const auto reports = [&](std::string_view text, std::string_view trace, LogType type = LogType::Error) {
        const int before = JavaHost::Count(Crashes, "postFile");
        KrHubSdk::Warden4CS::HandleLog(text, trace, type);
        return JavaHost::Count(Crashes, "postFile") - before;
    };
    EXPECT_EQ(JavaHost::Count(Crashes, "setUrl"), 1);
    EXPECT_EQ(reports("a", "", LogType::Warning), 0);
    EXPECT_EQ(reports("a", "first\nx\ny\nz"), 1);
    // The same text with a different start to its trace isn't sent again.
    EXPECT_EQ(reports("a", "other\nLuaInterface.Call\nx\ny"), 0);
    // A negative cycle is stored as 0.
    KrHubSdk::Warden4CS::SetClearCycle(-5);
    EXPECT_EQ(KrHubSdk::Warden4CS::clearCycle(), 0);
    KrHubSdk::Warden4CS::SetClearCycle(10);
    Play(42);
    EXPECT_EQ(reports("a", "first\nx\ny"), 0);

    const Texts silent = CallsOf(Crashes, [] { Run("KrHubSdk.Warden4CS.PostSilentErrorLog('quiet')"); });
    ASSERT_EQ(silent.size(), 2u);
    EXPECT_NE(silent[0].find("[log]\nquiet\n\n[traceback]\n"), std::string::npos);
    const Texts upload = CallsOf(Crashes, [] { Run("KrHubSdk.Warden4CS.UploadUserLog('stuck', true)"); });
    ASSERT_EQ(upload.size(), 3u);
    EXPECT_EQ(upload[0], "initWithFile(stuck.script|stuck|null)");
    EXPECT_EQ(JavaHost::Count("com.kerrow.qz31.PostFileHelper", "postFile"), 1);

    // Starting twice must reach the helper only once.
    for (int i = 0; i < 2; ++i) KrHubSdk::LagWarden::StartLagWarden();
    KrHubSdk::LagWarden::StopLagWarden();
    EXPECT_EQ(JavaHost::Count("com.kerrow.qz31.LagWardenHelper", "startLagWarden"), 1);
    EXPECT_EQ(JavaHost::Count("com.kerrow.qz31.LagWardenHelper", "stopLagWarden"), 1);
    EXPECT_EQ(CallsOf(Crashes, [] { KrHubSdk::CrashWarden::PostMessage("title", "text"); }).at(0),
              "initWithFile(title.script|text|null)");
    EXPECT_THROW(KrHubSdk::Warden4CS::ProduceException(), MissingObject);

    // Errors with different texts all go out at first, even 31 in a row. Once a second has played,
    // the flood is noticed and later ones are held back.
    for (int i = 0; i < 31; ++i) EXPECT_EQ(reports(ToText(i), ""), 1);
    Play(1.1);
    EXPECT_EQ(reports("late", ""), 0);
    EXPECT_TRUE(KrHubSdk::Warden4CS::filterEnabled() && KrHubSdk::Warden4CS::highFreqCheckEnabled());
    // Stopping lifts both the duplicate filter and the flood check, so the text refused just above
    // now goes out.
    KrHubSdk::Warden4CS::Stop();
    EXPECT_EQ(reports("late", ""), 1);
    EXPECT_FALSE(KrHubSdk::Warden4CS::filterEnabled() || KrHubSdk::Warden4CS::highFreqCheckEnabled());
}

namespace
{

/// A phone on which the developers have set up the crash reporter.
class ConfiguredReporter : public PlatformTest
{
public:
    // These tests need a start of their own, because each one writes a different configuration
    // before booting.
    static constexpr bool sharesStart = false;

protected:
    static constexpr char Crashes[] = "com.kerrow.androidcrashhandler.KRCrashWardenKit";

    // Left empty on purpose, so that nothing starts before the configuration file is written. A
    // test must call BootWith before anything else.
    void SetUp() override {}
    void BootWith(std::string_view config)
    {
        FileUtil::WriteFile(Utility::PUtil::persistentDataPath() + "/cwConfig.json", config);
        PlatformTest::SetUp();
    }
    static int ReportsOfFiveErrors()
    {
        // Five different texts, so that the duplicate filter doesn't reduce the count.
        for (int i = 0; i < 5; ++i) KrHubSdk::Warden4CS::HandleLog(ToText(i), "", LogType::Exception);
        return JavaHost::Count(Crashes, "postFile");
    }
};

}

TEST_ALONE(ConfiguredReporter, KeepsItsLimitUntilTheNextStart)
{
    BootWith(R"({"disabled":false,"numLimit":2})");
    // The switch is written to the file for the next start and leaves the limit there untouched.
    // The running reporter goes on, so errors are still posted.
    KrHubSdk::Warden4CS::SetCrashWardenEnabled(false);
    EXPECT_EQ(ReportsOfFiveErrors(), 3);
    EXPECT_EQ(FileUtil::ReadText(Utility::PUtil::persistentDataPath() + "/cwConfig.json"), R"({"disabled":true,"numLimit":2})");
}

TEST_ALONE(ConfiguredReporter, CanBeSwitchedOff)
{
    BootWith(R"({"disabled":true})");
    EXPECT_EQ(ReportsOfFiveErrors(), 0);
    // When it is disabled at start-up, the Java kit isn't even asked for.
    EXPECT_EQ(JavaHost::Count(Crashes, "sharedKit"), 0);
}

TEST_ALONE(Device, ACloudHostTellsOfThePlayerAndTakesEvents)
{
    // Without the player and session files the event still comes, with empty fields and "Error".
    // Tracking without a session is logged and not thrown.
    CloudGameHelper::StartInitGloudGameEnv();
    EXPECT_EQ(HeardWithin(0.5), "onCloudGameEnvInit(|||Error|)");
    CloudGameHelper::ReqEventTracking(1, "");
    EXPECT_EQ(log.Take("SessionUUID is null"), 1);

    // Both files must be in place before the second start reads them. The event puts the session
    // first, then player, channel, SDK use and room, whatever the order in the JSON.
    FileUtil::WriteFile(CloudGameHelper::GetPlayerInfoPath(),
                        R"({"playerId":"p","loginChannel":"c","gameId":"G-Dev","roomId":"r"})");
    FileUtil::WriteFile(CloudGameHelper::GetSessionUUIDPath(), "s1");
    network->Set(Update::UpdateConfig::Instance().GetHubSDKConfigUrl(), {.body = R"({"useSdk":true})"});
    CloudGameHelper::StartInitGloudGameEnv();
    EXPECT_EQ(HeardWithin(0.5), "onCloudGameEnvInit(s1|p|c|Use|r)");
    EXPECT_TRUE(CloudGameHelper::IsDevelopmentEnv());

    const std::string api = "https://cloud.game.example/cloud/api/s1/";
    // A failed tracking request throws to the caller, whereas a failed share below is logged and
    // answered with false.
    EXPECT_THROW(CloudGameHelper::ReqEventTracking(18, "x"), HttpError);
    network->Set(api + "event-tracking", {});
    CloudGameHelper::ReqEventTracking(18, "a b&c");
    // The payload is form-encoded, because a bare & would begin another field: "a b&c" is sent as
    // a+b%26c.
    EXPECT_EQ(network->requests().back().method + network->requests().back().body, "PUTevent=18&payload=a+b%26c");
    EXPECT_EQ(network->requests().back().timeoutMs, 100'000);
    for (const int status : {200, 500}) {
        network->Set(api + "share", {.status = status});
        const Ref<Texture2D> picture = New<Texture2D>(2, 2);
        picture->Apply(true, true);  // so its pixels are only on the device
        CloudGameHelper::ReqShareImage(picture.Get());
        EXPECT_NE(network->requests().back().body.find("PNG"), std::string::npos);
    }
    EXPECT_EQ(Heard(), "onRetEventTracking() onRetImageShare(true) onRetImageShare(false)");
    EXPECT_EQ(log.Take("ReqImageShare"), 1);

    CloudGameHelper::SetUpdateActive(true);
    EXPECT_EQ(HeardWithin(3), "onPlayerInfoChange()");

    FileUtil::WriteFile(CloudGameHelper::GetWebSocketPath(), "wss://host");
    EXPECT_EQ(CloudGameHelper::GetWSUrlDomain(), "wss://host");
    std::filesystem::remove(CloudGameHelper::GetWebSocketPath());
    // The domain is kept after the first reading, so removing the file changes nothing.
    EXPECT_EQ(CloudGameHelper::GetWSUrlDomain(), "wss://host");
    CloudGameHelper::OnWSMessage("kind", "text");
    EXPECT_EQ(Heard(), "onCloudGameWSMessage(kind|text)");
}

TEST_ALONE(Device, TheAccelerationKitsHintsFollowTheServersSwitch)
{
    AccKit::AccKitManager& hints = *AppFacade::accKitManager;
    // Enabling the kit isn't enough: until the second switch is on, a scene set by the script is
    // ignored and the current one stays 0.
    Run("hints = Draxen.AppFacade.accKitManager hints:EnableHuaweiCGKit(true) hints:SetGameScene(2)");
    EXPECT_EQ(hints.curGameScene, 0);
    // Each accepted scene moves the current one into last, so 2 followed by 21 leaves the pair (2,
    // 21).
    Run("hints:EnableTellGameSceneToDevice(true) hints:SetGameScene(2) hints:SetGameScene(21)");
    EXPECT_EQ(std::pair(hints.lastGameScene, hints.curGameScene), std::pair(2, 21));
    hints.RevertGameScene();
    EXPECT_EQ(std::pair(hints.lastGameScene, hints.curGameScene), std::pair(21, 21));
    hints.OnTempChange(40);
    EXPECT_EQ(Heard(), "onTempChange(40)");
}
