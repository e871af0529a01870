/*
 * Collects transparent fragments in per-pixel lists and blends them over the picture. Each render
 * makes sure the buffers fit the screen, binds them for the shaders at once, and records a
 * full-screen blend to run later. A global keyword tells shaders to append, so it must be switched
 * off whenever the lists aren't in use.
 */
#include "render/postprocess/effects/oit.h"

#include "host/render/device_caps.h"
#include "host/render/graphics.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/shader_globals.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

constexpr std::string_view ListKeyword = "_PPLL_OIT";

class OITRenderer final : public EffectRenderer<OIT>
{
public:
    using EffectRenderer::EffectRenderer;

    void Render(PostProcessRenderContext& context) override
    {
        // Leaves before the buffers are touched, so a preview camera neither resizes them nor
        // fills the lists.
        if (context.camera().kind == CameraKind::Preview) return StopCollecting();
        CheckBuffers(context.width * context.height, std::clamp(settings.bufferLayerCount.value, 1, 10));

        // At once, not recorded: the scene is drawn before the command buffer runs.
        ShaderGlobals::EnableKeyword(ListKeyword);
        // The slots have to match those in the shaders. The nodes' counter hands out list entries,
        // and setting it to 0 starts the lists afresh.
        Graphics::SetRandomWriteTarget(1, nodes.Get(), false);
        Graphics::SetRandomWriteTarget(2, heads.Get());
        nodes->counter = 0;

        const ScopedSample sample(context, "OIT Blend");
        context.command->SetRenderTarget(context.source, context.depth, LoadAction::Load, StoreAction::Store);
        // The blend type is the pass index, so the enum's order must follow the shader.
        RuntimeUtilities::DrawFullscreenTriangle(*context.command, context.source, context.Sheet("Hidden/OIT/OIT_Blend"),
                                                 static_cast<int>(settings.blendType.value));
    }

    void OnDisable() override
    {
        StopCollecting();
        nodes = heads = nullptr;
    }

private:
    static void StopCollecting()
    {
        ShaderGlobals::DisableKeyword(ListKeyword);
        Graphics::ClearRandomWriteTargets();
    }

    void CheckBuffers(int pixels, int layers)
    {
        // Both buffers are made together, so checking one for null is enough. At 1920 x 1080 with
        // 4 layers there are 8,294,400 nodes of 16 bytes, about 133 MB.
        if (heads && heads->count == pixels && nodes->count == pixels * layers) return;
        nodes = Make<ComputeBuffer>(pixels * layers, 16, BufferKind::Counter);
        heads = Make<ComputeBuffer>(pixels, 4, BufferKind::Raw);
        nodes->name = "OIT nodes", heads->name = "OIT heads";
        // Drops the bindings to the replaced buffers; the caller binds the new ones next.
        Graphics::ClearRandomWriteTargets();
    }

    Held<ComputeBuffer> nodes, heads;
};

}

bool OIT::IsSupported()
{
    // Two buffers are written at the same time, so one write target isn't enough.
    return DeviceCaps::current().maxRandomWriteTargets > 1 && DeviceCaps::current().shaderLevel > 49;
}

void OIT::Describe(TypeBuilder<OIT>& t)
{
    DescribeEffect<OITRenderer>(t, "Host.PostProcessing.OIT", "OIT");
    t.Saved("blendType", &OIT::blendType);
    t.Saved("bufferLayerCount", &OIT::bufferLayerCount);
}

template <>
constexpr const char* parameterName<OITBlendTypeParameter> = "Host.PostProcessing.OITBlendTypeParameter";

static const Registered<OIT, OITBlendTypeParameter> registered;

}
