/*
 * Runs the sample game inside the test process and checks that its Lua scripts and the client's
 * C++ objects agree on what happened. A test gives orders through Lua chunks, calls to the
 * client's managers or simulated input, lets game time pass with Play, PlayUntil or single frame
 * steps, and then reads the result back through Lua expressions and scene objects. Locals of a Lua
 * chunk end with it, so whatever a later chunk or check needs is kept in a global. Several tests
 * first wait for a player or a shown scene, because the objects they then use exist only from that
 * moment on. Where a test reads a value without letting time pass, the effect has to come within
 * the call itself.
 */
#include "support/sample_game.h"

#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "audio/runtime_manager.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "entities/player/entity_main_player.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/physics/collision_scene.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "script/lua_message.h"
#include "script/lua_table.h"
#include "ui/framework/ui_manager.h"
#include "ui/widgets/ui_button.h"
#include "world/streaming/asset_lod.h"
#include "world/streaming/crossfade_manager.h"

#include <sstream>

using namespace Draxen;

namespace
{

// Wraps each argument by its own static type, so Args(1, true) gives a list of two values, a
// number and a boolean, and Args(0.5f) a list of one. Arguments that are Value already go into a
// plain braced list instead, as in {text, text}.
template <class... A>
std::vector<Value> Args(const A&... args)
{
    return {Value::Of(args)...};
}

}

/// Paths, arguments and kinds of result are those that the client calls them with.
TEST_ALONE(SampleGame, HasEveryFunctionThatTheClientCalls)
{
    // Serves wherever a function takes a text. It is also valid JSON for an empty object, so a
    // function that decodes its argument gets something well formed.
    const Value text = Value::Of("{}");
    const Value object = Value::Of(GameObject::Create("thing"));
    const Value greeting = Value::Of("event:/People/hello"), mouth = Value::Of(&GameObject::Create("mouth")->transform());
    // These have to be globals, since GetLuaTable below fetches them by name. The speaker's id of
    // 3 is the one that createEntityAndToplogo gets in the table of calls, so that
    // destroyEntityAndToplogo is later given a speaker who was created.
    Run("cutscene, rain, speaker = require('game.cutscene_commands'), {rain = 1}, {id = 3}");
    Run("style = {prefab = '', text = 'Once', fontSize = 30, lineSpacing = 1, color = Color(1, 1, 1, 1)}");
    // Hands the command table to a cutscene and preloads it before one of its methods is called.
    // It needs the global from the chunk above, so the order of these lines matters.
    Run("Draxen.AppFacade.cutsceneManager:LoadCutscene('DefaultSplash', cutscene):Preload()");
    const Value cutscene = Value::Of(AppFacade::luaManager->GetLuaTable("cutscene"));
    const Value rain = Value::Of(AppFacade::luaManager->GetLuaTable("rain"));
    const Value speaker = Value::Of(AppFacade::luaManager->GetLuaTable("speaker"));
    const Value style = Value::Of(AppFacade::luaManager->GetLuaTable("style"));
    // One row stands for several functions that share a prefix, arguments and kind of result. The
    // names are split at spaces, which is why a piece of a literal that goes on in the next line
    // ends with one: without it the two names at the seam would become one. Methods of the
    // cutscene table are called by path and not with a colon, so their rows pass the table itself
    // as first argument.
    const struct {
        const char *path, *names;
        std::vector<Value> args;
        // A row that leaves this out demands that the function returns nothing. A row with a
        // result but no arguments has to write {} for the arguments to reach this field.
        Kind result = Kind::None;
    } calls[] = {
        {"dz.cmd.",
         "onEnterNearModeAnim onOutNearModeAnim enterNearMode outNearMode hideLoadingPanel sameSceneComplete "
         "onGuildNameplateDestroy "
         "onClickMouseLeft onClickMouseRight onFileIndexLoad onStartCompressTexture onDenyPhotoPermission "
         "onSelectEmptyNativeImage "
         "onSdkLogoutDone onLeaveSdk onShareSuccess onSdkProtocolFinish onSdkQuestionnaireFinish onRequestToken "
         "onPlayerInfoChange "
         "onRetEventTracking onCopyServerListFromStreamingAssetsDone onRequestRandomNames onRequestUsedNames onNoMicPermission "
         "onSceneVideoPlayerRendererStart onSceneVideoPlayerRendererDestroy onSocketConnected"},
        {"dz.cmd.",
         "onBatteryChargingChange onCameraPitchWaring onEnterSuperRender onCaptureScreenDone onGetAuthenticationStatus "
         "onRetImageShare "
         "onSdkConfigLoadDone updateAccountId onQueueServerStatusUpdate onLbsAuthorizationStatus",
         Args(true)},
        {"dz.cmd.",
         "onSceneAvatarBubbleDisable onTerritoryBoardDisable keyboardDown onBookMoveTopToBackMost onBookNotifyMoveAnimEnd "
         "onFuncResMissing nextVersionCheck OnLoginDone onTempChange onDenyPermission onKallixSdkReconnectingStart "
         "onKallixSdkAudioHasHowling",
         Args(1)},
        {"dz.cmd.", "isFuncResInstalled", Args(1), Kind::Bool},
        {"dz.cmd.", "versionForceUpdate versionRecheck", Args(1, true)},
        {"dz.cmd.", "onCameraDistanceChanged", Args(0.5f)},
        {"dz.cmd.",
         "onTarnVoiceGetSpeakList onGetAliPipeData onSdkMsgCallback onAndroidExtendFuncCallback onPcExtendFuncCallback "
         "onGMBridgeExtendFuncCall onGetMsgFromTarnSDK onKallixSdkCallback onSocketData",
         {text}},
        {"dz.cmd.", "getPackageDownloadUrl onCloudGameWSMessage onRecvProtocol", {text, text}},
        {"dz.cmd.", "onSdkLoginDoneCallback", {text, text, text}},
        {"dz.cmd.", "onCloudGameEnvInit", {text, text, text, text, text}},
        {"dz.cmd.", "onServerListLoaded", Args(false, true)},
        {"dz.cmd.",
         "onCreateQRCodeDone onScannerFinish onGuestBindFail onExtendFuncCall onGetMsgFromHubsdkTarn onKallixSdkJoinChannel "
         "onKallixSdkLeaveChannel onKallixSdkRejoinChannel onKallixSdkClientRoleChange onKallixSdkDisconnect "
         "onKallixSdkUserAudioStart "
         "onKallixSdkUserAudioStop onKallixSdkUserAudioMute onKallixSdkUserJoined onKallixSdkUserLeave "
         "onKallixSdkAudioDeviceChanged "
         "onKallixSdkAudioDeviceStateChange onKallixSdkAudioMixingTimestampUpdate onKallixSdkConnectionStateChanged "
         "onKallixSdkConnectionTypeChanged onKallixSdkError onKallixSdkWarning onKallixSdkLocalAudioVolumeIndication "
         "onKallixSdkRemoteAudioVolumeIndication",
         {Value::Of(0), text}},
        {"dz.cmd.",
         "getNewWelfareImage showTraineeNameplate onGuildNameplateBuild onGetLocation onGetReGEO onGetAddress",
         {object}},
        {"dz.cmd.", "onEntityShellCreate", {Value::Of(-1), object}},
        {"dz.cmd.", "onSceneAvatarBubbleEnable onTerritoryBoardEnable", {object, Value::Of(1)}},
        {"dz.cmd.", "onOnOffMeshLink", Args(Vector3(), Vector3(), Vector3(), GameObject::Create("owner"))},

        {"dz.global.", "initLocalSettings"},
        {"dz.global.SdkAdapter.", "onLoginDone", {text}},
        {"clientUtils.", "getPrefabLanguageData getFOVCurve getFmodPatchInfo getRemoteSoundConfig", {}, Kind::Shared},
        {"clientUtils.",
         "checkEnableSoftCloth checkEnableRemoteSound checkEnableRemoteBank checkIsCloudGame checkIsCloudGameWithPCState",
         {},
         Kind::Bool},
        {"clientUtils.", "getcurrentAppearanceId getRemoteSoundUrl getRemoteBankUrl getDumpExtrInfo", {}, Kind::Text},
        {"clientUtils.", "getAppearanceEffectInfo", {text, Value::Of(-1), Value::Of(true), Value::Of(1)}, Kind::Shared},
        {"clientUtils.", "getWeaponEffectInfo", Args(7, 0, 20, 10000u), Kind::Shared},
        {"clientUtils.", "getAnimEffectInfo", Args(7, -1001, 25), Kind::Shared},
        {"clientUtils.", "getDeviceIsNotch", {text}, Kind::Bool},
        {"clientUtils.", "getDeviceNotchSize", {text}, Kind::Vector2},
        {"clientUtils.",
         "onRecordFinishedCallBack onUploadFinishedCallBack onTranslateFinishedCallBack onDownloadFinishedCallBack "
         "onPlayFinishedCallBack",
         {text, object}},
        {"clientUtils.", "onStartInstallResult", {text, Value::Of(1)}},
        {"clientUtils.", "onDynamicPatchListRefreshed", Args(true)},
        {"clientUtils.", "onDynamicPatchDownloadFail onDynamicPatchDownloadFailByFilePath onQuillonServer", {text}},
        {"clientUtils.", "onDynamicPatchDownloadFinished", {text, text, text}},
        {"clientUtils.", "chargeOrderFailed"},
        {"hotfixUtils.", "getHotfixResMd5", {text}, Kind::Text},
        {"hotfixUtils.", "clearHotfixDownloadRecord", {text}},
        {"hotfixUtils.", "clearAllHotfixRes"},
        {"permissionUtils.", "getReasonContent", Args(1), Kind::Text},
        {"permissionUtils.", "getSetReasonContent", {}, Kind::Text},
        {"clientQualityUtils.", "initQuality onApplyNativeShadowsSettings onApplyShadowQuality onApplyFpsLimit loadSwitchShader"},
        {"clientQualityUtils.", "setFreeWalkQuality", Args(3, 4)},
        {"clientQualityUtils.", "enableCustomShadow", Args(true)},
        {"clientQualityUtils.", "setFps", Args(60)},
        {"clientQualityUtils.", "getEnableCharacterShadowAlwaysOn", {}, Kind::Bool},
        {"dz.LiveToGameInterface.", "getAcount", {}, Kind::Text},
        {"dz.LiveToGameInterface.",
         "checkTarnPlayerVulkanDecode checkTarnPlayerOpenGLDecode getDecodeWindow checkEnableTarnTag useSoftDecode",
         {text},
         Kind::Bool},

        // Methods of the table that a cutscene gets.
        {"cutscene.", "cloneMainPlayer", {cutscene}, Kind::Object},
        {"cutscene.", "createNpc createTargetOnSlot getCanvasTransform getTeamModel", {cutscene, Value::Of(3)}, Kind::Object},
        {"cutscene.", "createDynamicNpc", {cutscene, text}, Kind::Object},
        {"cutscene.", "createEntityAndToplogo", {cutscene, Value::Of(3), text, mouth}, Kind::Shared},
        {"cutscene.", "destroyEntityAndToplogo", {cutscene, speaker}},
        {"cutscene.", "emptyTable", {cutscene}, Kind::Shared},
        {"cutscene.", "dialogueTextParse", {cutscene, text}, Kind::Text},
        {"cutscene.", "chooseBranch", {cutscene, object, Value::Of(1)}, Kind::Bool},
        {"cutscene.", "getPlayerPhysique getSubtitleRuntimeScale", {cutscene}, Kind::Number},
        {"cutscene.", "playFmod", {cutscene, greeting, mouth, rain}, Kind::Number},
        {"cutscene.", "playFmodByTime", {cutscene, greeting, Value::Of(0.5), mouth, rain}, Kind::Number},
        {"cutscene.",
         "closeBGDialog creatMultiTeamModel creatPosTeamModel enterCameraControlMast exitCameraControlMast "
         "event_showChapter screenShotEvent stopVideo",
         {cutscene}},
        {"cutscene.",
         "getTeamModelEntity getExtraInfoInputSubtitleText getExtraInfoMouthText closeUIPanel hideCharacterAppear playChat "
         "showCharacterAppear stopFmod stopSocialTopLogo syncVideo playVideo",
         {cutscene, Value::Of(1)}},
        {"cutscene.", "creatTeamModel", {cutscene, Value::Of(1), Value::Of(Vector3()), Value::Of(Vector3())}},
        {"cutscene.", "prepareVideo", {cutscene, text}},
        {"cutscene.", "showBGDialog", {cutscene, style}},
        {"cutscene.",
         "openUIPanel event_execEvent setAudioTimeline setAudioVolume playSocialTopLogo",
         {cutscene, Value::Of(1), Value::Of(2)}},
        {"cutscene.",
         "addSingleDialog showNpcDialog hideAllEntity hideNpc hidePlayer",
         {cutscene, Value::Of(1), text, Value::Of(2)}},
        {"cutscene.", "showLandscapeNotice", {cutscene, Value::Of(Vector2()), text, text}},
    };
    // The rows run from top to bottom and share one game, so their order counts: an entity is
    // created with id 3 before the row that destroys it.
    for (const auto& call : calls) {
        std::istringstream names(call.names);
        for (std::string name; names >> name;) {
            // The prefix brings its own dot: "dz.cmd." and "isFuncResInstalled" give
            // "dz.cmd.isFuncResInstalled".
            const std::string path = call.path + name;
            // Checks the kind of the result, not its content. A mismatch doesn't stop the loop, so
            // one run names all functions that differ, each by its path.
            EXPECT_EQ(AppFacade::luaManager->Call(path, call.args).kind, call.result) << path;
        }
    }
    // The call came from the row with {Value::Of(0), text}. Reading both back shows that the
    // arguments arrive in their order: the number as code, the "{}" as text.
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onScannerFinish'].code"), 0);
    EXPECT_EQ(Lua<std::string>("notedCalls['dz.cmd.onScannerFinish'].text"), "{}");
}

