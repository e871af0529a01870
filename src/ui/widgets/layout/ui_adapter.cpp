/*
 * Computes how much a panel must be narrowed and hands the same amount to the children that are to
 * stay full size. UIAdapter works it out on waking, at the start and when the window size changes,
 * from the notch if there is one, else from the aspect ratio. An outermost IgnoreUIAdapter
 * registers with the panel above it and grows by what the panel loses, so AutoSetRect must reach
 * both together.
 */
#include "ui/widgets/layout/ui_adapter.h"

#include "app/app_facade.h"
#include "app/const/interface.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_scaler.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen
{

void UIAdapter::Awake()
{
    if (AppFacade::winSizeManager) AppFacade::winSizeManager->onWindowSizeChanged.Add(this, &UIAdapter::AutoSetRect);
    canvasScaler = gameObject().InParents<CanvasScaler>();
    AutoSetRect();
}

void UIAdapter::OnDestroy()
{
    if (AppFacade::winSizeManager) AppFacade::winSizeManager->onWindowSizeChanged.Remove(this);
}

void UIAdapter::AutoSetRect()
{
    const Vector2 sizeDelta = GetAdapterSizeDelta();
    rectTransform().SetSizeDelta(sizeDelta);
    for (size_t i = 0; i < ignoreUIAdapters.size(); ++i) {
        if (const Ref<IgnoreUIAdapter> child = ignoreUIAdapters[i]) child->ResetRect(sizeDelta);
    }
}

Vector2 UIAdapter::GetAdapterSizeDelta() const
{
    const bool hasNotch = AppFacade::uiManager && AppFacade::uiManager->IsNotch();
    // A notch replaces the rule for the aspect ratio; the two are not added up.
    const Vector2 delta = hasNotch ? -AppFacade::uiManager->NotchSize() : GetAdapter_16_9_SizeDelta();
    const ScreenOrientation orientation = ScreenInfo::orientation();
    const bool isPortrait = orientation == ScreenOrientation::Portrait || orientation == ScreenOrientation::PortraitUpsideDown;
    // Both rules work in landscape terms, so in portrait (-80, 0) becomes (0, -80).
    return isPortrait ? Vector2{delta.y, delta.x} : delta;
}

Vector2 UIAdapter::GetAdapter_16_9_SizeDelta() const
{
    if (isKeepWindowsSide && Application::platform.starts_with("Windows")) return {};
    const float aspect = static_cast<float>(ScreenInfo::width) / static_cast<float>(ScreenInfo::height);
    if (aspect <= GameConst::RATIO_16_9 || !canvasScaler) return {};
    // On a canvas 2400 wide with a reference of 1920 and the default factor, (1920 - 2400) * 0.175
    // = -84; the minus narrows the panel.
    return {std::min(canvasScaler->referenceResolution.x - canvasScaler->rectTransform().rect().width, maxOffset) * factor, 0};
}

void UIAdapter::RegisterIgnore(IgnoreUIAdapter* child)
{
    if (child && std::ranges::count(ignoreUIAdapters, Ref(child)) == 0) ignoreUIAdapters.push_back(child);
}

void UIAdapter::UnRegisterIgnore(IgnoreUIAdapter* child)
{
    std::erase(ignoreUIAdapters, Ref(child));
}

void IgnoreUIAdapter::Awake()
{
    // Must come before ResetRect overwrites `narrowing`. It undoes the adjustment that a copy
    // brings along: an original of 0 in a panel at -84 has the size delta 84, and 84 + -84 gives 0
    // again.
    originoSizeDelta = rectTransform().sizeDelta() + narrowing;
    uiAdapter = gameObject().InParents<UIAdapter>();
    const Transform* parent = transform().parent();
    // One inside another needs no adjustment, as the outer one already makes up for the panel.
    const bool isOutermost = !parent || !parent->gameObject().InParents<IgnoreUIAdapter>();
    if (!uiAdapter || !isOutermost) return;
    uiAdapter->RegisterIgnore(this);
    // The panel may have set its size before this child registered.
    ResetRect(uiAdapter->GetAdapterSizeDelta());
}

void IgnoreUIAdapter::OnDestroy()
{
    if (uiAdapter) uiAdapter->UnRegisterIgnore(this);
}

void IgnoreUIAdapter::Describe(TypeBuilder<IgnoreUIAdapter>& t)
{
    t.Name("Host.UI.IgnoreUIAdapter").Base<UiComponent>();
    t.Saved<Access::None>("narrowing", &IgnoreUIAdapter::narrowing);
}

void UIAdapter::Describe(TypeBuilder<UIAdapter>& t)
{
    t.Name("Host.UI.UIAdapter").Base<UiComponent>();
    t.Saved("maxOffset", &UIAdapter::maxOffset);
    t.Saved("factor", &UIAdapter::factor);
    t.Saved("isKeepWindowsSide", &UIAdapter::isKeepWindowsSide);
    t.Method("AutoSetRect", &UIAdapter::AutoSetRect);
    t.Method("GetAdapterSizeDelta", &UIAdapter::GetAdapterSizeDelta);
    t.Method("GetAdapter_16_9_SizeDelta", &UIAdapter::GetAdapter_16_9_SizeDelta);
    t.Method("RegisterIgnore", &UIAdapter::RegisterIgnore);
    t.Method("UnRegisterIgnore", &UIAdapter::UnRegisterIgnore);
}

static const Registered<UIAdapter, IgnoreUIAdapter> registered;

}
