/*
 * Works out how much of a slot's cooldown, sub-skill cooldown and quick-time event is left, and
 * draws it. The setters store end points, as server time or as a logic frame, and UpdateCD,
 * UpdateSubCD and UpdateQteState compare them with the present to set the label, the fills and the
 * charge ring. The skill's cooldown and the quick-time event share parts.qteImage, so the flags in
 * qte decide which of them draws there.
 */
#include "app/app_facade.h"
#include "app/const/interface.h"
#include "app/game_manager.h"
#include "host/ui/image.h"
#include "host/ui/text/text.h"
#include "script/logic/core_manager.h"
#include "ui/framework/ui_util.h"
#include "ui/hud/controls/skill_slot.h"
#include "ui/hud/hud_parts.h"

namespace Draxen::GUIs
{

using namespace Hud;
using Core::CoreManager;
using Manager::GameManager;

constexpr float LOGIC_FRAME_SECONDS = 0.06666667f;

// The frames are subtracted as doubles, since a float can't tell neighbouring whole numbers apart
// above 16,777,216. A frame 30 ahead gives about 2 seconds, and one that has passed gives a
// negative result.
static float SecondsUntilFrame(int64_t frame)
{
    return static_cast<float>(static_cast<double>(frame) - static_cast<double>(CoreManager::GetWorldLogicFrame())) *
           LOGIC_FRAME_SECONDS;
}

static double SecondsUntil(double serverTime)
{
    return AppFacade::gameManager ? serverTime - GameManager::GameTime() : 0;
}

static void SetFill(const Ref<Image>& image, float amount)
{
    if (image) image->SetFillAmount(amount);
}

// ---- What the scripts tell

void SkillSlot::SetSkillNt(double time, float cd, int curCount, int maxCount)
{
    if (inSkillRandomState) return;
    cooldown.useFrame = false;
    cooldown.skillNt = time;
    cooldown.skillCd = cd;
    SetCharges(curCount, maxCount);
}

void SkillSlot::SetSkillNf(int64_t nf, float cd, int curCount, int maxCount)
{
    if (inSkillRandomState) return;
    cooldown.useFrame = true;
    cooldown.skillNf = nf;
    // In this mode skillCd is a number of frames, which GetTotalCd turns into seconds; SetSkillNt
    // is given seconds.
    cooldown.skillCd = cd;
    SetCharges(curCount, maxCount);
}

void SkillSlot::SetCharges(int curCount, int maxCount)
{
    cooldown.chargeCurCount = curCount;
    cooldown.chargeMaxCount = maxCount;
    Activate(parts.chargeNode, maxCount > 0);
    if (parts.chargeNumText) parts.chargeNumText->SetText(std::to_string(curCount));
    // With 1 of 3 charges the ring is shown; with 0 of 3 or 3 of 3 it is hidden.
    const bool isRefilling = curCount >= 1 && curCount < maxCount;
    Activate(parts.chargeStartImage, isRefilling);
    Activate(parts.chargeDoingImage, isRefilling);
}

void SkillSlot::SetSkillNextCanDoFrame(int64_t nf, int64_t total)
{
    nextCanDoFrame = nf;
    nextCanDoFrameTotal = total;
}

void SkillSlot::ClearCd()
{
    ShowCd(false);
    cooldown.inCd = false;
    cooldown.prevChargeCount = 99;  // no charge seems to have come back
    cooldown.skillNt = 0;
    cooldown.skillNf = 0;
}

// ---- The skill's cooldown

bool SkillSlot::CheckShowNextCanDoFrame() const
{
    const int64_t frame = CoreManager::GetWorldLogicFrame();
    // The wait for nextCanDoFrame is shown only once the skill's own cooldown in frames has ended.
    return !inSkillRandomState && cooldown.showNextCanDo && cooldown.skillNf <= frame && frame < nextCanDoFrame;
}

bool SkillSlot::CheckCanNotUseInCd() const
{
    // These states let the skill through whatever the cooldown says.
    if (qte.isOn || qte.isSubstituting || cooldown.inCharge()) return false;
    return cooldown.useFrame ? CoreManager::GetWorldLogicFrame() < cooldown.skillNf : SecondsUntil(cooldown.skillNt) > 0;
}

float SkillSlot::GetLeftTime() const
{
    if (!cooldown.useFrame) return static_cast<float>(SecondsUntil(cooldown.skillNt));
    return SecondsUntilFrame(cooldown.showingNextCanDo ? nextCanDoFrame : cooldown.skillNf);
}

float SkillSlot::GetTotalCd() const
{
    if (!cooldown.useFrame) return cooldown.skillCd;
    return (cooldown.showingNextCanDo ? static_cast<float>(nextCanDoFrameTotal) : cooldown.skillCd) * LOGIC_FRAME_SECONDS;
}

void SkillSlot::UpdateCD()
{
    if (!cooldown.isEnabled) {
        if (cooldown.inCd) ClearCd();
        return;
    }
    // This has to be refreshed before GetLeftTime and GetTotalCd, which read it to choose between
    // the skill's own end and nextCanDoFrame.
    const bool wasShowingNextCanDo = std::exchange(cooldown.showingNextCanDo, CheckShowNextCanDoFrame());
    if (const float left = GetLeftTime(); left > 0) {
        ShowLeftTime(left);
        ShowProgress(left);
        const bool wasInCd = std::exchange(cooldown.inCd, true);
        // When the skill's own cooldown runs out into a longer wait for nextCanDoFrame, left stays
        // above 0, so the end is reported at this switch. A recovered charge, as from 1 to 2, is
        // reported while the next one still loads.
        const bool onlyWaitsForOthers = wasInCd && cooldown.showingNextCanDo && !wasShowingNextCanDo;
        if (onlyWaitsForOthers || cooldown.chargeCurCount > cooldown.prevChargeCount) actionCDEnd();
    } else if (cooldown.inCd) {
        ClearCd();
        // The end of a nextCanDoFrame wait is silent, because the skill's own end, if there was
        // one, was reported at the switch.
        if (!wasShowingNextCanDo) {
            actionCDEnd();
            Activate(parts.skillTips, false);
        }
    }
    cooldown.prevChargeCount = cooldown.chargeCurCount;
}

void SkillSlot::ShowLeftTime(float left)
{
    if (!parts.cdTimeLabel) return;
    const bool inTenths = left < 1;
    // 0.96 s becomes 10 tenths, so FLOAT2STR is read at indices up to 10, not 9.
    const int number = Mathx::RoundToInt(inTenths ? left * 10 : left);
    // The pair keeps 1 second apart from 1 tenth, which share a number but not a text.
    const auto shown =
        cooldown.inCharge() || cooldown.showingNextCanDo ? std::nullopt : std::optional(std::pair(number, inTenths));
    if (std::exchange(cooldown.leftTimeCache, shown) == shown) return;

    if (!shown)
        parts.cdTimeLabel->SetText("");
    else if (inTenths)
        parts.cdTimeLabel->SetText(GameConst::FLOAT2STR[number]);
    else
        parts.cdTimeLabel->SetText(Utility::UIUtil::CDSeconds2Str(number, 0));
}

void SkillSlot::ShowProgress(float left)
{
    // 2 s left of 4 s gives 0.5, or 180 degrees on the charge ring. A total of 0 gives 0 instead
    // of a division by zero.
    const float total = GetTotalCd(), progress = total > 0 ? Mathx::Clamp01(left / total) : 0;
    ShowCd(total > 0 && !cooldown.inCharge() && !qte.isSubstituting && !qte.isOn);
    if (cooldown.inCharge()) {
        if (parts.chargeDoingImage) parts.chargeDoingImage->SetLocalEulerAngles({0, 0, progress * 360});
    } else if (qte.isSubstituting) {
        SetFill(parts.qteImage, progress);
    } else if (!disableCdFillAmount) {
        SetFill(parts.cdSprite, cooldown.showCd ? progress : 0);
    }
}

void SkillSlot::ShowCd(bool show)
{
    if (std::exchange(cooldown.showCd, show) == show) return;
    ShowByScale(parts.cdSprite, show);
    RefreshMask();
}

// ---- That of its sub-skill

void SkillSlot::SetSubSkillNf(int64_t nf, float cd)
{
    if (inSkillRandomState) return;
    cooldown.subSkillNf = nf;
    cooldown.subSkillCd = cd;
}

void SkillSlot::UpdateSubCD()
{
    if (const float left = SecondsUntilFrame(cooldown.subSkillNf); left > 0) {
        const float total = cooldown.subSkillCd * LOGIC_FRAME_SECONDS;
        ShowSubCd(total > 0);
        SetFill(parts.subCdSprite, total > 0 ? left / total : 0);
        cooldown.subSkillInCd = true;
    } else if (cooldown.subSkillInCd) {
        ClearSubCd();
    }
}

void SkillSlot::ShowSubCd(bool show)
{
    if (std::exchange(cooldown.showSubCd, show) != show) ShowByScale(parts.subCdSprite, show);
}

void SkillSlot::ClearSubCd()
{
    ShowSubCd(false);
    cooldown.subSkillInCd = false;
    cooldown.subSkillNf = 0;
}

// ---- Quick-time events

void SkillSlot::SetQteInfo(bool inQte, double lastTime, double nextTime)
{
    // lastTime is a length in seconds and nextTime the server time of the end: with lastTime 4 and
    // 1 s to go, UpdateQteState fills a quarter. An event that is already over ends within this
    // same call.
    qte.lastTime = lastTime;
    qte.nextTime = nextTime;
    SetInQte(inQte);
    UpdateQteState();
}

void SkillSlot::SetIsSubstituting(bool isSubstituting)
{
    qte.isSubstituting = isSubstituting;
    Activate(parts.qteImage, qte.isOn || qte.isSubstituting);
}

void SkillSlot::SetInQte(bool inQte)
{
    // Only the change from on to off ends a press; repeated calls with false leave a later press
    // alone.
    if (std::exchange(qte.isOn, inQte) && !inQte && isPressing_) ExitBtnPressState();
    Activate(parts.qteImage, qte.isOn || qte.isSubstituting);
}

void SkillSlot::UpdateQteState()
{
    constexpr double EPS = 0.001;

    // While substituting, ShowProgress draws the skill's cooldown on this same image.
    if (!qte.isOn || qte.isSubstituting || !parts.qteImage) return;
    const double remaining = SecondsUntil(qte.nextTime);
    if (qte.lastTime < EPS || qte.nextTime < EPS || remaining <= 0) return SetInQte(false);
    SetFill(parts.qteImage, static_cast<float>(remaining / qte.lastTime));
}

}
