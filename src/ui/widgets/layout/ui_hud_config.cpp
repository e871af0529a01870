/*
 * Places elements of the head-up display by numbered presets. Both kinds of element register with
 * the custom manager on waking and leave it when destroyed. UIHudConfig copies whole rectangles
 * between its presets and its transform, in both directions; UIHudAdapterConfig only shifts the
 * present position by the preset's offset and remembers where it came from. Unknown preset numbers
 * change nothing.
 */
#include "ui/widgets/layout/ui_hud_config.h"

#include "app/app_facade.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "ui/framework/ui_hud_custom_manager.h"

namespace Draxen
{

template <class Data>
static Data* Preset(std::vector<Data>& presets, int type)
{
    // The number must fit the list as well as the manager's count, as the list may be shorter:
    // with two entries, 3 gives null and 2 gives index 1.
    const bool isKnown = type >= 1 && type <= Manager::UIHudCustomManager::CUSTOM_TYPE_COUNT && type <= std::ssize(presets);
    return isKnown ? &presets[static_cast<size_t>(type - 1)] : nullptr;
}

void UIHudConfig::Awake()
{
    if (AppFacade::uiHudCustomManager) AppFacade::uiHudCustomManager->RegisterConfigItem(*this);
}

void UIHudConfig::OnDestroy()
{
    if (AppFacade::uiHudCustomManager) AppFacade::uiHudCustomManager->UnregisterConfigItem(*this);
}

void UIHudConfig::LoadData(int type)
{
    if (const HudConfigData* data = Preset(configList, type)) data->ApplyTo(rectTransform());
}

void UIHudConfig::SaveData(int type)
{
    HudConfigData* data = Preset(configList, type);
    if (!data) return;
    const RectTransform& rect = rectTransform();
    // The safe offset and its switch have no counterpart in the rectangle, so they keep their
    // stored values.
    data->anchoredPosition = rect.anchoredPosition();
    data->anchorMin = rect.anchorMin();
    data->anchorMax = rect.anchorMax();
    data->pivot = rect.pivot();
    data->sizeDelta = rect.sizeDelta();
}

void UIHudAdapterConfig::Awake()
{
    if (AppFacade::uiHudCustomManager) AppFacade::uiHudCustomManager->RegisterConfigItem(*this);
}

void UIHudAdapterConfig::OnDestroy()
{
    if (AppFacade::uiHudCustomManager) AppFacade::uiHudCustomManager->UnregisterConfigItem(*this);
}

void UIHudAdapterConfig::LoadData(int type)
{
    const HudAdapterConfigData* data = Preset(configList, type);
    if (!data) return;
    // Repeated calls don't add up: the previous offset is taken back first, unless the element was moved since.
    const Vector2 place = rectTransform().anchoredPosition();
    // From 100 with an offset of 40 it goes to 140; the next call finds 140, keeps 100 as the base
    // and ends at 140 again. Found at 200 instead, it takes 200 as the new base.
    if (place != movedTo) movedFrom = place;
    const bool isVeryWide = static_cast<float>(ScreenInfo::width) / static_cast<float>(ScreenInfo::height) > Ratio_16_9;
    movedTo = isVeryWide && data->enableAdapterSafeArea ? movedFrom + data->safeOffset : movedFrom;
    rectTransform().SetAnchoredPosition(movedTo);
}

void HudConfigData::Describe(TypeBuilder<HudConfigData>& t)
{
    t.Name("Host.UI.HudConfigData");
    DescribeFields(t);
}

void HudAdapterConfigData::Describe(TypeBuilder<HudAdapterConfigData>& t)
{
    t.Name("Host.UI.HudAdapterConfigData");
    t.Saved("safeOffset", &HudAdapterConfigData::safeOffset);
    t.Saved("enableAdapterSafeArea", &HudAdapterConfigData::enableAdapterSafeArea);
}

void UIHudConfig::Describe(TypeBuilder<UIHudConfig>& t)
{
    t.Name("Host.UI.UIHudConfig").Base<UiComponent>();
    t.Saved<Access::None>("configList", &UIHudConfig::configList);
    t.Method("LoadData", &UIHudConfig::LoadData);
    t.Method("SaveData", &UIHudConfig::SaveData);
}

void UIHudAdapterConfig::Describe(TypeBuilder<UIHudAdapterConfig>& t)
{
    t.Name("Host.UI.UIHudAdapterConfig").Base<UiComponent>();
    t.Saved<Access::None>("configList", &UIHudAdapterConfig::configList);
    // Saved together with `movedTo`, so that a copy of a shifted element still knows its place
    // without the offset.
    t.Saved<Access::None>("movedFrom", &UIHudAdapterConfig::movedFrom);
    t.Saved<Access::None>("movedTo", &UIHudAdapterConfig::movedTo);
    t.Method("LoadData", &UIHudAdapterConfig::LoadData);
    t.Method("SaveData", &UIHudAdapterConfig::SaveData);
}

static const Registered<HudConfigData, HudAdapterConfigData, UIHudConfig, UIHudAdapterConfig> registered;

}
