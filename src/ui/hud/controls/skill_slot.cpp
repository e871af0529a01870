/*
 * Sets up a skill button and keeps what the scripts tell it about its skill and its limits. Init
 * finds the parts, gives them their idle look and ties the button's events to the slot's handlers,
 * so it has to run before the slot is used. From then on Update advances the aim, the press, the
 * quick-time event and both cooldowns, in that order. The limits and the main cooldown share one
 * mask, which RefreshMask works out from both. Describe lists what is reachable by name.
 */
#include "ui/hud/controls/skill_slot.h"

#include "host/object/describe.h"
#include "host/ui/image.h"
#include "host/ui/text/text.h"
#include "ui/effects/ui_play_effect.h"
#include "ui/framework/ui_util.h"
#include "ui/hud/hud_parts.h"
#include "ui/widgets/layout/ui_prefab_in_prefab.h"
#include "ui/widgets/tweens/tweens.h"
#include "ui/widgets/ui_button.h"

namespace Draxen::GUIs
{

using namespace Hud;

void SkillSlot::Init()
{
    // The placeholder is initialised before FindParts searches below Slot, so that whatever it
    // adds there can be found.
    if (const auto placeholder = ComponentAt<PrefabInPrefab::UIPrefabInPrefab>(&transform(), "Slot")) placeholder->Init();
    FindParts(transform().Find("Slot"));

    for (const auto& sweep : {parts.cdSprite, parts.subCdSprite}) ShowByScale(sweep, false);
    if (parts.cdTimeLabel) parts.cdTimeLabel->SetText("");
    for (const auto& part : {parts.mask, parts.skillRandomMask, parts.skillTips, parts.range, parts.stick, parts.chargeNode})
        Activate(part, false);
    Activate(transform().Find("SkillLongPress"), true);
    // The press effect hides itself when its tween completes. The direct call below hides it from
    // the start, before any tween has run.
    if (const auto tween = parts.pressScaleEffect ? parts.pressScaleEffect->gameObject().GetComponent<ScaleTween>() : nullptr)
        tween->onComplete = Call(this, &SkillSlot::OnScaleEffectEnd);
    OnScaleEffectEnd();
    // The knob's reach is the radius of the ring: a width of 200 gives 100. Without an Inside part
    // the default of 100 stays.
    if (const auto inside = ComponentAt<RectTransform>(parts.range, "Inside")) aim.outRange = inside->rect().width / 2;
    // Kept before a press can move the range, because InitStickPosition goes back to this place
    // when the range should not appear under the finger.
    if (parts.range) aim.origRangePos = parts.range->localPosition();

    // Unlike the optional parts above, the button is needed: a UIButton has to sit on this same
    // object.
    UIButton& button = *parts.btn;
    button.actionPress = Call(this, &SkillSlot::OnSkillBtnPressed);
    button.actionRelease = Call(this, &SkillSlot::OnSkillBtnRelease);
    // Enter and exit share one handler and differ in the bound argument.
    button.actionEnter = Call(this, &SkillSlot::OnFingerOverButton, true);
    button.actionExit = Call(this, &SkillSlot::OnFingerOverButton, false);
    button.actionLongPress = Call(this, &SkillSlot::OnSkillBtnLongPress);
    cooldown.skillNt = 0;
    cooldown.showCd = cooldown.showSubCd = false;
    // The label was emptied above, so the cache of what it shows has to be forgotten too, or the
    // same time could be taken as already shown.
    cooldown.leftTimeCache.reset();
}

void SkillSlot::FindParts(const Ref<Transform>& slot)
{
    const Ref<Transform> scale = ChildAt(slot, "Scale");
    // The whole struct is replaced, so a second call leaves no stale part behind. The initialisers
    // have to follow the order of the fields in Parts. Paths start from one of three places: this
    // object, its Slot, or the Scale below that.
    parts = {.btn = gameObject().GetComponent<UIButton>(),
             .pressEffect = gameObject().GetComponent<UIPlayEffect>(),
             .scalePressEffect = ComponentAt<UIPlayEffect>(slot, "Scale"),
             .cdSprite = ComponentAt<Image>(scale, "CD"),
             .subCdSprite = ComponentAt<Image>(slot, "SmallIcon/SmallCD"),
             .icon = ComponentAt<Image>(scale, "SkillIcon"),
             .qteImage = ComponentAt<Image>(scale, "QteImage"),
             .cdTimeLabel = ComponentAt<Text>(scale, "CD/CDTime"),
             .chargeNumText = ComponentAt<Text>(slot, "Charge/ChargeBg/ChargeText"),
             .typeDesc = ComponentAt<Text>(slot, "Description"),
             .mask = ChildAt(scale, "Mask"),
             .skillRandomMask = ChildAt(scale, "SkillRandomMask"),
             .energyProgress = ChildAt(scale, "EnergyProgress"),
             .musouFxRoot = transform().Find("MusouFxRoot"),
             .pressScaleEffect = ChildAt(scale, "ButtonDownFx"),
             .skillTips = transform().Find("SkillLongPress/SkillTips"),
             .chargeNode = ChildAt(slot, "Charge"),
             .chargeStartImage = ChildAt(slot, "Charge/ChargeStart"),
             .chargeDoingImage = ChildAt(slot, "Charge/ChargeDoingImage"),
             .range = ChildAt(slot, "Range"),
             .inside = ChildAt(slot, "Range/Inside"),
             .outside = ChildAt(slot, "Range/Outside"),
             .stick = ChildAt(slot, "Stick")};
}

void SkillSlot::OnScaleEffectEnd() const
{
    ShowByScale(parts.pressScaleEffect, false);
}

void SkillSlot::Update()
{
    UpdateAim();
    CheckExitBtnPressState();
    UpdateQteState();
    UpdateCD();
    UpdateSubCD();
}

void SkillSlot::OnDisable()
{
    // A disabled slot gets no more updates to notice the end of a press, so the press is dropped
    // here.
    if (isPressing_) ExitBtnPressState();
}

void SkillSlot::OnDestroy()
{
    DZBehaviour::OnDestroy();
    // The callbacks are grouped by signature, since a chained assignment hands the same type
    // along.
    actionCDEnd = actionUseSkill = actionAccurateSkillShowRange = nullptr;
    actionPressSlot = actionAccurateSkillShow = actionAccurateSkillChangeState = nullptr;
    actionAccurateSkillUpdate = nullptr;
}

// ---- Its skill

void SkillSlot::SetSlotInfo(int id, bool enableCD, bool firesOnRelease)
{
    cooldown.isEnabled = enableCD;
    useSkillInRelease = firesOnRelease;
    // Aiming is switched off with every new setup, so SetAccurateInfo has to be called after this
    // and not before.
    SetAccurateInfo(false, false);
}

void SkillSlot::SetSkillInfo(int id)
{
    // Setting the same skill again changes nothing, so a running press and cooldown survive a
    // refresh. For another skill both are dropped, as they belonged to the old one.
    if (std::exchange(skillId, id) == id) return;
    if (isPressing_) ExitBtnPressState();
    ClearCd();
}

void SkillSlot::SetSubSkillInfo(int id)
{
    if (std::exchange(subSkillId, id) != id) ClearSubCd();
}

void SkillSlot::SetSkillRandomState(bool inRandom)
{
    inSkillRandomState = inRandom;
    Activate(parts.skillRandomMask, inRandom);
}

void SkillSlot::RefreshTypeDesc(std::string_view desc) const
{
    if (parts.typeDesc) parts.typeDesc->SetText(desc);
}

void SkillSlot::SetTypeDescVisible(bool visible) const
{
    ShowByScale(parts.typeDesc, visible);
}

void SkillSlot::SetLimit(Limit limit, bool holds)
{
    // Each limit is a bit of its own, so lifting one leaves the others: MpLimit and Ban make 1 |
    // 32 = 33, and lifting MpLimit leaves 32.
    limits = holds ? limits | limit : limits & ~limit;
    RefreshMask();

    // SpLimit and DressSpLimit bring up the mask but do not grey the icon: limits of 4 give a mask
    // and no grey, limits of 5 give both.
    const bool grey = limits & (MpLimit | EpLimit | Exclusion | Ban);
    // A second greying limit changes nothing to be seen, so the images are recoloured just when
    // the result flips.
    if (std::exchange(isGrey, grey) == grey) return;
    Utility::UIUtil::SetImageGrey(parts.icon.Get(), grey);
    Utility::UIUtil::SetGameObjectGrey(parts.energyProgress.Get(), grey);
    ShowByScale(parts.musouFxRoot, !grey);
}

void SkillSlot::RefreshMask() const
{
    // Either reason is enough, so lifting the last limit during a shown cooldown keeps the mask.
    // Code that changes showCd or limits has to come through here afterwards.
    Activate(parts.mask, cooldown.showCd || limits != 0);
}

void SkillSlot::Describe(TypeBuilder<SkillSlot>& t)
{
    // The strings are names in their own right and do not follow a rename in C++. OnEnterCutscene
    // and ForceExitPress, for instance, both lead to ExitBtnPressState.
    t.Name("Draxen.GUIs.SkillSlot").Base<DZ::Core::DZBehaviour>();
    t.Saved<Access::None>("disableCdFillAmount", &SkillSlot::disableCdFillAmount);
    t.Field("actionCDEnd", &SkillSlot::actionCDEnd);
    t.Field("actionUseSkill", &SkillSlot::actionUseSkill);
    t.Field("actionPressSlot", &SkillSlot::actionPressSlot);
    t.Field("actionAccurateSkillUpdate", &SkillSlot::actionAccurateSkillUpdate);
    t.Field("actionAccurateSkillShow", &SkillSlot::actionAccurateSkillShow);
    t.Field("actionAccurateSkillShowRange", &SkillSlot::actionAccurateSkillShowRange);
    t.Field("actionAccurateSkillChangeState", &SkillSlot::actionAccurateSkillChangeState);
    t.Method("Init", &SkillSlot::Init);
    t.Method("SetSlotInfo", &SkillSlot::SetSlotInfo);
    t.Method("SetSkillInfo", &SkillSlot::SetSkillInfo);
    t.Method("SetSubSkillInfo", &SkillSlot::SetSubSkillInfo);
    t.Method("SetSkillNt", &SkillSlot::SetSkillNt);
    t.Method("SetSkillNf", &SkillSlot::SetSkillNf);
    t.Method("SetSubSkillNf", &SkillSlot::SetSubSkillNf);
    t.Method("SetSkillNextCanDoFrame", &SkillSlot::SetSkillNextCanDoFrame);
    t.Method("SetShowNextCanDo", &SkillSlot::SetShowNextCanDo);
    t.Method("ClearCd", &SkillSlot::ClearCd);
    t.Method("SetQteInfo", &SkillSlot::SetQteInfo);
    t.Method("SetIsSubstituting", &SkillSlot::SetIsSubstituting);
    t.Method("SetSkillRange", &SkillSlot::SetSkillRange);
    t.Method("SetAccurateInfo", &SkillSlot::SetAccurateInfo);
    t.Method("SetAccurateSkillConfig", &SkillSlot::SetAccurateSkillConfig);
    t.Method("SetCancelType", &SkillSlot::SetCancelType);
    t.Method("SetAccurateInitPosOnPressType", &SkillSlot::SetAccurateInitPosOnPressType);
    t.Method("setHoldPress", &SkillSlot::setHoldPress);
    t.Method("SetButtonEnable", &SkillSlot::SetButtonEnable);
    t.Method("SetMpLimit", &SkillSlot::SetMpLimit);
    t.Method("SetEpLimit", &SkillSlot::SetEpLimit);
    t.Method("SetSPLimit", &SkillSlot::SetSPLimit);
    t.Method("SetDressSPLimit", &SkillSlot::SetDressSPLimit);
    t.Method("SetInExclusion", &SkillSlot::SetInExclusion);
    t.Method("SetInBan", &SkillSlot::SetInBan);
    t.Method("SetSkillRandomState", &SkillSlot::SetSkillRandomState);
    t.Method("RefreshTypeDesc", &SkillSlot::RefreshTypeDesc);
    t.Method("SetTypeDescVisible", &SkillSlot::SetTypeDescVisible);
    t.Method("OnSkillBtnPressed", &SkillSlot::OnSkillBtnPressed);
    t.Method("OnSkillBtnRelease", &SkillSlot::OnSkillBtnRelease);
    t.Method("TryUseSkill", &SkillSlot::TryUseSkill);
    t.Method("ForceReleaseSlot", &SkillSlot::ForceReleaseSlot);
    t.Method("OnEnterCutscene", &SkillSlot::ExitBtnPressState);
    t.Method("ForceExitPress", &SkillSlot::ExitBtnPressState);
}

static const Registered<SkillSlot> registered;

}
