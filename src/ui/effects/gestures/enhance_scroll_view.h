#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/object/callback.h"
#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

class EnhanceScrollView;

/// One item of a carousel. A click on its button brings it to the centre.
class EnhanceItem : public Component
{
public:
    float centerOffSet = 0;  // where it stands on the carousel's curves
    int index = 0;

    void SetScrollView(EnhanceScrollView* view);
    void UpdateItem(float x, float y, float scale, float zRotation, float alpha);
    void UpdateScale(float scale);

    static void Describe(TypeBuilder<EnhanceItem>& t);

protected:
    void Awake() override;

private:
    void OnClick();

    Ref<EnhanceScrollView> owner;
    Ref<CanvasGroup> canvasGroup;
    Ref<Transform> content;
};

/// A carousel: curves place, scale and fade its items by their offset from the centre, to which one of them snaps.
class EnhanceScrollView : public UiComponent, public IBeginDrag, public IDrag, public IEndDrag, public IClear
{
public:
    Callback<void(int)> SelectedCallback;  // a snap has ended; counts from 1
    Callback<void()> SelectLimitCallback;
    AnimationCurve scaleCurve{{-0.5f, 0.5f}, {0, 1}, {0.5f, 0.5f}}, alphaCurve = scaleCurve;
    AnimationCurve positionCurve{{-0.5f, -0.5f}, {0, 0}, {0.5f, 0.5f}};  // along the row, in its lengths
    AnimationCurve positionCurve2{{-0.5f, 0}, {0, 0}, {0.5f, 0}};        // across it
    float lerpDuration = 0.2f;                                           // seconds of a snap
    float factor = 0.001f;                                               // offset for each dragged pixel
    float centerItemRotaion = 0;                                         // degrees
    int ItemRightThresholed = -1;                                        // the last index that may be selected; -1 for any
    float loopThreshold = 0;                                             // the offset at which an item wraps around
    bool isLoop = false, isVertical = false;
    bool limitItemDrag = false;  // one gesture moves by one item at most
    bool limitEndDrag = true;

    // Both count from 1.
    void RefreshItemList(int defaultCenter);  // in the order in which the scripts have put the items
    void SelectItem(int index) { SetCurrentCenterIndex(std::max(index, 0) - 1); }

    int currentCenterIndex() const { return centerIndex; }
    void SetCurrentCenterIndex(int index);
    int showItemsCount() const { return showItemsCount_; }
    void SetShowItemsCount(int count);

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnClear() override;

    static void Describe(TypeBuilder<EnhanceScrollView>& t);

protected:
    void Awake() override;
    void Update() override;

private:
    int itemCount() const { return static_cast<int>(itemList.size()); }
    bool IsBeyondLimit(int index) const { return ItemRightThresholed != -1 && index > ItemRightThresholed; }
    bool AllowsDrag(float pixels);
    void FindContent();
    void OnItemsMoved(bool isSorted);
    void ResetOffsets();
    void UpdateItems(float move);
    void Place(EnhanceItem& item);

    Ref<RectTransform> content;
    Vector2 contentSize;
    std::vector<Ref<EnhanceItem>> itemList;
    std::vector<Ref<EnhanceItem>> authoredOrder, stacking;  // hidden ones too: as the scripts have them, and as they are drawn
    bool isSortedAnew = false;                              // by scripts, since they were stacked
    int showItemsCount_ = 3, centerIndex = 0;
    float dFactor = 0, loopFixOffset = 0;  // the offset between neighbours, and that of a whole round
    float minOffset = 1, maxOffset = -1;
    bool snapping = false;
    float snapped = 0, snapDistance = 0;
    float dragged = 0, dragLimit = 0;
    FirstFinger finger{this};
};

}
