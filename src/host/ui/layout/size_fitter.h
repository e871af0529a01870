#pragma once

#include "host/ui/ui_component.h"

namespace host
{

enum class FitMode : int { Unconstrained, MinSize, PreferredSize };

/// Makes a rectangle as large as its components ask for.
class SizeFitter : public UiComponent
{
public:
    FitMode horizontalFit() const { return fits[0]; }
    void SetHorizontalFit(FitMode mode) { Set(0, mode); }
    FitMode verticalFit() const { return fits[1]; }
    void SetVerticalFit(FitMode mode) { Set(1, mode); }

    void FitSize(int axis) override;
    static void Describe(TypeBuilder<SizeFitter>& t);

protected:
    void OnEnable() override;
    void OnRectDimensionsChanged() override;

private:
    void Set(int axis, FitMode mode);

    FitMode fits[2] = {FitMode::Unconstrained, FitMode::Unconstrained};
    bool isFitting = false;
    std::pair<float, float> changes[2];  // the last ones, from what size to which
};

}
