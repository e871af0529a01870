/*
 * Adds to the common player what only the main player has: his configuration object, the camera's
 * target, boss shots, hair sorting and the quality settings. Components are created first and
 * initialized next, and the model's views are finished when its skeleton has loaded. After that
 * `CommonUpdate` runs the parts that need a frame's tick. Scripts called on the way may destroy
 * the player, hence the many checks of `isTornDown`. `OnDestroyEntity` undoes subscriptions,
 * assets and borrowed objects before the base class tears down the rest.
 */
#include "entities/player/entity_main_player.h"

#include "app/app_facade.h"
#include "app/const/assets.h"
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/const/shader_config_data.h"
#include "app/game_manager.h"
#include "app/tick_manager.h"
#include "audio/audio_manager.h"
#include "audio/bgm_manager.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_hit_check.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/lookat_manager.h"
#include "character/animation/manager/playable_manager.h"
#include "character/appearance/character_util.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/part_cloth.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/guarded.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/managers/entity_lod_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/managers/entity_utility.h"
#include "entities/player/boss_dead_camera.h"
#include "entities/player/main_player_config.h"
#include "host/render/camera.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/motor/player_motor_view.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "script/lua_table.h"
#include "weather/weather_context.h"

namespace Draxen::Entites
{

using FreeWalk::FreeWalkManager;
using Manager::CameraManager;
using Manager::LoadSessionKey;
using Weather::WeatherContext;

EntityMainPlayer::EntityMainPlayer(GameObject* go) : EntityPlayer(go), naviPath(Make<NavPath>()) {}

EntityMainPlayer::~EntityMainPlayer() = default;

// ---- Set-up

void EntityMainPlayer::RegisterMainPlayer()
{
    if (!isTornDown()) AppFacade::entityManager->RegisterMainPlayer(this);
}

void EntityMainPlayer::SetShareMemArr(LuaJitArrAccess* arr)
{
    shareMem.arrAcc = arr;
}

void EntityMainPlayer::CreateViewComponents()
{
    if (isTornDown()) return;
    LoadConfigData();
    LoadMainCamera();
    CreateDefaultMovableComponents();
}

void EntityMainPlayer::LoadConfigData()
{
    // A prefab that is already there means the object exists too, so a second call doesn't create
    // another. If loading fails, `config` stays as it was and the next call tries again.
    if (configPrefab) return;
    configPrefab = AppFacade::resManager->LoadAsset<GameObject>(GameConst::ENTITY_CONFIG_PATH, LoadSessionKey::InvalidKey);
    if (!configPrefab) return;
    configObject = Manager::ResourcesManager::ResInstantiate(configPrefab);
    // The object must outlive a change of scene, so no scene cleans it up; `ReleaseAssets` has to
    // destroy it.
    Scenes::KeepAcrossLoads(configObject.Get());
    config = configObject->GetComponent<MainPlayerConfig>();
}

void EntityMainPlayer::InitializeViewComponents()
{
    if (isTornDown()) return;
    InitDefaultMovableComponents();
    // Removing first keeps a repeated initialization from subscribing twice and handling each
    // change twice.
    WeatherContext::onCoverSnowChanged.Remove(this);
    WeatherContext::onCoverSnowChanged.Add(this, &EntityMainPlayer::OnCoverSnowChanged);
    AppFacade::cameraEffectManager->InitializeView();
    if (!FreeWalkManager::FREE_WALK_MODE && AppFacade::qualityManager) AppFacade::qualityManager->InitQuality();
}

void EntityMainPlayer::SetMotorView(Game::MotorView* view)
{
    // A motor of another kind becomes null here, and the base class gets that null too, so the two
    // never hold different motors.
    playerMotorView = dynamic_cast<Game::PlayerMotorView*>(view);
    EntityPlayer::SetMotorView(playerMotorView.Get());
}

void EntityMainPlayer::CustomizedInitializeComponents()
{
    // Called again with a model in place, it does nothing; otherwise the views would be created
    // and the skeleton handler added twice.
    if (modelView) return;
    Utility::EntityUtility::CreateModelRelatedViews(this, true);
    InitModelRelatedViews();
    modelView->eventSkeletonLoaded.Add(this, &EntityPlayer::OnPlayerSkeletonLoaded);

    const auto view = shaderView();
    view->SetProbeActive(true, true);
    modelView->SetMainPlayer();
    modelView->SetupLod(LODType::MainPlayer);
    view->SetEntityTransform(positionAgent.Get());
    view->SetIsMainPlayer();
}

void EntityMainPlayer::OnPlayerSkeletonLoaded()
{
    const Held<EntityMainPlayer> self = this;  // scripts may destroy it from their callback
    OnCameraViewCreated();
    // The camera's target has to exist by now, which is why `OnCameraViewCreated` comes first.
    AppFacade::cameraManager->InitCamereLookTransform(cameraTarget.Get(), SkeletonHeadNode().Get());
    if (modelView) {
        if (const auto lookAt = AppFacade::lookatManager->CreateLookatView(modelView.Get())) {
            lookAt->lookCamera = inCameraCloseShot;
            lookAt->DisableLookat(0);
        }
        modelView->CreateGrounderView();
        // The answer may come from a script, which may tear the player down. It is therefore
        // fetched into a local and the teardown checked before the shader view is touched.
        const bool receivesShadows = IsShadowAlwaysOn();
        if (isTornDown()) return;
        shaderView()->SetReciveShadowActive(receivesShadows);
        if (shaderView()->SSSStencilEnable) modelView->SetSSSComponentEnabled(true);  // it has gone with the former body
        if (AppFacade::entityLodMgr) AppFacade::entityLodMgr->RefreshEntityLod(modelView.Get(), false);
    }
    // The show mode is a display stage's, also while that is put aside.
    if (!ShaderGlobals::IsKeywordEnabled(ShaderConfigData::SHOW_MODE_KEYWORD))
        LightShowMode(false);
    else if (modelView)
        modelView->SetEyeballLayer(LayerDefine::LAYER_MAIN_PLAYER);
    EntityPlayer::OnPlayerSkeletonLoaded();
}

bool EntityMainPlayer::IsShadowAlwaysOn() const
{
    if (!AppFacade::qualityManager) return false;
    // The setting decides who is asked: the hook of the player or the quality manager.
    return AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_SHARED_MEMORY)
               ? getEnableCharacterShadowAlwaysOn()
               : AppFacade::qualityManager->GetEnableCharacterShadowAlwaysOn();
}

