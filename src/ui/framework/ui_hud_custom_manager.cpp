/*
 * Passes the number of the current preset to the registered elements: to all of them in SetType,
 * and to a single one as it registers. The two classes of elements have a map each, keyed by
 * object id. An element has to unregister before it is destroyed, since the loops call straight
 * through the stored references.
 */
#include "ui/framework/ui_hud_custom_manager.h"

#include "host/object/describe.h"
#include "ui/widgets/layout/ui_hud_config.h"

namespace Draxen::Manager
{

void UIHudCustomManager::SetType(int type)
{
    // Stored first, so that an element registering from here on loads the same preset. Setting the
    // current number again still reloads all elements.
    curType = type;
    for (const auto& [id, item] : configItemDic) item->LoadData(curType);
    for (const auto& [id, item] : configHudAdapter) item->LoadData(curType);
}

void UIHudCustomManager::RegisterConfigItem(UIHudConfig& item)
{
    configItemDic[item.Id()] = &item;
    item.LoadData(curType);
}

void UIHudCustomManager::RegisterConfigItem(UIHudAdapterConfig& item)
{
    configHudAdapter[item.Id()] = &item;
    item.LoadData(curType);
}

void UIHudCustomManager::UnregisterConfigItem(UIHudConfig& item)
{
    configItemDic.Remove(item.Id());
}

void UIHudCustomManager::UnregisterConfigItem(UIHudAdapterConfig& item)
{
    configHudAdapter.Remove(item.Id());
}

void UIHudCustomManager::Describe(TypeBuilder<UIHudCustomManager>& t)
{
    t.Name("Host.UI.UIHudCustomManager").Base<DZ::Core::BaseManager>();
    t.Constant("CUSTOM_TYPE_COUNT", CUSTOM_TYPE_COUNT);
    t.Field("curType", &UIHudCustomManager::curType);
    t.Method("SetType", &UIHudCustomManager::SetType);
    // The scripts see one name for both classes; Overload picks the signature, which the bare
    // member name would leave ambiguous.
    t.Method("RegisterConfigItem", Overload<void(UIHudConfig&)>(&UIHudCustomManager::RegisterConfigItem));
    t.Method("RegisterConfigItem", Overload<void(UIHudAdapterConfig&)>(&UIHudCustomManager::RegisterConfigItem));
    t.Method("UnregisterConfigItem", Overload<void(UIHudConfig&)>(&UIHudCustomManager::UnregisterConfigItem));
    t.Method("UnregisterConfigItem", Overload<void(UIHudAdapterConfig&)>(&UIHudCustomManager::UnregisterConfigItem));
}

static const Registered<UIHudCustomManager> registered;

}
