/*
 * Instantiates rows from prefabs under the list's own transform and keeps them either as plain
 * missions or as groups, each a toggle with its tabs. A toggle stays hidden until it gets its
 * first tab. Its validation callback then shows or hides the tabs, chooses one of them and closes
 * the other groups. Tabs of both kinds join this object as their tab group. Rows are destroyed
 * late, so the lists of them are updated without waiting for the objects to go.
 */
#include "ui/lists/ui_mission_list.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/text/text.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::GUIs
{

static void DestroyRow(Component* row)
{
    if (row) DestroyLater(&row->gameObject());
}

GameObject& UIMissionList::AddRow(GameObject& prefab, std::string_view title)
{
    // The title goes to whichever of the three labels the prefab has; a missing one is skipped.
    GameObject& row = *AppFacade::uiManager->InstantiateItem(prefab, &transform());
    for (const char* path : {"Text", "On/Text", "Off/Text"}) {
        if (const auto label = ComponentAt<Text>(&row.transform(), path)) label->SetText(title);
    }
    return row;
}

Ref<UITab> UIMissionList::AddTab(GameObject& prefab, std::string_view title)
{
    const Ref<UITab> tab = AddRow(prefab, title).GetComponent<UITab>();
    tab->SetGroup(this);
    return tab;
}

UIMissionList::Group& UIMissionList::GroupOf(UIToggle& toggle)
{
    for (Group& group : groups) {
        if (group.toggle.Get() == &toggle) return group;
    }
    throw std::invalid_argument(toggle.name() + " is no group of this mission list");
}

Ref<UITab> UIMissionList::AddMissionItem(std::string_view title)
{
    return missionTabList.emplace_back(AddTab(*missionPrefab, title));
}

Ref<UIToggle> UIMissionList::AddMissionDropdownItem(std::string_view title)
{
    GameObject& row = AddRow(*missionDropdownPrefab, title);
    const Ref<UIToggle> toggle = row.GetComponent<UIToggle>();
    const Ref<Transform> arrow = row.transform().Find("DropdownArrow");
    // The arrow's authored angle is the closed one, and OnGroupSwitched turns the arrow relative
    // to it.
    orgRotate = arrow->localEulerAngles().z;
    // The toggle and its arrow are bound here, so the callback itself only brings the new state.
    toggle->onValidateChange = Call(this, &UIMissionList::OnGroupSwitched, toggle, arrow);
    groups.push_back({toggle, {}});
    row.SetActive(false);
    return toggle;
}

Ref<UITab> UIMissionList::AddSubmissionItem(std::string_view title, UIToggle& parent)
{
    Group& group = GroupOf(parent);
    const Ref<UITab> tab = group.tabs.emplace_back(AddTab(*subMissionPrefab, title));
    parent.SetContent(&tab->gameObject());
    // The size is read after SetContent. With the toggle at sibling index 3 and three rows in its
    // content, this row goes to index 6, below the others of its group.
    tab->transform().SetSiblingIndex(parent.transform().siblingIndex() + static_cast<int>(parent.content.size()));
    parent.gameObject().SetActive(true);
    // A group that is already open shows the new row at once; a closed one keeps it hidden until
    // it is switched.
    tab->gameObject().SetActive(parent.isOn());
    return tab;
}

bool UIMissionList::DelSubmissionItem(UIToggle& parent, UITab& tab)
{
    std::vector<Ref<UITab>>& tabs = GroupOf(parent).tabs;
    const auto listed = std::find(tabs.begin(), tabs.end(), Ref<UITab>(&tab));
    // The order matters: a tab that isn't listed leaves the toggle's content untouched, and one
    // missing from the content stays listed. Both return false and destroy nothing.
    if (listed == tabs.end() || std::erase(parent.content, Ref<GameObject>(&tab.gameObject())) == 0) return false;
    tabs.erase(listed);
    tab.transform().SetAsLastSibling();  // until the frame ends: rows are placed by the number of those that stay
    DestroyRow(&tab);
    return true;
}

// Walks copies: the tabs' callbacks may rebuild the list.
bool UIMissionList::OnGroupSwitched(Ref<UIToggle> toggle, Ref<Transform> arrow, bool open)
{
    // The turn is relative, so opening and closing must cancel out. From 90 to an arrowRotate of
    // 180 it is +90 on opening and -90 on closing.
    arrow->Rotate(Vector3::Forward, open ? arrowRotate - orgRotate : orgRotate - arrowRotate);
    const std::vector<Ref<UITab>> tabs = GroupOf(*toggle).tabs;
    for (const Ref<UITab>& tab : tabs) {
        if (!tab) continue;
        tab->gameObject().SetActive(open);
        // Closing sets every tab off. Opening sets on either the first tab or the one in
        // `seleted`, which may belong to another group, and then none here is on. An empty group
        // never gets to `front`.
        tab->Set(open && tab == (autoSelectFristTab ? tabs.front() : seleted));
    }
    // A closing group is still on, so closing the others from there would never end; a replaced one leaves the new ones alone.
    if (!open || std::ranges::find(groups, toggle, &Group::toggle) == groups.end()) return true;
    for (const Group& other : std::vector(groups)) {
        if (other.toggle && other.toggle != toggle) other.toggle->Set(false);
    }
    // Each path returns true, so the switch is never refused.
    return true;
}

void UIMissionList::ScrollToSeletced()
{
    if (scroll && seleted) AppFacade::coroutineManager->BeginCoroutine(ScrollTo(&seleted->rectTransform()), this);
}

Routine UIMissionList::ScrollTo(Ref<RectTransform> row)
{
    // With the pivot at the top left, the anchored position gives the row's upper edge. The
    // frame's wait comes before it is read, and the row or the view may be gone by then.
    row->SetPivot({0, 1});
    co_await NextFrame{};
    if (!row || !scroll) co_return;
    scroll->StopMovement();  // a fling would carry it on
    // Depth counts downwards while y counts upwards. With content of 1000 in a view of 400 the
    // farthest scroll is 600: a row at -250 moves the content to 250, but one at -800 takes the
    // other branch.
    const float depth = -row->anchoredPosition().y;
    if (depth <= scroll->content->rect().height - scroll->viewRect().rect().height)
        scroll->content->SetAnchoredPosition({0, depth});
    else
        scroll->SetNormalizedPosition(0, 1);
}

void UIMissionList::Clear()
{
    // The groups are moved out first, so the member is already empty while their rows are handed
    // over for destruction.
    for (const Group& group : std::exchange(groups, {})) {
        for (const Ref<UITab>& tab : group.tabs) DestroyRow(tab.Get());
        DestroyRow(group.toggle.Get());
    }
    seleted = nullptr;
    tabList.clear();  // a new row may be chosen before those have gone
    for (const Ref<UITab>& tab : std::exchange(missionTabList, {})) DestroyRow(tab.Get());
}

void UIMissionList::Describe(TypeBuilder<UIMissionList>& t)
{
    t.Name("Host.UI.UIMissionList").Base<UITabGroup>();
    t.Saved("autoSelectFristTab", &UIMissionList::autoSelectFristTab);
    t.Saved("missionPrefab", &UIMissionList::missionPrefab);
    t.Saved("missionDropdownPrefab", &UIMissionList::missionDropdownPrefab);
    t.Saved("subMissionPrefab", &UIMissionList::subMissionPrefab);
    t.Saved<Access::None>("scroll", &UIMissionList::scroll);
    t.Saved<Access::None>("arrowRotate", &UIMissionList::arrowRotate);
    t.Method("Clear", &UIMissionList::Clear);
    t.Method("AddMissionItem", &UIMissionList::AddMissionItem);
    t.Method("AddMissionDropdownItem", &UIMissionList::AddMissionDropdownItem);
    t.Method("AddSubmissionItem", &UIMissionList::AddSubmissionItem);
    t.Method("DelSubmissionItem", &UIMissionList::DelSubmissionItem);
    t.Method("ScrollToSeletced", &UIMissionList::ScrollToSeletced);
}

static const Registered<UIMissionList> registered;

}