TEST_ALONE(SampleGame, AnswersTheClientsMessages)
{
    auto& game = *AppFacade::gameManager;
    EXPECT_TRUE(game.GetGameConfig(GameConfig::CONFIG_ENABLE_BAKED_ANIM_BINDING));
    EXPECT_FALSE(game.GetGameConfig(GameConfig::CONFIG_ENABLE_RAY_TRACING));
    EXPECT_EQ(game.GetFGameConfig(GameConfig::CONFIG_GRASS_DENSITY_FRONT), 1);
    // No setting has the id -1, and the answer is a plain 0 rather than an error.
    EXPECT_EQ(game.GetFGameConfig(-1), 0);

    EXPECT_TRUE(LuaMessage::InvokeMsg<bool>(LuaMsgId::useDynamicBone));
    EXPECT_TRUE(LuaMessage::InvokeMsg<Held<LuaTable>>(LuaMsgId::getAnimEffectInfo, 7, -1001, 25));
    // The text asked for serves as its own translation here: looking up "返回" has to give "返回"
    // again, not an empty string.
    EXPECT_EQ(LuaMessage::InvokeMsg<Held<LuaTable>>(LuaMsgId::getPrefabLanguageData)->GetStringField("返回"), "返回");
    // The same message comes in two forms, here with a text first and below with a number first.
    // The Lua side has to return a table for both.
    EXPECT_TRUE(LuaMessage::InvokeMsg<Held<LuaTable>>(LuaMsgId::getAppearanceEffectInfo, "glow", -1, true, 1));
    EXPECT_TRUE(LuaMessage::InvokeMsg<Held<LuaTable>>(LuaMsgId::getAppearanceEffectInfo, 7, 0, 20, 10000));

    // A quarter has an exact binary form, so the check below can compare for equality after the
    // number's way through Lua.
    LuaMessage::CallMsg(LuaMsgId::updateDuration, 0.25f);
    LuaMessage::CallMsg(LuaMsgId::onEnterBackground);
    EXPECT_EQ(Lua<float>("notedCalls['messages.updateDuration'].fraction"), 0.25f);
    EXPECT_EQ(Lua<int>("notedCalls['messages.onEnterBackground'].times"), 1);

    // Both panels have to be open before the message, or the check after restoreAllUI would prove
    // nothing: hiding and restoring must bring back what was there.
    Run("dz.global.ui:open(17002) dz.global.ui:open(17004)");
    LuaMessage::CallMsg(LuaMsgId::hideAllUI);
    EXPECT_FALSE(Lua<bool>("dz.global.ui:isShown(17002)"));
    LuaMessage::CallMsg(LuaMsgId::restoreAllUI);
    EXPECT_TRUE(Lua<bool>("dz.global.ui:isShown(17002)"));
}

