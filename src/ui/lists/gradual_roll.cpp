/*
 * Shifts its object against the scroll of the view around it. Awake keeps the starting position
 * and subscribes, and each report of a scroll sets the position anew from that start, so that
 * errors don't add up.
 */
#include "ui/lists/gradual_roll.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/scroll_view.h"

namespace Draxen
{

void GradualRoll::Awake()
{
    scrollRect = gameObject().InParents<ScrollView>();
    originalPos = rectTransform().anchoredPosition();
    if (scrollRect) scrollRect->onValueChanged.Add(this, &GradualRoll::OnScrolled);
}

void GradualRoll::OnEnable()
{
    if (scrollRect && scrollRect->content) OnScrolled({});  // it doesn't tell how far it went while it was hidden
}

void GradualRoll::OnDestroy()
{
    if (scrollRect) scrollRect->onValueChanged.Remove(this);
}

void GradualRoll::OnScrolled(Vector2 normalizedPosition)
{
    // With 0.05 and the content at 100 it subtracts 95, so an object that the content carries
    // along advances by 5.
    rectTransform().SetAnchoredPosition(originalPos - scrollRect->content->anchoredPosition() * (1 - gradualValue));
}

void GradualRoll::Describe(TypeBuilder<GradualRoll>& t)
{
    t.Name("Host.UI.GradualRoll").Base<UiComponent>();
    t.Saved("gradualValue", &GradualRoll::gradualValue);
}

static const Registered<GradualRoll> registered;

}
