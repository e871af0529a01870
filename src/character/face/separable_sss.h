#pragma once

#include "character/render/drawers/camera_commands.h"
#include "host/maths/values.h"
#include "host/scene/component.h"
#include "render/quality/quality_levels.h"

namespace Draxen::Face
{

/// Blurs the skin in the picture of the camera on its object, as light that scatters below the surface would.
class SeparableSSS : public Component
{
public:
    // The settings of all instances.
    inline static float Scaler = 3.8f;
    inline static Vector3 MainColor{1, 0.5f, 0.1f}, Falloff{4, 0.3f, 0.3f};  // the kernel's strength and reach per channel
    inline static bool inGame = true;                                        // while false, adding does nothing
    inline static bool SSSon = false;                                        // added, and not removed since

    static Quality::SSSQualityLevel mode() { return mode_; }
    static void SetMode(Quality::SSSQualityLevel mode) { mode_ = mode, ++modeVersion; }

    static void AddSeparableSSS(Camera* camera);  // only to a camera that can grab its scene
    static void RemoveSeparableSSS(Camera* camera);

    /// Each entry holds the weights of the three channels and the sample's offset. The centre comes first.
    static void CalculateKernel(std::vector<Vector4>& kernel, int nSamples, Vector3 strength, Vector3 falloff);
    static Vector3 profile(float r, Vector3 falloff);
    static Vector3 gaussian(float variance, float r, Vector3 falloff);

    void SetCustomRenderTargets(RenderTexture* color, RenderTexture* depth);  // from the next recording on

    static void Describe(TypeBuilder<SeparableSSS>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnPreRender() override;

private:
    void BuildKernel();
    void UpdateKernel();
    void Record();
    void RecordPass(int pass);
    void RecordSceneTarget();
    bool FindSceneTargets();  // returns whether they have changed
    void ReleaseTexture();

    inline static Quality::SSSQualityLevel mode_ = Quality::SSSQualityLevel::Half;
    inline static int modeVersion = 0;

    Game::CameraCommands commands{"Separable Subsurface Scatter", CameraEvent::BeforeForwardAlpha};
    int recordedVersion = -1;
    Ref<Camera> renderCamera;
    Ref<Material> material;
    Ref<RenderTexture> sssTexture;  // between the two passes of the full mode
    Ref<RenderTexture> customColorRT, customDepthRT;
    Ref<RenderTexture> sceneColor, sceneDepth;  // into which the recorded commands draw
    std::vector<Vector4> kernel;
    Vector3 kernelStrength, kernelFalloff;  // what `kernel` was built from
};

/// Tells the skin shaders from where the light on its object shines.
class CharacterSSSLight : public Component
{
public:
    static constexpr float tickInterval = 1 / 30.0f;
    inline static Vector4 sssLightDir;

    static void DoSetLight(Vector3 dir);
    static void SetLight() { DoSetLight(sssLightDir.XYZ()); }

    static void Describe(TypeBuilder<CharacterSSSLight>& t);

protected:
    void Update() override;

private:
    float tickPassed = 0;
};

}
