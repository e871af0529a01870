#pragma once

#include "host/ui/ui_component.h"

namespace host
{

/// Fades everything below it, and says whether it takes input.
class CanvasGroup : public UiComponent
{
public:
    float alpha = 1;  // times those of the groups above
    bool blocksRaycasts = true;

    bool interactable() const { return interactable_; }
    void SetInteractable(bool interactable);
    bool ignoreParentGroups() const { return ignoreParentGroups_; }
    void SetIgnoreParentGroups(bool ignore);

    float TotalAlpha() const;
    static bool AllowsInput(const Transform& transform);  // the groups from there upwards

    bool IsHitAt(Vector2, const Camera*) override { return blocksRaycasts; }
    static void Describe(TypeBuilder<CanvasGroup>& t);

protected:
    void OnEnable() override { TellBelow(); }
    void OnDisable() override { TellBelow(); }
    void OnAnimationApplied() override { TellBelow(); }
    void Surround(CanvasPlace& own, CanvasPlace& below) const override;

private:
    void TellBelow() const { NotifyBelow(Hooks::OnCanvasGroupChanged, &UiComponent::OnCanvasGroupChanged); }

    bool interactable_ = true, ignoreParentGroups_ = false;
    mutable const CanvasGroup* above = nullptr;  // as the canvas was last put in order
};

}