TEST_ALONE(SampleGame, PeopleWalkTheirRoundsAndTalk)
{
    // No frame has been played by this test yet, so the game has to be in its first scene from the
    // start.
    EXPECT_EQ(Manager::GameManager::currentSceneId, 101);
    EXPECT_EQ(Scenes::active().name, "meadow");
    EXPECT_TRUE(GameObject::Find("House"));
    EXPECT_TRUE(PlayUntil("dz.me.walk.hasArrived"));
    EXPECT_LT(Vector3::Distance(GameObject::Find("You/PlayerBody")->transform().position(), {0, 0, -4}), 0.5f);

    Run("tomas = dz.entities[4]");
    // He halts at more than one place, and hasArrived alone doesn't tell which. The height does:
    // below 0.1 he is at the foot, above 1.5 on the hill. The second wait below therefore can't be
    // met by the first halt.
    EXPECT_TRUE(PlayUntil("tomas.walk.hasArrived and tomas.position.y < 0.1"));
    Play(0.2);  // he is drawn a little behind the logic
    EXPECT_LT(Vector3::Distance(GameObject::Find("Tomas/NpcBody")->transform().position(), {4, 0, -8}), 0.05f);
    EXPECT_TRUE(PlayUntil("tomas.walk.hasArrived and tomas.position.y > 1.5"));  // up the hill
    EXPECT_GT(log.Count(LogType::Message, "Mind the tulips!"), 0);
    EXPECT_TRUE(Audio::RuntimeManager::GetLoadedBank("People"));  // one hears them, too

    // The guest starts in front of the house and is sent to a place within it. The variable stays
    // nil while she walks, and in Lua nil is not equal to false, so the wait ends only when walkTo
    // itself has answered that she didn't get there.
    Run("guest = require('game.actors').Actor('Ann', Vector4(0, 0, 8), 3)");
    Run("guest:start(function() entersTheHouse = guest:walkTo(Vector3(0, 0, 17)) end)");
    EXPECT_TRUE(PlayUntil("entersTheHouse == false"));
    Run("guest:remove()");
    RayHit ground;
    // Each ray starts one unit up and points down, and has to hit something on the layers of the
    // mask 1 << 10. The first place spells out its type so that the compiler can deduce the list's
    // element type; the others are converted to it.
    for (const Vector3 place : {Vector3{0, 1, -10}, {14, 1, -2}, {-14, 1, -14}, {-25, 1, 0}})
        EXPECT_TRUE(CollisionScene::CastRay({place, Vector3::Down}, ground, 2, 1 << 10)) << "no shadow lies there";

    Run("require('game.hud').show()");
    // The lines below index tomas.plate, so the test stops here if he never gets one.
    ASSERT_TRUE(PlayUntil("tomas.plate"));
    Run("tomas.plate:say('Hm', 0)");  // in a clip without length
    EXPECT_FALSE(Lua<bool>("tomas:isSpeaking()"));

    // The joy is stopped after the line has begun. Ending it must take away no more than the joy,
    // so the plate has to be speaking still. The speaker is global because the check runs in
    // another chunk.
    Run(R"(local story, place = require "game.cutscene_commands", Host.GameObject.Find("Tomas/NpcBody").transform
        speaker = story:createEntityAndToplogo(7, "Tomas", place)
        story:playSocialTopLogo(7, "joy") story:addSingleDialog(7, "Hm", 1) story:stopSocialTopLogo(7))");
    EXPECT_TRUE(Lua<bool>("speaker.plate:isSaying()")) << "his joy is over before his line";
}

TEST_ALONE(SampleGame, TwoCutscenesAtOnceLeaveEachOthersPagesOpen)
{
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    // The second command table is empty and finds its functions in the first through __index, but
    // a call with a colon still passes the second as self. The page was opened through the first
    // table, so closing pages through the second must leave it open, although both run the very
    // same function.
    Run(R"(local common = require "game.cutscene_commands"
        local own, manager = setmetatable({}, {__index = common}), Draxen.AppFacade.cutsceneManager
        for _, commands in ipairs {common, own} do manager:LoadCutscene("Showcase", commands):Preload() end
        common:showBGDialog {text = "Once upon a time", fontSize = 20, color = Color(1, 1, 1, 1)}
        own:closeBGDialog())");
    // Gives the close a frame to take effect before the check looks for the page.
    Play(FRAME);
    EXPECT_TRUE(Lua<bool>("not IsNull(Host.GameObject.Find('Page'))"));
    // The former local is gone with its chunk. A second require returns the same cached module
    // table, so this closes the page as the one that opened it.
    Run("require('game.cutscene_commands'):closeBGDialog()");
    Play(FRAME);
    EXPECT_FALSE(Lua<bool>("not IsNull(Host.GameObject.Find('Page'))"));
}

TEST_ALONE(SampleGame, WhoFliesReachesOutOrSitsStandsInACutscene)
{
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    // The order matters: the first double is made while the player still stands at ease, and only
    // then do his build and the reach of his left hand change. The second double is made further
    // down, in mid-flight. Comparing the arms of both shows that neither a pose before nor a reach
    // during the cloning spoils the stance. The helpers are global because later chunks call them.
    Run(R"lua(
        commands, me = require 'game.cutscene_commands', dz.me.entity
        function part(double, name) return Host.TransformEx.FindRecursive(double.transform, name) end
        function arm(double) return part(double, 'Bip001 L UpperArm').localEulerAngles.z end
        standing = commands:cloneMainPlayer()
        me.modelView:SetBodyFatSlimType(2)
        me:InitHandIK('Bip001 L Hand', 'Bip001 L Forearm', 'Bip001 L UpperArm', true)
        me:SetHandIKTarget(Vector3(0, 9, 0), Quaternion.Euler(0, 0, 0), true)
        me:SetHandIKWeight(1, 1, true))lua");
    Run("dz.me:onSetFlyState(true) dz.me:holdStick(Vector3(0, 0, 1))");
    // Angles come as 0 to 360, so a slight lean backwards reads as nearly 360. The formula folds
    // them around zero first: 350 gives 530 % 360 = 170, minus 180 is -10, and so a bend of 10.
    Run("function bend(body) return math.abs((body:Find('Bip001/Bip001 Pelvis').localEulerAngles.x + 180) % 360 - 180) end");
    // The double has to be made while the player visibly leans; otherwise an upright double would
    // prove nothing.
    ASSERT_TRUE(PlayUntil("bend(dz.me.entity.modelView.skeletonView.skeletonRoot) > 20"));
    Run("double = commands:cloneMainPlayer()");
    EXPECT_LT(Lua<float>("bend(double.transform)"), 1);
    for (const char* body : {"standing", "double"}) EXPECT_NEAR(Lua<float>(Format("arm({0})", body)), 70, 10) << "it hangs";
    // The build set before the cloning has to reach the double, too: where things hang on its back
    // depends on it. Pose is dropped, build is kept.
    EXPECT_NEAR(Lua<float>("part(double, 'HP_back').localPosition.y"), -0.02f, 1e-4) << "on his slim back";
    // The same again for an action that bends the legs. The check on his own calf makes sure that
    // he sits before the double is made, whose calf then has to be nearly straight.
    Run("dz.me:onSetFlyState(false) me:PlayOuterAction('', '10004_ride', false, true, 0, false)");
    Play(0.5);
    EXPECT_GT(Lua<float>("part(me.modelView, 'Bip001 L Calf').localEulerAngles.x"), 60) << "he sits";
    Run("double = commands:cloneMainPlayer()");
    EXPECT_LT(Lua<float>("part(double, 'Bip001 L Calf').localEulerAngles.x"), 10);
}

