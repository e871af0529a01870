#pragma once

#include "character/render/drawers/camera_commands.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"

namespace Draxen::RenderPipeline
{
class SceneRenderTarget;
}

namespace Draxen::ScreenSpacePlanarReflection
{

/// Has the GPU mirror the world camera's picture in the level plane through this object, for the water's shaders.
class SSPRLutCompute : public Component
{
public:
    /// The bits of `testMsk`.
    enum Test : int { SkipClear = 1, SkipProjection = 2, SkipResolve = 4, SkipFillHoles = 8, KeepTarget = 16, NoUav = 256 };

    inline static bool FallBack2Grab = false;  // off everywhere, until the scripts switch it on again
    inline static int testMsk = 0;

    float ScreenStretchThreshold = 0.8f, StretchIntensity = 4;
    bool FillHolesPass = true;
    bool FillHoles3x3 = true;  // the finer way, with four times the groups
    bool EnableStencilOptimize = true;
    bool useGlobalSetting = true;  // enabling takes the size from the quality settings
    float qualitySizeRatio = 1;    // of the camera's pixels

    static void EnableSSPR(bool flag) { FallBack2Grab = !flag; }

    // After setting either, the next frame clears the map.
    bool UseRollFlagClear() const { return useRollFlagClear; }
    void SetUseRollFlagClear(bool use) { useRollFlagClear = use, ResetRollFlags(); }
    bool OnePassMode() const { return onePassMode; }
    void SetOnePassMode(bool on) { onePassMode = on, ResetRollFlags(); }

    static void Describe(TypeBuilder<SSPRLutCompute>& t);

protected:
    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void Update() override;
    void OnDestroy() override;

private:
    void Stop();
    static bool HashMapUseTexture();

    bool LoadShader();
    void SetShaderKeywords() const;
    void UpdateCmdBuf2Cam(bool discard);
    void ResetRollFlags() { waterFlag = 1; }
    bool RollFlag();  // true when the map must be cleared
    void PrepareRT(int width, int height);
    void ReleaseRT();
    void BuildCmd(const Camera& camera, bool doclear);
    void RecordKernels(CommandBuffer& cmd, Vector2Int groups, bool doclear) const;

    inline static Ref<Camera> targetCamera;  // the world camera of the last update

    bool useRollFlagClear = true, onePassMode = false;
    int waterFlag = 1;  // tells this frame's entries of the map from older ones: odd for water, one less for reflections

    Ref<ComputeShader> _SSPRcs;
    bool isShaderMissing = false;
    Ref<RenderTexture> _SSPRColorRT, _SSPRHashRT;
    Held<ComputeBuffer> _SSPRHashBuf;
    Ref<Camera> currentCamera;
    Ref<RenderPipeline::SceneRenderTarget> srt;
    Game::CameraCommands commands{"SSPR", CameraEvent::BeforeForwardAlpha};
};

}
