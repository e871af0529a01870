/*
 * Lets scripts fill a dropdown, choose its value with a forced refresh or notification, and hear
 * when the blocker comes and goes. The choosing and the blocker itself are left to the base class,
 * around which these methods add their steps.
 */
#include "ui/widgets/ui_dropdown.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/image.h"

namespace Draxen
{

void UIDropdown::AddOptionByStringAndSprite(std::string_view text, Ref<Sprite> sprite)
{
    options.push_back({std::string(text), sprite});
    RefreshShown();
}

// Refreshes even when the index stays the same, so an option that was replaced under it gets
// shown.
void UIDropdown::ForceSetValue(int index)
{
    SetValue(index);
    RefreshShown();
}

void UIDropdown::SetDefaultTab(int index)
{
    // With value 2, asking for 0 leaves everything to `SetValue`, while asking for 2 refreshes and
    // raises the event by hand.
    if (value() != index) return SetValue(index);
    RefreshShown();
    onValueChanged.Raise(index);
}

// Drops the listeners only; the options stay.
void UIDropdown::OnClear()
{
    onCreateBlocker = onDestroyBlocker = nullptr;
    onValueChanged.Clear();
}

Ref<GameObject> UIDropdown::CreateBlocker(Canvas& rootCanvas)
{
    const Ref<GameObject> object = Dropdown::CreateBlocker(rootCanvas);
    if (const Ref<Image> image = object->GetComponent<Image>()) image->raycastTarget = true;
    onCreateBlocker();
    return object;
}

void UIDropdown::DestroyBlocker(GameObject* object)
{
    // The callback comes after the base class has dealt with the blocker.
    Dropdown::DestroyBlocker(object);
    onDestroyBlocker();
}

void UIDropdown::Describe(TypeBuilder<UIDropdown>& t)
{
    t.Name("Host.UI.UIDropdown").Base<Dropdown>();
    t.Saved("defaultImage", &UIDropdown::defaultImage);
    t.Field("onCreateBlocker", &UIDropdown::onCreateBlocker);
    t.Field("onDestroyBlocker", &UIDropdown::onDestroyBlocker);
    t.Method("AddOptionByString", &UIDropdown::AddOptionByString);
    t.Method("AddOption", &UIDropdown::AddOption);
    t.Method("AddOptionByStringAndSprite", &UIDropdown::AddOptionByStringAndSprite);
    t.Method("ClearOption", &UIDropdown::ClearOption);
    t.Method("GetOptionCount", &UIDropdown::GetOptionCount);
    t.Method("ForceSetValue", &UIDropdown::ForceSetValue);
    t.Method("SetDefaultTab", &UIDropdown::SetDefaultTab);
    t.Method("OnClear", &UIDropdown::OnClear);
}

static const Registered<UIDropdown> registered;

}
