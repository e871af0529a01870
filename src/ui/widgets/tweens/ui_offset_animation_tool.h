#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/scene/component.h"

namespace Draxen::UiOffsetAnimation
{

/// How each item moves in one phase.
struct UiOffsetData {
    bool isEnabled = false;
    float duration = 0, delay = 0, interval = 0.1f;  // seconds: of one item, before the first row, between rows
    AnimationCurve posX = Flat(0), posY = Flat(0), rotX = Flat(0), rotY = Flat(0), rotZ = Flat(0);
    AnimationCurve scaleX = Flat(1), scaleY = Flat(1), scaleZ = Flat(1), alpha = Flat(1);

    // Templates carry these; no clip is played.
    bool isPlayAnimation = false;
    std::vector<Ref<AnimationClip>> playAnimations;
    std::vector<float> animationLenths;

    static AnimationCurve Flat(float value) { return {{0, value}, {1, value}}; }
    static void Describe(TypeBuilder<UiOffsetData>& t);
};

/// Brings the items of a list into place row by row, whenever it is enabled.
class UiOffsetAnimationTool : public Component
{
public:
    Ref<RectTransform> cacheTransform;  // its children are scaled, turned and faded; their first children move
    int rowCount = 1;                   // items in a row
    UiOffsetData startOffsetData, endOffsetData;

    void StartPlay();
    void OnlyPlayStartAnimation();
    void OnlyPlayEndAnimation() { startOffsetData.isEnabled = false, endOffsetData.isEnabled = true; }

    static void Describe(TypeBuilder<UiOffsetAnimationTool>& t);

protected:
    void Start() override { StartPlay(); }
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    struct Item {
        Ref<CanvasGroup> group;
        Ref<RectTransform> moving;
    };

    bool IsInList(const Item& item) const;
    static void Show(const Item& item, const UiOffsetData& data, float progress);

    std::vector<Item> items;
    const UiOffsetData* phase = nullptr;
    bool isUpdate = false;
    float timeElapsed = 0, allTime = 0;
};

}
