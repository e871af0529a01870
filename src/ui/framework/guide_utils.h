#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <optional>
#include <vector>

namespace Draxen
{

/// Lifts what the tutorial points at above everything else, and puts it back.
class GuideUtils : public Shared
{
public:
    static GuideUtils& instance();

    // Resetting what was not set does nothing.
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
    /// What an element or panel was like before.
    struct Raised {
        Ref<Transform> target;
        Ref<Canvas> addedCanvas;
        Ref<Raycaster> addedRaycaster;
        std::optional<int> order;  // none if it did not sort on its own
        int raisedTo = 0;
    };

    static std::optional<Raised> Take(std::vector<Raised>& raised, const Transform& target);
    static void SetEffectDemmoSortingOrder(Transform& target, std::optional<int> sortingOrder);  // without one they only refresh
    void SetChildrenPanelSortingOrder(int sortOrderOffset, Transform& panel);

    std::vector<Raised> elements, panels;
};

}
