#pragma once

#include "ui/widgets/ui_tab.h"
#include "ui/widgets/ui_tab_group.h"
#include "ui/widgets/ui_toggle.h"

namespace Draxen::GUIs
{

/// A list of missions, some of them in groups of which one is open at a time.
class UIMissionList : public UITabGroup
{
public:
    bool autoSelectFristTab = false;  // of a group that opens
    Ref<ScrollView> scroll;
    Ref<GameObject> missionPrefab, missionDropdownPrefab, subMissionPrefab;  // of its rows
    float arrowRotate = 180;                                                 // degrees, of an open group's arrow

    Ref<UITab> AddMissionItem(std::string_view title);
    Ref<UIToggle> AddMissionDropdownItem(std::string_view title);  // hidden until it has a mission
    Ref<UITab> AddSubmissionItem(std::string_view title, UIToggle& parent);
    bool DelSubmissionItem(UIToggle& parent, UITab& tab);
    void ScrollToSeletced();
    void Clear();

    static void Describe(TypeBuilder<UIMissionList>& t);

private:
    struct Group {
        Ref<UIToggle> toggle;
        std::vector<Ref<UITab>> tabs;
    };

    GameObject& AddRow(GameObject& prefab, std::string_view title);
    Ref<UITab> AddTab(GameObject& prefab, std::string_view title);
    Group& GroupOf(UIToggle& toggle);  // throws for a toggle of another list
    bool OnGroupSwitched(Ref<UIToggle> toggle, Ref<Transform> arrow, bool open);
    Routine ScrollTo(Ref<RectTransform> row);

    float orgRotate = 0;  // of a closed group's arrow
    std::vector<Group> groups;
    std::vector<Ref<UITab>> missionTabList;
};

}
