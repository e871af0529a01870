/*
 * Runs a skin blur as full-screen draws in a command buffer attached to a camera. Adding the
 * effect enables a component, which loads its material, attaches the buffer and builds a kernel of
 * weighted sample offsets. Before rendering, the kernel goes to the material, and the commands are
 * recorded again if the scene's targets or the quality mode have changed. Quality, colour, falloff
 * and scale are static and so shared by all instances, while textures, material and commands
 * belong to one. A separate light component publishes its direction as a shader global.
 */
#include "character/face/separable_sss.h"

#include "app/const/shader_config_data.h"
#include "character/render/materials.h"
#include "core/engine/game_object_ex.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/time.h"
#include "render/pipeline/grab_command_buffer.h"
#include "render/pipeline/scene_render_target.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Face
{

using CommandBuf::GrabCommandBuffer;
using Quality::SSSQualityLevel;

static constexpr int KernelSamples = 21;
static constexpr int FullFirstPass = 0, FullSecondPass = 1, HalfPass = 2;

static const PropertyId kernelId = PropertyKey("_Kernel").id;
static const PropertyId scaleId = PropertyKey("_SSSScale").id;
static const PropertyId mainTexId = PropertyKey("_SSS_MainTex").id;
static const PropertyId lightDirId = PropertyKey("_SSSLightDir").id;

// ---- Switching

void SeparableSSS::AddSeparableSSS(Camera* camera)
{
    if (!camera || !inGame) return;
    const auto grab = camera->gameObject().GetComponent<GrabCommandBuffer>();
    // Without a grab component nothing changes, and SSSon keeps its former value.
    if (!grab) return;
    grab->SetForceGrab(true, 1);
    // Removing the effect merely disables the component, so a later add finds it again and has to
    // enable it explicitly.
    GameObjectEx::GetOrAddComponent<SeparableSSS>(camera->gameObject())->SetEnabled(true);
    SSSon = true;
}

void SeparableSSS::RemoveSeparableSSS(Camera* camera)
{
    if (!camera) return;
    if (const auto grab = camera->gameObject().GetComponent<GrabCommandBuffer>()) grab->SetForceGrab(false, 1);
    if (const auto effect = camera->gameObject().GetComponent<SeparableSSS>()) effect->SetEnabled(false);
    SSSon = false;
}

void SeparableSSS::OnEnable()
{
    renderCamera = gameObject().GetComponent<Camera>();
    if (!renderCamera) return;
    renderCamera->drawsThroughTexture = true;
    renderCamera->clearStencilAfterLighting = true;
    // If the shader can't be loaded the material stays null, and Record then leaves the buffer
    // empty.
    if (const auto shader = Manager::ResourcesManager::LoadShader(Game::ShaderConfig().separableSSSShader))
        material = New<Material>(shader.Get());
    commands.AttachTo(renderCamera.Get());
    // modeVersion counts up from 0, so -1 differs from it and the next OnPreRender records, even
    // if the scene targets are the same as before.
    recordedVersion = -1;
    BuildKernel();
}

void SeparableSSS::OnDisable()
{
    ReleaseTexture();
    commands.Release();
    DestroyLater(std::exchange(material, nullptr).Get());
}

void SeparableSSS::OnDestroy()
{
    // SSSon is shared. A component that was already disabled must not clear it, since another
    // camera may have set it since.
    if (enabled()) SSSon = false;  // it has gone with its camera
}

void SeparableSSS::OnPreRender()
{
    UpdateKernel();
    // FindSceneTargets stands first because it also stores the new targets. Were it second, a mode
    // change would skip it and Record would draw into the old ones.
    if (FindSceneTargets() || recordedVersion != modeVersion) Record();
}

// ---- The kernel

Vector3 SeparableSSS::gaussian(float variance, float r, Vector3 falloff)
{
    Vector3 weights;
    for (int channel = 0; channel < 3; ++channel) {
        // The falloff stretches the distance per channel: at r = 1, a falloff of 4 gives q of
        // about 0.25 and 0.3 gives about 3.3, so the first channel spreads much further. The small
        // addend avoids dividing by zero.
        const float q = r / (falloff[channel] + 0.001f);
        weights[channel] = std::exp(-q * q / (2 * variance)) / (6.28f * variance);
    }
    return weights;
}

Vector3 SeparableSSS::profile(float r, Vector3 falloff)
{
    // The weights add up to 0.817, not 1. That does no harm in CalculateKernel, which divides each
    // channel by its own sum.
    static constexpr struct {
        float weight, variance;
    } terms[] = {{0.05f, 0.005f}, {0.1f, 0.0484f}, {0.118f, 0.187f}, {0.113f, 0.567f}, {0.358f, 1.99f}, {0.078f, 7.41f}};
    Vector3 sum;
    for (const auto& [weight, variance] : terms) sum = sum + gaussian(variance, r, falloff) * weight;
    return sum;
}

void SeparableSSS::CalculateKernel(std::vector<Vector4>& kernel, int nSamples, Vector3 strength, Vector3 falloff)
{
    kernel.clear();
    // One sample would make the step below divide by zero, so fewer than two leave the kernel
    // empty.
    if (nSamples < 2) return;
    const float range = nSamples > 20 ? 3 : 2;
    const float step = 2 * range / static_cast<float>(nSamples - 1);
    for (int i = 0; i < nSamples; ++i) {
        // Squaring with the sign kept crowds the samples around the centre while the ends stay at
        // the full range. With 21 samples the range is 3 and the step 0.3, so o = 0.3 becomes 0.03
        // and o = 3 stays 3.
        const float o = -range + static_cast<float>(i) * step;
        kernel.push_back({0, 0, 0, o * std::abs(o) / range});
    }

    Vector3 sum;
    for (size_t i = 0; i < kernel.size(); ++i) {
        const float offset = kernel[i].w;
        // The samples are unevenly spaced, so each is weighted by the stretch it covers: half the
        // distance to both neighbours, or to the single one at an end. Overwriting entries as the
        // loop goes is fine because w keeps its offset.
        const float before = i > 0 ? std::abs(offset - kernel[i - 1].w) : 0;
        const float after = i + 1 < kernel.size() ? std::abs(offset - kernel[i + 1].w) : 0;
        const Vector3 weights = profile(offset, falloff) * ((before + after) / 2);
        kernel[i] = {weights.x, weights.y, weights.z, offset};
        sum = sum + weights;
    }

    const auto centre = kernel.begin() + nSamples / 2;
    // Moves the centre to the front and shifts those before it back by one: of 21, entry 10
    // becomes entry 0 and entries 0 to 9 become 1 to 10.
    std::rotate(kernel.begin(), centre, centre + 1);
    for (int channel = 0; channel < 3; ++channel) {
        // Each channel's weights are scaled to add up to its strength, and the centre gets the
        // rest, so the total is 1 and the blur keeps the brightness. At strength 0.5, half the
        // weight is spread by the profile and 0.5 is added to the centre.
        for (Vector4& sample : kernel) sample[channel] = strength[channel] * (sample[channel] / sum[channel]);
        kernel.front()[channel] += 1 - strength[channel];
    }
}

void SeparableSSS::BuildKernel()
{
    // These copies let UpdateKernel notice a change to the shared settings; each instance compares
    // against its own.
    kernelStrength = MainColor;
    kernelFalloff = Falloff;
    CalculateKernel(kernel, KernelSamples, kernelStrength, kernelFalloff);
}

void SeparableSSS::UpdateKernel()
{
    if (mode_ == SSSQualityLevel::Off || !material) return;
    const auto differ = [](Vector3 a, Vector3 b) { return a.x != b.x || a.y != b.y || a.z != b.z; };
    if (differ(MainColor, kernelStrength) || differ(Falloff, kernelFalloff)) BuildKernel();
    material->SetVectorArray(kernelId, kernel);
    material->SetFloat(scaleId, Scaler);
}

// ---- The commands

void SeparableSSS::SetCustomRenderTargets(RenderTexture* color, RenderTexture* depth)
{
    customColorRT = color;
    customDepthRT = depth;
}

void SeparableSSS::Record()
{
    if (!commands.hasBuffer()) return;
    CommandBuffer& buffer = commands.buffer();
    buffer.Clear();
    ReleaseTexture();
    // Noted before the material is checked, so that a missing material gives one empty recording
    // instead of a new attempt each frame.
    recordedVersion = modeVersion;
    if (!material) return;

    if (mode_ == SSSQualityLevel::Full) {
        buffer.name = "Separable Subsurface Scatter Full";
        const int width = renderCamera->pixelWidth(), height = renderCamera->pixelHeight();
        // Held after recording, since the recorded commands go on using it in later frames. The
        // next Record or OnDisable gives it back.
        sssTexture = RenderTexture::GetTemporary(width, height, 0, RenderTextureFormat::DefaultHDR);
        sssTexture->name = Format("SSS temp renderTexture {0} X {1}", width, height);
        buffer.SetRenderTarget(sssTexture, LoadAction::DontCare, StoreAction::Store);
        RecordPass(FullFirstPass);
        buffer.SetGlobalTexture(mainTexId, sssTexture);
        RecordSceneTarget();
        RecordPass(FullSecondPass);
    } else if (mode_ == SSSQualityLevel::Half) {
        buffer.name = "Separable Subsurface Scatter Half";
        RecordSceneTarget();
        RecordPass(HalfPass);
    }
}

void SeparableSSS::RecordPass(int pass)
{
    commands.buffer().DrawFull(Game::FullScreenQuad(), material.Get(), pass);
}

void SeparableSSS::RecordSceneTarget()
{
    CommandBuffer& buffer = commands.buffer();
    // A pair counts only when both its colour and depth are set; half a pair falls through to the
    // next choice.
    if (customColorRT && customDepthRT)
        buffer.SetRenderTarget(customColorRT, customDepthRT);
    else if (sceneColor && sceneDepth)
        buffer.SetRenderTarget(sceneColor, sceneDepth);
    else
        buffer.SetRenderTarget(TargetId::CameraTarget);
}

bool SeparableSSS::FindSceneTargets()
{
    const auto scene = gameObject().GetComponent<RenderPipeline::SceneRenderTarget>();
    // Without the component both are null, so losing it also counts as a change and sends the
    // drawing back to the camera's target.
    const Ref<RenderTexture> color = scene ? scene->GetColorTarget() : nullptr, depth = scene ? scene->GetDepthTarget() : nullptr;
    if (color == sceneColor && depth == sceneDepth) return false;
    sceneColor = color;
    sceneDepth = depth;
    return true;
}

void SeparableSSS::ReleaseTexture()
{
    // Record and OnDisable both come here; emptying the member keeps a texture from being given
    // back twice.
    RenderTexture::ReleaseTemporary(std::exchange(sssTexture, nullptr).Get());
}

// ---- The light

void CharacterSSSLight::DoSetLight(Vector3 dir)
{
    ShaderGlobals::SetVector(lightDirId, {dir.x, dir.y, dir.z, 0});
}

void CharacterSSSLight::Update()
{
    tickPassed += Time::deltaTime;
    if (tickPassed < tickInterval) return;
    // Starts again from zero and drops the excess: at 0.02 s a frame, the direction is sent every
    // second frame, 0.04 s apart, not every 1/30 s.
    tickPassed = 0;
    const Vector3 toLight = -transform().forward();
    // Static, so with several such lights the last one to tick sets the direction.
    sssLightDir = {toLight.x, toLight.y, toLight.z, 0};
    SetLight();
}

void SeparableSSS::Describe(TypeBuilder<SeparableSSS>& t)
{
    t.Name("Draxen.Face.SeparableSSS").Base<Component>();
}

void CharacterSSSLight::Describe(TypeBuilder<CharacterSSSLight>& t)
{
    t.Name("Draxen.Face.CharacterSSSLight").Base<Component>();
}

static const Registered<SeparableSSS, CharacterSSSLight> registered;

}
