#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{
class UIToggle;
}

namespace Draxen::GUIs
{

/// The testers' panel for `SceneMask`: a check box for each category, a choice of grass densities, and a button that applies
/// them.
class RenderElectricityPanel : public Component
{
public:
    static void Describe(TypeBuilder<RenderElectricityPanel>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void Update() override;

private:
    void ShowDensity();
    void OnClickApply();

    std::vector<Ref<UIToggle>> toggleList, grassDensityToggles;
    int grassDensity = 100;
};

}
