#pragma once

#include "core/containers/requests.h"
#include "core/singleton.h"

#include <array>
#include <bitset>

namespace Draxen::PostProcessing
{

enum class DynamicResolutionMode : int { SavingPower, Effect, Lerp, ModeCount };
enum class DynamicResolutionLevel : int { SavingPower, Effect, Max, Min, ModeCount };
enum class DynamicResolutionEffectMode : int { RadialBlur, DarkWorld };

/// Shrinks all targets that allow it to the smallest scale that any reason asks for.
class DynamicResolutionManager : public Utility::Singleton<DynamicResolutionManager>
{
public:
    DynamicResolutionManager();

    void Enable(bool enable);  // stays off on an emulator, and while the frame-rate converter composes the interface
    bool IsEnabled() const { return enabled; }
    /// Stays locked until every asker has unlocked it or has ended.
    void LockResolution(const Ref<Referable>& asker, bool lock);
    void ReleaseResolution() { locks.Clear(); }
    bool IsResolutionLocked() const { return locks.value(); }
    float CurrentResolution() const { return currentResolution; }  // the last one applied while enabled

    /// Takes effect with the next change of a mode. Throws `std::out_of_range` for an unknown level.
    void SetResolution(DynamicResolutionLevel level, float resolution);
    void EnableDynamicResolutionMode(DynamicResolutionMode mode, bool enable);
    void EnableEffectMode(DynamicResolutionEffectMode effectMode, bool enable);
    void EnableLerpMode(bool enable, float lerp);  // 0 is the level `Max`, 1 is `Min`
    void ForceUpdateScaleBuffer(float resolution);
    std::string GetDebugInfo() const;

    static void Describe(TypeBuilder<DynamicResolutionManager>& t);

private:
    bool IsOn(DynamicResolutionMode mode) const { return modes.test(static_cast<size_t>(mode)); }
    float ScaleOf(DynamicResolutionLevel level) const { return resolutions[static_cast<size_t>(level)]; }
    float ScaleOf(DynamicResolutionMode mode) const;  // 1 while it is off
    void UpdateScalableBuffer();

    float currentResolution = 1;
    bool enabled = true;
    Requests<bool> locks;
    std::bitset<32> modes, effectModes;
    float lerp_ = 0;
    std::array<float, 4> resolutions{1, 1, 1, 1};
};

}
