/*
 * Holds what outlasts the single panels of the free walk: the mode flag, the player, the scene
 * list and the open panels. Entering and leaving the mode sets the flag here and tells the
 * scripts, so that both sides agree. Positions are kept in the preferences as four numbers per
 * scene and are read back with the scene's born position as the default. The requests about flying
 * and diving are passed to the player and do nothing while there is none. Describe opens part of
 * this to the scripts, including two callbacks they may set.
 */
#include "movement/freewalk/free_walk_manager.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/device/preferences.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "movement/freewalk/free_walk_scene_entity.h"
#include "resources/resources_manager.h"
#include "script/lua_table.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_util.h"

#include <algorithm>

namespace Draxen::FreeWalk
{

using Manager::LoadSessionKey;

static constexpr const char* AXIS_SUFFIXES[] = {"_x", "_y", "_z", "_w"};  // of a scene's preference keys

void FreeWalkManager::EnterFreeWalk()
{
    FREE_WALK_MODE = true;
    AppFacade::luaManager->FreeWalkMode(true);
}

void FreeWalkManager::LeaveFreeWalk()
{
    FREE_WALK_MODE = false;
    AppFacade::luaManager->FreeWalkMode(false);
}

void FreeWalkManager::Destroy()
{
    // Must come before the flag is cleared, because SaveLastPosition does nothing outside the free
    // walk.
    SaveLastPosition();
    FREE_WALK_MODE = false;  // the next scripts begin online
    actionShellCreated = nullptr;
    actionInitCamera = nullptr;
}

// Closes the previous panel first, so one Panel holds one instance at a time. If the asset does
// not load, instance is still null from Close and that is what the caller gets.
Ref<GameObject> FreeWalkManager::Panel::Open(std::string_view path)
{
    Close();
    asset = AppFacade::resManager->LoadAsset<GameObject>(path, LoadSessionKey::InvalidKey);
    if (asset) instance = Utility::UIUtil::AddChild(&AppFacade::uiManager->uiRootCanvas()->gameObject(), asset.Get());
    return instance;
}

void FreeWalkManager::Panel::Close()
{
    // The exchange empties instance at once, although the object itself is destroyed later. The
    // instance is given up before the asset it was made from is unloaded.
    DestroyLater(std::exchange(instance, nullptr).Get());
    if (asset) AppFacade::resManager->UnloadAsset(asset, LoadSessionKey::InvalidKey);
}

Ref<GameObject> FreeWalkManager::OpenHudPanel()
{
    const Ref<GameObject> panel = hud.Open(HUD_UI);
    // A player created after the panel was opened is not told about it here.
    if (panel && player) player->OnHudOpen(*panel);
    return panel;
}

void FreeWalkManager::CreateFreeWalkPlayer(LuaTable* proxy)
{
    // Without the table there is neither a position nor a proxy for the player, so the call fails
    // before any object is created.
    if (!proxy) throw std::invalid_argument("CreateFreeWalkPlayer needs the player's table");
    const Vector4 position = proxy->Get("position", Vector4::Zero);
    player = GameObject::Create("FreeWalkPlayer")->AddComponent<FreeWalkSceneEntity>();
    player->SetProxy(*proxy);
    player->initPosition = position;
}

void FreeWalkManager::ToggleFly()
{
    if (player) player->ToggleFly();
}

bool FreeWalkManager::ToggleDiving()
{
    return player && player->ToggleDiving();
}

bool FreeWalkManager::IsInDiving() const
{
    return player && player->inDiving;
}

// Switches the camera's effect and the one the scripts play on the player together, and returns
// the new state.
bool FreeWalkManager::ToggleUnderWaterEffect()
{
    const bool isOn = !underWaterEffectIsOn();
    AppFacade::cameraEffectManager->SetUnderWater(isOn);
    AppFacade::luaManager->DoString(isOn ? "dz.me:playDivingUnderWaterEffect(true)" : "dz.me:stopDivingUnderWaterEffect()");
    return isOn;
}

// Needs the mode, the player, the resource manager and the main entity; if one of them is absent,
// the stored position stays as it was.
void FreeWalkManager::SaveLastPosition()
{
    if (!FREE_WALK_MODE || !player || !AppFacade::resManager) return;
    if (const auto me = AppFacade::me()) SavePosistion(AppFacade::resManager->sceneName, me->GetPositionVec4());
}

void FreeWalkManager::SavePosistion(const std::string& scene, Vector4 pos)
{
    // Each component has its own key: for the scene "fb_lx_01" the first is "fb_lx_01_x". The
    // suffixes follow the index order of the vector.
    for (int axis = 0; axis < 4; ++axis) Preferences::SetFloat(scene + AXIS_SUFFIXES[axis], pos[axis]);
}

Vector4 FreeWalkManager::GetLastPosition() const
{
    return GetLastPosition(AppFacade::resManager->sceneName);
}

Vector4 FreeWalkManager::GetLastPosition(const std::string& scene) const
{
    Vector4 pos = GetBornPosition(scene);
    // Each component falls back by itself: with a born position of 10, 0, 5, 1 and a stored x of
    // 12 alone, the result is 12, 0, 5, 1.
    for (int axis = 0; axis < 4; ++axis) pos[axis] = Preferences::GetFloat(scene + AXIS_SUFFIXES[axis], pos[axis]);
    return pos;
}

// Looks in the list that the login panel fills; before that, or for an unknown scene, the result
// is zero.
Vector4 FreeWalkManager::GetBornPosition(std::string_view scene) const
{
    const auto found = std::ranges::find(levelList, scene, &FreeWalkSceneInfo::sceneName);
    return found == levelList.end() ? Vector4::Zero : found->bornPosition;
}

void FreeWalkSceneInfo::Describe(TypeBuilder<FreeWalkSceneInfo>& t)
{
    t.Name("Draxen.FreeWalk.FreeWalkSceneInfo");
    t.Saved("sceneName", &FreeWalkSceneInfo::sceneName);
    t.Saved("bornPosition", &FreeWalkSceneInfo::bornPosition);
}

// The saved names must match those in the asset the login panel loads, or its scenes come out
// empty.
void ConfigAsset::Describe(TypeBuilder<ConfigAsset>& t)
{
    t.Name("Draxen.FreeWalk.ConfigAsset").Base<DataAsset>();
    t.Saved<Access::None>("levels", &ConfigAsset::levels);
}

void FreeWalkManager::Describe(TypeBuilder<FreeWalkManager>& t)
{
    t.Name("Draxen.FreeWalk.FreeWalkManager").Base<DZ::Core::BaseManager>();
    t.Constructor<>();
    t.Method("OpenLoginPanel", &FreeWalkManager::OpenLoginPanel);
    t.Method("CloseLoginPanel", &FreeWalkManager::CloseLoginPanel);
    t.Method("OpenHudPanel", &FreeWalkManager::OpenHudPanel);
    t.Method("CreateFreeWalkPlayer", &FreeWalkManager::CreateFreeWalkPlayer);
    t.Method("ToggleFly", &FreeWalkManager::ToggleFly);
    // The lambda picks the overload without a parameter, as the bare name would be ambiguous.
    t.Method("GetLastPosition", [](FreeWalkManager& manager) { return manager.GetLastPosition(); });
    t.Field<Access::Write>("actionShellCreated", &FreeWalkManager::actionShellCreated);
    t.Field<Access::Write>("actionInitCamera", &FreeWalkManager::actionInitCamera);
    t.Field("fullShadow", &FreeWalkManager::fullShadow);
}

static const Registered<FreeWalkSceneInfo, ConfigAsset, FreeWalkManager> registered;

}
