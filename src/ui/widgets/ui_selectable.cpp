/*
 * Switches three lists of objects with one on/off value: bright objects and content follow it,
 * dark objects get the opposite.
 */
#include "ui/widgets/ui_selectable.h"

#include "host/object/describe.h"

namespace Draxen
{

// By index: what wakes up may change the list.
static void SetAllActive(const std::vector<Ref<GameObject>>& objects, bool active)
{
    for (size_t i = 0; i < objects.size(); ++i) {
        // The local reference stays valid if a callback changes the list. Skipping objects already
        // in the wanted state spares them a repeated SetActive.
        if (const Ref<GameObject> object = objects[i]; object && object->activeSelf() != active) object->SetActive(active);
    }
}

void UISelectable::NotifyObject(bool value)
{
    SetAllActive(brightObject, value);
    SetAllActive(darkObject, !value);
    // Runs last, so an object listed in both darkObject and content ends up as content wants it.
    SetAllActive(content, value);
}

void UISelectable::Describe(TypeBuilder<UISelectable>& t)
{
    t.Name("Host.UI.UISelectable").Base<Selectable>();
    t.Saved("brightObject", &UISelectable::brightObject);
    t.Saved("darkObject", &UISelectable::darkObject);
    t.Saved("content", &UISelectable::content);
    t.Method("NotifyObject", &UISelectable::NotifyObject);
    t.Method("InitContent", &UISelectable::InitContent);
    t.Method("SetContent", &UISelectable::SetContent);
    t.Method("SetBrightObject", &UISelectable::SetBrightObject);
}

static const Registered<UISelectable> registered;

}
