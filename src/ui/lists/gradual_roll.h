#pragma once

#include "core/names.h"
#include "host/ui/ui_component.h"

namespace Draxen
{

/// Lags behind the content of the scroll view that it stands in, like a far background.
class GradualRoll : public UiComponent
{
public:
    float gradualValue = 0.05f;  // the part of the content's movement that it makes

    static void Describe(TypeBuilder<GradualRoll>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDestroy() override;

private:
    void OnScrolled(Vector2 normalizedPosition);

    Ref<ScrollView> scrollRect;
    Vector2 originalPos;
};

}
