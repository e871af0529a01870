#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen
{

/// Lifts what the tutorial points at above everything else, and puts it back.
class GuideUtils : public Shared
{
public:
    static GuideUtils& instance();

    // One element and one panel are remembered. Resetting what was not set does nothing.
    void SetTargetSortingOrder(Transform& target, int order);
    void ResetTargetSortingOrder(Transform& target);
    void SetPanelSortingOrder(Transform& panel, int order);
    void ResetPanelSortingOrder(Transform& panel);

    void SetScale(Transform& target, Transform& guide);                             // the guide takes the target's size
    void SetGuideHandRotation(Transform& target, Transform& guideHand, int index);  // one of eight directions
    void BindJoystick(Transform& joystick, Transform& guideTransform);
    void PressUp(Transform& joystick);
    void ControlHotArea(Transform& target, bool enable);
    void ExecuteButtonEvent(Transform& button);

    static void Describe(TypeBuilder<GuideUtils>& t);

private:
    static constexpr int NoOrder = -10000;

    static void SetEffectDemmoSortingOrder(Transform& target, int sortingOrder);  // 0 only refreshes
    static void SetChildrenPanelSortingOrder(int sortOrderOffset, Transform& panel);

    // what was added to the element
    Ref<Canvas> sortCanvas;
    Ref<Raycaster> sortGraphicRay;
    int sortOrder = NoOrder;  // before, where it had one of its own
    int panelOrder = NoOrder;
    std::vector<Ref<Transform>> raised;
};

}
