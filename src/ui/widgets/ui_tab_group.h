#pragma once

#include "app/base_manager.h"

namespace Draxen
{

class UITab;

/// Keeps at most one of its tabs on.
class UITabGroup : public DZ::Core::DZBehaviour
{
public:
    bool initAtStart = false, allowSwitchOff = false;
    std::vector<Ref<UITab>> tabList;  // in the order of registering
    Ref<UITab> seleted;

    void InitTabs();
    void RegisterTab(UITab& tab);
    void UnRegisterTab(UITab& tab);
    void NotifyUITabOn(UITab& tab);
    void NotifyUITabOff(UITab& tab);
    void DeleteSubTab(UITab& tab);
    void SetAllTabOff();  // `seleted` stays

    static void Describe(TypeBuilder<UITabGroup>& t);

protected:
    void Start() override;

private:
    bool Has(UITab& tab) const;
};

}
