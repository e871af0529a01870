#pragma once

#include "core/names.h"
#include "host/ui/ui_component.h"

namespace Draxen
{

class IgnoreUIAdapter;

/// Narrows a panel on screens with a notch and on those wider than 16:9.
class UIAdapter : public UiComponent
{
public:
    float maxOffset = 180;
    float factor = 0.175f;  // of the canvas's width beyond the reference
    bool isKeepWindowsSide = false;

    void AutoSetRect();
    Vector2 GetAdapterSizeDelta() const;
    Vector2 GetAdapter_16_9_SizeDelta() const;
    void RegisterIgnore(IgnoreUIAdapter* child);
    void UnRegisterIgnore(IgnoreUIAdapter* child);

    static void Describe(TypeBuilder<UIAdapter>& t);

protected:
    void Awake() override;
    void Start() override { AutoSetRect(); }
    void OnDestroy() override;

private:
    Ref<CanvasScaler> canvasScaler;
    std::vector<Ref<IgnoreUIAdapter>> ignoreUIAdapters;
};

/// Keeps its full size inside a narrowed panel.
class IgnoreUIAdapter : public UiComponent
{
public:
    void ResetRect(Vector2 panelSizeDelta) { rectTransform().SetSizeDelta(originoSizeDelta - (narrowing = panelSizeDelta)); }

    static void Describe(TypeBuilder<IgnoreUIAdapter>& t);

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    Vector2 originoSizeDelta;
    Vector2 narrowing;  // of the panel, which its size makes up for; a copy has it from its original
    Ref<UIAdapter> uiAdapter;
};

}
