#pragma once

#include "app/base_manager.h"

namespace Draxen::GUIs
{

/// A list of missions, some of them in groups that open and close.
class UIMissionList : public DZ::Core::DZBehaviour
{
public:
    Ref<GameObject> missionPrefab, missionDropdownPrefab, subMissionPrefab;  // of its rows

    static void Describe(TypeBuilder<UIMissionList>& t);
};

}
