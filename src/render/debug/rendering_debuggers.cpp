/*
 * Draws test panels that act on the running renderer. Each OnGui begins with the shared frame,
 * then reads the manager's present state, draws controls from it and writes a change back in the
 * same call, so the panels keep no copy of the settings. The swim wave panel alone owns resources:
 * Awake makes them, Update fills the pictures, OnGui shows them and OnDestroy frees them.
 */
#include "render/debug/rendering_debuggers.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/render_texture.h"
#include "render/owned_resources.h"
#include "render/pipeline/top_view_mask_manager.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/quality/quality_manager.h"
#include "render/utility/swim_wave.h"
#include "resources/resources_manager.h"

namespace Draxen::GraphicUtility
{

using Manager::ResourcesManager;

namespace
{

constexpr float RowHeight = 40;

// Rows are 280 apart, so rows 0, 1 and 2 start at 30, 310 and 590.
bool LargeButton(int row, std::string_view label)
{
    constexpr float Width = 600, Height = 250, Gap = 30;
    GuiStyle style = DebugGui::skin().button;
    style.fontSize = 34;
    return DebugGui::Button({10, Gap + static_cast<float>(row) * (Height + Gap), Width, Height}, label, &style);
}

bool SwitchButton(bool isOn)
{
    return LargeButton(0, isOn ? "当前: On" : "当前: Off");
}

// The material is discarded straight away, because the attempt to load the shader and build from
// it is the whole test.
void ProbeShader(std::string_view name)
{
    DestroyLater(New<Material>(ResourcesManager::LoadShader(name).Get()).Get());
}

}

void TopViewMaskDebugger::LabelledToggle(float y, bool& value, std::string_view label)
{
    const GuiStyle style = Sized(DebugGui::skin().label);
    value = DebugGui::Toggle({padding, y, RowHeight, RowHeight}, value, {});
    DebugGui::Label({2 * padding + RowHeight, y, 600 - RowHeight, RowHeight}, label, &style);
}

void TopViewMaskDebugger::OnGui()
{
    DrawFrame("TopViewMask Debugger", {640, 400});
    // Comes after the frame, so the panel can still be closed while there is no manager.
    if (!AppFacade::topViewMaskManager) return;
    Manager::TopViewMaskManager& mask = *AppFacade::topViewMaskManager;
    // Rows are 70 apart: row 0 lies at 30, row 1 at 100 and row 4 at 310, which still fits the box
    // of 400.
    const auto rowAt = [](float row) { return 1.5f * padding * (row + 1) + RowHeight * row; };
    LabelledToggle(rowAt(0), mask.dbgOverride, "Override");
    LabelledToggle(rowAt(1), mask.dgbOverrideAllowTopView, "Allow Top View");

    const GuiStyle label = Sized(DebugGui::skin().label), text = RedText();
    int& count = mask.dgbOverrideMaxNumOfRendererRenderedPerFrame;
    DebugGui::Label({padding, rowAt(2), 250, RowHeight}, "Renderer per frame", &label);
    // The field is filled from the live value on each call and parsed straight back. Text that is
    // not a number, such as an emptied field, becomes 0.
    count =
        ParseInt(DebugGui::TextField({250 + 2 * padding, rowAt(2), 100, RowHeight}, std::to_string(count), &text)).value_or(0);

    LabelledToggle(rowAt(3), mask.dgbOverrideBlurOn, "Blur");
    LabelledToggle(rowAt(4), mask.dgbOverrideDistortOn, "Distort");
}

void TriSortDebugger::OnGui()
{
    DrawFrame("Tri Sort Debugger", {640, 320});
    // Without a manager or a current quality the switch is left out, but the two shader buttons
    // below still work.
    if (const auto quality = AppFacade::qualityManager; quality && quality->current) {
        bool& isOn = quality->current->charMeshTex.uiavatarTriangleSortOn;
        if (SwitchButton(isOn)) {
            isOn = !isOn;
            // The manager is told after the flag has changed, so it finds the new value.
            quality->OnTriangleSortChanged();
        }
    }
    if (LargeButton(1, "CustomResolve")) ProbeShader("Hidden/CustomResolve");
    if (LargeButton(2, "CinematicDOF")) ProbeShader("Hidden/PostProcessing/CinematicDOF");
}

void VRSDebugger::OnGui()
{
    DrawFrame("VRS Debugger", {640, 320});
    const auto quality = AppFacade::qualityManager;
    // The manager is tested first, so without one the button is not even drawn.
    if (quality && SwitchButton(quality->isVRSOn)) quality->OnApplyVRS(!quality->isVRSOn);
}

}

