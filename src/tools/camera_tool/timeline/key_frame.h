#pragma once

#include "host/object/callback.h"
#include "host/ui/events/event_handlers.h"
#include "host/ui/ui_component.h"
#include "tools/camera_tool/cut_scene.h"

namespace Draxen::PCCameraTool
{

/// The marker of one key on a track of the timeline. Positions count from the track's left edge.
class KeyFrame : public UiComponent, public IPointerClick, public IBeginDrag, public IDrag, public IEndDrag
{
public:
    Ref<Button> button;
    Ref<GameObject> selectGo;  // the highlight
    Callback<void(KeyFrame&)> OnClick, OnDoubleClick;
    Callback<void(KeyFrame&, float)> OnDragBegin, OnDraging, OnDragEnd;

    const KeyInfo& Info() const { return info; }
    void SetInfo(const KeyInfo& key, float posX, RectTransform& track);  // shows it
    void SetSelectState(bool select);
    void Show(), Hide();

    float GetCurPos() const;
    void SetPos(float posX);  // it hides outside its track
    void RecordStartDragPosX() { startPosX = GetCurPos(); }
    void ResetStartDragPosX() { startPosX = 0; }
    float GetDragDiff() const { return GetCurPos() - startPosX; }
    void SetDragPosByDiff(float diffPosX) { SetPos(startPosX + diffPosX); }

    void OnPointerClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

    static void Describe(TypeBuilder<KeyFrame>& t);

protected:
    void Awake() override;

private:
    void OnBtnClick();
    float GetCurTimePos(const PointerEvent& event) const;

    KeyInfo info;
    Ref<RectTransform> viewRect;  // its track
    float startPosX = 0;
    bool isDragged = false;  // letting go then is no click
};

}
