/*
 * Shows one key as a marker that can be clicked and dragged, and reports each gesture to its owner
 * through callbacks. SetInfo must come first, because it gives the marker its key and the track
 * against which positions are measured. A drag moves only the marker; its key info stays
 * unchanged, so the owner can still find the key by it when the drag ends.
 */
#include "tools/camera_tool/timeline/key_frame.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/button.h"
#include "host/ui/events/pointer_event.h"
#include "tools/camera_tool/timeline/pointer_handlers.h"

namespace Draxen::PCCameraTool
{

void KeyFrame::Awake()
{
    if (button) button->onClick.Add(this, &KeyFrame::OnBtnClick);
}

void KeyFrame::SetInfo(const KeyInfo& key, float posX, RectTransform& track)
{
    Show();
    info = key;
    rectTransform().SetAnchoredPosition({posX, 0});
    viewRect = &track;
}

void KeyFrame::SetSelectState(bool select)
{
    if (selectGo) selectGo->SetActive(select);
}

void KeyFrame::Show()
{
    gameObject().SetActive(true);
}

void KeyFrame::Hide()
{
    gameObject().SetActive(false);
}

float KeyFrame::GetCurPos() const
{
    return rectTransform().anchoredPosition().x;
}

void KeyFrame::SetPos(float posX)
{
    rectTransform().SetAnchoredPosition({posX, 0});
    // Both edges count as inside. A hidden marker keeps its position, so it can come back when a
    // later move brings it inside again.
    gameObject().SetActive(posX >= 0 && posX <= viewRect->rect().width);
}

float KeyFrame::GetCurTimePos(const PointerEvent& event) const
{
    // PointerX counts from the pivot, so the range from 0 to the width fits only a track whose
    // pivot is on its left edge.
    return Mathx::Clamp(PointerX(*viewRect, event), 0, viewRect->rect().width);
}

void KeyFrame::OnBtnClick()
{
    if (isDragged) return;
    SetSelectState(true);
    OnClick(*this);  // may take the highlight back
}

void KeyFrame::OnPointerClick(PointerEvent& event)
{
    if (event.button == PointerButton::Left && event.clickCount == 2 && !isDragged) OnDoubleClick(*this);
}

void KeyFrame::OnBeginDrag(PointerEvent& event)
{
    isDragged = true;
    // Recorded before the callback and before the first move, so that GetDragDiff counts from
    // where the key was: from 100 to 130 gives 30.
    RecordStartDragPosX();
    OnDragBegin(*this, GetCurTimePos(event));
}

void KeyFrame::OnDrag(PointerEvent& event)
{
    const float position = GetCurTimePos(event);
    // The marker moves before the owner is told, since the owner reads GetDragDiff to move others
    // along.
    SetPos(position);
    OnDraging(*this, position);
}

void KeyFrame::OnEndDrag(PointerEvent& event)
{
    isDragged = false;
    if (IsActive()) return OnDragEnd(*this, GetCurTimePos(event));
    event.dragged = nullptr;  // a rebuild of the tracks has taken the marker away, and may show another key by it
}

void KeyFrame::Describe(TypeBuilder<KeyFrame>& t)
{
    t.Name("Draxen.PCCameraTool.KeyFrame").Base<UiComponent>();
    t.Saved<Access::None>("button", &KeyFrame::button);
    t.Saved<Access::None>("selectGo", &KeyFrame::selectGo);
}

static const Registered<KeyFrame> registered;

}
