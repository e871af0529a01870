/*
 * Runs a score text from startScore to endScore along a curve, in a coroutine. Play stores the two
 * scores and starts the run, or shows the end score at once when told not to play. A start first
 * ends the previous run, so that two routines don't write the same text. The routine waits for the
 * delay, shows a score whenever the next threshold is reached, and closes with the exact end
 * score.
 */
#include "ui/widgets/labels/ui_score_increase.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ui/widgets/labels/ui_text.h"

namespace Draxen
{

void UIScoreIncrease::Play(bool isPlay, int from, int to)
{
    // `from` and `to` are ignored here; what appears is the endScore already stored.
    if (!isPlay) return StopScoreIncrease();
    startScore = from;
    endScore = to;
    StartScoreIncrease();
}

void UIScoreIncrease::StartScoreIncrease()
{
    EndCount();
    if (!scoreText) scoreText = gameObject().GetComponent<UIText>();
    if (!scoreText) return GameLog::Error("当前节点无UIText组件");
    // With nothing to count or no time for it the end appears at once, without the delay. This
    // also keeps a zero duration out of the division in Count.
    if (startScore == endScore || duration <= 0) return Show(endScore);
    if (CheckCurve() && AppFacade::coroutineManager)
        startIncreaseCoroutine = AppFacade::coroutineManager->BeginCoroutine(Count(), this);
}

void UIScoreIncrease::StopScoreIncrease()
{
    EndCount();
    Show(endScore);
}

void UIScoreIncrease::EndCount()
{
    // The reference is emptied first, so the same run can't be ended twice.
    const RoutineRef count = std::exchange(startIncreaseCoroutine, {});
    if (!count.finished() && AppFacade::coroutineManager) AppFacade::coroutineManager->EndCoroutine(count, this);
}

bool UIScoreIncrease::CheckCurve() const
{
    // Has to come first, as front and back below need existing keys.
    if (scoreCurve.length() < 2) {
        GameLog::Error("AnimationCurve关键帧数量过少");
        return false;
    }
    const CurvePoint &first = scoreCurve.keys().front(), &last = scoreCurve.keys().back();
    // The curve must start at exactly 0 and end at exactly 1, so that the count leaves startScore
    // and reaches endScore without a leap.
    if (first.time == 0 && first.value == 0 && last.time == 1 && last.value == 1) return true;
    GameLog::Error("AnimationCurve首尾关键帧位置不正确，首帧(0,0)，尾帧(1,1)");
    return false;
}

Routine UIScoreIncrease::Count()
{
    Show(startScore);
    if (delayPlayTime > 0) co_await WaitSeconds{delayPlayTime};

    const double increaseStartTime = Time::time;
    // In 64 bits, because -2000000000 to 2000000000 is a distance that no int can hold.
    const int64_t difference = int64_t{endScore} - startScore;
    // 0 to 1000 with 4 jumps gives thresholds at 250, 500 and so on. A step of 0, also from more
    // jumps than points, leaves the threshold at startScore, and the text then follows in each
    // frame.
    const int64_t deltaScorePreJump = jumpCount == 0 ? 0 : difference / jumpCount;
    int64_t nextShowScore = startScore + deltaScorePreJump;
    while (Time::time - increaseStartTime < duration) {
        const double progress = Mathx::Clamp01(scoreCurve.Evaluate((Time::time - increaseStartTime) / duration));
        const int score = Mathx::ToInt(std::nearbyint(progress * static_cast<double>(difference) + startScore));
        if (difference > 0 ? score >= nextShowScore : score <= nextShowScore) {
            // Shows the score reached, not the threshold: a frame that arrives at 263 shows 263.
            Show(score);
            nextShowScore += deltaScorePreJump;
        }
        co_await NextFrame{};
    }
    // The loop ends on time, not on a score, so its last shown value can fall short of the end.
    Show(endScore);
}

void UIScoreIncrease::Show(int score)
{
    if (scoreText) scoreText->SetText(ToText(score));
}

void UIScoreIncrease::Describe(TypeBuilder<UIScoreIncrease>& t)
{
    t.Name("Host.UI.UIScoreIncrease").Base<DZBehaviour>();
    t.Saved<Access::None>("scoreCurve", &UIScoreIncrease::scoreCurve);
    t.Method("Play", &UIScoreIncrease::Play, {Value::Of(0), Value::Of(0)});
    t.Saved("delayPlayTime", &UIScoreIncrease::delayPlayTime);
    t.Saved("duration", &UIScoreIncrease::duration);
    t.Saved("jumpCount", &UIScoreIncrease::jumpCount);
    t.Saved("startScore", &UIScoreIncrease::startScore);
    t.Saved("endScore", &UIScoreIncrease::endScore);
    t.Saved("scoreText", &UIScoreIncrease::scoreText);
    t.Method("SetDuration", &UIScoreIncrease::SetDuration);
}

static const Registered<UIScoreIncrease> registered;

}
