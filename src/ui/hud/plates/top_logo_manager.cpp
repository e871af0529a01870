#include "ui/hud/plates/top_logo_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/game_manager.h"
#include "core/text.h"
#include "host/jobs/frame_system.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/textures/texture.h"
#include "host/scene/application.h"
#include "host/ui/text/font.h"
#include "render/shared_assets.h"
#include "resources/caches/instance_cache.h"
#include "script/lua_jit_arr_access.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/plates/interaction/interaction_node.h"
#include "ui/hud/plates/text/head_text_assets.h"
#include "ui/hud/plates/top_logo.h"
#include "ui/hud/plates/top_logo_node.h"

namespace Draxen::TopLogos
{

using Load::InstanceCache;
using Load::InstanceItem;
using LuaCSMemory::LuaJitArrAccess;

static Held<LuaJitArrAccess> argAccess;
static std::unordered_map<int, Held<InstanceItem>> topLogoCacheItemDic;  // by the id of the plate that was handed out

// ---- Life

void TopLogoManager::Init()
{
    lastView = {};
    lastWorldCameraAngleZ = 0;

    Font::textureRebuilt.Remove(this);
    Font::textureRebuilt.Add(this, &TopLogoManager::OnFontTextureChanged);
    if (const auto ui = AppFacade::uiManager) {
        ui->onActionFullScreenOpen.Remove(this);
        ui->onActionFullScreenOpen.Add(this, &TopLogoManager::OnGUIFullScreen, true);
        ui->onActionFullScreenClose.Remove(this);
        ui->onActionFullScreenClose.Add(this, &TopLogoManager::OnGUIFullScreen, false);
    }
    // The scripts and panels that hid plates have ended with the last game, and won't show them again.
    inCutscene = inDialogueHide = playingQteEvent = hideToplogo = fullScreenOpen = false;
    visibleInPhotographSetting = visibleInPhotographCapture = true;
    UpdateToplogoVisible();
    AlphaTable::Instance().InitAlpha();
}

void TopLogoManager::Destroy()
{
    Font::textureRebuilt.Remove(this);
    if (const auto ui = AppFacade::uiManager) {
        ui->onActionFullScreenOpen.Remove(this);
        ui->onActionFullScreenClose.Remove(this);
    }
    toplogoSet.ForEach([](const Ref<TopLogo>& plate) { plate->Abandon(); });
    toplogoSet.Clear();
    entId2TopLogo.clear();
    ClearTopLogoCache(true);
    textMeshSet.Clear();
    ClearAllAssets();
}

void TopLogoManager::ClearAllAssets()
{
    HeadTextAssets::Instance().ClearAllAssets();
    lifetimeTextures.ClearAllAssets();
}

void TopLogoManager::CommonLateUpdate()
{
    if (!toplogoVisible) return;
    if (!enableEcs) UpdateTopLogoPosition();
    TickUpdateUIPos();
    CheckInteractiveTopLogo();
    textMeshSet.UpdateHeadTextMesh(textMeshStartLimitCount);
    UpdateOcclusion();
    AlphaTable::Instance().CheckAlphaDirty();
}

void TopLogoManager::InitConfig(int updateLimit, int meshStartLimitScale)
{
    updateLimitCount = updateLimit;
    textMeshStartLimitCount = Mathx::ToInt(static_cast<double>(updateLimit) * meshStartLimitScale);
}

void TopLogoManager::OnFontTextureChanged(Font& font)
{
    if (!HeadTextAssets::Instance().CheckFont(font)) return;
    HeadTextAssets::UpdateTextTextureSize(*font.texture());
    textMeshSet.OnFontTextureChanged();
}

// ---- Hiding

void TopLogoManager::SetSwitch(bool& flag, bool value)
{
    if (std::exchange(flag, value) != value) RefreshAllTopLogoNodeVisible();
}

void TopLogoManager::RefreshAllTopLogoNodeVisible()
{
    toplogoSet.ForEach([](const Ref<TopLogo>& plate) { plate->RefreshNodeVisible(); });
}

void TopLogoManager::SetShowInteractiveName(bool show)
{
    showInteractiveName = show;
    toplogoSet.ForEach([](const Ref<TopLogo>& plate) { plate->UpdateInteractiveNameVisible(); });
}

void TopLogoManager::SetEnableSceneDepth(bool enable)
{
    if (std::exchange(enableSceneDepth, enable) || !enable) return;
    toplogoSet.ForEach([](const Ref<TopLogo>& plate) { plate->SetOcclusion(false); });
}

void TopLogoManager::OnSetHideToplogo(bool hide)
{
    hideToplogo = hide;
    UpdateToplogoVisible();
}

void TopLogoManager::OnGUIFullScreen(bool isOpen)
{
    fullScreenOpen = isOpen;
    UpdateToplogoVisible();
}

void TopLogoManager::UpdateToplogoVisible()
{
    const bool visible = !hideToplogo && !fullScreenOpen;
    if (std::exchange(toplogoVisible, visible) == visible) return;
    const Ref<Camera> uiCamera = AppFacade::uiManager ? AppFacade::uiManager->uiCamera() : nullptr;
    if (!uiCamera) return;

    constexpr int LAYER = LayerDefine::MaskOf(LayerDefine::LAYER_UI_TOPLOGO);
    uiCamera->cullingMask = visible ? uiCamera->cullingMask | LAYER : uiCamera->cullingMask & ~LAYER;
    AppFacade::uiManager->toplogoRoot()->transform().SetLocalScale(visible ? Vector3::One : Vector3{0.0001f, 0.0001f, 0});
}

// ---- Instances

Held<InstanceItem> TopLogoManager::GetInstance(std::string_view path, bool resetTransform)
{
    const Held<InstanceItem> item = InstanceCache::Instance().Get(path, &AppFacade::uiManager->toplogoRoot()->transform(), false);
    if (!item) return nullptr;
    if (resetTransform) {
        item->target->SetLocalPosition(Vector3::Zero);
        item->target->SetLocalScale(Vector3::One);
    }
    if (!templatePaths.contains(path)) templatePaths.emplace(path);
    return item;
}

void TopLogoManager::ReturnInstance(const Held<InstanceItem>& item)
{
    if (!item || !item->target) return;
    item->target->SetLocalScale(Vector3::Zero);
    InstanceCache::Instance().Return(item, InstanceCache::ReturnOption::None);
}

Ref<TopLogo> TopLogoManager::GetTopLogoInstance()
{
    const Held<InstanceItem> item = GetInstance(TopLogoConst::TOPLOGO_ITEM_PATH, false);
    if (!item) return nullptr;
    const Ref<TopLogo> plate = item->targetObj->GetComponent<TopLogo>();
    plate->SetOcclusion(!enableSceneDepth);
    topLogoCacheItemDic[plate.Id()] = item;
    return plate;
}

void TopLogoManager::ReturnTopLogoInstance(TopLogo* topLogo)
{
    if (!topLogo) return;
    if (const auto entry = topLogoCacheItemDic.extract(topLogo->Id())) ReturnInstance(entry.mapped());
}

Held<TopLogoNode> TopLogoManager::NewTopLogoNode(int pathIndex)
{
    const auto node = Make<TopLogoNode>();
    node->Load(GetStaticStr(pathIndex), &AppFacade::uiManager->topLogoCacheRoot()->transform());
    return node;
}

void TopLogoManager::ReturnTopLogoNode(TopLogoNode& node)
{
    node.UnLoad();
}

void TopLogoManager::ClearTopLogoCache(bool clearAll)
{
    if (clearAll) {
        InteractionNode::pool.Clear();
        NearNode::pool.Clear();
    }
    if (!InstanceCache::HasInstance()) return;
    for (const std::string& path : templatePaths) InstanceCache::Instance().Clear(path, 0, false);
}

Ref<Material> TopLogoManager::LoadMaterial(std::string_view path)
{
    return Application::playing ? SharedAssets::Load<Material>(path) : nullptr;
}

// ---- Plates in use

/// The scripts, which know the switch, don't run yet at `Init`. Plates in use would lack their rows.
void TopLogoManager::ChooseWayOfPlacing()
{
    if (toplogoSet.count() > 0) return;
    enableEcs = AppFacade::gameManager && AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_TOPLOGO_ECS);
    if (enableEcs) FrameSystems::Ensure();
}