TEST_ALONE(SampleGame, WhoIsOutOfSightStandsInACutscene)
{
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    // Three kinds of look are placed far off at z -40: a dressed person, and two with a model
    // number of their own. Each call of arm creates a new NPC from the named actor and reads its
    // left upper arm.
    Run(R"lua(
        commands, people = require 'game.cutscene_commands', {}
        for name, look in pairs {Guard = {}, Giant = {model = 10004}, Statue = {model = 60001}} do
            people[name] = require("game.actors").Actor(name, Vector4(0, 0, -40, 0), 1, look)
        end
        function arm(name)
            return Host.TransformEx.FindRecursive(commands:createDynamicNpc(name).transform, 'Bip001 L UpperArm').localEulerAngles.z
        end)lua");
    // The actors get their looks in time, and pairs promises no order, so the wait covers all
    // three and not just the last one written.
    ASSERT_TRUE(PlayUntil("people.Guard.isDressed and people.Giant.isDressed and people.Statue.isDressed"));
    EXPECT_GT(Lua<float>("arm 'Guard'"), 60);
    EXPECT_EQ(Lua<float>("arm 'Giant'"), 0) << "a whole model keeps its own pose";
    EXPECT_EQ(Lua<std::string>("commands:createDynamicNpc('Statue').name"), "Statue") << "it has no animator";
}

TEST_ALONE(SampleGame, ChangesItsMindOnTheWayToAScene)
{
    // These clothes have to outlast the changes of scene below, where the hat is read back from a
    // new look at the player.
    Run("dz.me:dress {hair = 2, hat = 6001}");
    Run("local clock = require 'game.clock' clock.setHour(clock.NIGHT, 0) dz.cmd.changeScene(6)");
    // The first change has to be under way already when the next two orders come. Without this
    // moment the three would simply arrive together, which the loop further down tries as well.
    Play(0.1);
    Run("dz.cmd.changeScene(101) dz.cmd.changeScene(6)");
    // There is no player between two scenes, so the expression asks for dz.me before it reads his
    // walk.
    EXPECT_TRUE(PlayUntil("dz.me and dz.me.walk.hasArrived"));
    EXPECT_EQ(Lua<int>("#dz.entities"), 4);
    EXPECT_EQ(Lua<int>("dz.me.look.hat"), 6001);
    // The scenes that were ordered and then dropped must not stay loaded beside the last one.
    EXPECT_EQ(Scenes::count(), 1);
    EXPECT_TRUE(GameObject::Find("House") && GameObject::Find("Old Ben"));
    EXPECT_TRUE(GameObject::Find("Lamplight/In the evening")) << "it is night here, too";

    // Four cascades are more than the valley has for itself. If the setting leaked into the next
    // scene, the last check would find 4 instead of 2.
    Run("shadows = Draxen.AppFacade.cascadeShadowManager shadows:OpenCascadeShadow(4, 512)");
    // Three orders within one chunk, with no frame between them. The last one counts, so the
    // active scene has to be the valley.
    Run("for _, id in ipairs {102, 101, 102} do dz.cmd.changeScene(id) end");
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    EXPECT_EQ(Scenes::active().name, "valley");
    EXPECT_EQ(Lua<int>("shadows:GetCurCascadeCount()"), 2) << "its own, not those of the last scene";
}

