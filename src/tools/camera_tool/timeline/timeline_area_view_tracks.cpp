/*
 * Draws the scene's keys as markers and turns gestures on them into changes of the scene. The
 * markers form a pool that RefreshKeyFrame hands out afresh, so a marker stands for a key only
 * until the next refresh, and the selection is therefore kept as key data. Edits change the scene
 * first and then refresh, which also puts back markers whose move was refused.
 */
#include "host/device/device_input.h"
#include "host/device/screen_keyboard.h"
#include "host/render/camera.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/rect_math.h"
#include "tools/camera_tool/controls.h"
#include "tools/camera_tool/timeline/key_frame.h"
#include "tools/camera_tool/timeline/pointer_handlers.h"
#include "tools/camera_tool/timeline/timeline_area_view.h"
#include "tools/child_lookup.h"

namespace Draxen::PCCameraTool
{

// Keys in view beyond this number get no marker, though they stay in the scene.
static constexpr size_t MostMarkers = 51;

void TimelineAreaView::BindTracks()
{
    // The order must be that of EKeyFramType: the type serves as index when drawing, and the index
    // is cast back to a type on a double click.
    static constexpr std::string_view paths[] = {"Tracks/PosTrack/KeyFrames", "Tracks/QuatTrack/KeyFrames",
                                                 "Tracks/FovTrack/KeyFrames", "Tracks/DofTrack/KeyFrames"};
    for (size_t i = 0; i < tracks.size(); ++i) tracks[i] = RequiredChild(transform(), paths[i]).rectTransform();
    // The marker from the layout is both the first one in use and the template for the copies.
    Adopt(RequiredChild<KeyFrame>(*tracks.front(), "Key"));
}

void TimelineAreaView::Adopt(const Ref<KeyFrame>& marker)
{
    marker->OnClick = Call(this, &TimelineAreaView::OnKeyFrameClick);
    marker->OnDoubleClick = Call(this, &TimelineAreaView::KeyFrameDoubleClick);
    marker->OnDragBegin = Call(this, &TimelineAreaView::OnDragBegin);
    marker->OnDraging = Call(this, &TimelineAreaView::OnDraging);
    marker->OnDragEnd = Call(this, &TimelineAreaView::OnDragEnd);
    keyFrames.push_back(marker);
}

KeyFrame& TimelineAreaView::GetKeyFrame(size_t index)
{
    // New markers go through Adopt like the template, or their gestures would reach nobody.
    if (index == keyFrames.size()) Adopt(AddCopy(keyFrames.front()->gameObject(), *tracks.front()).GetComponent<KeyFrame>());
    return *keyFrames[index];
}

void TimelineAreaView::RefreshKeyFrame()
{
    for (const Ref<KeyFrame>& marker : keyFrames) marker->Hide();
    // Reset before the early return, so that without a scene no hidden marker counts as shown.
    shownCount = 0;
    if (!cutScene) return;
    for (const KeyInfo& key : cutScene->GetKeyFramInRange(viewTimeMin, viewTimeMax)) {
        if (shownCount == MostMarkers) break;
        RectTransform& track = *tracks[static_cast<size_t>(key.keyFramType)];
        KeyFrame& marker = GetKeyFrame(shownCount++);
        // A reused marker may last have stood on another track.
        marker.transform().SetParent(&track, false);
        marker.transform().SetLocalScale(Vector3::One * 0.5f);
        marker.SetInfo(key, TimeToPos(key.time), track);
    }
    ShowSelection();
}

// ---- the selection

bool TimelineAreaView::IsSelectKeyInfo(const KeyInfo& key) const
{
    return std::ranges::any_of(selectKeyInfos, [&](const KeyInfo& selected) { return selected.Matches(key); });
}

void TimelineAreaView::ShowSelection()
{
    for (const Ref<KeyFrame>& marker : shownKeyFrames()) marker->SetSelectState(IsSelectKeyInfo(marker->Info()));
}

void TimelineAreaView::OnKeyFrameClick(KeyFrame& marker)
{
    // A copy, because Info returns a reference into the marker and SetCurTime runs a callback that
    // could change it.
    const KeyInfo key = marker.Info();
    SetCurTime(key.time);
    // Clicking a selected key takes just that key out, with or without Control. An unselected key
    // joins the others under Control and replaces them otherwise.
    const bool wasSelected = std::erase_if(selectKeyInfos, [&](const KeyInfo& selected) { return selected.Matches(key); }) > 0;
    if (!wasSelected) {
        if (!IsControlHeld()) selectKeyInfos.clear();
        selectKeyInfos.push_back(key);
    }
    // Has the last word over the highlight that the marker gave itself on the click.
    ShowSelection();
}

void TimelineAreaView::OnClickEmpty()
{
    selectKeyInfos.clear();
    ShowSelection();
}

// ---- adding and deleting

void TimelineAreaView::OnDoubleClick(PointerEvent& event)
{
    for (size_t i = 0; i < tracks.size(); ++i) {
        // The first track that contains the pointer takes the new key; a double click outside the
        // tracks adds nothing.
        if (!RectMath::Contains(*tracks[i], event.position, event.pressCamera().Get())) continue;
        OnAddKey(PosToTime(PointerX(*tracks[i], event)), static_cast<EKeyFramType>(i));
        return RefreshKeyFrame();
    }
}

void TimelineAreaView::Update()
{
    if (!cutScene || selectKeyInfos.empty() || !DeviceInput::keyDown(KeyCode::Delete) || ScreenKeyboard::isVisible) return;
    // The selection is emptied as it is read, so no deleted key remains selected.
    for (const KeyInfo& key : std::exchange(selectKeyInfos, {})) cutScene->RemoveKey(key.time, key.keyFramType);
    RefreshKeyFrame();
}

// ---- dragging

void TimelineAreaView::OnDragBegin(KeyFrame& marker, float)
{
    dragKeyFrames.clear();
    if (!IsControlHeld()) return;
    for (const Ref<KeyFrame>& other : shownKeyFrames()) {
        // Only selected markers in view go along. The dragged one moves by itself and needn't be
        // selected.
        if (other.Get() == &marker || !IsSelectKeyInfo(other->Info())) continue;
        other->RecordStartDragPosX();
        dragKeyFrames.push_back(other);
    }
}

void TimelineAreaView::OnDraging(KeyFrame& marker, float)
{
    if (!IsControlHeld()) return;
    // Each keeps its distance to the dragged marker: if that goes from 100 to 130, one that began
    // at 200 goes to 230.
    for (const Ref<KeyFrame>& other : dragKeyFrames) other->SetDragPosByDiff(marker.GetDragDiff());
}

void TimelineAreaView::OnDragEnd(KeyFrame& marker, float position)
{
    if (!cutScene) return;
    const float time = PosToTime(position);
    // The moves are collected while the markers still carry their old keys; the refresh at the end
    // may give them others.
    std::vector<CutScene::KeyMove> moves{{marker.Info(), time}};
    for (const Ref<KeyFrame>& other : std::exchange(dragKeyFrames, {})) {
        // If Control was let go, the others are left out and the refresh returns them to their old
        // places. A companion may have been pushed past the left edge, hence the lower limit of
        // zero.
        if (IsControlHeld()) moves.push_back({other->Info(), std::max(PosToTime(other->GetCurPos()), 0.0f)});
        other->ResetStartDragPosX();
    }
    MoveKeys(moves);
    // After the move, so that listeners to the time find the keys already in their new places.
    SetCurTime(time);
    RefreshKeyFrame();
}

/// The selection follows its keys.
void TimelineAreaView::MoveKeys(const std::vector<CutScene::KeyMove>& moves)
{
    // On failure the scene's keys are taken as unmoved, and the selection must go on naming the
    // old times.
    if (!cutScene->MoveKeys(moves)) return;
    for (KeyInfo& selected : selectKeyInfos) {
        // One lookup per selected key, by its old time. If keys at 1 and 2 move to 2 and 3, the
        // first becomes 2 and isn't carried on to 3.
        const auto moved = std::ranges::find_if(moves, [&](const auto& move) { return move.key.Matches(selected); });
        if (moved != moves.end()) selected.time = moved->newTime;
    }
}

}
