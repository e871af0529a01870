/*
 * Puts damage numbers on the screen from records that the scripts pass through one shared array.
 * SetDamageNumberArgAccess must have set that array before AddDamageNumber reads it; Show then
 * finds the config for the kind and hands both to HudNumberRender, which holds the live numbers.
 * CommonUpdate gives the renderer the matrix from world to UI on each update. Loaded configs stay
 * in configs until ClearAllAssets.
 */
#include "ui/hud/damage/damage_number_manager.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "script/lua_jit_arr_access.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/damage/hud_number_render.h"
#include "ui/hud/world_to_ui.h"

namespace Draxen
{

using namespace DamageNumberConst;
using LuaCSMemory::LuaJitArrAccess;

static Held<LuaJitArrAccess> argAccess;

void DamageNumberManager::SetDamageNumberArgAccess(LuaJitArrAccess* access)
{
    argAccess = access;
}

void DamageNumberManager::AddDamageNumber()
{
    enum Slot { Position = 1, AniOffsetScaleX = 8, EntityId = 9, Number = 16, StateWord = 18, ConfigName = 19, HeadImage = 20 };

    const LuaJitArrAccess& record = *argAccess;
    const double entId = record.GetDouble(EntityId);
    const int stateWord = record.GetInt(StateWord), value = record.GetInt(Number);
    HudNumber number{.pos = record.GetVector3(Position),
                     .entId = entId >= 0 && entId <= UINT32_MAX ? static_cast<uint32_t>(entId) : 0,
                     .aniOffsetScaleX = record.GetFloat(AniOffsetScaleX),
                     .headImageName = stateWord != 0 ? Format("state_word_{0}", stateWord) : record.GetString(HeadImage)};
    // A state word wins over a head image: 3 gives state_word_3. A number of 0 beside such an
    // image leaves value at its default, while 0 without an image is set explicitly.
    if (value != 0 || number.headImageName.empty()) number.value = value;
    Show(record.GetString(ConfigName), number);
}

void DamageNumberManager::Show(std::string_view configName, const HudNumber& number)
{
    HudNumberRender& render = HudNumberRender::Instance();
    // Tested before the config is looked up, so a number that can't be shown doesn't load one.
    if (!render.isVisible() || !render.HasRoom()) return;
    if (const Ref<DamageNumberConfig> config = LoadConfig(configName)) render.AddHudNumber(number, *config);
}

void DamageNumberManager::TestDamage()
{
    if (const auto me = AppFacade::me()) Show("dn_monster", {.pos = me->positionAgent->position(), .value = 123456});
}

/// A missing one is looked for again each time.
Ref<DamageNumberConfig> DamageNumberManager::LoadConfig(std::string_view configName)
{
    if (const auto known = configs.find(configName); known != configs.end()) return known->second;
    if (!defaultSprite) defaultSprite = AppFacade::resManager->LoadAtlasSprite(ATLAS_NAME, DEFAULT_SPRITE_NAME);
    const auto config = SharedAssets::Load<DamageNumberConfig>(Format(CONFIG_PATH, configName));
    // Only a config that was found is kept, so a failed load leaves no empty entry behind.
    if (config) configs.emplace(configName, config);
    return config;
}

void DamageNumberManager::CommonUpdate()
{
    HudNumberRender& render = HudNumberRender::Instance();
    // The matrix is needed only while numbers live, but the renderer is updated regardless.
    if (render.liveCount() > 0) UpdateWorld2UIMatrix();
    render.UpdateLogic(world2UIMatrix);
}

void DamageNumberManager::UpdateWorld2UIMatrix()
{
    const Ref<Camera> worldCamera = Manager::CameraManager::worldCamera(), uiCamera = AppFacade::uiManager->uiCamera();
    // Without usable cameras the last matrix stays in force, which is the identity until one has
    // been computed.
    if (!worldCamera || !worldCamera->enabled() || !uiCamera) return;
    // Reads from right to left: from the world to the camera's view, then from the view to the UI.
    world2UIMatrix = Hud::ViewToUi(*worldCamera, *uiCamera) * worldCamera->worldToCamera();
}

void DamageNumberManager::ClearAllAssets()
{
    // The live numbers end before the configs they were made from are unloaded.
    HudNumberRender::Instance().Clear();
    for (auto& [name, config] : configs) SharedAssets::Unload(config);
    configs.clear();
    if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(defaultSprite, true, Manager::LoadSessionKey::InvalidKey);
    // Reset even without a resManager, so that LoadConfig fetches the sprite anew.
    defaultSprite = nullptr;
}

void DamageNumberManager::Describe(TypeBuilder<DamageNumberManager>& t)
{
    t.Name("DamageNumberManager").Base<DZ::Core::BaseManager>();
    t.Method("SetDamageNumberArgAccess", &SetDamageNumberArgAccess);
    // The plus turns a lambda without captures into a plain function pointer. That works here
    // because the values it sets are static.
    t.Method("InitCollisionConfig", +[](float time, int x, int y) { collisionTime = time, collisionX = x, collisionY = y; });
    t.Method("InitRefConfig", +[](int id) { refId = id; });
    t.Method("InitMaxCount", +[](int count) { maxCount = count; });
    t.Method("SetDamageNumberVisible", +[](bool visible) { HudNumberRender::Instance().SetVisible(visible); });
    t.Method("SetBlindEntId", +[](uint32_t entId) { HudNumberRender::Instance().SetVisibleOnlyEntId(entId); });
    t.Method("AddDamageNumber", &DamageNumberManager::AddDamageNumber);
    t.Method("ClearAllAssets", &DamageNumberManager::ClearAllAssets);
    t.Method<Access::None>("TestDamage", &DamageNumberManager::TestDamage);
}

void DamageNumberConfig::Describe(TypeBuilder<DamageNumberConfig>& t)
{
    t.Name("DamageNumberConfig").Base<DataAsset>();
    t.Saved("duration", &DamageNumberConfig::duration);
    t.Saved("AlphaCurve", &DamageNumberConfig::AlphaCurve);
    t.Saved("ScaleCurve", &DamageNumberConfig::ScaleCurve);
    t.Saved("MoveXCurve", &DamageNumberConfig::MoveXCurve);
    t.Saved("MoveYCurve", &DamageNumberConfig::MoveYCurve);
    t.Saved("SpriteGap", &DamageNumberConfig::SpriteGap);
    t.Saved("spriteList", &DamageNumberConfig::spriteList);
}

static const Registered<DamageNumberManager, DamageNumberConfig> registered;

}