TEST_ALONE(SampleGame, WhoeverHearsOfAChangeMayAskForAnother)
{
    // Three modules note in one list what they hear. The second one asks for scene 102 in the
    // middle of the round that the global asks names. It clears asks before it calls scene.change,
    // because that change sends events of its own and would otherwise be answered with yet another
    // request. The handler of onTimelineDestroy does the same for the end of a cutscene, and
    // takeHeard returns the list and empties it for the next round.
    Run(R"lua(
        scene = require 'game.scene'
        local messages, heard = require 'messages', {}
        for _, name in ipairs {'first', 'second', 'third'} do
            local function listener(event)
                return function(data)
                    heard[#heard + 1] = ('%s %s %s'):format(name, event, data.name)
                    if name == 'second' and event == asks then asks = nil scene.change(102) end
                end
            end
            require('subjects').add(name, {enterScene = listener 'enters', leaveScene = listener 'leaves'})
        end
        messages.on('onTimelineDestroy', 1, function() scene.change(102) end)
        function takeHeard()
            local text = table.concat(heard, ', ')
            heard = {}
            return text
        end)lua");
    for (const char* asks : {"enters", "leaves", "destroys a cutscene"}) {
        SCOPED_TRACE(asks);
        Run("scene.change(101)");
        ASSERT_TRUE(PlayUntil("scene.isShown()"));
        // Only a cutscene that is there can be destroyed by the change, so this round starts one
        // first. Its value of asks matches neither event, and so the second module keeps quiet.
        if (asks[0] == 'd')
            Run("local cut = Draxen.AppFacade.cutsceneManager:LoadCutscene('Showcase', {}) cut:Preload() cut:Play()");
        // Throws away what was heard on the way here, and arms the request only once the scene is
        // shown. The change goes to the scene that is already active, so the meadow is left and
        // would be entered anew.
        Run("takeHeard() asks = '" + std::string(asks) + "' scene.change(101)");
        EXPECT_TRUE(PlayUntil("scene.isShown() and scene.name == 'valley'"));
        // Leaving runs in the reverse of the order in which the modules were added, entering runs
        // in that order.
        const std::string left = "third leaves meadow, second leaves meadow, first leaves meadow, ";
        // A request made while the meadow is entered doesn't cut the round short: the third module
        // still hears of it, and then all three hear that the meadow is left again. That makes
        // twelve entries. If the request comes while leaving or from a cutscene, the meadow isn't
        // entered at all, and six entries remain.
        const std::string stop = asks[0] == 'e' ? "first enters meadow, second enters meadow, third enters meadow, " + left : "";
        EXPECT_EQ(Lua<std::string>("takeHeard()"),
                  left + stop + "first enters valley, second enters valley, third enters valley");
    }

    // The fourth module asks for a scene and leaves at once, within the same event. The later
    // order has to win.
    Run("require('subjects').add('fourth', {enterScene = function() scene.change(102) scene.leave() end}) scene.change(101)");
    EXPECT_TRUE(PlayUntil("not scene.name and not dz.global.ui:isCurtainClosed()"));
    // Time enough for the dropped change to show itself, were it still pending.
    Play(3);
    EXPECT_FALSE(Lua<bool>("dz.me or scene.name")) << "who has left isn't taken anywhere";
}

TEST_ALONE(SampleGame, ATeleportShowsThePlaceOnceItIsThere)
{
    constexpr char FarTree[] = "root/scenery/tree/tree_54";
    Run("scene = require 'game.scene' scene.change(scene.find 'valley')");
    ASSERT_TRUE(PlayUntil("scene.isShown()"));
    // The tree stands too far from where the player begins to be loaded. This makes the check
    // after the teleport meaningful.
    EXPECT_FALSE(GameObject::Find(FarTree));
    Run("startRoutine(scene.teleport, Vector4(80, 0, 75, 0))");
    // No frame has passed since the routine was started, so the scene has to count as hidden from
    // the teleport's first step on. Otherwise the wait below would be met at once by the old
    // place.
    EXPECT_FALSE(Lua<bool>("scene.isShown()"));
    ASSERT_TRUE(PlayUntil("scene.isShown()"));
    EXPECT_TRUE(GameObject::Find(FarTree));
    EXPECT_EQ(JobStream::CrossfadeManager::instance().count(), 0) << "houses and trees have faded in";
    EXPECT_TRUE(PlayUntil("dz.me.position.x > 79 and notedCalls['dz.cmd.sameSceneComplete'].times == 1"));

    // With a time scale of 0 game time stands still. A teleport that waited for it would never
    // show the scene again.
    Run("DZ.Utils.Utils.SetTimeScale(0) startRoutine(scene.teleport, Vector4(80, 0, -75, 0))");
    EXPECT_TRUE(PlayUntil("scene.isShown()")) << "also in a pause";
    Run("DZ.Utils.Utils.SetTimeScale(1)");

    Run("tour.takeOrder() tour.play('activities')");
    // The chapter has to be caught while it is still moving the player, for that is the case to
    // test. He came from x 80, so its end has to bring him back beyond 79.
    ASSERT_TRUE(PlayUntil("not scene.isShown()"));
    Run("tour.finish()");
    EXPECT_TRUE(PlayUntil("scene.isShown() and dz.me.position.x > 79")) << "a chapter that ends on the way there leads back";

    // Both orders come in one chunk, so the change of scene overtakes a teleport that has only
    // begun. Its routine has to end with the scene it belongs to.
    Run("teleport = startRoutine(scene.teleport, Vector4(-80, 0, 75, 0)) scene.change(scene.find 'meadow')");
    ASSERT_TRUE(PlayUntil("scene.isShown()"));
    EXPECT_TRUE(Lua<bool>("teleport:hasEnded()")) << "it would keep the former player";
}

TEST_ALONE(SampleGame, AChapterThatEndsWhileThePlayerIsPausedLetsHimMove)
{
    Run("me = dz.me.entity tour.takeOrder() tour.play('animation')");
    // Waits until the chapter has an action running on the player, since the test is about ending
    // it in the midst of that.
    ASSERT_TRUE(PlayUntil("me:GetOuterTime() > 0.2"));
    Play(0.1);
    // The chapter ends and a new action begins within one chunk. If a pause from the chapter still
    // held, the action's time would stand still and not get past 0.1 in the half second below.
    Run("tour.finish() me:PlayOuterAction('', '10004_wave', false, false, 0.1, false)");
    Play(0.5);
    EXPECT_GT(Lua<float>("me:GetOuterTime()"), 0.1f);
}

TEST_ALONE(SampleGame, WhoeverEndsADiveDeepInThePondComesUp)
{
    // He is put at a depth of 1.3 and stops diving without a frame between. Walking on from there
    // for a second has to lift him above -0.9 and carry him from z 8 beyond 9.5, instead of
    // leaving him stuck on the bottom.
    Run("dz.me:enterDiving() dz.me:forceSyncPosition(Vector4(-16, -1.3, 8, 90)) dz.me:quitDiving()");
    Run("dz.me:holdStick(Vector3(0, 0, 1))");
    Play(1);
    EXPECT_GT(Lua<float>("dz.me.position.z"), 9.5f);
    EXPECT_GT(Lua<float>("dz.me.position.y"), -0.9f);

    // The former answer is cleared here, so that the wait below sees that of this walk. The call
    // runs in a coroutine because walkTo may wait before it answers.
    Run("dz.me:holdStick(nil) dz.me:enterDiving() answer = nil");
    Run("coroutine.wrap(function() answer = dz.me:walkTo(Vector3(0, 0, 10)) end)()");
    EXPECT_TRUE(PlayUntil("answer == false")) << "no diver swims ashore";

    // A second of steering to the side turns him first, so that the heading of 200 given below
    // must come from the placing and not from where he looked already.
    Run("dz.me:holdStick(Vector3(1, 0, 0))");
    Play(1);
    Run("dz.me:holdStick(nil) dz.me:forceSyncPosition(Vector4(-16, -1, 8, 200))");
    Play(1);
    EXPECT_NEAR(Lua<float>("dz.me.position.w"), 200, 1) << "a diver looks where he was put";

    Run("dz.me:quitDiving() dz.me.entity:UpdateEntityDeadState(true, 0, 0) answer = nil");
    Run("coroutine.wrap(function() answer = dz.me:walkTo(Vector3(0, 0, 10)) end)()");
    // No time has passed since the order, so the refusal has to come at once. An answer that is
    // still nil fails here, too, as nil ~= false is true in Lua.
    EXPECT_FALSE(Lua<bool>("answer ~= false or dz.me:isWalking()")) << "nor do the dead walk";
}

TEST_ALONE(SampleGame, AWalkFromAboveARoofIsFlownStraight)
{
    Run("dz.me:standAt(Vector4(-18.7, 9.6, 8.1, 47)) dz.me:onSetFlyState(true)");
    Play(1);
    Run("dz.me:start(function() answer = dz.me:walkTo(Vector3(-21.8, 3, -5.1)) end)");
    // Ends with either answer, so that a walk that was refused fails in the next check and not by
    // running out of time.
    EXPECT_TRUE(PlayUntil("answer ~= nil"));
    EXPECT_TRUE(Lua<bool>("answer and math.abs(dz.me.position.z + 5.1) < 1"));
}

TEST_ALONE(SampleGame, AVillagerShownWhileDeadStandsUpOnceRevived)
{
    // He is declared dead after his components are ready but before his resources are loaded, so
    // his body has to appear lying down. The number 20001 ties the entity to the actor created in
    // the first line.
    Run(R"(world.CreateActor(20001, 5.3, 0, -17.2, 190)
        npc = Draxen.AppFacade.entityManager:LoadEntityModelSync("Npc")
        npc:SetProxy(20001, require("game.looks").record {hair = 1})
        npc:PreInitialize() npc:InitializeComponents() npc:UpdateEntityDeadState(true, 3, 1)
        npc:CustomizedLoadResources(true) npc:SetAgentPositionAndRotation(Vector4(5.3, 0, -17.2, 190)))");
    // He stands on ground of height 0, so a head above 1.4 belongs to somebody upright. The entity
    // is asked anew at each call.
    const auto isUpright = [] { return Lua<float>("npc:GetBone('Bip001 Head').position.y") > 1.4f; };
    Play(1);
    EXPECT_FALSE(isUpright());
    Run("npc:UpdateEntityDeadState(false, 0, 0)");
    Play(1);
    EXPECT_TRUE(isUpright());
}

/// The client's own tools steer the game by small scripts. These are theirs, as they stand.
TEST_ALONE(SampleGame, ServesTheScriptsOfTheTools)
{
    // In Lua a local isn't visible in its own initialiser. The second clientEntityUtils is
    // therefore the global one, which the next call and a later chunk also use by name. The module
    // has to set it when it is loaded.
    Run(R"(local clientEntityUtils = require_ex("utils.client_entity_utils"),clientEntityUtils.genFreeWalkEntity())");
    AppFacade::luaManager->CallFunction("clientEntityUtils.freewalkEnterScene", "meadow", Vector4(5, 0, 5, 90));
    EXPECT_TRUE(PlayUntil("dz.me"));
    const Vector4 before = Lua<Vector4>("dz.me.position");
    EXPECT_LT((Vector3(before.x, before.y, before.z) - Vector3(5, 0, 5)).Length(), 0.5f);
    // The shift is 1.5 along x and -1 along z, and no frame is played before the checks, so the
    // position has to change within the call.
    Run("local posVec4 = Vector4.New(dz.me.position.x + 1.5, dz.me.position.y + 0, dz.me.position.z + -1, dz.me.position.w) "
        "dz.me:forceSyncPosition(posVec4, true)");
    EXPECT_NEAR(Lua<float>("dz.me.position.x"), before.x + 1.5f, 0.001f);
    EXPECT_NEAR(Lua<float>("dz.me.position.z"), before.z - 1, 0.001f);

    Run("dz.me:set_speed(dz.me.speed + 5, dz.me.speed)");
    Run("dz.me:set_flySpeed(dz.me.flySpeed + 5, 0)");
    Run("dz.me:setDivingMoveSpeed((dz.me.divingSpeed or 4) + 5)");
    Run("dz.me.currentAppearanceId[5] = 50001");
    // The appearance set by hand in slot 5 follows the one that was there, with a space between
    // them.
    EXPECT_EQ(AppFacade::luaManager->InvokeFunction<std::string>("clientUtils.getcurrentAppearanceId"), "1001 50001");
    // The script sets the flag itself before it asks for the flight. The call must not take the
    // flag as proof that he flies already, and has to take him up all the same.
    Run("dz.me.isInFly = true");
    Run("dz.me:onSetFlyState(true)");
    // The script raised the speed by 5, so he flies at 8 unless told otherwise.
    EXPECT_EQ(Lua<int>("dz.me.flySpeed"), 13);
    EXPECT_TRUE(Lua<bool>("dz.me:isFlying()"));
    // Diving ends the flight and also forbids a new one until quitDiving, which the next two
    // checks tell apart.
    Run("dz.me:enterDiving()");
    EXPECT_FALSE(Lua<bool>("dz.me:isFlying() or dz.me:checkStatus_check('EVENT_FLY', true)"));
    Run("dz.me:quitDiving()");
    EXPECT_TRUE(Lua<bool>("dz.me:checkStatus_check('EVENT_FLY', true)"));
    Run("dz.me:playDivingUnderWaterEffect(true) dz.me:stopDivingUnderWaterEffect() dz.me:freewalkJump()");

    Run("local wl = {} wl[17002] = true dz.global.ui:hideAllUIByUid(17002,wl) dz.global.ui.toplogo:hideAllTopLogo()");
    // Both panels are opened after everything was hidden. The hiding has to hold for panels that
    // come later: the HUD stays away, while 17002, which the list lets through, shows.
    Run(R"(hud = require_ex("helpers.const.ui_const").UI_ID_HUD dz.global.ui:open(hud) dz.global.ui:open(17002))");
    EXPECT_TRUE(Lua<bool>("dz.global.ui:isShown(17002) and not dz.global.ui:isShown(hud)"));
    Run("dz.global.ui:restoreAllUIByUid(17002) dz.global.ui.toplogo:restoreAllTopLogo()");
    EXPECT_TRUE(Lua<bool>("dz.global.ui:isShown(hud)"));
    Run("dz.global.ui:close(hud)");
    Run("dz.global.ui.hud:hideHudComponentInEditor(true) dz.global.ui.video_player:onPlayVideo({videoPath=\"a\", "
        "isRemote=true})");

    EXPECT_EQ(AppFacade::luaManager->DoString<std::string>("require_ex('version', false, true) return dz.global.luaVersion"),
              "1.0.1");
    EXPECT_FALSE(AppFacade::luaManager->DoString<bool>("return dz.game.gpuParticle:checkSupportGPUParticleSystem()"));
    // Keys come out in alphabetical order, so the text is the same each time although Lua tables
    // have no order. An empty table could be a list or an object, and is written as a list. The
    // raw literal leaves the escapes to Lua, so a real line break and real quotes reach the
    // encoder.
    EXPECT_EQ(Lua<std::string>(R"(dz.cjson.encode({state = "a\n\"b\"", list = {1, 2.5, true}, none = {}}))"),
              R"({"list":[1,2.5,true],"none":[],"state":"a\n\"b\""})");
    EXPECT_EQ(
        Lua<std::string>(R"(dz.cjson.encode(dz.cjson.decode([[ {"a": [1, -2.5e2, false, "\"\u00e4\ud83d\ude00"], "b": {}} ]])))"),
        R"({"a":[1,-250,false,"\"ä😀"],"b":[]})");
    // JSON has no way to write a value that isn't a number or is infinite, so both become null.
    // The long integer has to keep all its digits instead of turning into a power of ten.
    EXPECT_EQ(Lua<std::string>("dz.cjson.encode {0.1, 1234567890123456, 0/0, -1/0}"), "[0.1,1234567890123456,null,null]");
    // In turn: nothing at all, a list without an end, a key that isn't a text, a comma before the
    // end, and something left over after the value. Each has to raise an error, which pcall turns
    // into false.
    for (const char* broken : {"", "[1", "{1:2}", "[1,]", "1 2"})
        EXPECT_FALSE(Lua<bool>(Format("pcall(dz.cjson.decode, '{0}')", broken))) << broken;

    const int count = Lua<int>("#dz.entities");
    Run("clientEntityUtils.destroyEntity(dz.entities[1])");
    EXPECT_EQ(Lua<int>("#dz.entities"), count - 1);
    // Goes on for a second so that anything still holding on to the removed entity would show it.
    Play(1);
}