void EntityMainPlayer::LightShowMode(bool open)
{
    // The eyeballs change their layer together with the mode; changing only one of them would
    // leave the two out of step.
    if (modelView) modelView->SetEyeballLayer(open ? LayerDefine::LAYER_EYEBALL : LayerDefine::LAYER_MAIN_PLAYER);
    if (open)
        Game::CharacterUtil::EnableShowMode();
    else
        Game::CharacterUtil::DisableShowMode();
}

void EntityMainPlayer::SetPreloadAnim(LuaTable* clips, LuaTable* layers, LuaTable* normalClips)
{
    const auto forEachName = [](const LuaTable* table, auto use) {
        if (!table) return;
        // Only the values of the table count as names; its keys are ignored.
        for (const auto& [key, name] : table->ToDictTable()) use(name.template As<std::string>());
    };
    // Normal clips are handed to the playable manager at once. The other two kinds are only
    // collected here, and a name given twice is kept once.
    forEachName(normalClips, [](const std::string& clip) { AppFacade::playableManager->PreloadNormalClip(clip); });
    forEachName(clips, [this](const std::string& clip) { preloadAnimClips.insert(clip); });
    forEachName(layers, [this](const std::string& layer) { preloadAnimLayers.insert(layer); });
}

// ---- Each frame

void EntityMainPlayer::CommonUpdate()
{
    EntityPlayer::CommonUpdate();
    if (isTornDown()) return;
    UpdateHairTriangleSort();
    UpdateFollowEntity();
    UpdateSkillMaskAnim();
    if (inMobileArea || FreeWalkManager::FREE_WALK_MODE) {  // elsewhere the logic moves his jumps and falls
        // A jump takes precedence: while it lasts, the fall isn't updated in the same frame.
        if (isJumping)
            UpdateJump();
        else if (isFreeFall())
            UpdateFreeFall();
        if (isTornDown()) return;  // by the script that heard of the landing
    }
    if (updateToplogoHeight) UpdateToplogoHeight();
    if (cameraHitCheckEnable && cameraHitCheck) cameraHitCheck->CommonUpdate();
    // All that follows belongs to the model, which may not be loaded yet.
    if (!modelView) return;
    if (modelView->bodyPartModel) modelView->bodyPartModel->cloth->UpdateClothMaterialByIndex();
    if (modelView->hairPartModel) modelView->hairPartModel->cloth->UpdateClothMaterialByIndex();
}

void EntityMainPlayer::After(uint32_t milliseconds, Callback<void()> step)
{
    // The player is checked when the time is up, not when the step is registered, since he may
    // have gone in between.
    const auto unlessTornDown = [self = Ref<EntityMainPlayer>(this), step] {
        if (self && !self->isTornDown()) step();
    };
    Manager::TickManager::Register(unlessTornDown, milliseconds, Manager::ETickType::Once);
}

// ---- The hair's triangles are drawn from back to front where the quality settings ask for it

