/*
 * Carries a name plate through its uses. OnGet puts it under the common root and registers it,
 * SetTopLogoProp ties it to an entity, and OnRecycle unregisters and empties it for the next use.
 * Registration brings a place, an alpha index and, where enabled, an entity in the `EntityStore`
 * that mirrors settings and visibility. Hiding sets the scale to zero at once, while showing only
 * invalidates the placement.
 */
#include "ui/hud/plates/top_logo.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "host/object/describe.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/plates/interaction/interaction_node.h"
#include "ui/hud/plates/position_jobs.h"
#include "ui/hud/plates/top_logo_manager.h"

namespace Draxen::TopLogos
{

TopLogo::TopLogo() = default;
TopLogo::~TopLogo() = default;

void TopLogo::Awake()
{
    socialNode = transform().Find("SocialNode");
}

void TopLogo::OnDestroy()
{
    socialNode = nullptr;  // its children go with it
    // Has to precede Abandon, which empties `nodeDic`, so that the nodes are detached with the
    // flag already down.
    for (auto& [nameId, attached] : nodeDic) attached.node->parentChanged = false;
    Abandon();
    TopLogoManager::OnTopLogoDestroyed(*this);
    if (AppFacade::uiManager) AppFacade::uiManager->RemoveAssetRef(transform().Id());
    DZBehaviour::OnDestroy();
}

void TopLogo::OnGet()
{
    transform().SetParent(&AppFacade::uiManager->toplogoRoot()->transform(), false);
    // Zero scale hides the plate until it is placed; otherwise it could show for a moment where it
    // was last used.
    SetScale(Vector3::Zero);
    placement.Invalidate();
    TopLogoManager::RegisterTopLogo(*this);
}

void TopLogo::OnRecycle()
{
    // Unregistering goes first, while the entity id and the missing flag still have their values;
    // Clear wipes both.
    TopLogoManager::UnregisterTopLogo(*this);
    Clear();
    SetScale(Vector3::Zero);
}

// Each round takes the first entry anew, since removing one invalidates an iterator to it. The
// loop ends only because DetachNode removes the entry it is given.
void TopLogo::Abandon()
{
    while (!nodeDic.empty()) DetachNode(nodeDic.begin()->first);
    OnRecycle();
}

void TopLogo::Clear()
{
    // The manager has to drop the link while `entityId_` still names the entity.
    TopLogoManager::DetachEntityId2TopLogo(*this);
    entityId_ = anchor.attachEntityId = 0;
    anchor.headNode = anchor.holdTransform = nullptr;
    entityName.clear();
    entityTitle.clear();
    missing_ = false;
    info = {};
    countdown = {};
    if (debugInfo) debugInfo->SetText({});
    RemoveInteraction();
    RemovePhotograph();
    OnEndSocial();
    OnStopLifetime();
}

void TopLogo::OnRegeister(PlateSlots::Place place)
{
    place_ = place;
    alphaIndex_ = AlphaIndex::NewGroup();
    // Gives the new index the plate's current alpha right away, instead of leaving whatever the
    // table holds there until the alpha next changes.
    AlphaTable::Instance().UpdateAlpha(alphaIndex_, placement.curTotalAlpha);
    // When this is off, `ecsEntity` stays empty and the UpdateEcs methods, which check that it
    // exists, do nothing.
    if (!TopLogoManager::enableEcs) return;
    ecsEntity = EntityStore::Create(
        EntityStore::CreateArchetype<ToplogoBaseConfig, ToplogoVibisleStatusData, ToplogoUpdatePositionData>());
    UpdateEcsBaseConfig();
    UpdateEcsVisibleStatusData();
}

void TopLogo::OnUnregister()
{
    place_ = {};
    alphaIndex_.Release();
    if (EntityStore::Exists(ecsEntity)) EntityStore::Destroy(ecsEntity);
    ecsEntity = {};
}

void TopLogo::SetTopLogoProp(uint32_t entId, bool isSimple, float upOffset, bool newTopmost, float newForceHideDis,
                             bool newVisibleInFar, bool newIgnorePhotographOffset, float approachDis)
{
    // The manager must forget the old id before it is overwritten. Setting the same id again skips
    // this step but still attaches and applies the other values.
    if (entId != entityId_) TopLogoManager::ForgetEntityId(*this);
    entityId_ = entId;
    TopLogoManager::AttachEntityId2TopLogo(*this);
    gameObject().name = std::to_string(entId);  // by which a touch finds the plate

    topmost = newTopmost;
    visibleInFar = newVisibleInFar;
    forceHideDis = newForceHideDis;
    anchor.offset = {0, upOffset, 0};
    anchor.approachDisOffset = approachDis;
    photograph.ignoreOffset = newIgnorePhotographOffset;
    if (photograph.root) photograph.root->SetLocalPosition(Vector3::Zero);
    if (interaction.node) interaction.node->SetEntityId(entId);
    UpdateEcsBaseConfig();
    placement.Invalidate();
}

void TopLogo::SetDebugInfo(std::string_view debug)
{
    debugInfo->SetText(debug);
}

void TopLogo::DoLateUpdate()
{
    UpdateBuff();
    UpdateDialog();
    UpdateInteraction();
    UpdatePhotograph();
    UpdateHomeFarmTimeTick();
}

Ref<Transform> TopLogo::AddChildOnLayer(std::string_view name) const
{
    const Ref<GameObject> child = GameObject::Create(name);
    child->transform().SetParent(&transform(), false);
    child->layer = LayerDefine::LAYER_UI_TOPLOGO;
    return &child->transform();
}

// ---- What hides it as a whole

void TopLogo::SetVisible(bool newVisible)
{
    if (std::exchange(visible, newVisible) == newVisible) return;
    // Becoming visible also forces an update; the end of missing or occlusion only invalidates the
    // placement.
    if (visible) placement.forceUpdate = true;
    OnHidingChanged(!visible);
}

void TopLogo::SetMissing(bool newMissing)
{
    if (std::exchange(missing_, newMissing) == newMissing) return;
    OnHidingChanged(missing_);
    // Repeated calls have returned above, so true twice adds 1 once and the next false takes it
    // away. A plate without a valid place isn't counted.
    if (place_.isValid()) TopLogoManager::UpdateMissingToplogoCount(missing_ ? 1 : -1);
}

void TopLogo::SetOcclusion(bool status)
{
    if (std::exchange(occlusion_, status) != status) OnHidingChanged(status);
}

void TopLogo::OnHidingChanged(bool isHidden)
{
    UpdateEcsVisibleStatusData();
    // The end of one reason to hide says nothing of the others. If a plate is both missing and
    // occluded and the occlusion ends, restoring the scale here would show it too early, so that
    // is left to the placement.
    isHidden ? SetScale(Vector3::Zero) : placement.Invalidate();
}

// Replaces the whole component and notices no change by itself: call it after changing the place,
// the entity id, `forceHideDis` or `visibleInFar`.
void TopLogo::UpdateEcsBaseConfig() const
{
    if (EntityStore::Exists(ecsEntity))
        EntityStore::Set(ecsEntity, ToplogoBaseConfig{place_.set, place_.index, entityId_, forceHideDis, visibleInFar});
}

void TopLogo::UpdateEcsVisibleStatusData() const
{
    if (EntityStore::Exists(ecsEntity)) EntityStore::Set(ecsEntity, ToplogoVibisleStatusData{visible, missing_, occlusion_});
}

void TopLogo::Describe(TypeBuilder<TopLogo>& t)
{
    t.Name("Draxen.TopLogos.TopLogo").Base<DZ::Core::DZBehaviour>();
    // Only `debugInfo` is saved; `socialNode` is looked up by name in Awake.
    t.Saved<Access::None>("debugInfo", &TopLogo::debugInfo);
    t.Field("socialNode", &TopLogo::socialNode);
    t.Method("OnGet", &TopLogo::OnGet);
    t.Method("OnRecycle", &TopLogo::OnRecycle);
    t.Method("SetTopLogoProp", &TopLogo::SetTopLogoProp);
    t.Method("SetDebugInfo", &TopLogo::SetDebugInfo);
    t.Method("ResetAttachInfo", &TopLogo::ResetAttachInfo);
    t.Method("AttachEntity", &TopLogo::AttachEntity);
    t.Method("AttachTransform", &TopLogo::AttachTransform);
    t.Method("SetFixedPosition", &TopLogo::SetFixedPosition);
    t.Method("AttachNode", &TopLogo::AttachNode);
    t.Method("DetachNode", &TopLogo::DetachNode);
    t.Method("SetVisible", &TopLogo::SetVisible);
    t.Method("SetMissing", &TopLogo::SetMissing);
    t.Method("SetHpVisible", &TopLogo::SetHpVisible);
    t.Method("UpdateHpScale", &TopLogo::UpdateHpScale);
    t.Method("SetHp", &TopLogo::SetHp);
    t.Method("SetBuffEnable", &TopLogo::SetBuffEnable);
    t.Method("SetBuffStart", &TopLogo::SetBuffStart);
    t.Method("SetBuffEnd", &TopLogo::SetBuffEnd);
    t.Method("RefreshCaptureProgressValue", &TopLogo::RefreshCaptureProgressValue);
    t.Method("StartDialogAlpha", &TopLogo::StartDialogAlpha);
    t.Method("SetHomeFarmStateInfo", &TopLogo::SetHomeFarmStateInfo);
    t.Method("SetPhotographValue", &TopLogo::SetPhotographValue);
    t.Method("OnStartSocial", &TopLogo::OnStartSocial);
    t.Method("OnEndSocial", &TopLogo::OnEndSocial);
    t.Method("OnPlayLifetimeByPath", &TopLogo::OnPlayLifetimeByPath);
    t.Method("OnPlayLifetime", &TopLogo::OnPlayLifetime);
    t.Method("OnStopLifetime", &TopLogo::OnStopLifetime);
    t.Method("SetNameTitle", &TopLogo::SetNameTitle);
    t.Method("AddInteractiveInfo", &TopLogo::AddInteractiveInfo);
    t.Method("RemoveInteractiveInfo", &TopLogo::RemoveInteractiveInfo);
    t.Method("SetInteractionConfig", &TopLogo::SetInteractionConfig);
    t.Method("GetForceHideIdList", &TopLogo::GetForceHideIdList);
}

static const Registered<TopLogo> registered;

}
