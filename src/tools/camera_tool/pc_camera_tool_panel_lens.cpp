/*
 * Connects the lens controls of the panel to the free camera and to the depth of field. The
 * sliders hold the current values: a change of field of view or shake goes straight to the camera,
 * while a change of one depth slider sends all four depth values together. The presets only write
 * to sliders. The handheld switch is kept in the cut scene, so it does nothing until one is set.
 */
#include "camera/virtual/explore/super_free_camera.h"
#include "tools/camera_tool/const.h"
#include "tools/camera_tool/depth_of_field_handler.h"
#include "tools/camera_tool/pc_camera_tool_panel.h"
#include "tools/camera_tool/timeline/timeline_area_view.h"
#include "tools/child_lookup.h"
#include "ui/widgets/ui_button.h"
#include "ui/widgets/ui_toggle.h"

namespace Draxen::PCCameraTool
{

void PCCameraToolPanel::InitSliders()
{
    using Panel = PCCameraToolPanel;
    // The listener is bound to the panel and not to the local slider, so it stays valid when the
    // slider is returned and stored in its field.
    const auto bind = [this](std::string_view path, float minimum, float maximum, void (Panel::*listener)(float)) {
        SliderInst slider(RequiredChild(transform(), path), minimum, maximum);
        slider.AddValueChangeListener(Call(this, listener));
        return slider;
    };
    fovSlider = bind("Content/Sliders/Fov", Const::FOV_MIN, Const::FOV_MAX, &Panel::OnFovValueChenge);
    dofDistSlider = bind("Content/Sliders/DOF_dist", Const::DOF_DIST_MIN, Const::DOF_DIST_MAX, &Panel::OnDofValueChange);
    dofFarSlider = bind("Content/Sliders/DOF_far", Const::DOF_FAR_MIN, Const::DOF_FAR_MAX, &Panel::OnDofValueChange);
    dofNearSlider = bind("Content/Sliders/DOF_near", Const::DOF_NEAR_MIN, Const::DOF_NEAR_MAX, &Panel::OnDofValueChange);
    dofWidthSlider = bind("Content/Sliders/DOF_width", Const::DOF_WIDTH_MIN, Const::DOF_WIDTH_MAX, &Panel::OnDofValueChange);
    handheldSlider = bind("Content/handheldstrength", 0, 1, &Panel::OnHandheldStrengthChange);
    handheldSlider.SetValue(1);
}

void PCCameraToolPanel::OnFovValueChenge(float value)
{
    freeCamera().SetCameraStateFov(value);
}

Vector4 PCCameraToolPanel::dofValues() const
{
    // The order is distance, near, far, width, and ApplyDof gets the vector in this order. It
    // differs from the order in which InitSliders binds them.
    return {dofDistSlider.GetValue(), dofNearSlider.GetValue(), dofFarSlider.GetValue(), dofWidthSlider.GetValue()};
}

void PCCameraToolPanel::OnDofValueChange(float)
{
    DepthOfFieldHandler::ApplyDof(dofValues());
}

// ---- handheld

void PCCameraToolPanel::OnHandheldStrengthChange(float value)
{
    freeCamera().SetNoiseStrength(value);
}

void PCCameraToolPanel::OnHandheldClick()
{
    // The switch belongs to the shot, so without a cut scene there is nothing to flip.
    if (!cutScene_) return;
    const bool isOn = cutScene_->enableHandheld = !cutScene_->enableHandheld;
    // The label names what the next click will do: it offers to switch off while handheld is on.
    SetBtn(*handheldBtn, isOn ? "关闭手持" : "开启手持");
    // Outside playback only the scene's flag changes and the camera is left alone.
    if (timelineAreaView->isPlaying()) freeCamera().EnableHandheld(isOn);
    handheldSlider.SetInteractable(isOn);
}

// ---- presets

void PCCameraToolPanel::InitToggle()
{
    for (const char* path : {"Content/Sliders/DOF_1", "Content/Sliders/DOF_2", "Content/Sliders/DOF_3"}) {
        // A copy of the reference, not a reference into the vector, which may move its elements as
        // it grows.
        const Ref<UIToggle> toggle = toggles.emplace_back(RequiredChild<UIToggle>(transform(), path));
        toggle->actionChange = Call(this, &PCCameraToolPanel::OnPresetChange, toggle);
    }
}

void PCCameraToolPanel::OnPresetChange(const Ref<UIToggle>& toggle, bool isOn)
{
    for (const Ref<UIToggle>& other : toggles) {
        if (other != toggle) other->SetIsOn(false, false);
    }
    using enum EDOFTemplateType;
    // Switching a preset off leaves the sliders where they are. The preset is chosen by the last
    // character of the object's name, and a name that ends in neither 1 nor 2 counts as Low, so
    // renaming these objects changes their meaning.
    if (isOn) SetDOFTemplate(toggle->NameEndsWith("1") ? High : toggle->NameEndsWith("2") ? Middle : Low);
}

void PCCameraToolPanel::SetDOFTemplate(EDOFTemplateType type)
{
    using enum EDOFTemplateType;
    static constexpr struct {
        EDOFTemplateType type;
        float fov, width;
    } presets[] = {{High, 39.14f, 2.3f}, {Middle, 75.75f, 0.5f}, {Low, 10.15f, 7}};
    // NONE has no row and so changes nothing. Middle, for example, sets the field of view to 75.75
    // and the width to 0.5; near 4 and far 8 are common to the three, and the distance stays as
    // the user left it.
    for (const auto& preset : presets) {
        if (preset.type != type) continue;
        fovSlider.SetValue(preset.fov);
        dofWidthSlider.SetValue(preset.width);
        dofNearSlider.SetValue(4);
        dofFarSlider.SetValue(8);
    }
}

}
