/*
 * Chooses the scale of the scalable buffers from several reasons to lower it. The switches store
 * their state and end in `UpdateScalableBuffer`, which applies the lowest scale asked for, or full
 * size while scaling is disabled. During a lock the state is still stored, but the buffers stay as
 * they are until an update after it. `SetResolution` just stores a level's scale, which also waits
 * for the next update.
 */
#include "render/postprocess/dynamic_resolution_manager.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/textures/render_texture.h"
#include "platform/hub_sdk_manager.h"
#include "render/quality/frame_rate/frc_controller.h"

namespace Draxen::PostProcessing
{

using Mode = DynamicResolutionMode;
using Level = DynamicResolutionLevel;

static bool IsEmulator()
{
    return AppFacade::hubSdkManager && AppFacade::hubSdkManager->IsEmulator();
}

DynamicResolutionManager::DynamicResolutionManager() : enabled(!IsEmulator()) {}

void DynamicResolutionManager::Enable(bool enable)
{
    // Where `FRCController` has support, it is told of the wish first; if it then reports itself
    // enabled, scaling is off here.
    if (FRCController::CheckFRCSupportUI()) {
        FRCController::SetDynamicResolution(enable);
        enable = enable && !FRCController::GetFRCEnabled();
    }
    enabled = enable && !IsEmulator();
    UpdateScalableBuffer();
}

void DynamicResolutionManager::LockResolution(const Ref<Referable>& asker, bool lock)
{
    if (lock)
        locks.Ask(asker, true);
    else
        locks.Withdraw(asker);
}

void DynamicResolutionManager::SetResolution(Level level, float resolution)
{
    resolutions.at(static_cast<size_t>(level)) = resolution;
}

void DynamicResolutionManager::EnableDynamicResolutionMode(Mode mode, bool enable)
{
    if (IsOn(mode) == enable) return;
    modes.set(static_cast<size_t>(mode), enable);
    UpdateScalableBuffer();
}

void DynamicResolutionManager::EnableEffectMode(DynamicResolutionEffectMode effectMode, bool enable)
{
    // The effects share one mode: with DarkWorld and RadialBlur both on, turning one off leaves
    // the scale alone, and turning off the second lifts it.
    effectModes.set(static_cast<size_t>(effectMode), enable);
    EnableDynamicResolutionMode(Mode::Effect, effectModes.any());
}

void DynamicResolutionManager::EnableLerpMode(bool enable, float lerp)
{
    lerp = Mathx::Clamp01(lerp);
    // A new `lerp` while the mode is on still has to reach the buffers, so
    // `EnableDynamicResolutionMode` won't do here: it returns when the switch is unchanged.
    if (IsOn(Mode::Lerp) == enable && (!enable || lerp == lerp_)) return;
    modes.set(static_cast<size_t>(Mode::Lerp), enable);
    lerp_ = enable ? lerp : 0;
    UpdateScalableBuffer();
}

void DynamicResolutionManager::ForceUpdateScaleBuffer(float resolution)
{
    // Passes over the modes and `enabled`, but not a lock. The next update replaces the value.
    if (IsResolutionLocked()) return;
    currentResolution = resolution;
    ScalableBuffers::Resize(resolution, resolution);
}

float DynamicResolutionManager::ScaleOf(Mode mode) const
{
    // A mode that is off counts as full size, so it doesn't affect the minimum.
    if (!IsOn(mode)) return 1;
    // 0 gives the Max level and 1 the Min: with Min 0.5, Max 1 and `lerp_` 0.25 the scale is 0.125
    // + 0.75 = 0.875.
    if (mode == Mode::Lerp) return lerp_ * ScaleOf(Level::Min) + (1 - lerp_) * ScaleOf(Level::Max);
    return ScaleOf(mode == Mode::SavingPower ? Level::SavingPower : Level::Effect);
}

void DynamicResolutionManager::UpdateScalableBuffer()
{
    if (IsResolutionLocked()) return;
    if (enabled)
        ForceUpdateScaleBuffer(std::min({1.0f, ScaleOf(Mode::SavingPower), ScaleOf(Mode::Effect), ScaleOf(Mode::Lerp)}));
    else
        ScalableBuffers::Resize(1, 1);
}

std::string DynamicResolutionManager::GetDebugInfo() const
{
    // The text shows what the modes ask for, even while scaling is disabled or locked, so the
    // buffers may differ.
    const auto scaleOf = [&](DynamicResolutionEffectMode effect) {
        return effectModes.test(static_cast<size_t>(effect)) ? ScaleOf(Mode::Effect) : 1;
    };
    const std::string reasons =
        Format("Saving power : {0}\nDarkWorld : {1}\nRadialBlur : {2}\n", ScaleOf(Mode::SavingPower),
               scaleOf(DynamicResolutionEffectMode::DarkWorld), scaleOf(DynamicResolutionEffectMode::RadialBlur));
    return Format("{0}Lerp : {1}\t({2}, {3})\n", reasons, ScaleOf(Mode::Lerp), ScaleOf(Level::Min), ScaleOf(Level::Max));
}

void DynamicResolutionManager::Describe(TypeBuilder<DynamicResolutionManager>& t)
{
    t.Name("Host.PostProcessing.DynamicResolutionManager").Base<Shared>();
    t.Property("Instance", [] { return &Instance(); }, nullptr);
    t.Method("Enable", &DynamicResolutionManager::Enable);
    t.Method("EnableLerpMode", &DynamicResolutionManager::EnableLerpMode);
}

static const Registered<DynamicResolutionManager> registered;

}