void TopLogoManager::RegisterTopLogo(TopLogo& topLogo)
{
    if (topLogo.place().isValid()) return;
    ChooseWayOfPlacing();
    topLogo.OnRegeister(toplogoSet.Add(&topLogo));
    if (topLogo.missing()) UpdateMissingToplogoCount(1);
}

void TopLogoManager::UnregisterTopLogo(TopLogo& topLogo)
{
    if (!topLogo.place().isValid()) return;
    toplogoSet.Remove(topLogo.place());
    topLogo.OnUnregister();
    if (topLogo.missing()) UpdateMissingToplogoCount(-1);
}

void TopLogoManager::AttachEntityId2TopLogo(TopLogo& topLogo)
{
    if (topLogo.entityId() != 0 && !entId2TopLogo.try_emplace(topLogo.entityId(), &topLogo).second)
        throw std::invalid_argument(Format("entity {0} has a name plate already", topLogo.entityId()));
}

void TopLogoManager::ForgetEntityId(TopLogo& topLogo)
{
    if (GetToplogoByEntityId(topLogo.entityId()).Get() == &topLogo) entId2TopLogo.erase(topLogo.entityId());
}

void TopLogoManager::DetachEntityId2TopLogo(TopLogo& topLogo)
{
    ForgetEntityId(topLogo);
    if (curInteractionTopLogo.Get() != &topLogo) return;
    curInteractionTopLogo = nullptr;
    hasLostInteraction = true;
}