TEST_ALONE(SampleGame, StartsAgainInTheSameProcess)
{
    // One start comes from a game at rest, the other while a change of scene is under way.
    for (const bool isChangingScene : {false, true}) {
        if (isChangingScene) {
            Run("dz.cmd.changeScene(6)");
            Play(FRAME);
        }
        // The mark lives in the Lua globals of the old game. The wait can't be met until they are
        // gone, or the old player, who has arrived already, would pass for the new one. While the
        // scripts load there may be no dz either, so it is asked for first.
        Run("before = true Draxen.CommonInterface.ChangeToGameClean()");
        EXPECT_TRUE(PlayUntil("not before and dz and dz.me and dz.me.walk.hasArrived"));
        EXPECT_EQ(Lua<int>("#dz.entities"), 4);
        EXPECT_TRUE(GameObject::Find("Old Ben"));
    }
}

TEST_ALONE(SampleGame, AScenesDoorsWorkThoughAModuleFails)
{
    // The module fails on both events. The scene has to open anyway, with each failure logged
    // once.
    Run(R"(local function fail() error('a forgotten name') end
           require('subjects').add('broken', {enterScene = fail, leaveScene = fail}))");
    for (int visit = 0; visit < 2; ++visit) {
        Run("dz.cmd.changeScene(5)");
        // Lets the change begin, so that the wait below isn't met by the scene that is just being
        // left.
        Play(0.1);
        EXPECT_TRUE(PlayUntil("require('game.scene').isShown()"));
        // Take removes what it counts, so the second visit finds its own two errors and not four.
        EXPECT_EQ(log.Take("a forgotten name"), 2) << "on leaving, and on entering";
    }
}

TEST_ALONE(SampleGame, EscapeClosesPanelsAndThenAsksWhetherToLeave)
{
    const auto press = [&] {
        AppFacade::luaManager->CallFunction("dz.cmd.keyEscapeDown");
        Play(0.1);
    };
    Run("dz.global.ui:open(1) dz.global.ui:open(2)");
    // Two panels are open, so the first two presses are used up by them. The question may come
    // with the third one only.
    press();
    press();
    EXPECT_FALSE(GameObject::Find("Leave"));
    press();
    EXPECT_TRUE(GameObject::Find("Leave"));
    // His place is noted after he was put there. With the question open the stick must not move
    // him at all, hence the exact comparison.
    Run("dz.me:standAt(Vector4(0, 0, -10, 0)) place = dz.me.position dz.me:holdStick(Vector3(0, 0, 1))");
    Play(0.5);
    EXPECT_TRUE(Lua<bool>("dz.me.position == place")) << "nobody walks behind the question";
    press();
    EXPECT_FALSE(GameObject::Find("Leave"));
    // The press before closed the question, this one opens it again. Its button is needed below,
    // and asking alone must not end the game.
    press();
    EXPECT_FALSE(Application::hasQuit());
    GameObject::Find("Leave/Window/Leave")->GetComponent<UIButton>()->actionClick();
    Play(0.1);
    EXPECT_TRUE(Application::hasQuit());
}

TEST_ALONE(SampleGame, ThePlayerFindsHisWayRoundTheHouseThoughTheGameStalls)
{
    const auto left = [] { return Lua<float>("Vector3.Distance(dz.me.position, Vector3(0, 0, 23))"); };
    Run("dz.me:standAt(Vector4(0, 0, 10, 0)) dz.me:start(dz.me.walkTo, Vector3(0, 0, 23))");
    int halts = 0;
    // hasArrived stays nil while he is on his way, and 600 frames are the limit for one who never
    // gets there.
    for (int frame = 0; frame < 600 && Lua<bool>("dz.me.walk.hasArrived == nil"); ++frame) {
        const float before = left();
        // Each fortieth frame, beginning with the very first, takes half a second, as when the
        // game stalls. That long step must neither throw him off his path nor make him wait.
        FrameLoop::Step(frame % 40 == 0 ? 0.5f : FRAME);
        // Counts the frames in which his distance to the goal didn't change at all.
        halts += left() == before;
    }
    EXPECT_TRUE(Lua<bool>("dz.me.walk.hasArrived"));
    EXPECT_LT(left(), 0.5f);
    EXPECT_LT(halts, 5) << "he goes on at once";

    Run("dz.me:standAt(Vector4(0, 0, 10, 0))");
    // Gives the same order before each frame. If an order began the way from scratch and lost the
    // progress of a frame, he would never get round the house.
    for (int frame = 0; frame < 180; ++frame) {
        Run("dz.me.entity:NaviTo(Vector3(0, 0, 23), false)");
        FrameLoop::Step(FRAME);
    }
    EXPECT_LT(left(), 0.5f) << "also when he is sent again and again";
}

