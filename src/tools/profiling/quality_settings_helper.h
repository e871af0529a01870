#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <string>

namespace Draxen::GUIs
{

/// Lets the developers' menus flip single graphics features, past the quality presets. Where the camera, the quality settings or
/// the scene's object is missing, a getter returns false or 0 and a setter does nothing.
class QualitySettingsHelper
{
public:
    // ---- post-processing of the main camera
    static bool GetBloomEnabled(), GetFXAAEnabled(), GetSREnabled(), GetDOFEnabled(), GetGTAOEnabled();
    static void SetBloomEnabled(bool enabled), SetFXAAEnabled(bool enabled), SetSREnabled(bool enabled);
    static void SetDOFEnabled(bool enabled), SetGTAOEnabled(bool enabled);
    static float GetFXAAOffset();
    static void SetFXAAOffset(float offset);

    // ---- resolution and frame rate
    static bool GetDPIEnabled(int dpi);
    static bool GetHighResolutionEnabled(), GetHighFPSOpened(), GetLODCrossFadeEnabled(), GetCharacterShadowQuality();
    static void SetHighResolutionEnabled(bool on);
    static void SetHighFPSOpened(bool enabled);  // off goes back to the rate before
    static void SetLODCrossFadeEnabled(bool enabled), SetCharacterShadowQuality(bool enabled);
    static std::string IsEmulator();

    // ---- the scene
    static float GetMeteorMinParticleSize(), GetMeteorStartSize();
    static void SetMeteorMinParticleSize(float width), SetMeteorStartSize(float startSize);
    static int GetBoidsGroupCount();  // numbers the groups for the next two
    static int GetBoidsFishCount(int index);
    static void SetBoidsFishCount(int index, int count);
    static int GetGrassManagerMode();  // 0 no grass, 1 instanced, 2 indirect, 3 off
    static void SetGrassManagerMode(int mode);
    static bool GetVisibilityEnabled(), GetVisibilityProfilerEnabled();
    static void SetVisibilityEnabled(bool isOn), SetVisibilityProfilerEnabled(bool isOn);
    static bool GetCustomShadowOn();
    static void SetCustomShadowOn(bool on);
    static Vector3 GetCustomShadowCenter();

    // ---- tracing and capturing
    static bool GetSystraceSupportEnabled();
    static void SetSystraceSupportEnabled(bool enabled);  // from the next start on
    static void OpenRenderdocPanel();

    static void Describe(TypeBuilder<QualitySettingsHelper>& t);
};

}

namespace Draxen::RenderDoc
{

/// The place for a frame debugger's hook. This build captures nothing.
class RenderDocCapturer : public Component
{
public:
    static void Describe(TypeBuilder<RenderDocCapturer>& t);
};

}