void TopLogoManager::OnTopLogoDestroyed(TopLogo& topLogo)
{
    topLogoCacheItemDic.erase(topLogo.Id());
}

Ref<TopLogo> TopLogoManager::GetToplogoByEntityId(uint32_t entityId)
{
    const auto found = entId2TopLogo.find(entityId);
    return found != entId2TopLogo.end() ? found->second : nullptr;
}

void TopLogoManager::UpdateTopLogoNode(uint32_t entityId, Transform* headNode, Entites::Entity& entity)
{
    if (const Ref<TopLogo> plate = GetToplogoByEntityId(entityId)) plate->AttachNodeTransform(headNode, entity);
}

void TopLogoManager::CheckInteractiveTopLogo()
{
    Ref<TopLogo> best;
    InteractionRank bestRank;
    toplogoSet.ForEach([&](const Ref<TopLogo>& plate) {
        if (!plate->offersInteraction()) return;
        const std::optional<InteractionRank> rank = plate->CalInteractiveCompareDistance();
        if (rank && (!best || rank->Beats(bestRank))) best = plate, bestRank = *rank;
    });

    const Ref<TopLogo> previous = std::exchange(curInteractionTopLogo, best);
    if (std::exchange(hasLostInteraction, false) && !best) return TopLogo::CallLuaHideInteraction();
    if (previous == best) return;
    if (previous) previous->SetIsViewingInteraction(false);
    if (curInteractionTopLogo) curInteractionTopLogo->SetIsViewingInteraction(true);  // unless the scripts just recycled it
}

// ---- What scripts hand over in bulk

void TopLogoManager::SetToplogoArgAccess(LuaJitArrAccess* access)
{
    argAccess = access;
}

const LuaJitArrAccess& TopLogoManager::access()
{
    return *argAccess;
}

void TopLogoManager::ResetStaticStrSize(int size)
{
    constexpr int MAX_SIZE = 1 << 20;
    if (size < 0 || size > MAX_SIZE) throw std::out_of_range(Format("ResetStaticStrSize: a table of {0} strings", size));
    staticStrList.assign(static_cast<size_t>(size), {});
}

void TopLogoManager::SetStaticStr(int index, std::string_view str)
{
    if (static_cast<size_t>(index) < staticStrList.size()) staticStrList[static_cast<size_t>(index)] = str;
}

std::string_view TopLogoManager::GetStaticStr(int index)
{
    if (static_cast<size_t>(index) >= staticStrList.size()) return {};
    return staticStrList[static_cast<size_t>(index)];
}

void TopLogoManager::Describe(TypeBuilder<TopLogoManager>& t)
{
    t.Name("Draxen.TopLogos.TopLogoManager").Base<DZ::Core::BaseManager>();
    t.Method("InitConfig", &InitConfig);
    t.Method(
        "SetDistanceConfig", +[](float scaleDis, float scaleValue, float alphaDis, float alphaValue, float visibleDis) {
            worldDistances = {scaleDis, scaleValue, alphaDis, alphaValue, visibleDis};
        });
    t.Method(
        "SetDistanceConfigCutscene", +[](float scaleDis, float scaleValue, float alphaDis, float alphaValue, float visibleDis) {
            cutsceneDistances = {scaleDis, scaleValue, alphaDis, alphaValue, visibleDis};
        });
    t.Method(
        "SetNearHeightConfig",
        +[](float nearHeight, float farHeight) { nearNearHeight = nearHeight, nearFarHeight = farHeight; });
    t.Method(
        "SetPhotographConfig", +[](float baseX, float baseY, float disX, float disY, float fovX, float fovY) {
            photographBaseOffset = {baseX, baseY}, photographDistanceScale = {disX, disY}, photographFovScale = {fovX, fovY};
        });
    t.Method(
        "SetLifetimeConfig",
        +[](float offsetHeight, float scale) { lifetimeOffsetHeight.y = offsetHeight, lifetimeScale = scale; });
    t.Method("SetTestingToplogo", +[](bool test) { testing = test; });
    t.Method("SetVisibleInPhotographSetting", &SetVisibleInPhotographSetting);
    t.Method("SetVisibleInPhotographCapture", &SetVisibleInPhotographCapture);
    t.Method("SetPlayingQteEvent", &SetPlayingQteEvent);
    t.Method("SetShowInteractiveName", &SetShowInteractiveName);
    t.Method("SetToplogoArgAccess", &SetToplogoArgAccess);
    t.Method("ResetStaticStrSize", &ResetStaticStrSize);
    t.Method("SetStaticStr", &SetStaticStr);
    t.Method("GetTopLogoInstance", &GetTopLogoInstance);
    t.Method("ReturnTopLogoInstance", &ReturnTopLogoInstance);
    t.Method("NewTopLogoNode", &NewTopLogoNode);
    t.Method("ReturnTopLogoNode", &ReturnTopLogoNode);
    t.Method("ClearTopLogoCache", &ClearTopLogoCache);
}

static const Registered<TopLogoManager> registered;

}