TEST_ALONE(SampleGame, NobodyGoesOnWhenTheSceneIsLeft)
{
    // Both routines are stuck in a call that returns when the walk is over, and count themselves
    // afterwards. The check after 0.2 seconds shows that neither has returned by itself.
    Run(R"(local me, away = dz.me, Vector3(0, 5, 30)
           local eve = require('game.actors').Actor('Eve', Vector4(4, 0, -18, 0), 1)
           ended = 0
           startRoutine(function() me:steerTo(away) ended = ended + 1 end)
           startRoutine(function() eve:walkTo(away) ended = ended + 1 end))");
    Play(0.2);
    EXPECT_EQ(Lua<int>("ended"), 0);
    Run("require('game.scene').leave()");
    Play(0.1);
    // Leaving the scene has to end both walks, so that the routines go on instead of waiting for
    // somebody who is gone.
    EXPECT_EQ(Lua<int>("ended"), 2);
}

TEST_ALONE(SampleGame, AFlightSaysWhetherItHasArrived)
{
    Run("dz.me:standAt(Vector4(0, 0, -10, 0)) dz.me:onSetFlyState(true)");
    Play(3);  // the wings unfold
    // Clears the former answer first. The variable is therefore nil while he flies, true if he got
    // there and false if not, and a wait can't be met by the flight before.
    const auto fly = [](const char* place) {
        Run(Format("hasArrived = nil startRoutine(function() hasArrived = dz.me:flyTo(Vector3({0})) end)", place));
    };
    fly("0, 8, -2");
    EXPECT_TRUE(PlayUntil("hasArrived ~= nil") && Lua<bool>("hasArrived"));
    EXPECT_LT(Lua<float>("Vector3.Distance(dz.me.position, Vector3(0, 8, -2))"), 1);
    fly("0, 8, -10");
    // He hovers near z -2 and was sent to z -10. The destination is now moved to z -5, short of
    // that, and a flight that ends there must not claim to have arrived.
    AppFacade::me()->actionUpdateNavDest({0, 8, -5});
    EXPECT_TRUE(PlayUntil("hasArrived == false")) << "something is in the way";
    fly("0, 8, -20");
    Play(0.5);
    EXPECT_TRUE(Lua<bool>("hasArrived == nil"));
    // The flight is still undecided after half a second; taking the stick ends it, and the answer
    // is false because he never reached the place.
    Run("dz.me:holdStick(Vector3(1, 0, 0))");
    EXPECT_TRUE(PlayUntil("hasArrived == false"));
    // Lets go of the stick, which would break off the flights below as well.
    Run("dz.me:holdStick()");
    for (const char* beyond : {"60, 12, -15", "-60, 12, -15"}) {
        fly(beyond);
        EXPECT_TRUE(PlayUntil("hasArrived == false")) << "the world ends before " << beyond;
    }
    Run("dz.me:standAt(Vector4(0, 10, 20, 0))");
    // The same order is given twice without putting him back. The second flight starts where the
    // first one ended, and that is why it succeeds.
    for (const bool arrives : {false, true}) {
        fly("0, 2, 10");
        EXPECT_TRUE(PlayUntil("hasArrived ~= nil"));
        EXPECT_EQ(Lua<bool>("hasArrived"), arrives) << "only as far as the roof, from there round it";
    }
    // Two ways to stop flying in mid-air: folding the wings and mounting. Either has to answer the
    // flight that is still waiting.
    for (const char* landing : {"onSetFlyState(false)", "setRide(true)"}) {
        Run("dz.me:onSetFlyState(true)");
        Play(3);
        fly("0, 8, -2");
        Play(0.5);
        Run(Format("dz.me:{0}", landing));
        EXPECT_TRUE(PlayUntil("hasArrived == false")) << landing;
    }
}

TEST_ALONE(SampleGame, TheEndOfOneWayToMoveLeavesTheOthersAlone)
{
    // He neither flies nor rides, so the two calls that end those must change nothing: each may
    // end its own way to move and no other.
    Run("dz.me:enterDiving() dz.me:onSetFlyState(false) dz.me:setRide(false)");
    EXPECT_TRUE(AppFacade::me()->isInDiving());
    Run("dz.me:setRide(true) dz.me:onSetFlyState(false) dz.me:quitDiving()");
    EXPECT_TRUE(AppFacade::me()->isInRide());
    Run("dz.me:setRide(false)");
    EXPECT_FALSE(AppFacade::me()->isInRide());
}

TEST_ALONE(SampleGame, TheInterfaceFollowsTheWindowsSize)
{
    Manager::UIManager& ui = *AppFacade::uiManager;
    Run("tour.takeOrder()");  // there is a player, so the guide shows
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown() and Host.GameObject.Find('Guide')"));
    // Width, height and the expected zoom. The one tall size, 480 by 1040, also gets the wider
    // view of 65 degrees instead of 45.
    for (const auto [width, height, zoom] :
         {std::tuple{1920, 1080, 1.0f}, {1600, 1200, 1.0f}, {640, 480, 1.5f}, {480, 1040, 1.375f}, {1280, 720, 1.0f}}) {
        SCOPED_TRACE(width);
        ScreenInfo::SetResolution(width, height, false);
        // The layout takes its new size in the frames after the change, not within the call.
        Play(3 * FRAME);
        const float room = ui.uiRootCanvasRt()->rect().width;
        // The right edge of the screen has to fall on the right edge of the canvas, whatever the
        // scale between pixels and canvas units.
        EXPECT_NEAR(ui.ScenePositionToCanvasPosition({static_cast<float>(width), 0}).x, room, 0.01f);
        EXPECT_NEAR(Lua<float>("dz.global.ui.zoom"), zoom, 0.001f) << "what must be read";
        EXPECT_NEAR(Lua<float>("Draxen.AppFacade.cameraManager:GetCurrentFOV()"), width > height ? 45 : 65, 0.1f);
        EXPECT_NEAR(GameObject::Find("Guide/Tour")->GetComponent<RectTransform>()->rect().width, 240 * zoom, 0.01f);
        // The help grows with the zoom but keeps 32 units free beside it. At a zoom of 1.5 it
        // would like 1980 units, and gets less where the canvas is narrower than 2012.
        EXPECT_NEAR(GameObject::Find("Guide/Help")->GetComponent<RectTransform>()->rect().width, std::min(1320 * zoom, room - 32),
                    0.01f);
    }

    Run("require('game.camera').beginPhotograph() Draxen.AppFacade.cameraManager:SwitchCameraView(1)");
    Play(1);
    Run("Draxen.AppFacade.cameraManager:UpdatePhotographCameraFoucus(0.1)");  // zooms to 16 degrees
    // Turns the screen upright and then wide again. Either change could set the view back to its
    // usual angle, but the one chosen by zooming has to stay.
    for (const int width : {480, 1280}) ScreenInfo::SetResolution(width, 720, false), Play(0.2);
    EXPECT_NEAR(Lua<float>("Draxen.AppFacade.cameraManager:GetCurrentFOV()"), 16, 0.1f);
    Run("Draxen.AppFacade.cameraManager:OutPhotographMode()");
    Play(2);
    EXPECT_NEAR(Lua<float>("Draxen.AppFacade.cameraManager:GetCameraDistance()"), 8, 0.01f) << "as before the photograph";

    // A camera of a dialogue brings an angle of 30 of its own. It keeps that on an upright screen,
    // and only when it is popped does the usual angle for that shape return.
    Run("cameras, shot = Draxen.AppFacade.cameraManager, Draxen.Game.VirtualCameraDialogue.New()"
        "shot:UpdateCameraState(Vector3(0, 2, -11), Vector3(), 30, 1) cameras:PushVirtualCamera(shot, 0, 0, 0)");
    Play(0.2);
    ScreenInfo::SetResolution(480, 720, false);
    Play(0.2);
    EXPECT_NEAR(Lua<float>("cameras:GetCurrentFOV()"), 30, 0.1f);
    Run("cameras:PopVirtualCamera(shot, 0, 0, 0)");
    Play(0.2);
    EXPECT_NEAR(Lua<float>("cameras:GetCurrentFOV()"), 65, 0.1f) << "the usual one of an upright screen";

    Run("cameras:SetFixCameraParams(3, 4, -16, 0, 0, 0, 30)");
    Play(1);
    ScreenInfo::SetResolution(1280, 720, false);
    Play(0.2);
    EXPECT_NEAR(Lua<float>("cameras:GetCurrentFOV()"), 30, 0.1f);

    // A fixed camera with 45, the usual angle of a wide screen, is widened to 65 when the screen
    // turns upright, unlike the one with 30 above. The 35 given to the view beforehand has to come
    // back once the camera is no longer fixed.
    Run("cameras:StopAdjustCameraFov(35) cameras:SetFixCameraParams(3, 4, -16, 0, 0, 0, 45)");
    Play(0.2);
    ScreenInfo::SetResolution(480, 720, false);
    Play(0.2);
    EXPECT_NEAR(Lua<float>("cameras:GetCurrentFOV()"), 65, 0.1f);
    Run("cameras:SetCameraUnFix()");
    Play(0.2);
    EXPECT_NEAR(Lua<float>("cameras:GetCurrentFOV()"), 35, 0.1f) << "the view's own";
}

