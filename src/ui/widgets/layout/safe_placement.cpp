/*
 * Writes a stored rectangle to a RectTransform, shifting its position only on iOS with a notch.
 */
#include "ui/widgets/layout/safe_placement.h"

#include "app/app_facade.h"
#include "host/scene/application.h"
#include "host/scene/rect_transform.h"
#include "ui/framework/ui_manager.h"

namespace Draxen
{

void SafePlacement::ApplyTo(RectTransform& rect) const
{
    const bool avoidsNotch =
        enableIOSSafeArea && Application::platform == "iOS" && AppFacade::uiManager && AppFacade::uiManager->IsNotch();
    // The offset is added to the stored position, not to the current one, so repeated calls don't
    // add up.
    rect.SetAnchoredPosition(anchoredPosition + (avoidsNotch ? safeOffset : Vector2::Zero));
    rect.SetAnchorMin(anchorMin);
    rect.SetAnchorMax(anchorMax);
    rect.SetPivot(pivot);
    rect.SetSizeDelta(sizeDelta);
}

}
