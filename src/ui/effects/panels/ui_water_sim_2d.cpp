/*
 * Drives a small wave simulation from the device's acceleration and tilt and hands the result to
 * shaders. Start borrows the gyro and two textures, FixedUpdate smooths the input and steps the
 * textures with the material, and OnDestroy gives both back. The smoothed tilt is static, so each
 * vessel with a material moves it on in its own step. The two shader globals are shared as well,
 * so the last writer wins.
 */
#include "ui/effects/panels/ui_water_sim_2d.h"

#include "host/object/describe.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/time.h"
#include "render/property_id.h"
#include "ui/effects/panels/lit_canvas.h"

namespace Draxen
{

void UIwaterSim2D::Start()
{
    gyro.Borrow();
    rest = BorrowedGyro::Attitude();
    const auto format = DeviceCaps::current().Supports(RenderTextureFormat::ARGBHalf) ? RenderTextureFormat::ARGBHalf
                                                                                      : RenderTextureFormat::ARGB32;
    waves.second = TexturePair::Borrow({waveSize, 1}, format, "UIwaterSim1");
    waves.first = TexturePair::Borrow({waveSize, 1}, format, "UIwaterSim2");
    OnRectDimensionsChanged();
}

void UIwaterSim2D::OnDestroy()
{
    gyro.GiveBack();
    waves.Release();
}

void UIwaterSim2D::OnRectDimensionsChanged()
{
    if (!waves.first) return;
    const Vector2 canvas = LitCanvas::Size(), own = rectTransform().rect().size();
    ShaderGlobals::SetVector("_BkgScle"_id, {std::min(1.0f, canvas.x / own.x), std::min(1.0f, canvas.y / own.y), 0, 0});
}

void UIwaterSim2D::FixedUpdate()
{
    if (!simMat) return;
    for (const AccelerationEvent& event : DeviceInput::accelerationEvents())
        acc = Vector3::Lerp(acc, event.acceleration, event.deltaTime / Time::fixedDeltaTime);
    const Quaternion attitude = BorrowedGyro::Attitude();
    point = Vector3::Lerp(point, rest.Inverse() * attitude * angle + Vector3::Up * ratio, bufferg);
    // With the default angle and ratio, a device held in the rest pose draws `point` towards (0,
    // -0.6, 1), where this weight is 0 and the rest pose stays. A tilt lowers z, and the rest pose
    // then follows the attitude.
    rest = Quaternion::Slerp(rest, attitude, 1 - point.z);

    // At acc.y 1 the divisor would be 0, so the stored slope is kept. An acceleration of (0.5, -1)
    // gives 0.5 / -2 = -0.25.
    const float slope = acc.y == 1 ? grav : acc.x / (acc.y - 1);
    // Taken before the smoothing below: with a buffer of 1 both differences would be 0 afterwards.
    const float pitchChange = acc.y - pitch, slopeChange = slope - grav;
    pitch += pitchChange * Mathx::Clamp01(buffer);
    grav += slopeChange * Mathx::Clamp01(buffer);
    simMat->SetVector("_GyroVec"_id, {pitchChange, point.y, -slope, slopeChange});
    ShaderGlobals::SetTexture("_WaveRT"_id, waves.Step(*simMat).Get());
    OnRectDimensionsChanged();  // the scale goes with the waves, whichever vessel wrote it last
}

void UIwaterSim2D::Describe(TypeBuilder<UIwaterSim2D>& t)
{
    t.Name("UIwaterSim2D").Base<UiComponent>();
    t.Saved("simMat", &UIwaterSim2D::simMat);
    t.Saved("waveSize", &UIwaterSim2D::waveSize);
    t.Saved("ratio", &UIwaterSim2D::ratio);
    t.Saved("buffer", &UIwaterSim2D::buffer);
    t.Saved("bufferg", &UIwaterSim2D::bufferg);
    t.Saved("angle", &UIwaterSim2D::angle);
}

static const Registered<UIwaterSim2D> registered;

}
