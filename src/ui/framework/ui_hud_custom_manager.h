#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"

namespace Draxen
{
class UIHudAdapterConfig;
class UIHudConfig;
}

namespace Draxen::Manager
{

/// Switches the head-up display between its layout presets.
class UIHudCustomManager : public DZ::Core::BaseManager
{
public:
    static constexpr int CUSTOM_TYPE_COUNT = 3;

    int curType = 0;  // the preset, from 1; 0 is none
    void SetType(int type);

    // An element takes the current preset at once.
    void RegisterConfigItem(UIHudConfig& item);
    void RegisterConfigItem(UIHudAdapterConfig& item);
    void UnregisterConfigItem(UIHudConfig& item);
    void UnregisterConfigItem(UIHudAdapterConfig& item);

    static void Describe(TypeBuilder<UIHudCustomManager>& t);

private:
    OrderedMap<int, Ref<UIHudConfig>> configItemDic;  // by id
    OrderedMap<int, Ref<UIHudAdapterConfig>> configHudAdapter;
};

}
