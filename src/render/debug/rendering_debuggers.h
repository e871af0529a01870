#pragma once

#include "render/debug/debug_panel.h"

namespace Draxen::GraphicUtility
{

/// Edits the overrides of the top-view mask.
class TopViewMaskDebugger : public DebugPanel
{
public:
    static void OpenTopViewMaskDebugger() { Open<TopViewMaskDebugger>("Top View Mask Debugger"); }

protected:
    void OnGui() override;

private:
    static void LabelledToggle(float y, bool& value, std::string_view label);
};

/// Switches the sorting of triangles for avatars, and tries whether two shaders load.
class TriSortDebugger : public DebugPanel
{
public:
    static void OpenTriSortDebugger() { Open<TriSortDebugger>("Tri Sort Debugger"); }

protected:
    void OnGui() override;
};

/// Switches variable-rate shading.
class VRSDebugger : public DebugPanel
{
public:
    static void OpenVRSDebugger() { Open<VRSDebugger>("VRS Debugger"); }

protected:
    void OnGui() override;
};

}

namespace Draxen::GraphicUtility::SwimWave
{

/// Shows the swim waves of this frame and of the last.
class SwimWaveDebugger : public DebugPanel
{
public:
    static void OpenSwimWaveDebugger() { Open<SwimWaveDebugger>("Swim Wave Debugger"); }

protected:
    void Awake() override;
    void Update() override;
    void OnGui() override;
    void OnDestroy() override;

private:
    Ref<Material> material;  // null when the shader is missing
    Ref<RenderTexture> current, last;
};

}

namespace Draxen::PostProcessing
{

/// Shows the dynamic resolution with its reasons, and sets it by hand.
class DynamicResolutionDebug : public GraphicUtility::DebugPanel
{
public:
    static void OpenDebugPanel() { Open<DynamicResolutionDebug>("Dynamic Resolution Debug"); }

protected:
    void OnGui() override;
};

}
