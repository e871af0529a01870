/*
 * Keeps the visible span of seconds and converts between time and pixels for ruler, handle and
 * markers. Awake must run first, as it finds the children and binds the input handlers. Zooming
 * and panning change the span and then rebuild ruler and markers from it, while clicks, drags on
 * the ruler and playback all go through SetCurTime. That method is the one place that tells the
 * scene and the listeners about a new time.
 */
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/text/text.h"
#include "tools/camera_tool/timeline/pointer_handlers.h"
#include "tools/camera_tool/timeline/ruling.h"
#include "tools/camera_tool/timeline/timeline_area_view.h"
#include "tools/child_lookup.h"

namespace Draxen::PCCameraTool
{

namespace
{

constexpr float ScrollSpeed = 0.2f;
constexpr float ShortestView = 1, LatestTime = 100'000;  // seconds; beyond it a float has no tenths
constexpr size_t MostRulings = 21;

float ToTenths(float time)
{
    // Adding a half before cutting off rounds to the nearest tenth: 1.26 becomes 13.1, then 13,
    // then 1.3.
    return std::trunc(time * 10 + 0.5f) / 10;
}

}

void TimelineAreaView::Awake()
{
    timeInfoRect = RequiredChild(transform(), "TopArea/TimeInfo/TimeRulings").rectTransform();
    curTimeHandle = RequiredChild(transform(), "TopArea/TimeInfo/curTimeHandle").rectTransform();
    curTimeText = RequiredChild<Text>(*curTimeHandle, "time");
    rulings = {EquippedChild<Ruling>(*timeInfoRect, "ruling")};

    const auto ruler = EquippedChild<TimeInfoMouseHandler>(transform(), "TopArea/TimeInfo/bg");
    ruler->OnClick = ruler->OnMouseDrag = Call(this, &TimelineAreaView::SetCurTimePos);
    const auto area = EquippedChild<TimelineScrollHandler>(transform(), "Tracks/handleScrollZoom");
    area->OnScrollEvent = Call(this, &TimelineAreaView::OnScrollEvent);
    area->OnDragEvent = Call(this, &TimelineAreaView::OnDragEvent);
    area->OnDoubleClick = Call(this, &TimelineAreaView::OnDoubleClick);
    area->OnClick = Call(this, &TimelineAreaView::OnClickEmpty);
    BindTracks();
}

void TimelineAreaView::SetCutScene(Held<CutScene> scene)
{
    cutScene = std::move(scene);
    // The old selection describes keys of the previous scene, so it goes before the markers are
    // drawn again.
    selectKeyInfos.clear();
    RefreshKeyFrame();
    // Set here as well, because SetCurTime passes the time on only if it changes, which it doesn't
    // when the view already stands at zero.
    if (cutScene) cutScene->curTime = 0;
    SetCurTime(0);
}

void TimelineAreaView::LateUpdate()
{
    if (!cutScene) playFlag = false;
    // Runs on without an upper limit; playback ends through Stop or when the scene is gone.
    if (playFlag) SetCurTime(curTime_ + Time::deltaTime);
}

float TimelineAreaView::width() const
{
    // At least one pixel, because the conversions divide by it.
    return std::max(timeInfoRect->rect().width, 1.0f);
}

float TimelineAreaView::TimeToPos(float time) const
{
    // With 0 to 5 seconds on 500 pixels, 2.04 is rounded to 2.0 and lands at 200.
    return (ToTenths(time) - viewTimeMin) / viewTime() * width();
}

float TimelineAreaView::PosToTime(float position) const
{
    return ToTenths(viewTimeMin + viewTime() * position / width());
}

void TimelineAreaView::SetCurTime(float time)
{
    time = std::max(time, 0.0f);
    curTimeText->SetText(Format("{0:0.0}", time));
    // curTime_ is replaced before the callback, so a listener that asks for the time gets the new
    // one. The time is kept unrounded; otherwise the small steps of playback would be lost.
    if (std::exchange(curTime_, time) != time) {
        if (cutScene) cutScene->curTime = time;
        OnCurTimeChange(time);
    }
    // Done even for an unchanged time, since after a zoom or pan the same time has another
    // position.
    SetCurTimeHandlePos(TimeToPos(time));
}

void TimelineAreaView::SetCurTimeHandlePos(float position)
{
    const bool isOutside = (position < 0 && viewTimeMin > 0) || position > width();
    curTimeHandle->gameObject().SetActive(!isOutside);
    if (!isOutside) curTimeHandle->SetAnchoredPosition({curTime_ > 0 ? position : 0, 0});
}

// ---- the ruler

void TimelineAreaView::RefreshTimeLine()
{
    RefreshTimeInfo();
    RefreshKeyFrame();
}

/// The shortest multiple of a tenth that keeps the ticks more than 50 pixels apart.
float TimelineAreaView::TickStep() const
{
    constexpr int candidateSteps = 500;
    for (int tenths = 1; tenths <= candidateSteps; ++tenths) {
        const float step = static_cast<float>(tenths) * 0.1f;
        // With 5 seconds on 500 pixels a step of 0.5 gives exactly 50 and is refused, so the
        // result is 0.6.
        if (width() / (viewTime() / step) > 50) return step;
    }
    // Longer than the latest time, so that only the tick at the start of the view remains.
    return 1'000'000;
}

void TimelineAreaView::RefreshTimeInfo()
{
    for (const Ref<Ruling>& ruling : rulings) ruling->Hide();
    const float step = TickStep();
    size_t shown = 0;
    for (float time = viewTimeMin; time <= viewTimeMax && shown < MostRulings; time += step) {
        Ruling& ruling = GetRuling(shown);
        ruling.SetTime(time == std::trunc(time) ? ToText(time) : Format("{0:0.0}", time), {TimeToPos(time), 0}, width());
        // A tick that hid itself isn't counted, and the next time reuses it. This happens at the
        // left edge: a view starting at 1.04 rounds its first tick to 1.0, which lies before the
        // view.
        if (ruling.gameObject().activeSelf()) ++shown;
    }
    SetCurTime(curTime_);
}

Ruling& TimelineAreaView::GetRuling(size_t index)
{
    // The index may be at most one past the last tick, which holds because the caller raises it by
    // one at a time.
    if (index == rulings.size()) rulings.push_back(AddCopy(rulings.front()->gameObject(), *timeInfoRect).GetComponent<Ruling>());
    return *rulings[index];
}

// ---- zoom and pan

void TimelineAreaView::OnScrollEvent(PointerEvent& event, float position)
{
    const float notches = event.scrollDelta.y;
    const float shift = PosToTime(position) - PosToTime(position + notches);
    // One notch up on a view of 10 to 20 seconds and 500 pixels gives -0.2, so the view shrinks to
    // 10.2 to 19.8, apart from the shift.
    const float growth = viewTime() * (ScrollSpeed * -notches * 50) / width();  // on each side
    // A view that starts at zero stays there and only its right end moves. The upper limit leaves
    // room for the shortest view, which keeps the bounds of the clamp below in order.
    const float start = viewTimeMin == 0 ? 0 : std::min(viewTimeMin - growth + shift, LatestTime - ShortestView);
    viewTimeMax = Mathx::Clamp(viewTimeMax + growth + shift, start + ShortestView, LatestTime);
    viewTimeMin = std::max(start, 0.0f);
    RefreshTimeLine();
}

void TimelineAreaView::OnDragEvent(PointerEvent& event, float)
{
    // Dragging to the right shows earlier times: 50 of 500 pixels move a view of 10 to 20 seconds
    // to 9 to 19.
    const float shift = std::min(viewTime() * -event.delta.x / width(), LatestTime - viewTimeMax);
    viewTimeMin = std::max(viewTimeMin + shift, 0.0f);
    viewTimeMax = std::max(viewTimeMax + shift, viewTimeMin + ShortestView);
    RefreshTimeLine();
}

void TimelineAreaView::Describe(TypeBuilder<TimelineAreaView>& t)
{
    t.Name("Draxen.PCCameraTool.TimelineAreaView").Base<Component>();
}

static const Registered<TimelineAreaView> registered;

}
