#pragma once

#include "host/ui/events/pointer_event.h"
#include "ui/framework/i_clear.h"
#include "ui/widgets/ui_selectable.h"

namespace Draxen
{

class UITabGroup;
class UIText;
namespace GUIs
{
class UIPlayEffect;
}

/// One tab of a `UITabGroup`.
class UITab : public UISelectable, public IPointerClick, public IClear
{
public:
    Callback<void()> actionClick;          // the tab was turned on
    Callback<void()> actionDeselectClick;  // a click turned it off
    Callback<void()> actionSelectedClick;  // the tab was on already
    Callback<void()> actionLongPress, actionRelease, actionClickFailed;
    Callback<bool()> actionClickValid;  // false refuses the click
    Callback<void(bool)> onValueChange;
    double longPressTime = 1;       // real seconds
    bool isCanNotifyObject = true;  // without it the state never changes
    Ref<UITabGroup> group;
    std::vector<Ref<UIText>> texts;
    Held<PointerEvent> eventData;  // of the last press or release

    bool isOn() const { return isOn_; }
    void Set(bool value) { SetIsOn(value, true); }
    void SetIsOn(bool value, bool invoke);
    void SetGroup(UITabGroup* newGroup);
    void RegisterTabGroup();
    void UnRegisterTabGroup();
    void PlayEffect();
    void SetText(std::string_view text);
    void OnClear() override;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;

    static void Describe(TypeBuilder<UITab>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { OnClear(); }

private:
    Routine TrackLongPress();

    bool isOn_ = false;
    bool isLongPress = false;  // the press may still become one
    Ref<GUIs::UIPlayEffect> uiEffect;
};

}
