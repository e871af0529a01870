/*
 * Makes the tabs of a group exclude each other: the one turned on is recorded in seleted and the
 * others are set off. Control runs both ways, since UITab::SetIsOn calls in here and the group
 * calls Set on the tabs. Their callbacks may remove tabs or choose another one, so seleted is
 * checked again after such calls.
 */
#include "ui/widgets/ui_tab_group.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "ui/widgets/ui_tab.h"

namespace Draxen
{

bool UITabGroup::Has(UITab& tab) const
{
    return std::find(tabList.begin(), tabList.end(), Ref<UITab>(&tab)) != tabList.end();
}

void UITabGroup::InitTabs()
{
    // The searches below use the tabs without a null check.
    std::erase_if(tabList, [](const Ref<UITab>& tab) { return !tab; });
    if (!tabList.empty()) seleted = nullptr;  // else they are hidden, and the choice waits for them
    const auto found = std::ranges::find_if(tabList, [](const Ref<UITab>& tab) { return tab->isOn(); });
    if (found != tabList.end()) {
        const Ref<UITab> tab = *found;
        // Called directly because Set(true) on a tab that is already on would fire
        // actionSelectedClick instead.
        tab->actionClick();
        if (tab && !seleted) NotifyUITabOn(*tab);  // else the callback has chosen another
        if (tab && tab->isOn()) tab->NotifyObject(true);
    } else if (!allowSwitchOff && !tabList.empty()) {
        // Reached only if no tab is on; with allowSwitchOff the group may start with none.
        seleted = tabList.front();
        seleted->Set(true);
    }
}

void UITabGroup::RegisterTab(UITab& tab)
{
    // A tab saved in tabList registers again when it is enabled and must not be listed twice.
    if (Has(tab)) return;
    tabList.emplace_back(&tab);
    const Ref<UITab> selected = seleted;
    // Nothing to settle unless both the newcomer and the recorded choice are on and the choice is
    // listed.
    if (!tab.isOn() || !selected || !selected->isOn() || !Has(*selected)) return;
    NotifyUITabOn(*selected);  // the choice may have been made while one of them was hidden
    if (selected && selected->isOn()) selected->NotifyObject(true);
}

void UITabGroup::UnRegisterTab(UITab& tab)
{
    std::erase(tabList, Ref<UITab>(&tab));
}

void UITabGroup::NotifyUITabOn(UITab& tab)
{
    if (!Has(tab)) return GameLog::DevError("Tab is not part of UITabGroup! " + tab.name());
    seleted = &tab;
    for (const Ref<UITab>& other : std::vector(tabList)) {  // callbacks may remove tabs
        if (seleted.Get() != &tab) return;                  // and choose another
        // Tabs that are off already get this too and hide their objects again, so the callers show
        // the chosen tab's objects afterwards.
        if (other && other.Get() != &tab) other->Set(false);
    }
}

void UITabGroup::NotifyUITabOff(UITab& tab)
{
    if (seleted.Get() == &tab) seleted = nullptr;
}

void UITabGroup::DeleteSubTab(UITab& tab)
{
    // Taken first, because the callbacks run below might destroy the tab.
    const Ref<GameObject> object = &tab.gameObject();
    // Off the list before InitTabs runs, which could otherwise choose this tab again.
    UnRegisterTab(tab);
    if (seleted.Get() == &tab) {
        seleted = nullptr;
        tab.Set(false);  // its page doesn't go with it
        // Finds a successor: a tab that is on, else the first one unless allowSwitchOff permits
        // none.
        InitTabs();
    }
    DestroyLater(object.Get());
}

void UITabGroup::SetAllTabOff()
{
    if (allowSwitchOff && seleted) seleted->Set(false);
}

void UITabGroup::Start()
{
    if (initAtStart) InitTabs();
}

void UITabGroup::Describe(TypeBuilder<UITabGroup>& t)
{
    t.Name("Host.UI.UITabGroup").Base<DZBehaviour>();
    t.Saved("initAtStart", &UITabGroup::initAtStart);
    t.Saved("allowSwitchOff", &UITabGroup::allowSwitchOff);
    t.Saved("tabList", &UITabGroup::tabList);
    t.Field("seleted", &UITabGroup::seleted);
    t.Method("InitTabs", &UITabGroup::InitTabs);
    t.Method("RegisterTab", &UITabGroup::RegisterTab);
    t.Method("UnRegisterTab", &UITabGroup::UnRegisterTab);
    t.Method("NotifyUITabOn", &UITabGroup::NotifyUITabOn);
    t.Method("NotifyUITabOff", &UITabGroup::NotifyUITabOff);
    t.Method("DeleteSubTab", &UITabGroup::DeleteSubTab);
    t.Method("SetAllTabOff", &UITabGroup::SetAllTabOff);
}

static const Registered<UITabGroup> registered;

}
