#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

class EnhanceScrollView;

/// Two cards that slide apart and change places when they are dragged. Drags that it can't use go to its carousel.
class FlipPage : public UiComponent, public IBeginDrag, public IDrag, public IEndDrag, public IClear
{
public:
    Callback<void(bool forward)> NextContentRefreshAction;  // fills the hidden card
    Callback<void()> CurContentRefreshAction, OnStartMove;
    Callback<void(int)> OnContentSelected;  // 1 forward, -1 back, 0 recovered
    std::vector<Ref<GameObject>> content;   // the two cards
    float duration = 0.16f;                 // seconds
    float totalOffset = 80;                 // how far each card slides
    float dragFactor = 0.0001f;             // of a move, for each pixel
    int curIndex = 1;
    bool enableTrunBeforePage = true, enableTurnNextPage = true;
    Ref<EnhanceScrollView> scrollView;

    void FlipContent(bool forward);

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnClear() override;

    static void Describe(TypeBuilder<FlipPage>& t);

protected:
    void Start() override;
    void Update() override;

private:
    bool Allows(bool forward) const { return forward ? enableTurnNextPage : enableTrunBeforePage; }
    void StartMove(bool forward);
    void MoveBy(float part);
    void LayOutCards();

    FirstFinger finger{this};
    float curOffset = 0;  // to -1 forward, to 1 back
    bool moveNext = false, isMoving = false, enableTween = false, enableDrag = true, recover = false;
};

}
