/*
 * Lets a tester edit a working copy of the `SceneMask` settings. Awake builds the toggles once,
 * OnEnable loads them from the last apply, and Update keeps the density toggles exclusive. Only
 * the button writes back to `SceneMask`, so ticks that were not applied are lost when the panel is
 * enabled again.
 */
#include "tools/profiling/render_electricity_panel.h"

#include "host/object/describe.h"
#include "host/ui/text/text.h"
#include "tools/child_lookup.h"
#include "tools/profiling/scene_mask.h"
#include "ui/widgets/ui_button.h"
#include "ui/widgets/ui_toggle.h"

namespace Draxen::GUIs
{

// Must follow the order of `SceneMask::Type`: a row's index is also its index in the switches, so
// "Simplify Sky" at 11 drives SKY_SHADER.
static constexpr std::string_view parameters[SceneMask::TypeCount] = {
    "Mask Small",       "Mask Tree",    "Mask Grass",   "Mask Stone",        "Mask Terrain",
    "Mask Effect",      "Mask Build",   "Mask Water",   "Simplify ScenePBR", "Simplify Water",
    "Simplify Terrain", "Simplify Sky", "Simplify Sun", "Simplify Cloud",    "Simplify Star"};
static constexpr int densities[] = {10, 20, 30, 50, 100};

void RenderElectricityPanel::Awake()
{
    RequiredChild<UIButton>(transform(), "ApplyButton")->onClick.Add(this, &RenderElectricityPanel::OnClickApply);
    for (const std::string_view label : parameters) {
        const GameObject& row = AddCopy(RequiredChild(transform(), "ItemPrefab"), RequiredChild(transform(), "Grid").transform());
        RequiredChild<Text>(row.transform(), "Label")->SetText(label);
        toggleList.push_back(row.InChildren<UIToggle>(true));
    }
    for (const Transform* child : RequiredChild(transform(), "GrassDensity").transform().children()) {
        // The cap keeps each toggle's index valid in `densities`; a sixth "Toggle" child is
        // ignored.
        if (child->name().starts_with("Toggle") && grassDensityToggles.size() < std::size(densities))
            grassDensityToggles.push_back(child->gameObject().GetComponent<UIToggle>());
    }
}

void RenderElectricityPanel::OnEnable()
{
    for (size_t i = 0; i < toggleList.size(); ++i) toggleList[i]->Set(SceneMask::maskSwitches[i]);
    grassDensity = SceneMask::grassDensity;
    ShowDensity();
}

void RenderElectricityPanel::ShowDensity()
{
    for (size_t i = 0; i < grassDensityToggles.size(); ++i) grassDensityToggles[i]->Set(densities[i] == grassDensity);
}

void RenderElectricityPanel::Update()
{
    for (size_t i = 0; i < grassDensityToggles.size(); ++i) {
        // A toggle that is on but doesn't match the current density is the one just chosen. With
        // 100 current and 30 ticked, 30 becomes current and ShowDensity clears 100.
        if (!grassDensityToggles[i]->isOn() || densities[i] == grassDensity) continue;
        grassDensity = densities[i];
        ShowDensity();
    }
}

void RenderElectricityPanel::OnClickApply()
{
    SceneMask::Switches values{};
    std::ranges::transform(toggleList, values.begin(), [](const Ref<UIToggle>& toggle) { return toggle->isOn(); });
    // ApplyChange takes only the switches, so the density is stored separately.
    SceneMask::grassDensity = grassDensity;
    SceneMask::ApplyChange(values);
}

void RenderElectricityPanel::Describe(TypeBuilder<RenderElectricityPanel>& t)
{
    t.Name("Draxen.GUIs.RenderElectricityPanel").Base<Component>();
}

static const Registered<RenderElectricityPanel> registered;

}
