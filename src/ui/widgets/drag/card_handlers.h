#pragma once

#include "ui/widgets/drag/drag_helpers.h"
#include "ui/widgets/ui_button.h"

#include <map>

namespace Draxen
{

/// The pointers that are pressed on cards, blocks and boards, by their ids.
class CardGameTouchManager
{
public:
    static void AddEventData(PointerEvent& event) { pointId2EventData[event.pointerId] = &event; }
    static void RemoveEventData(int pointerId) { pointId2EventData.erase(pointerId); }
    static Ref<PointerEvent> GetEventData(int pointerId);

private:
    inline static std::map<int, Ref<PointerEvent>> pointId2EventData;
};

/// Reports press and release by pointer id, in place of the button's own reactions.
class UICheckerboardHandler : public UIButton
{
public:
    Callback<void(int)> actionPressWithPointId, actionReleaseWithPointId;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent&) override {}
    void OnPointerExit(PointerEvent&) override {}
    void OnClear() override;

    static void Describe(TypeBuilder<UICheckerboardHandler>& t);
};

/// Also reports enter and exit.
class UICardBlockHandler : public UICheckerboardHandler
{
public:
    Callback<void(int)> actionEnterWithPointId, actionExitWithPointId;

    void OnPointerEnter(PointerEvent& event) override { actionEnterWithPointId(event.pointerId); }
    void OnPointerExit(PointerEvent& event) override { actionExitWithPointId(event.pointerId); }
    void OnClear() override;

    static void Describe(TypeBuilder<UICardBlockHandler>& t);
};

/// A button that also reports by pointer id, and once for each press that the pointer has moved away.
class UICardHandler : public UIButton
{
public:
    float moveTriggerDis = 100;  // pixels
    Callback<void(int)> actionPressWithPointId, actionReleaseWithPointId, actionEnterWithPointId, actionExitWithPointId,
        actionMoveWithPointId;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnClear() override;

    static void Describe(TypeBuilder<UICardHandler>& t);

protected:
    void Update() override;

private:
    std::map<int, Ref<PointerEvent>> presses;  // that haven't moved away yet
};

/// A card in a vertical list, which the player drags sideways onto a target area.
class UICardEditHandler : public UIButton, public IBeginDrag, public IDrag, public IEndDrag, public SurroundingLists
{
public:
    Callback<void()> actionDragStart;
    Callback<void()> actionDragEnd;  // only inside the target area

    UICardEditHandler() : SurroundingLists(this) {}
    void InitCardEditHandler(RectTransform* panel, Transform* shown, RectTransform* origin, RectTransform* target);
    void SetScrollRect(ScrollBase* list) { scrollRect = list; }
    void SetLoopScrollRect(ScrollBase* list) { loopScrollRect = list; }
    void SetEnableDrag(bool enable) { enableDrag = enable; }
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnClear() override;

    static void Describe(TypeBuilder<UICardEditHandler>& t);

private:
    void PlaceAgent(const PointerEvent& event);

    Ref<RectTransform> panelTrans, originRectTransform, targetRectTransform;
    Ref<Transform> agent;  // shown under the finger
    double horizontalAngle = 45;
    bool enableDrag = false, isDragging = false, isHorizontal = false;
};

}
