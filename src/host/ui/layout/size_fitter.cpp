#include "host/ui/layout/size_fitter.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/layout/layout_element.h"
#include "host/ui/layout/layout_group.h"

namespace host
{

void SizeFitter::Set(int axis, FitMode mode)
{
    if (std::exchange(fits[axis], mode) != mode) CanvasUpdates::MarkLayout(rectTransform());
}

void SizeFitter::OnEnable()
{
    CanvasUpdates::MarkLayout(rectTransform());
}

void SizeFitter::OnRectDimensionsChanged()
{
    // A layout that places it lets it fit next. But a width may depend on the height, as that of a grid does.
    const bool isNext = fits[0] == FitMode::Unconstrained && LayoutGroup::IsPlacing(rectTransform());
    if (!isFitting && !isNext) CanvasUpdates::MarkLayout(rectTransform());
}

void SizeFitter::FitSize(int axis)
{
    if (fits[axis] == FitMode::Unconstrained) return;
    const SizeHint hint = HintOf(rectTransform(), axis);
    const float size = fits[axis] == FitMode::MinSize ? hint.minimum : hint.preferred;
    const std::pair change(rectTransform().rect().size()[axis], size);
    Vector2 delta = rectTransform().sizeDelta();
    delta[axis] += size - change.first;
    isFitting = true;
    rectTransform().SetSizeDelta(delta);
    isFitting = false;
    const bool isKnown = std::exchange(changes[axis], change) == change;  // a layout that controls its size has given it another
    if (isKnown || change.first == size || !rectTransform().parent()) return;
    if (const Ref<LayoutGroup> around = rectTransform().parent()->gameObject().GetComponent<LayoutGroup>())
        CanvasUpdates::MarkLayout(around->rectTransform());  // it has placed those beside this one already
}

void SizeFitter::Describe(TypeBuilder<SizeFitter>& t)
{
    t.Name("Host.UI.SizeFitter").Base<UiComponent>();
    t.SavedProperty("horizontalFit", &SizeFitter::horizontalFit, &SizeFitter::SetHorizontalFit);
    t.SavedProperty("verticalFit", &SizeFitter::verticalFit, &SizeFitter::SetVerticalFit);
}

static const Registered<SizeFitter> registered;

}
