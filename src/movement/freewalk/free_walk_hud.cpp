/*
 * Drives the free walk's button panel: each click flips or advances a small piece of state kept
 * here and passes the result on. Some effects go to the managers directly, others are sent to the
 * scripts as Lua source through RunChunks. Start looks up the controls, opens the script side's
 * panels and runs three click handlers once to put the first values in force. Update then polls
 * the keyboard and refreshes the camera readout and the water labels. Describe publishes the
 * handlers under the names the template binds to, and BackToLogin takes everything down in a fixed
 * order.
 */
#include "movement/freewalk/free_walk_hud.h"

#include "app/build_settings.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "core/game_log.h"
#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/physics/collision_scene.h"
#include "host/ui/controls/button.h"
#include "host/ui/text/text.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/freewalk/free_walk_scene_entity.h"
#include "movement/freewalk/panel_parts.h"
#include "render/quality/quality_manager.h"
#include "render/quality/shader_preload.h"
#include "render/quality/show_quality_info.h"
#include "tools/profiling/quality_settings_helper.h"
#include "update/language.h"
#include "weather/weather_lua.h"

namespace Draxen::FreeWalk
{

namespace
{

// The position in this table is also the number passed to SetHour, so the order is part of the
// meaning. The weather table below works the same way with SetWeather.
constexpr LanguageText TIME_LABEL[] = {Language::FREE_WALK_TIME_MORNING, Language::FREE_WALK_TIME_NOON,
                                       Language::FREE_WALK_TIME_DUSK, Language::FREE_WALK_TIME_NIGHT};
constexpr LanguageText WEATHER_LABEL[] = {Language::FREE_WALK_WEATHER_SUNNY,         Language::FREE_WALK_WEATHER_PARTLY_CLOUDY,
                                          Language::FREE_WALK_WEATHER_CLOUDY,        Language::FREE_WALK_WEATHER_LIGHT_RAIN,
                                          Language::FREE_WALK_WEATHER_HEAVY_RAIN,    Language::FREE_WALK_WEATHER_THUNDER_RAIN,
                                          Language::FREE_WALK_WEATHER_LITTLE_SNOW,   Language::FREE_WALK_WEATHER_HEAVY_SNOW,
                                          Language::FREE_WALK_WEATHER_THICK_FOG,     Language::FREE_WALK_WEATHER_GALE,
                                          Language::FREE_WALK_WEATHER_BLOOD_MOON,    Language::FREE_WALK_WEATHER_METEOR_SHOWER,
                                          Language::FREE_WALK_WEATHER_THUNDER_STORM, Language::FREE_WALK_WEATHER_SUN_RAIN};

constexpr BuildSetting TEST_VIDEO_URL{"freeWalkTestVideoUrl"};
constexpr int FREE_WALK_LOGIN_SCENE = 5;
// The teleport ray stops at water and ground alone and passes through whatever lies on other
// layers.
constexpr uint32_t TELEPORT_LAYERS =
    LayerDefine::MaskOf(LayerDefine::LAYER_WATER, LayerDefine::LAYER_GROUND, LayerDefine::LAYER_OCEAN_WATER);

// Both arguments are pasted into Lua source, so they must be plain identifiers: "open" and
// "UI_ID_HUD" become a call of open with the UI_ID_HUD field of the constants table.
void CallUi(std::string_view action, std::string_view id)
{
    RunChunks({Format(R"(dz.global.ui:{0}(require_ex("helpers.const.ui_const").{1}))", action, id)});
}

// A label the template leaves unset is skipped, so callers need no check of their own.
void Show(const Ref<Text>& label, std::string_view text)
{
    if (label) label->SetText(text);
}

// Returns an empty text while either transform is absent, which blanks the readout instead of
// leaving old numbers in it.
std::string CameraData()
{
    const Ref<Transform> camera = AppFacade::cameraManager->GetCameraParentTrans();
    const Ref<Transform> lookAt = AppFacade::cameraManager->GetCameraLootAtTrans();
    if (!camera || !lookAt) return {};
    const Vector3 euler = camera->eulerAngles();
    return Format("CameraData:\nx: {0:F2}\ny: {1:F2}\nz: {2:F2}\ndist: {3:F2}\n", euler.x, euler.y, euler.z,
                  Vector3::Distance(lookAt->position(), camera->position()));
}

}

void FreeWalkHUD::Start()
{
    functionArea = transform().Find("FunctionArea");
    cameraText = ComponentAt<Text>(&transform(), "cameraData/cameraText");
    ComponentAt<Button>(&transform(), "FunctionArea/ResetViewButton")->onClick.Add([] {
        AppFacade::cameraManager->ResetCamera(true, false);
    });
    ComponentAt<Button>(&transform(), "SwitchArea/HideUIButton")->onClick.Add(this, &FreeWalkHUD::OnClickMainUI);
    CallUi("open", "UI_ID_HUD");
    CallUi("open", "UI_ID_JOYSTICK");
    // The handlers act on the state as it stands and then move on, so calling them here applies
    // the defaults. The hour starts at index 1, which sets noon and leaves 2 for the first real
    // click; the weather starts at 0, sunny.
    OnClickMainUI();
    OnClickTime();
    OnClickWeather();
}

void FreeWalkHUD::Update()
{
    // While the profiler is open the readout keeps its last text.
    if (!profilerOpen) Show(cameraText, CameraData());
    if (DeviceInput::keyDown(KeyCode::P)) {
        // The key has its own flag, apart from the panelStatus of the panel switch. Both act on
        // the same function area, so the latest of the two decides whether it shows.
        showButton = !showButton;
        functionArea->gameObject().SetActive(showButton);
        if (cameraText) cameraText->gameObject().SetActive(showButton);
    }
    // Done each frame, so the labels also follow changes that did not come from these buttons.
    RefreshWaterLabels();
}

/// Each names what its button will do.
void FreeWalkHUD::RefreshWaterLabels()
{
    const FreeWalkManager& manager = *AppFacade::freewalkManager;
    Show(divingText, manager.IsInDiving() ? Language::FREE_WALK_DIVING_OFF : Language::FREE_WALK_DIVING_ON);
    Show(underWaterText,
         manager.underWaterEffectIsOn() ? Language::FREE_WALK_UNDER_WATER_EFFECT_OFF : Language::FREE_WALK_UNDER_WATER_EFFECT_ON);
}

void FreeWalkHUD::OnClickMainUI()
{
    // The flag is flipped before it is used, so the first call, made by Start, sends true.
    showMainUI = !showMainUI;
    RunChunks({"local UIConst = require_ex('helpers.const.ui_const')", showMainUI
                                                                           ? "dz.global.ui.hud:hideHudComponentInEditor(true)"
                                                                           : "dz.global.ui.hud:hideHudComponentInEditor(false)"});
}

void FreeWalkHUD::OnClickTime()
{
    Weather::WeatherLua::SetHour(static_cast<int>(hourIndex), 0);
    Show(hourText, Labelled(Language::FREE_WALK_CUR_TIME, TIME_LABEL[hourIndex]));
    // Wraps to 0 after the last label, 1, 2, 3, 0, which keeps the index valid for the table at
    // the next click.
    hourIndex = (hourIndex + 1) % std::size(TIME_LABEL);
}

void FreeWalkHUD::OnClickWeather()
{
    Weather::WeatherLua::SetWeather(static_cast<int>(weatherIndex), 0);
    Show(weatherText, Labelled(Language::FREE_WALK_CUR_TEMP, WEATHER_LABEL[weatherIndex]));
    // Index 13, the last of the fourteen labels, is followed by 0.
    weatherIndex = (weatherIndex + 1) % std::size(WEATHER_LABEL);
}

// Switches between two fixed speeds: the first click sends 8 and 4, the second 4 and 8. It does
// not look at the current speed, so a change made with the speed buttons is overwritten.
void FreeWalkHUD::OnClickDush()
{
    RunChunks({isDush ? "dz.me:set_speed(4, 8)" : "dz.me:set_speed(8, 4)"});
    isDush = !isDush;
}

void FreeWalkHUD::OnClickDiving()
{
    FreeWalkManager& manager = *AppFacade::freewalkManager;
    // The effect is switched only if it disagrees with the diving state just returned, so the two
    // end up equal even if the effect had been toggled by itself. Without a player ToggleDiving
    // returns false, and an effect that is on goes off.
    if (manager.ToggleDiving() != manager.underWaterEffectIsOn()) manager.ToggleUnderWaterEffect();
    RefreshWaterLabels();
}

void FreeWalkHUD::OnClickUnserWaterEffect()
{
    AppFacade::freewalkManager->ToggleUnderWaterEffect();
    RefreshWaterLabels();
}

void FreeWalkHUD::OnClickFullShadow()
{
    // Flipped before InitShadowLevel is called, so that the level is set up with the new value in
    // place.
    FreeWalkManager::fullShadow = !FreeWalkManager::fullShadow;
    AppFacade::qualityManager->InitShadowLevel();
}

void FreeWalkHUD::OnClickPanelShowSwitch()
{
    panelStatus = !panelStatus;
    functionArea->gameObject().SetActive(panelStatus);
}

void FreeWalkHUD::OnClickTranfarButton()
{
    const Ref<Transform> camera = AppFacade::cameraManager->GetCameraParentTrans();
    if (!camera) return;
    // The distance used when the ray meets nothing.
    float distance = 200;
    if (RayHit hit; CollisionScene::CastRay(Ray(camera->position(), camera->forward()), hit, Mathx::Infinity, TELEPORT_LAYERS))
        distance = hit.distance;
    else
        GameLog::Debug("没射到物体,往前飞200米");
    // Goes nine tenths of the way, to stop short of the surface: a hit at 50 gives a jump of 45,
    // no hit gives 180. The length is measured from the camera, but the script adds the jump to
    // the player's own position.
    const Vector3 jump = camera->forward() * (distance * 0.9f);
    RunChunks(
        {Format("local posVec4 = Vector4.New(dz.me.position.x + {0}, dz.me.position.y + {1}, dz.me.position.z + {2}, "
                "dz.me.position.w) dz.me:forceSyncPosition(posVec4, true)",
                jump.x, jump.y, jump.z)});
    // The jump follows the camera's line and may end in the air, so the player is asked to come to
    // the ground afterwards.
    if (const auto player = AppFacade::freewalkManager->player) player->ComeToGround();
}

void FreeWalkHUD::OnClickOpenVideoPlayerPanel()
{
    CallUi("open", "UI_ID_VIDEO_PLAYER");
    StartRoutine(TestVideoPlayerDelayPlay());
}

Routine FreeWalkHUD::TestVideoPlayerDelayPlay()
{
    // Leaves the panel opened by the click three seconds before the script is told to play.
    // Without a configured address the panel stays open and nothing is played.
    co_await WaitSeconds{3};
    if (TEST_VIDEO_URL.empty()) co_return;
    // Backslashes must be doubled before quotes are escaped. In the other order the backslash put
    // before a quote would itself be doubled, and the quote would end the Lua string early.
    const std::string quoted = Replace(Replace(TEST_VIDEO_URL, "\\", "\\\\"), "\"", "\\\"");
    RunChunks({"dz.global.ui.video_player:onPlayVideo({videoPath=\"" + quoted + "\", isRemote=true})"});
}

// The component sits on this panel's own object, so later calls find the one added first and it
// goes away with the panel.
Quality::ShowQualityInfo& FreeWalkHUD::qualityInfo()
{
    const auto panel = gameObject().GetComponent<Quality::ShowQualityInfo>();
    return panel ? *panel : *gameObject().AddComponent<Quality::ShowQualityInfo>();
}

void FreeWalkHUD::OnClickProfiler()
{
    profilerOpen = !profilerOpen;
    qualityInfo().openQualityInfo = profilerOpen;
}

void FreeWalkHUD::OnClickHighFps()
{
    highFpsOpen = !highFpsOpen;
    if (highFpsOpen)
        qualityInfo().OpenHighFPS();
    else
        qualityInfo().CloseHighFPS();
}

// The position must be saved first, while the player entity and the old scene still exist. After
// the frame loop nothing waits any more, so the remaining steps run in one go, and the delayed
// destruction lets the routine finish although its own object is going.
Routine FreeWalkHUD::BackToLogin()
{
    Quality::ShaderPreload::LoadSwitchShader();
    for (int frame = 0; frame < SHADER_SWITCH_FRAMES; ++frame) co_await NextFrame{};
    AppFacade::freewalkManager->SaveLastPosition();
    CallUi("close", "UI_ID_HUD");
    CallUi("close", "UI_ID_JOYSTICK");
    RunChunks({"clientEntityUtils.destroyEntity(dz.entities[1])"});
    DestroyLater(&gameObject());
    AppFacade::instance().ChangeScene(FREE_WALK_LOGIN_SCENE);
    AppFacade::freewalkManager->CloseHudPanel();
}

// The strings are the link to the template: a handler or field renamed here alone is no longer
// found by its button or saved value. The C++ names may change freely.
void FreeWalkHUD::Describe(TypeBuilder<FreeWalkHUD>& t)
{
    t.Name("Draxen.FreeWalk.FreeWalkHUD").Base<DZ::Core::DZBehaviour>();
    t.Saved<Access::None>("hourText", &FreeWalkHUD::hourText);
    t.Saved<Access::None>("weatherText", &FreeWalkHUD::weatherText);
    t.Saved<Access::None>("underWaterText", &FreeWalkHUD::underWaterText);
    t.Saved<Access::None>("divingText", &FreeWalkHUD::divingText);

    const auto action = [&t](const char* name, auto run) { t.Method<Access::None>(name, run); };
    action("OnClickMainUI", &FreeWalkHUD::OnClickMainUI);
    action("OnClickTime", &FreeWalkHUD::OnClickTime);
    action("OnClickWeather", &FreeWalkHUD::OnClickWeather);
    action("OnClickDush", &FreeWalkHUD::OnClickDush);
    action("OnClickDiving", &FreeWalkHUD::OnClickDiving);
    action("OnClickUnserWaterEffect", &FreeWalkHUD::OnClickUnserWaterEffect);
    action("OnClickFullShadow", &FreeWalkHUD::OnClickFullShadow);
    action("OnClickPanelShowSwitch", &FreeWalkHUD::OnClickPanelShowSwitch);
    action("OnClickTranfarButton", &FreeWalkHUD::OnClickTranfarButton);
    action("OnClickOpenVideoPlayerPanel", &FreeWalkHUD::OnClickOpenVideoPlayerPanel);
    action("OnClickProfiler", &FreeWalkHUD::OnClickProfiler);
    action("OnClickHighFps", &FreeWalkHUD::OnClickHighFps);
    action("OnClickBackLogin", &FreeWalkHUD::OnClickBackLogin);

    // From here on the actions keep no state in the panel, so they are written in place and need
    // no member function.
    action("OnClickSharpen", [](FreeWalkHUD& hud) { hud.qualityInfo().SwitchSharpen(); });
    action("OnClickAA", [](FreeWalkHUD& hud) { hud.qualityInfo().SwitchAA(); });
    action("OnClickDPIUp", [](FreeWalkHUD& hud) { hud.qualityInfo().DPIUp(); });
    action("OnClickDPIDown", [](FreeWalkHUD& hud) { hud.qualityInfo().DPIDown(); });
    action("OnClickFPSUp", [](FreeWalkHUD& hud) { hud.qualityInfo().FPSUp(); });
    action("OnClickFPSDown", [](FreeWalkHUD& hud) { hud.qualityInfo().FPSDown(); });
    action("OnClickRenderDoc", [](FreeWalkHUD&) { GUIs::QualitySettingsHelper::OpenRenderdocPanel(); });
    action("OnClickNoCollider", [](FreeWalkHUD&) { FreeWalkManager::NO_COLLIDER = !FreeWalkManager::NO_COLLIDER; });

    // The second argument passes the speed held before the change, in the same order as
    // OnClickDush.
    action("OnClickAddSpeed", [](FreeWalkHUD&) { RunChunks({"dz.me:set_speed(dz.me.speed + 5, dz.me.speed)"}); });
    action("OnClickReduceSpeed", [](FreeWalkHUD&) { RunChunks({"dz.me:set_speed(dz.me.speed - 5, dz.me.speed)"}); });
    action("OnClickFlyAddSpeed", [](FreeWalkHUD&) {
        // Flying and diving speed rise together. A diving speed not yet set counts as 4, so the
        // first click makes it 9.
        RunChunks({"dz.me:set_flySpeed(dz.me.flySpeed + 5, 0)", "dz.me:setDivingMoveSpeed((dz.me.divingSpeed or 4) + 5)"});
    });
    action("OnClickFlyReduceSpeed", [](FreeWalkHUD&) {
        // The test keeps the flying speed from going below zero: 5 becomes 0, while 3 stays 3.
        RunChunks({"if dz.me.flySpeed>=5 then dz.me:set_flySpeed(dz.me.flySpeed - 5, 0) end",
                   "dz.me:setDivingMoveSpeed((dz.me.divingSpeed or 4) - 5)"});
    });
    action("OnClickPhysiqueButton", [](FreeWalkHUD&) {
        RunChunks({R"(local clientEntityUtils = require_ex("utils.client_entity_utils"),clientEntityUtils.genFreeWalkEntity())"});
    });
}

static const Registered<FreeWalkHUD> registered;

}
