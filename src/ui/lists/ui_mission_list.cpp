#include "ui/lists/ui_mission_list.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::GUIs
{

void UIMissionList::Describe(TypeBuilder<UIMissionList>& t)
{
    t.Name("Host.UI.UIMissionList").Base<DZ::Core::DZBehaviour>();
    t.Saved("missionPrefab", &UIMissionList::missionPrefab);
    t.Saved("missionDropdownPrefab", &UIMissionList::missionDropdownPrefab);
    t.Saved("subMissionPrefab", &UIMissionList::subMissionPrefab);
}

static const Registered<UIMissionList> registered;

}
