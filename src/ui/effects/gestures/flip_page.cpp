/*
 * Slides two cards apart and together again so that they change places. StartMove fixes the
 * direction and has the hidden card filled; drags and the tween in Update then shift curOffset
 * through MoveBy, and LayOutCards derives both positions from it. Update ends the move once the
 * offset is back at 0 or has reached -1 or 1.
 */
#include "ui/effects/gestures/flip_page.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ui/effects/gestures/enhance_scroll_view.h"

namespace Draxen
{

void FlipPage::Start()
{
    CurContentRefreshAction();
    LayOutCards();
}

void FlipPage::OnClear()
{
    NextContentRefreshAction = {};
    CurContentRefreshAction = {};
    OnContentSelected = {};
    OnStartMove = {};
}

void FlipPage::FlipContent(bool forward)
{
    if (!Allows(forward) || isMoving) return;
    enableTween = true;
    StartMove(forward);
}

void FlipPage::StartMove(bool forward)
{
    recover = false;
    moveNext = forward;
    isMoving = true;
    NextContentRefreshAction(forward);
}

void FlipPage::OnBeginDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Begin, event)) return;
    const bool forward = event.delta.x < 0;
    enableDrag = event.delta.x == 0 || Allows(forward);
    // An accepted drag halts the tween and takes over its move at the offset reached; a barred one
    // lets it run on.
    enableTween &= !enableDrag;
    if (!enableDrag && !scrollView) return;
    OnStartMove();
    if (!enableDrag)
        scrollView->OnBeginDrag(event);
    else if (!isMoving)
        StartMove(forward);
}

void FlipPage::OnDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Move, event)) return;
    if (enableDrag && event.delta.x != 0) MoveBy(event.delta.x * dragFactor);
    if (!enableDrag && scrollView) scrollView->OnDrag(event);
}

void FlipPage::OnEndDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::End, event)) return;
    if (enableDrag) {
        // More than a pixel in the last event completes the move even before halfway, unless the
        // pointer was lost.
        const bool isFlick = !event.isLost && std::abs(event.delta.x) > 1;
        enableTween = true;
        recover = !isFlick && std::abs(curOffset) < 0.5f;
    } else if (scrollView) {
        scrollView->OnEndDrag(event);
    }
}

void FlipPage::Update()
{
    if (!enableTween || Time::deltaTime <= 0) return;
    const float step = duration > 0 ? Time::deltaTime / duration : 1;
    // Forward runs down to -1 and back runs up to 1; recover reverses either towards 0. At a
    // duration of 0.16, a frame of 0.016 seconds covers a tenth.
    MoveBy(moveNext != recover ? -step : step);
    if (curOffset != 0 && std::abs(curOffset) != 1) return;

    const int result = -Mathx::ToInt(std::exchange(curOffset, 0.0f));
    if (result != 0) curIndex = curIndex == 0;
    // Cleared before the callback, because FlipContent refuses to start while isMoving is set.
    isMoving = enableTween = false;
    OnContentSelected(result);
}

void FlipPage::MoveBy(float part)
{
    curOffset = moveNext ? Mathx::Clamp(curOffset + part, -1, 0) : Mathx::Clamp01(curOffset + part);
    LayOutCards();
}

void FlipPage::LayOutCards()
{
    if (content.size() < 2 || !content[0] || !content[1]) return;
    const Ref<RectTransform> current = content[curIndex != 0]->rectTransform(), other = content[curIndex == 0]->rectTransform();
    // Peaks at halfway: with a totalOffset of 80, an offset of -0.25 gives -40, -0.5 gives -80 and
    // -1 gives 0.
    const float apart = Mathx::Sign(curOffset) * (1 - std::abs(2 * std::abs(curOffset) - 1)) * totalOffset;
    current->SetAnchoredPosition({apart, 0});
    other->SetAnchoredPosition({-apart, 0});
    // The cards trade depth at halfway, when they are furthest apart.
    const Ref<RectTransform> behind = std::abs(curOffset) >= 0.5f ? current : other;
    if (behind->siblingIndex() != 0) behind->SetAsFirstSibling();
}

void FlipPage::Describe(TypeBuilder<FlipPage>& t)
{
    t.Name("FlipPage").Base<UiComponent>();
    t.Saved<Access::None>("content", &FlipPage::content);
    t.Saved<Access::None>("duration", &FlipPage::duration);
    t.Saved<Access::None>("totalOffset", &FlipPage::totalOffset);
    t.Saved<Access::None>("dragFactor", &FlipPage::dragFactor);
    t.Saved<Access::None>("enableTrunBeforePage", &FlipPage::enableTrunBeforePage);
    t.Saved<Access::None>("enableTurnNextPage", &FlipPage::enableTurnNextPage);
    t.Saved("curIndex", &FlipPage::curIndex);
}

static const Registered<FlipPage> registered;

}
