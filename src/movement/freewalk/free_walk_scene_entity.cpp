/*
 * Runs the free walk's player from set-up to teardown. Start builds him from the template, sets up
 * voxels, light and weather, and puts him at initPosition; SetProxy must have come first, because
 * the player takes his id and view info from that table. Update then polls the keys each frame.
 * Flying and diving each have a flag here and a state in the scripts, changed together through Lua
 * chunks. Entering one mode leaves the other, and ComeToGround settles the height after a change.
 */
#include "movement/freewalk/free_walk_scene_entity.h"

#include "app/app_facade.h"
#include "app/const/assets.h"
#include "app/lua_manager.h"
#include "character/lighting/light_manager.h"
#include "core/text.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "entities/records/view_info_entity.h"
#include "host/assets/instantiate.h"
#include "host/device/device_input.h"
#include "host/logic/entries.h"
#include "host/navigation/nav_agent.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/text/text.h"
#include "movement/checks/move_util.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/freewalk/panel_parts.h"
#include "movement/motor/player_motor_view.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "script/lua_table.h"
#include "script/voxels/voxel_manager.h"
#include "ui/framework/window_size_manager.h"
#include "update/language.h"
#include "weather/weather_context.h"
#include "weather/weather_manager.h"

namespace Draxen::FreeWalk
{

using Entites::EntityMainPlayer;
using Manager::LoadSessionKey;

static constexpr char PLAYER_TEMPLATE[] = "MainPlayer";

void FreeWalkSceneEntity::SetProxy(LuaTable& table)
{
    proxy = &table;
}

// Either label may be absent from the HUD; Update shows the flight only once both are found.
void FreeWalkSceneEntity::OnHudOpen(GameObject& hud)
{
    heightText = ComponentAt<Text>(&hud.transform(), "HeightArea/HeightText");
    flySpeedText = ComponentAt<Text>(&hud.transform(), "HeightArea/FlySpeedText");
}

// CreatePlayer has to come first, as the later steps use p. ComeToGround follows the move to
// initPosition because it measures from where the player stands.
void FreeWalkSceneEntity::Start()
{
    CreatePlayer();
    AppFacade::voxelManager->InitScene(SceneHash(AppFacade::resManager->sceneName));
    p->AdsorbToNavMesh();
    AppFacade::freewalkManager->actionInitCamera();
    AppFacade::lightManager->OnNewSceneLoaded();
    p->SetAgentPositionAndRotation(initPosition);
    ComeToGround();

    Weather::WeatherContext::isFreeWalk = true;
    Weather::WeatherContext::isGameMode = false;
    Weather::WeatherManager::RefreshHourAndWeather(0);
    AppFacade::winSizeManager->LimitSceneResolution(Mathx::ToInt(AppFacade::qualityManager->GetScreenResolution()), 1);
    AppFacade::winSizeManager->EnableSimpleProcess(true);
}

void FreeWalkSceneEntity::CreatePlayer()
{
    // The prefab stays loaded for as long as this component lives. OnDestroy gives it back with
    // the same key.
    avatarPrefab = AppFacade::resManager->LoadAsset<GameObject>(Format(GameConst::ACTOR_PATH_FMT, PLAYER_TEMPLATE),
                                                                LoadSessionKey::InvalidKey);
    const Held<Entites::Entity> entity =
        AppFacade::entityManager->CreateEntityClass(PLAYER_TEMPLATE, Instantiate(&*avatarPrefab).Get());
    // This check is what makes the static_cast below valid. When it throws, p stays empty and
    // Update does nothing.
    if (!entity || !entity->isMainPlayer()) throw std::runtime_error("The free walk's template gave no main player");
    auto& player = static_cast<EntityMainPlayer&>(*entity);
    player.SetProxy(proxy->Get("id", uint32_t{0}), proxy->Get("viewInfo", Held<Entites::ViewInfoEntity>()).Get());
    AppFacade::freewalkManager->actionShellCreated(&player);
    SetPlayerMoveSpeed(player, MOVE_SPEED);
    AppFacade::qualityManager->InitShadowLevel();
    // Set last, so while actionShellCreated runs, ToggleFly and ComeToGround still return without
    // effect.
    p = &player;
}

void FreeWalkSceneEntity::OnDestroy()
{
    if (avatarPrefab && AppFacade::resManager) AppFacade::resManager->UnloadAsset(avatarPrefab, LoadSessionKey::InvalidKey);
    DZBehaviour::OnDestroy();
}

// Makes the motor on first use, so a speed can be set at any time after the player exists. A motor
// view of another type ends in std::bad_cast.
static Game::PlayerMotorView& MotorOf(EntityMainPlayer& player)
{
    if (!player.motorView()) {
        const auto motor = Make<Game::PlayerMotorView>();
        player.SetMotorView(motor.Get());
        motor->Init(&player);
    }
    return dynamic_cast<Game::PlayerMotorView&>(*player.motorView());
}

void FreeWalkSceneEntity::SetPlayerMoveSpeed(EntityMainPlayer& player, float speed)
{
    MotorOf(player).SetSpeed(speed);
    player.moveSpeed = speed;
}

void FreeWalkSceneEntity::SetPlayerFlySpeed(EntityMainPlayer& player, float flySpeed)
{
    MotorOf(player).forwardFlyMax = flySpeed;
}

void FreeWalkSceneEntity::EnableNavAgent(bool enable)
{
    const auto navAgent = p->positionAgent->gameObject().InChildren<NavAgent>();
    if (!navAgent) return;
    // The height is corrected before the agent is switched on, with x and z kept. Switching it off
    // moves nobody.
    if (const Vector3 pos = p->GetPositionVec3(); enable)
        p->SetAgentPos({pos.x, p->GetMapHeight(pos.x, pos.y, pos.z, 500, false), pos.z});
    navAgent->SetEnabled(enable);
}

void FreeWalkSceneEntity::EnableStick(bool enable)
{
    p->stick = enable;
}

void FreeWalkSceneEntity::Update()
{
    if (!Entites::Live(p) || p->isTornDown()) return;  // the scripts have no player any more
    if (DeviceInput::keyDown(KeyCode::Space)) PlayJump();
    // Read before Fly, so a take-off already answers Q and E in the same frame.
    if (DeviceInput::keyDown(KeyCode::F6)) ToggleFly();
    if (inFlying) Fly();
    if (heightText && flySpeedText) ShowFlight();
}

void FreeWalkSceneEntity::Fly()
{
    p->SetFreeFall(false);
    // Q wins when both keys are held. At 5 units a second, a frame of 0.02 s moves him 0.1 units.
    const float rise = DeviceInput::key(KeyCode::Q) ? FLY_SPEED_Y : DeviceInput::key(KeyCode::E) ? -FLY_SPEED_Y : 0;
    if (rise != 0) p->SetAgentPos(p->GetPositionVec3() + Vector3::Up * (rise * Time::deltaTime));
}

void FreeWalkSceneEntity::ShowFlight()
{
    if (!inFlying) {
        heightText->SetText({});
        return flySpeedText->SetText({});
    }
    // The scripts own the flight speed, so it is asked for each frame. It is made whole first, and
    // 5 shows as 5.00.
    const int flySpeed = Mathx::ToInt(AppFacade::luaManager->DoString<double>("return dz.me.flySpeed"));
    heightText->SetText(Labelled(Language::FREE_WALK_CURRENT_HEIGHT, Format("{0:F2}", p->GetPositionVec3().y)));
    flySpeedText->SetText(Labelled(Language::FREE_WALK_CURRENT_FLY_SPEED, Format("{0:F2}", static_cast<double>(flySpeed))));
}

void FreeWalkSceneEntity::ToggleFly()
{
    if (!Entites::Live(p)) return;
    if (inFlying) {
        RunChunks({"dz.me.isInFly = false", "dz.me:onSetFlyState(false)"});
    } else {
        // Diving ends before the flight's chunks run. The two toggles can't call each other
        // endlessly, since each calls the other only when entering its own mode.
        if (inDiving) ToggleDiving();
        RunChunks({"dz.me.currentAppearanceId[5] = 50001", "dz.me.isInFly = true", "dz.me:onSetFlyState(true)"});
    }
    // Flipped before ComeToGround, which reads it: after take-off he is moved only from below the
    // ground, after landing he comes down.
    inFlying = !inFlying;
    p->forbidFreeFall = inFlying;
    p->ChangeFlyState(inFlying);
    p->flyForbidMove = false;
    ComeToGround();
}

bool FreeWalkSceneEntity::ToggleDiving()
{
    if (!inDiving && inFlying) ToggleFly();
    RunChunks({inDiving ? "dz.me:quitDiving()" : "dz.me:enterDiving()"});
    inDiving = !inDiving;
    if (Entites::Live(p)) inDiving ? p->SetFreeFall(false) : ComeToGround();  // he may dive from where he flew
    return inDiving;
}

/// Elsewhere the logic brings him there.
void FreeWalkSceneEntity::ComeToGround()
{
    if (!Entites::Live(p)) return;
    constexpr float REACH = 500;
    const Vector3 pos = p->GetPositionVec3();
    float ground = 0, above = p->checkHeightOffset;
    // Probes start checkHeightOffset above him and climb one unit at a time. From y 10 with an
    // offset of 0.5 they are at 10.5, 11.5 and so on up to 509.5; after that he stays where he is.
    while (!Utility::MoveUtil::ActorGetMapHeight(pos.x, pos.y + above, pos.z, REACH, ground)) {  // he is below, or there is none
        if (++above > REACH) return;
    }
    if (ground < pos.y && (inFlying || inDiving)) return;
    if (ground < pos.y) p->CheckMobileFreeFall();
    // A player who has begun to fall is left to the fall; putting him on the ground here would cut
    // it short.
    if (!p->isFreeFall()) p->SetAgentPos({pos.x, p->GetMapHeight(pos.x, ground, pos.z, 2, false), pos.z});  // up a hill, too
}

void FreeWalkSceneEntity::PlayJump()
{
    RunChunks({"dz.me:freewalkJump()"});
}

void FreeWalkSceneEntity::Describe(TypeBuilder<FreeWalkSceneEntity>& t)
{
    t.Name("Draxen.FreeWalk.FreeWalkSceneEntity").Base<DZ::Core::DZBehaviour>();
}

static const Registered<FreeWalkSceneEntity> registered;

}