namespace Draxen::GraphicUtility::SwimWave
{

static Ref<RenderTexture> NewPicture(std::string_view role)
{
    constexpr int side = SwimWave::resolution;
    const Ref<RenderTexture> texture = New<RenderTexture>(side, side, 0, RenderTextureFormat::ARGB32, true);
    texture->name = Format("Swim wave {0} {1}x{1}", role, side);
    return texture;
}

void SwimWaveDebugger::Awake()
{
    // The pictures are made even if the shader is missing. A null material is the sign that Update
    // and OnGui go by.
    current = NewPicture("Current");
    last = NewPicture("Last");
    if (const Ref<Shader> shader = ResourcesManager::LoadShader("Hidden/Velmara Shaders/Util/Swim Wave Debugger"))
        material = New<Material>(shader.Get());
}

void SwimWaveDebugger::Update()
{
    if (!material) return;
    // Blitting changes the active render target; this puts the former one back when the method
    // ends.
    const ActiveTargetScope restoreTarget;
    // There is no source picture: the material's pass 0 draws the current waves and pass 1 the
    // last ones.
    Graphics::Blit(nullptr, current.Get(), material.Get(), 0);
    Graphics::Blit(nullptr, last.Get(), material.Get(), 1);
}

void SwimWaveDebugger::OnGui()
{
    constexpr float top = 1.5f * padding, side = 256;
    DrawFrame("Swim Wave Debugger", {640, 320});
    if (material) {
        DebugGui::Picture({padding, top, side, side}, current.Get());
        // The second picture starts at 296 and ends at 552, inside the frame of 640.
        DebugGui::Picture({side + 2 * padding, top, side, side}, last.Get());
    } else {
        const GuiStyle style = RedText();
        DebugGui::TextField({padding, top, 600, RowHeight}, "Load Debug Shader Failed", &style);
    }
}

void SwimWaveDebugger::OnDestroy()
{
    DestroyOwned(material);
    DestroyOwned(current);
    DestroyOwned(last);
}

}

namespace Draxen::PostProcessing
{

void DynamicResolutionDebug::OnGui()
{
    DynamicResolutionManager& manager = DynamicResolutionManager::Instance();
    const GuiStyle button = Sized(DebugGui::skin().button), text = Sized(DebugGui::skin().label);
    DrawFrame("DynamicResolution", {460, 400});
    if (DebugGui::Button({20, 20, 200, 70}, manager.IsEnabled() ? "Disable" : "Enable", &button))
        manager.Enable(!manager.IsEnabled());
    if (DebugGui::Button({240, 20, 200, 70}, manager.IsResolutionLocked() ? "Unlock" : "Lock", &button)) {
        // Asks for the state again at the click, so the action matches the label that was drawn.
        if (manager.IsResolutionLocked())
            manager.ReleaseResolution();
        else
            manager.LockResolution(&manager, true);
    }

    constexpr Rect up{20, 110, 200, 70}, down{240, 110, 200, 70};
    // One click moves the scale by 0.1, held between 0.5 and 1: from 0.95 "Up" gives 1, and from
    // 0.55 "Down" gives 0.5. Both buttons appear only while the manager is enabled and unlocked.
    constexpr float deltaSize = 0.1f;
    if (!manager.IsEnabled()) {
        DebugGui::Label(up, "DR is disable.", &text);
    } else if (manager.IsResolutionLocked()) {
        DebugGui::Label(up, "DR is locked.", &text);
    } else {
        if (DebugGui::Button(up, "Up", &button))
            manager.ForceUpdateScaleBuffer(std::min(manager.CurrentResolution() + deltaSize, 1.0f));
        if (DebugGui::Button(down, "Down", &button))
            manager.ForceUpdateScaleBuffer(std::max(manager.CurrentResolution() - deltaSize, 0.5f));
    }
    DebugGui::Label({20, 200, 600, 400}, Format("Scale: {0}\n{1}", manager.CurrentResolution(), manager.GetDebugInfo()), &text);
}

}