static bool SortsHairTriangles()
{
    return AppFacade::qualityManager && AppFacade::qualityManager->settings().charMeshTex.bigWorldHairTriangleSortOn;
}

void EntityMainPlayer::UpdateHairTriangleSort()
{
    const bool on = SortsHairTriangles();
    // The state of the previous frame is kept, so sorting is switched off once, in the frame where
    // the setting goes from on to off, and not again in each later one.
    if (std::exchange(preBigWorldHairTriangleSortOnState, on) && !on) StopHairTriangleSort();
    // Without a shader view or a world camera there is nothing to sort by, and this frame is left
    // out.
    const Ref<Camera> camera = on && shaderView() ? CameraManager::worldCamera() : nullptr;
    if (camera) shaderView()->UpdateTriangleSortRenders(&camera->transform(), triangleSortBitMask);
}

void EntityMainPlayer::StopHairTriangleSort()
{
    if (const auto view = shaderView()) view->DisableTriangleSortControlByBitMask(triangleSortBitMask);
}

void EntityMainPlayer::SetTriangleSortBitMask(uint32_t mask)
{
    // Must come before the new mask is stored: it works by the old one, and parts that are only in
    // that would otherwise stay sorted.
    if (SortsHairTriangles()) StopHairTriangleSort();  // the next update sorts the new parts
    triangleSortBitMask = mask;
}

// ---- What others ask

bool EntityMainPlayer::NeedKeepAnimSpeed() const
{
    return EntityPlayer::NeedKeepAnimSpeed() || isInSkiing || isInSkating || isInSurfing;
}

bool EntityMainPlayer::IsNewFlyCombatMode() const
{
    return AppFacade::gameManager && AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_NEW_FLY_COMBAT_MODE);
}

float EntityMainPlayer::GetReplayModeDeltaTime() const
{
    // In a replay at another speed the time follows the time scale: at a scale of 0.5, a real
    // frame of 20 ms counts as 10. In all other cases it counts as the full 20.
    return isInReplay && !isReplayUnderNormalSpeed ? Time::deltaTime : Time::unscaledDeltaTime;
}

// ---- Teardown

void EntityMainPlayer::OnDestroyEntity()
{
    // The latest shot first: it remembers the camera as an earlier one had placed it.
    const auto shots = std::exchange(bossShots, {});
    for (auto shot = shots.rbegin(); shot != shots.rend(); ++shot) Guarded("BossDeadCamera.Abort: ", [&] { (*shot)->Abort(); });
    if (inCameraCloseShot)
        Guarded("EntityMainPlayer.OnExitCloseShot: ", [this] { OnExitCloseShot(); });  // a close shot doesn't outlast the player
    // Ending the shots and the close shot may have run scripts that tore the player down already;
    // the rest must not be done twice.
    if (isTornDown()) return;

    // The base class comes last, as this step and the following ones still need the player's views
    // and objects.
    if (SortsHairTriangles()) StopHairTriangleSort();
    OnDestroyCameraView();
    WeatherContext::onCoverSnowChanged.Remove(this);
    if (AppFacade::bgmManager) AppFacade::bgmManager->KillBgm();
    if (AppFacade::audioManager) AppFacade::audioManager->ClearFootstepInstance();
    SetCameraHitCheckEnable(false);  // shows those whom it has hidden
    cameraHitCheck = nullptr;
    if (AppFacade::playableManager) AppFacade::playableManager->ClearRideFlyAnimCache();
    if (vehicleTrans) HangOffVehicle(vehicleHome.Get());  // the model that he hangs on is another entity's
    rideFootTrans.clear();
    rideFootBones.clear();
    // Dropping these references lets go of the arrays shared with the scripts.
    naviPathAccess = luaLockedIdAccess = hitIdsArr = nullptr;
    ReleaseAssets();
    // Another player may have been registered since; he must stay so when this one goes.
    if (AppFacade::entityManager->me().Get() == this) AppFacade::entityManager->UnRegisterMainPlayer();

    EntityPlayer::OnDestroyEntity();
    static_cast<MainPlayerHooks&>(*this) = {};  // a script's closure holds the entity, so these would keep both alive for good
}

void EntityMainPlayer::ReleaseAssets()
{
    // The objects made from the prefabs are given up before the prefabs themselves are unloaded.
    for (const Ref<GameObject>& object : {configObject, cameraBody}) DestroyLater(object.Get());
    for (Ref<GameObject>* prefab : {&cameraPrefab, &curvePrefab, &configPrefab}) {
        // The key is the one that `LoadConfigData` loaded with. A prefab that was never loaded is
        // passed over.
        if (*prefab) AppFacade::resManager->UnloadAsset(*prefab, LoadSessionKey::InvalidKey);
    }
}

}
