#pragma once

#include "core/names.h"
#include "host/ui/ui_component.h"
#include "ui/widgets/layout/safe_placement.h"

namespace Draxen
{

struct HudConfigData : SafePlacement {
    static void Describe(TypeBuilder<HudConfigData>& t);
};

/// An element of the head-up display with a rectangle for each preset. Presets count from 1; other numbers are ignored.
class UIHudConfig : public UiComponent
{
public:
    std::vector<HudConfigData> configList{3};

    void LoadData(int type);
    void SaveData(int type);  // in memory only

    static void Describe(TypeBuilder<UIHudConfig>& t);

protected:
    void Awake() override;
    void OnDestroy() override;
};

struct HudAdapterConfigData {
    Vector2 safeOffset;
    bool enableAdapterSafeArea = false;

    static void Describe(TypeBuilder<HudAdapterConfigData>& t);
};

/// An element of the head-up display that moves away from the edge of a very wide screen.
class UIHudAdapterConfig : public UiComponent
{
public:
    static constexpr float Ratio_16_9 = 1.99f;  // wider screens count

    std::vector<HudAdapterConfigData> configList{3};

    void LoadData(int type);
    void SaveData(int type) {}

    static void Describe(TypeBuilder<UIHudAdapterConfig>& t);

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    Vector2 movedFrom, movedTo;  // the last time
};

}
