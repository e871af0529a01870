/*
 * Declares a switch and the group that ties several together. The two are friends: a toggle enters
 * itself in the group's list, and the group switches toggles through their private Set().
 */
#pragma once

#include "host/ui/controls/selectable.h"

namespace host
{

class ToggleGroup;

/// A switch.
class Toggle : public Selectable, public IPointerClick, public ISubmit
{
public:
    Ref<Graphic> graphic;  // seen while it is on
    Event<bool> onValueChanged;

    // Changes go through Set(), so a toggle in an active group may refuse to go off.
    bool isOn() const { return isOn_; }
    void SetIsOn(bool on) { Set(on, true); }
    void SetIsOnWithoutNotify(bool on) { Set(on, false); }
    Ref<ToggleGroup> group() const { return group_; }
    void SetGroup(ToggleGroup* group);

    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit(PointerEvent& event) override;
    static void Describe(TypeBuilder<Toggle>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class ToggleGroup;

    void Set(bool on, bool notify);
    void Flip();
    void ShowMark(bool atOnce);

    bool isOn_ = false;
    Ref<ToggleGroup> group_;
};

/// Lets at most one of its toggles be on.
class ToggleGroup : public UiComponent
{
public:
    // While false, the last toggle that is on can't be switched off by itself, though a group may
    // start with none on.
    bool allowSwitchOff = false;  // none may be on

    bool AnyOn() const;
    Ref<Toggle> active() const;
    void SetAllOff();

    static void Describe(TypeBuilder<ToggleGroup>& t);

private:
    friend class Toggle;

    void TurnOthersOff(const Toggle& on, bool notify);

    // Holds the enabled toggles in the order in which they joined, so active() finds the earliest
    // that is on.
    std::vector<Ref<Toggle>> toggles;
};

}
