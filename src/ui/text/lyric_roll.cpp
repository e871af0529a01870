/*
 * Moves through the lines of a song and has lyric items show and highlight them, as a scrolling
 * page or as a single line. Two things run side by side: FixedUpdate advances `curTime`, while the
 * FollowLines routine waits from line to line, calling Prepare when a line is next and Sing when
 * it begins. SetLyricPage loads the lines and stops the playing; SetCurTime jumps to a time and
 * starts or stops both.
 */
#include "ui/text/lyric_roll.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/controls/scroll_view.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_util.h"

namespace Draxen
{

void LyricRoll::OnEnable()
{
    if (!isPlaying) return;
    curTime += Time::time - hiddenSince;
    StartPlaying();  // hiding has stopped the routine
}

void LyricRoll::OnDisable()
{
    hiddenSince = Time::time;
}

void LyricRoll::FixedUpdate()
{
    if (isPlaying) curTime += Time::fixedDeltaTime;
}

void LyricRoll::StartPlaying()
{
    isPlaying = true;
    hiddenSince = Time::time;  // it may be told to play while it is hidden
    StopAllRoutines();
    StartRoutine(FollowLines());
}

void LyricRoll::StopClock()
{
    isPlaying = false;
    StopAllRoutines();
}

size_t LyricRoll::FocusIndex() const
{
    // With ends at 4, 8 and 12 a time of 8 gives index 2, as a line that ends now has ended; 20
    // gives 2 as well. Without lines the result is 0, which is no valid index.
    size_t index = 0;
    while (index + 1 < lines.size() && lines[index].endTime <= curTime) ++index;
    return index;
}

Routine LyricRoll::FollowLines()
{
    // A line from 10 to 14 met at 8 is prepared at once, sung after 2 seconds and left after 4
    // more; met at 12 it is sung at once and left after 2. The lines must not change while this
    // waits, so SetLyricPage stops it first.
    for (size_t i = 0; i < lines.size(); ++i) {
        if (lines[i].endTime <= curTime) continue;
        Prepare(i);
        if (lines[i].startTime > curTime) co_await WaitSeconds{lines[i].startTime - curTime};
        Sing(i);
        co_await WaitSeconds{lines[i].endTime - curTime};  // it may have begun late
    }
}

void LyricRollPage::SetLyricPage(const LuaTable& lyrics, float originalTime)
{
    StopPlaying();
    lines.clear();
    items.clear();
    lineFocus = nullptr;
    curTime = originalTime;
    if (!lineItem) return GameLog::Error("no valid lineItem");
    lineItem->transform().SetParent(&transform(), false);  // its copies would keep the size 0 of a folded panel
    lineItem->SetActive(false);
    ScrollView->movementType = MovementType::Unrestricted;
    // The template was moved away above, so it survives even if it lay in the content.
    Utility::UIUtil::DestroyChildren(ScrollView->content.Get());

    std::vector<LyricLine> loaded = LyricLine::ReadAll(lyrics);
    for (const LyricLine& line : loaded) {
        const Ref<GameObject> row = AppFacade::uiManager->InstantiateItem(*lineItem, ScrollView->content.Get());
        row->SetActive(true);
        items.emplace_back(row->GetComponent<LyricRollItem>())->SetLyricInfo(line);
    }
    // Set once the rows exist, as the other methods use a line's index for `items` too, and before
    // ScrollTo, which divides by the number of lines.
    lines = std::move(loaded);
    if (!lines.empty()) ScrollTo(FocusIndex());
}

void LyricRollPage::SetCurTime(float time, bool play)
{
    curTime = time;
    lineFocus = nullptr;
    if (!lines.empty()) {
        const size_t focus = FocusIndex();
        for (size_t i = 0; i < items.size(); ++i) items[i]->StopPlaying(i != focus);
        items[focus]->SetTargetLyricOffset(curTime);
        ScrollTo(focus);
    }
    play ? StartPlaying() : StopPlaying();
}

void LyricRollPage::StopPlaying()
{
    // The item highlights with a routine and a tween of its own, which StopClock doesn't reach.
    // Its mask stays as wide as it is.
    if (lineFocus) lineFocus->StopPlaying(false);
    StopClock();
}

void LyricRollPage::Prepare(size_t index)
{
    lineFocus = items[index];
    ScrollTo(index);
}

void LyricRollPage::Sing(size_t index)
{
    for (size_t i = 0; i < items.size(); ++i) items[i]->StopPlaying(i != index);
    items[index]->StartPlaying(curTime);
}

void LyricRollPage::ScrollTo(size_t index)
{
    RectTransform& content = *ScrollView->content;
    CanvasUpdates::RebuildNow(content);  // its rows may be new
    ScrollView->StopMovement();          // a fling would carry it on
    // This counts on rows of equal height: with 10 lines in 1000 and a view of 300, index 4 ends
    // at 500 and scrolls to 350, while index 0 is held at 0. The last scrolls to 850, past the
    // content's end, which the unrestricted movement allows.
    const float bottom = content.rect().height * static_cast<float>(index + 1) / static_cast<float>(lines.size());
    content.SetAnchoredPosition({content.sizeDelta().x, std::max(0.0f, bottom - ScrollView->viewRect().rect().height / 2)});
}

void LyricRollSingleLine::SetLyricPage(const LuaTable& lyrics, float originalTime)
{
    StopPlaying();
    curTime = originalTime;
    lines = LyricLine::ReadAll(lyrics);
    if (!lines.empty()) Prepare(FocusIndex());
}

void LyricRollSingleLine::SetCurTime(float time, bool play)
{
    curTime = time;
    if (play) return StartPlaying();
    StopPlaying();
    if (lines.empty()) return;
    lineItem->SetLyricInfo(lines[FocusIndex()]);
    lineItem->SetTargetLyricOffset(curTime);  // nothing is delayed while it is hidden
    // The mask is a share of the laid out width, so it is set again a frame later, after the
    // layout.
    lineItem->StartDelaySetLyricOffset(curTime);
}

void LyricRollSingleLine::StopPlaying()
{
    if (lineItem) lineItem->StopPlaying(false);
    StopClock();
}

void LyricRollSingleLine::Prepare(size_t index)
{
    // The old highlight reads the item's line as it runs, so it has to end before the line is
    // replaced.
    lineItem->StopPlaying(false);
    lineItem->SetLyricInfo(lines[index]);
    lineItem->SetTargetLyricOffset(curTime);
}

void LyricRollPage::Describe(TypeBuilder<LyricRollPage>& t)
{
    t.Name("LyricRollPage").Base<Component>();
    t.Saved<Access::None>("ScrollView", &LyricRollPage::ScrollView);
    t.Saved<Access::None>("lineItem", &LyricRollPage::lineItem);
    t.Method("SetLyricPage", &LyricRollPage::SetLyricPage);
    t.Method("SetCurTime", &LyricRollPage::SetCurTime);
    t.Method("StopPlaying", &LyricRollPage::StopPlaying);
}

void LyricRollSingleLine::Describe(TypeBuilder<LyricRollSingleLine>& t)
{
    t.Name("LyricRollSingleLine").Base<Component>();
    t.Saved<Access::None>("lineItem", &LyricRollSingleLine::lineItem);
    t.Method("SetLyricPage", &LyricRollSingleLine::SetLyricPage);
    t.Method("SetCurTime", &LyricRollSingleLine::SetCurTime);
    t.Method("StopPlaying", &LyricRollSingleLine::StopPlaying);
}

static const Registered<LyricRollPage, LyricRollSingleLine> registered;

}