TEST_ALONE(SampleGame, EndingAChapterLeadsToTheListAlsoWhereItLeavesTheScene)
{
    Run("tour.takeOrder()");
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown() and Host.GameObject.Find('Guide')"));
    // The chapter asks to leave the scene when it is over, and then waits far longer than the test
    // takes, so it can end only by being stopped.
    Run("require('subjects').add('trip', {play = function() tour.afterwards(require('game.scene').leave) wait(100) end})");
    GameObject::Find("Guide/Sound")->GetComponent<UIButton>()->actionClick();
    Run("tour.play('trip')");
    Play(1);
    GameObject::Find("Guide/Tour")->GetComponent<UIButton>()->actionClick();
    // The test takes the order itself in place of the tour, and carries it out with tour.finish
    // below.
    EXPECT_EQ(Lua<std::string>("tour.takeOrder()"), "stop");
    Run("tour.finish()");
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown() and Host.GameObject.Find('Guide')"));
    Play(FRAME);
    EXPECT_TRUE(GameObject::Find("Guide/Chapters"));
    // The choice made with the Sound button before the chapter has to outlast the leaving of the
    // scene.
    EXPECT_EQ(Lua<std::string>("Host.GameObject.Find('Guide/Sound/Label'):GetComponent('Host.UI.Text').text"), "Sound on");
}

TEST_ALONE(SampleGame, ATaskCountsDownToItsShowingAndWhoeverHasBegunHasMoreTime)
{
    Run("tour.takeOrder()");
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    // The player's test of success always says no, so isDone turns false when the time is up and
    // stays nil until then.
    Run(R"(require('subjects').add('task', {play = function()
               isDone = tour.isDoneByPlayer('Light it', function() return false end)
               wait(100)
           end}))");
    for (const bool hasBegun : {false, true}) {
        SCOPED_TRACE(hasBegun);
        Run("isDone = nil tour.play('task')");
        // The last argument makes find take the text literally and not as a pattern. Waiting for
        // the 9 makes both rounds act at the same point of the countdown.
        ASSERT_TRUE(PlayUntil("tour.caption():find('Light it, or watch in 9', 1, true)"));
        if (hasBegun) InputDriver::Drag({1000, 500}, {100, 0}, 2);
        Play(10);
        // Ten seconds are more than the nine left. Whoever did nothing has run out of time, so
        // isDone is false; after a drag the task still waits and isDone is nil, which is not equal
        // to false.
        EXPECT_EQ(Lua<bool>("isDone == false"), !hasBegun);
        Run("tour.finish()");
    }
}

TEST_ALONE(SampleGame, WhoeverEndsAChapterOnTheWayHomeHasHisOwnPlaceAndView)
{
    Run("tour.takeOrder()");  // there is a player, so nobody strolls for him
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    Run(R"(scene, camera = require 'game.scene', require 'game.camera'
           dz.me:standAt(Vector4(4, 0, -18, 90)))");
    Play(1);
    const float yaw = Lua<float>("camera.view().yaw");
    // The chapter reloads the very scene it runs in and keeps the old player, so that the wait
    // below can tell him from the new one.
    Run(R"(require('subjects').add('trip', {play = function() former = dz.me scene.change(scene.id) wait(100) end})
           tour.play('trip'))");
    // Catches the short time in which the new player exists but the scene isn't shown yet. The
    // chapter has to be ended just then.
    ASSERT_TRUE(PlayUntil("former and dz.me and dz.me ~= former and not scene.isShown()"));
    Run("tour.finish()");
    ASSERT_TRUE(PlayUntil("scene.isShown()"));
    Play(1);
    // Compares as angles on a circle, where 359 and 1 are 2 apart and not 358.
    EXPECT_NEAR(Mathx::DeltaAngle(Lua<float>("camera.view().yaw"), yaw), 0, 1);
    EXPECT_LT(Lua<float>("Vector3.Distance(dz.me.position, Vector3(4, 0, -18))"), 0.5f);
}

TEST_ALONE(SampleGame, TheStickAndThePadLeadThePlayerUnlessAChapterOfTheTourDoes)
{
    const auto turn = [] {
        const float before = Lua<float>("require('game.camera').view().yaw");
        InputDriver::Drag({1000, 500}, {100, 0}, 20);
        Play(0.5);
        return std::abs(Mathx::DeltaAngle(before, Lua<float>("require('game.camera').view().yaw")));
    };
    // Looks the stick up at each call and needs it to be there. During a chapter it is away, so
    // the test below checks its absence instead of calling this.
    const auto walk = [] {
        const Vector3 before = AppFacade::me()->positionAgent->position();
        InputDriver::Drag(InputDriver::CentreOf(*GameObject::Find("Hud/JoyStick")), {0, 100}, 20);
        Play(0.5);
        return Vector3::Distance(AppFacade::me()->positionAgent->position(), before);
    };
    Run("tour.takeOrder()");  // there is a player, so nobody strolls for him
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown() and Host.GameObject.Find('Hud')"));
    // Switching off the hot keys is meant for the keyboard. Dragging the view and the stick has to
    // work nonetheless.
    Run("Draxen.AppFacade.inputManager.enableHotKey = false");  // for a panel, say
    EXPECT_GT(turn(), 10);
    EXPECT_GT(walk(), 1);

    Run("require('subjects').add('rest', {play = function() wait(100) end}) tour.play('rest')");
    Play(1);
    EXPECT_LT(turn(), 1);
    EXPECT_FALSE(GameObject::Find("Hud/JoyStick")) << "the stick is away meanwhile";
    Run("tour.finish()");
    Play(1);
    EXPECT_GT(turn(), 10);
    EXPECT_GT(walk(), 1);
}

TEST_ALONE(SampleGame, WhoeverIsPutElsewhereDoesNotRunThere)
{
    Run("dz.me:standAt(Vector4(0, 0, -10, 0))");
    Play(1);
    Run("dz.me:forceSyncPosition(Vector4(0, 0, -25, 0))");
    // Short on purpose: a pace that came from the jump of 15 units would still be there, while
    // after a longer wait it might have died down unseen.
    Play(0.15);
    EXPECT_LT(AppFacade::me()->animatorView()->playableController->GetFloat("pace"), 1);
}

TEST_ALONE(SampleGame, WhoeverRunsWhenAGameTakesTheStickAwayAndPlacesHimLooksWhereItSays)
{
    Run("dz.me:standAt(Vector4(0, 0, -10, 0)) controls = require 'game.controls' controls.show()");
    // The key stays down until the end of the test, so he is still being told to run when the
    // controls go away and he is placed.
    InputDriver::Key(KeyCode::W, true);
    Play(0.5);
    EXPECT_GT(AppFacade::me()->positionAgent->position().z, -9.5f);
    Run("controls.hide() dz.me:forceSyncPosition(Vector4(0, 0, -10, 180))");
    Play(0.5);
    // A heading of 180 looks along negative z, so forward.z has to be -1. Had the key still
    // steered him, he would have turned back to where he ran.
    EXPECT_NEAR(AppFacade::me()->positionAgent->forward().z, -1, 0.01f);
    InputDriver::Key(KeyCode::W, false);
}
