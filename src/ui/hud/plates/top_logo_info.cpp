/*
 * Draws the figures on a plate: health and shield bars, a buff's remaining time, capture progress,
 * the fade of the bubble and the countdown of a farm. The setters store values and draw them;
 * UpdateBuff, UpdateDialog and UpdateHomeFarmTimeTick then carry on what runs with time. Buff and
 * countdown go by Time::time, whereas the bubble advances by one fixed step per call. The elements
 * are looked up when a node is attached, except those of the capture flag and the name, which are
 * fetched at each use.
 */
#include "app/game_manager.h"
#include "core/text.h"
#include "host/scene/time.h"
#include "ui/hud/hud_parts.h"
#include "ui/hud/plates/text/head_text_mesh.h"
#include "ui/hud/plates/top_logo.h"

namespace Draxen::TopLogos
{

using namespace TopLogoConst;

static void SetBarLength(const Ref<HeadTextMesh>& bar, float length)
{
    Hud::SetScaleOf(bar, {length, 1, 1});
}

// ---- Health and buff

void TopLogo::OnInfoNodeAttached(TopLogoNode& node)
{
    info.node = &node;
    info.hpNode = node.GetObject(TOPLOGO_INFO_NODE_HP);
    info.buffNode = node.GetObject(TOPLOGO_INFO_NODE_BUFF);
    info.buffIcon = node.GetTextMesh(TOPLOGO_INFO_NODE_BUFF_ICON);
    info.hpProgress = node.GetTextMesh(TOPLOGO_INFO_NODE_HP_PROGRESS);
    info.shieldProgress = node.GetTextMesh(TOPLOGO_INFO_NODE_SHIELD_PROGRESS);
    info.healReduceShieldProgress = node.GetTextMesh(TOPLOGO_INFO_NODE_HEAL_REDUCE_SHIELD_PROGRESS);
    info.buffProgress = node.GetTextMesh(TOPLOGO_INFO_NODE_BUFF_PROGRESS);
    Hud::ShowByScale(info.buffNode, false);
    // Taken from the node itself, since SetHpVisible does nothing when the flag already matches; a
    // stale flag would make it skip a needed change. Without a health node it is false, which
    // keeps the buff hidden too.
    info.hpVisible = info.hpNode && info.hpNode->gameObject().activeSelf();
}

void TopLogo::SetHpVisible(bool shown)
{
    if (std::exchange(info.hpVisible, shown) == shown) return;
    Hud::Activate(info.hpNode, shown);
    UpdateBuffVisible();
}

void TopLogo::UpdateHpScale(float scaleX, float scaleY, float scaleZ)
{
    Hud::SetScaleOf(info.hpNode, {scaleX, scaleY, scaleZ});
}

/// The bars of the shields lie below that of the health, so their lengths are shares of it.
void TopLogo::SetHp(float curHp, float shield, float healReduceShield, float maxHp)
{
    // With 80 health, a shield of 40 and a maximum of 100, the whole is 120. The health bar gets
    // 80 / 120 = 0.67, the shield bar 40 / 80 = 0.5 of that, and together they fill the frame. The
    // heal-reducing shield doesn't count towards the whole.
    const float whole = std::max(maxHp, curHp + shield);
    // Without health there is nothing to take a share of, so the shields get length 0 instead of a
    // division by zero.
    const auto shareOfHp = [=](float amount) { return curHp > 0 ? std::max(amount / curHp, 0.0f) : 0; };
    SetBarLength(info.hpProgress, whole != 0 ? curHp / whole : 0);
    SetBarLength(info.shieldProgress, shareOfHp(shield));
    SetBarLength(info.healReduceShieldProgress, shareOfHp(healReduceShield));
}

void TopLogo::SetBuffEnable(bool enable)
{
    info.enableBuff = enable;
    UpdateBuffVisible();
}

void TopLogo::SetBuffStart(std::string_view buffIcon, float lastTime, float totalTime)
{
    // UpdateBuff divides by the total, so a buff without a duration is ignored and the previous
    // one stays.
    if (totalTime <= 0) return;
    if (info.buffIcon) info.buffIcon->SetText(buffIcon);
    info.buffTotalTime = totalTime;
    // `lastTime` is what remains, not what has passed: 3 of 12 seconds start the bar at 0.25.
    info.buffEndTime = Time::time + lastTime;
    info.existBuff = true;
    UpdateBuffVisible();
}

void TopLogo::SetBuffEnd()
{
    info.existBuff = false;
    UpdateBuffVisible();
}

// Has to run after a change to one of the three flags. The result also decides whether UpdateBuff
// does any work.
void TopLogo::UpdateBuffVisible()
{
    info.buffVisible = info.enableBuff && info.existBuff && info.hpVisible;
    Hud::ShowByScale(info.buffNode, info.buffVisible);
}

void TopLogo::UpdateBuff() const
{
    // Past its end the bar stays at 0; running out doesn't hide the buff, SetBuffEnd does.
    if (info.buffVisible) SetBarLength(info.buffProgress, Mathx::Clamp01((info.buffEndTime - Time::time) / info.buffTotalTime));
}

void TopLogo::RefreshCaptureProgressValue(float value)
{
    const TopLogoNode* const flag = NodeAt(TOPLOGO_NODE_NAME_BATTLE_FIELD_FLAG_INFO);
    // The value isn't stored, so without the flag node it is lost.
    if (!flag) return;
    if (const auto progress = flag->GetTextMesh(TOPLOGO_BATTLE_FILE_FLAG_INFO_NODE_FORE_CAMP)) progress->SetFillAmount(value);
    const Ref<Transform> handle = flag->GetObject(TOPLOGO_BATTLE_FILE_FLAG_INFO_NODE_HANDLE);
    if (RectTransform* const rect = handle ? handle->gameObject().rectTransform() : nullptr) {
        // Equal anchors pin the handle to one point of its parent: at 0.25 it sits a quarter of
        // the way along, at half height.
        rect->SetAnchorMin({value, 0.5f});
        rect->SetAnchorMax({value, 0.5f});
        rect->SetAnchoredPosition(Vector2::Zero);
    }
}

// ---- The bubble

void TopLogo::OnAttachDialogNode(TopLogoNode& node, int nodeAlphaIndex)
{
    dialog.node = &node;
    dialog.posOffsetNode = Hud::ChildAt(node.root(), "PosOffsetNode");
    dialog.alphaIndex = nodeAlphaIndex;
}

void TopLogo::StartDialogAlpha(float from, float to, float duration)
{
    if (!dialog.node) return;
    dialog.srcAlpha = Mathx::Clamp01(from);
    // The target has to be set before SetDialogAlpha, which compares with it.
    dialog.tgtAlpha = Mathx::Clamp01(to);
    dialog.duration = duration;
    dialog.changingAlpha = duration > 0;
    // Jumping straight to the target also keeps a zero duration out of the division in
    // UpdateDialog.
    if (!dialog.changingAlpha) {
        SetDialogAlpha(dialog.tgtAlpha);
        dialog.showing = dialog.tgtAlpha > 0;
        return;
    }
    SetDialogAlpha(dialog.srcAlpha);
    // The height is taken when the bubble appears; a new fade of a bubble that already shows
    // leaves it alone.
    if (!std::exchange(dialog.showing, true)) UpdateDialogHeight();
    RefreshNodeVisible();
}

void TopLogo::SetDialogAlpha(float alpha)
{
    dialog.alpha = alpha;
    const bool isSmallStep = Utility::MathUtil::Approximately(alpha, dialog.writtenAlpha, ALPHA_APPROXIMATELY_EPS);
    // Steps below about 0.01 aren't written to the table, but the exact alpha is kept, so slow
    // fades still advance. From 0 in steps of 0.004, the third one, 0.012, is written. The target
    // is written however small the last step.
    if (isSmallStep && alpha != dialog.tgtAlpha) return;
    dialog.writtenAlpha = alpha;
    AlphaTable::Instance().UpdateAlpha(dialog.alphaIndex, alpha);
}

// Puts the bubble where the name is, or at the origin when no name is running.
void TopLogo::UpdateDialogHeight() const
{
    if (!dialog.posOffsetNode) return;
    const Ref<HeadTextMesh> name = info.node ? info.node->GetTextMesh(TOPLOGO_INFO_NODE_NAME) : nullptr;
    dialog.posOffsetNode->SetLocalPosition(name && name->running() ? name->transform().localPosition().XY().WithZ()
                                                                   : Vector3::Zero);
}

void TopLogo::UpdateDialog()
{
    if (!dialog.changingAlpha) return;
    // A fade from 0 to 1 in 0.5 s at a fixed step of 0.02 s moves 0.04 per call and takes 25
    // calls. With equal ends the step is 0 and the fade is over at the first call.
    const float step = Time::fixedUnscaledDeltaTime * std::abs(dialog.tgtAlpha - dialog.srcAlpha) / dialog.duration;
    SetDialogAlpha(Mathx::MoveTowards(dialog.alpha, dialog.tgtAlpha, step));
    if (dialog.alpha != dialog.tgtAlpha) return;

    dialog.changingAlpha = false;
    if (dialog.tgtAlpha > 0) return;
    dialog.showing = false;
    RefreshNodeVisible();
}

// ---- The countdown of a farm

void TopLogo::SetHomeFarmStateInfo(std::string_view str, double time)
{
    Format(str, "");  // a broken pattern fails here, not in the manager's frames
    countdown.pattern = str;
    // The server's clock is read once here; from then on the time left shrinks with Time::time.
    countdown.secondsLeft = time - Manager::GameManager::GameTime();
    countdown.isRunning = countdown.secondsLeft > 0;
    countdown.prevTime = Time::time;
    // No real second count equals -1, so the tick below writes the text at once.
    countdown.shownSeconds = -1;
    UpdateHomeFarmTimeTick();
}

void TopLogo::UpdateHomeFarmTimeTick()
{
    if (!countdown.isRunning) return;
    const double passed = Time::time - std::exchange(countdown.prevTime, Time::time);
    countdown.secondsLeft = std::max(countdown.secondsLeft - passed, 0.0);
    // The last tick clears the flag but still goes on, so that the text can reach 00:00:00.
    countdown.isRunning = countdown.secondsLeft > 0;

    const int seconds = Mathx::ToInt(countdown.secondsLeft);
    // The mesh is tested first: while there is none, the second isn't marked as shown, and a mesh
    // that comes later gets its text at the next running tick.
    if (!countdown.text || std::exchange(countdown.shownSeconds, seconds) == seconds) return;
    // 3725 seconds become 1 hour, 62 % 60 = 2 minutes and 5 seconds: 01:02:05.
    countdown.text->SetText(
        Format(countdown.pattern, Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600, seconds / 60 % 60, seconds % 60)));
}

}
