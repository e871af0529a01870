/*
 * Records the compute work that blurs what lies before and behind the focus of a picture. The
 * settings become two layers, near and far, and each active one gets a buffer of sample points
 * shaped like the lens opening. The circles of confusion are worked out at full size, split by
 * layer and used to list the blurred tiles on the GPU, so that indirect dispatches gather those
 * tiles alone. With both layers active, the blurred far picture goes into the near layer's input
 * before the near blur runs. The steps pass their results through named temporary targets, so
 * their order in Render matters.
 */
#include "render/postprocess/effects/diaphragm_dof.h"

#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/compute_shader.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/effects/depth_reconstruction.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

using RuntimeUtilities::DivideAndRoundUp;

// Dispatches over the picture run one thread group for each tile, so this side has to agree with
// the group size in the shaders.
constexpr int TileSide = 8;
// Samples count along one axis and are squared later, so 256 already stands for 65536 points in
// one kernel.
constexpr int MaxSamples = 256, MaxDilations = 64;  // safety limits, far above what any profile needs

Vector2Int TilesOf(Vector2Int size)
{
    // Rounding up covers the partial tiles at the edges: 1366 by 768 pixels give 171 by 96 tiles.
    return PostProcessRenderContext::AtLeastOnePixel({DivideAndRoundUp(size.x, TileSide), DivideAndRoundUp(size.y, TileSide)});
}

/// Keeps a buffer that is large enough.
void ValidateComputeBuffer(Held<ComputeBuffer>& buffer, int count, BufferKind kind)
{
    // The buffer never shrinks, so after a drop in resolution it holds more elements than were
    // asked for, and shaders need the real count from their parameters. A replacement starts
    // without the old contents; the callers refill the buffer or reset its counter in each frame,
    // so nothing is lost.
    if (!buffer || buffer->count < count) buffer = Make<ComputeBuffer>(count, 4, kind);
}

/// Records the values and the dispatch of one kernel. Throws when the shader or the kernel is missing.
class Kernel
{
public:
    // Keeps a plain pointer, so the Ref passed in has to outlive the recording; the renderer's own
    // shaders member sees to that. In the last initializer, the parameter hides the member of the
    // same name.
    Kernel(CommandBuffer& cmd, const Ref<ComputeShader>& shader, std::string_view name)
        : cmd(cmd), shader(&*shader), index(shader->FindKernel(name))
    {}

    // Vectors are set for the whole shader, while textures and buffers are bound to one kernel
    // index. Two kernels of the same shader therefore each need their own bindings, as in
    // ListTiles.
    void Set(PropertyId id, const Vector4& value) { cmd.SetComputeVector(shader, id, value); }
    void Bind(PropertyId id, const TargetId& texture) { cmd.SetComputeTexture(shader, index, id, texture); }
    void BindBuffer(PropertyId id, const Held<ComputeBuffer>& buffer) { cmd.SetComputeBuffer(shader, index, id, buffer.Get()); }
    void Dispatch(Vector2Int groups) { cmd.Dispatch(shader, index, groups.x, groups.y, 1); }
    // The group counts come from the buffer when the GPU reaches the dispatch, so the CPU does not
    // learn how many tiles were listed. The offset is in bytes.
    void DispatchIndirect(const Held<ComputeBuffer>& arguments, int offset)
    {
        cmd.DispatchIndirect(shader, index, arguments.Get(), offset);
    }

private:
    CommandBuffer& cmd;
    ComputeShader* const shader;
    const int index;
};

// Load fills these members by position. They share one type, so the compiler would not notice if
// the two orders came to differ.
struct Shaders {
    Ref<ComputeShader> kernel, coc, cocReproject, dilate, mip, mipSafe, prefilter, tileMax, gather, combine;

    static Shaders Load(PostResourceFactory& factory)
    {
        using R = PostProcessResources;
        const auto load = [&](std::string_view path) { return factory.GetResources<ComputeShader>(path); };
        return {load(R::depthOfFieldKernelCS),    load(R::depthOfFieldCoCCS),     load(R::depthOfFieldCoCReprojectCS),
                load(R::depthOfFieldDilateCS),    load(R::depthOfFieldMipCS),     load(R::depthOfFieldMipSafeCS),
                load(R::depthOfFieldPrefilterCS), load(R::depthOfFieldTileMaxCS), load(R::depthOfFieldGatherCS),
                load(R::depthOfFieldCombineCS)};
    }
};

/// What lies before the focus, or behind it.
struct Layer {
    bool active = false;
    int samples = 0;  // along each axis
    float maxBlur = 0;
    // Gathering reads ping and writes pong. The names are set anew each frame, because PreCombine
    // may have exchanged the two.
    PropertyId ping = 0, pong = 0, coc = 0;
    Held<ComputeBuffer> kernel, tileList;  // kept between frames
};

// Keeps shaders and compute buffers between frames, while the layers' flags, sizes and target
// names are worked out again in each Render.
class DiaphragmDOFRenderer final : public EffectRenderer<DiaphragmDOF>
{
public:
    using EffectRenderer::EffectRenderer;

    int GetCameraFlags() const override { return DepthTexture; }
    void OnDisable() override
    {
        // Empty layers drop their buffers, and ValidateComputeBuffer makes new ones at the next
        // Render. The loaded shaders are kept.
        near = far = {};
        indirectArguments = nullptr;
    }

    void Render(PostProcessRenderContext& context) override
    {
        // One member can stand for the whole set, as Load fills them together.
        if (!shaders.kernel) shaders = Shaders::Load(*context.resources);
        SetUpLayers(context);
        // Leaves before any target is allocated, but still hands the picture on. The steps below
        // rely on at least one layer being active.
        if (!near.active && !far.active) return context.Copy(context.source, context.destination);

        const ScopedSample sample(context, "CinematicDOF");
        context.command->SetGlobalVector("_ScreenSize"_id, SizeAndTexel(context.sizeAsVector()));
        context.command->SetGlobalVector("_TargetScale"_id, {1, 1, 0, 0});
        AllocateTargets(context);
        GenerateKernels(context);
        // From here each step reads what earlier ones wrote: Prefilter takes the full-size
        // circles, ListTiles the split and dilated ones, and the gathering needs both the sample
        // points and the tile lists.
        ComputeCoC(context);
        Prefilter(context);
        if (far.active) BuildPyramid(context);
        if (near.active) Dilate(context);
        ListTiles(context);
        if (far.active) GatherFar(context);
        if (far.active && near.active) PreCombine(context);
        if (near.active) GatherNear(context);
        Combine(context);
        // Draws over the combined picture, and so has to come before fullresCoC is released.
        if (settings.debugCoC) {
            RuntimeUtilities::BuiltinBlit(*context.command, fullresCoC, context.destination,
                                          context.ClearedSheet(PostProcessResources::DebugCoC).material.Get());
        }
        // Releases by the current names. PreCombine only exchanges two names that are both in the
        // list, and dilatedCoC is the one that Dilate has not released itself.
        if (far.active) context.ReleaseTemporaries({far.ping, far.pong, far.coc});
        if (near.active) context.ReleaseTemporaries({near.ping, near.pong, near.coc, nearAlpha, dilatedCoC});
        context.ReleaseTemporaries({fullresCoC});
    }

private:
    void SetUpLayers(const PostProcessRenderContext& context)
    {
        // The factor is 1 at a height of 540, 2 at 1080 and 4 at 2160, so the blur covers the same
        // share of the picture at any resolution. At 1080 the default near layer gets 5 * 2 = 10
        // samples along each axis and a blur of 4 * 2 = 8; the far one gets 14 and 16.
        const float resScale = static_cast<float>(context.height) / 1080 * 2;
        const auto setUp = [resScale](Layer& layer, bool active, int sampleCount, float maxBlur) {
            layer.active = active;
            // The lower bound keeps the sample count above zero even for a setting of 0, so the
            // buffer and the dispatch in GenerateKernels are never empty.
            layer.samples = std::clamp(Mathx::CeilToInt(static_cast<float>(sampleCount) * resScale), 1, MaxSamples);
            layer.maxBlur = maxBlur * resScale;
        };
        setUp(near, settings.IsNearLayerActive(), settings.nearSampleCount, settings.nearMaxBlur);
        setUp(far, settings.IsFarLayerActive(), settings.farSampleCount, settings.farMaxBlur);
        near.ping = "pingNearRGB"_id, near.pong = "pongNearRGB"_id, near.coc = "nearCoC"_id;
        far.ping = "pingFarRGB"_id, far.pong = "pongFarRGB"_id, far.coc = "farCoC"_id;
        // Undoes the exchange that Dilate may have left behind in the last frame.
        dilatedCoC = "dilatedNearCoC"_id;
    }

    static void Allocate(PostProcessRenderContext& context, PropertyId id, RenderTextureFormat format, bool mips = false,
                         Vector2Int size = {})
    {
        RenderTextureDesc description =
            context.GetDescriptor({.size = size, .format = format, .linear = true, .randomWrite = true});
        description.mips = mips;
        // BuildPyramid writes the levels itself, so the automatic generation stays off.
        description.autoMips = false;
        context.command->GetTemporary(id, description);
    }

    void AllocateTargets(PostProcessRenderContext& context) const
    {
        // The targets of an inactive layer do not exist, so later steps have to test the same flag
        // before they bind, clear or release them.
        if (near.active) {
            for (const PropertyId id : {near.ping, near.pong}) Allocate(context, id, ColorFormat);
            for (const PropertyId id : {near.coc, nearAlpha, dilatedCoC}) Allocate(context, id, CocFormat);
        }
        if (far.active) {
            // The far layer alone has mip levels, for the pyramid of its colours and circles.
            for (const PropertyId id : {far.ping, far.pong}) Allocate(context, id, ColorFormat, true);
            Allocate(context, far.coc, CocFormat, true);
        }
        Allocate(context, fullresCoC, CocFormat);
    }

    std::string_view ByLayers(std::string_view both, std::string_view nearOnly, std::string_view farOnly) const
    {
        // Without a near layer the far one must be active, as Render has already left when both
        // are off.
        return !near.active ? farOnly : far.active ? both : nearOnly;
    }
    // The prefilter and the combine shader are both asked for these names, so a renamed kernel has
    // to change in both.
    std::string_view FullResKernel() const { return ByLayers("KMainNearFarFullRes", "KMainNearFullRes", "KMainFarFullRes"); }
    static Vector4 LastPixel(const PostProcessRenderContext& context)
    {
        // The highest pixel coordinates, such as 1919 and 1079 for a picture of 1920 by 1080.
        return {static_cast<float>(context.width - 1), static_cast<float>(context.height - 1), 0, 0};
    }

    void GenerateKernels(PostProcessRenderContext& context)
    {
        const ScopedSample sample(context, "Generate Kernels");
        const Vector2 curvature = settings.curvature;
        // An empty or reversed range would give InverseLerp nothing to divide by, so the shape
        // then counts as fully cornered. With a curvature of 2 to 10 and an aperture of 4 this is
        // 0.25; an anamorphism of 0.5, of either sign, halves that to 0.125 below.
        const float cornered = curvature.y > curvature.x ? Mathx::InverseLerp(curvature.x, curvature.y, settings.aperture) : 1;
        const float ngonFactor = Mathx::Lerp(cornered, 0, std::abs(settings.anamorphism.value));
        // At least one blade, as the next line divides by the number.
        const float blades = static_cast<float>(std::max(settings.bladeCount.value, 1));
        // The opening turns as it closes, by one blade's angle for every 32 f-numbers: five blades
        // at 16 give 0.5 * 72 = 36 degrees.
        const float rotation = settings.aperture * 0.03125f * (360 / blades) * Mathx::DegreesToRadians;

        Kernel kernel(*context.command, shaders.kernel, "KParametricBlurKernel");
        for (Layer* layer : {&near, &far}) {
            if (!layer->active) continue;
            const int count = layer->samples * layer->samples;
            ValidateComputeBuffer(layer->kernel, count, BufferKind::Default);
            kernel.Set("_Params1"_id, {static_cast<float>(layer->samples), ngonFactor, blades, rotation});
            kernel.Set("_Params2"_id, {settings.anamorphism * 0.25f, 0, 0, 0});
            kernel.BindBuffer("_BokehKernel"_id, layer->kernel);
            // One group handles 64 points, so 10 samples along each axis make 100 points and two
            // groups.
            kernel.Dispatch({DivideAndRoundUp(count, 64), 1});
        }
    }

    void ComputeCoC(PostProcessRenderContext& context) const
    {
        const ScopedSample sample(context, "CoC");
        Kernel kernel(*context.command, shaders.coc, settings.autoFocus ? "KMainPhysical" : "KMainManual");
        if (settings.autoFocus) {
            // The focal length that gives the camera's field of view on a film of this height: 24
            // mm and a tangent of 0.24 make 12 / 0.24 = 50 mm.
            const float focalMillimetres = settings.filmHeight * 0.5f / TanOfHalfView(context.camera());
            const float focalMetres = focalMillimetres / 1000;
            // The circle's limit for a point infinitely far away, in millimetres, since the two
            // lengths in metres cancel out. With 50 mm, an aperture of 16 and a focus at 10 m it
            // is 0.05 * 3.125 / 9.95, about 0.0157.
            const float maxCoC = focalMetres * (focalMillimetres / settings.aperture) / (settings.focusDistance - focalMetres);
            kernel.Set("_Params"_id, {settings.focusDistance, maxCoC, 0, 0});
        } else {
            const float nearEnd = settings.nearFocusEnd;
            // Puts the four distances in order, whatever the profile holds: with a near end of 4,
            // a far start of 2 is raised to 4, and the far end cannot fall below that. The near
            // start stays a little under the near end, which leaves its ramp some width.
            const float farStart = std::max(settings.farFocusStart.value, nearEnd);
            kernel.Set("_Params"_id, {std::min(settings.nearFocusStart.value, nearEnd - 0.00001f), nearEnd, farStart,
                                      std::max(settings.farFocusEnd.value, farStart)});
        }
        kernel.Bind("_OutputCoCTexture"_id, fullresCoC);
        kernel.Dispatch(TilesOf(context.size()));
    }

    void Prefilter(PostProcessRenderContext& context) const
    {
        const ScopedSample sample(context, "Pre-Filter");
        // The kernel variant has to fit the bindings below, since each variant writes the targets
        // of its own layers.
        Kernel kernel(*context.command, shaders.prefilter, FullResKernel());
        kernel.Bind("_InputTexture"_id, context.source);
        kernel.Bind("_InputCoCTexture"_id, fullresCoC);
        kernel.Set("_CoCTargetScale"_id, SizeAndTexel(context.sizeAsVector()));
        if (near.active) {
            kernel.Bind("_OutputNearCoCTexture"_id, near.coc);
            kernel.Bind("_OutputNearTexture"_id, near.ping);
        }
        if (far.active) {
            kernel.Bind("_OutputFarCoCTexture"_id, far.coc);
            kernel.Bind("_OutputFarTexture"_id, far.ping);
        }
        kernel.Dispatch(TilesOf(context.size()));
    }

    /// The colours go through a temporary: not every device can read and write one texture in a dispatch.
    void BuildPyramid(PostProcessRenderContext& context) const
    {
        const ScopedSample sample(context, "Pyramid");
        const PropertyId temporaries[] = {"DOFMip_0"_id, "DOFMip_1"_id, "DOFMip_2"_id, "DOFMip_3"_id};
        const PropertyId outputs[] = {"_OutputMip1"_id, "_OutputMip2"_id, "_OutputMip3"_id, "_OutputMip4"_id};
        Kernel colors(*context.command, shaders.mipSafe, "KMain");
        Vector2 exact = context.sizeAsVector();
        for (int i = 0; i < 4; ++i) {
            // Halves the unrounded size, so that rounding does not add up from level to level: a
            // height of 1080 gives 540, 270, 135 and 67.5.
            exact *= 0.5f;
            const Vector2Int size = context.AtLeastOnePixel({Mathx::RoundToInt(exact.x), Mathx::RoundToInt(exact.y)});
            Allocate(context, temporaries[i], ColorFormat, false, context.Truncated(exact));
            colors.Set("_TexelSize"_id, SizeAndTexel(ToVector(size)));
            colors.Bind("_InputTexture"_id, far.ping);
            colors.Bind("_OutputTexture"_id, temporaries[i]);
            colors.Dispatch(TilesOf(size));
            // The same kernel now brings the temporary back into the next mip level. Input and
            // output have the same size here, so this is a copy in effect.
            colors.Bind("_InputTexture"_id, temporaries[i]);
            colors.Bind("_OutputTexture"_id, {far.ping, i + 1});
            colors.Dispatch(TilesOf(size));
            context.ReleaseTemporaries({temporaries[i]});
        }

        // Here a single dispatch fills all four levels, so its groups are counted for the largest
        // of them, half the picture's size.
        Kernel circles(*context.command, shaders.mip, "KMainCoC");
        circles.Bind("_InputTexture"_id, far.coc);
        for (int i = 0; i < 4; ++i) circles.Bind(outputs[i], {far.coc, i + 1});
        circles.Dispatch(TilesOf(context.SizeDividedBy(2)));
    }

    void Dilate(PostProcessRenderContext& context)
    {
        const ScopedSample sample(context, "Dilate");
        Kernel kernel(*context.command, shaders.dilate, "KMain");
        // Source and target must differ, as the kernel reads one texture while it writes the
        // other.
        const auto dilate = [&](PropertyId from, PropertyId to) {
            kernel.Bind("_InputCoCTexture"_id, from);
            kernel.Bind("_OutputCoCTexture"_id, to);
            kernel.Dispatch(TilesOf(context.size()));
        };
        kernel.Set("_Params"_id, LastPixel(context));
        dilate(near.coc, dilatedCoC);

        // The number of passes grows with the blur's reach and includes the one above. A blur of 8
        // gives (8 + 2) / 4 = 2.5, so three passes, two of them in the loop.
        const int passCount = std::min(Mathx::CeilToInt((near.maxBlur + 2) / 4), MaxDilations);
        if (passCount < 2) return;
        PropertyId spare = "DilateDst"_id;
        Allocate(context, spare, CocFormat);
        for (int i = 1; i < passCount; ++i) {
            dilate(dilatedCoC, spare);
            // The member again names the newest result, and the older target takes the next pass.
            std::swap(dilatedCoC, spare);
        }
        // After an odd number of exchanges this is the target that AllocateTargets made, and the
        // one allocated here lives on as dilatedCoC until the end of Render.
        context.ReleaseTemporaries({spare});
    }

    /// Finds the tiles that have any blur, so that the gathering can skip the others.
    void ListTiles(PostProcessRenderContext& context)
    {
        const ScopedSample sample(context, "Tile Max");
        const Vector2Int tiles = TilesOf(context.size());
        ValidateComputeBuffer(indirectArguments, 6, BufferKind::IndirectArguments);
        for (Layer* layer : {&near, &far}) {
            // Room for each tile once, so the list cannot overflow even when the whole picture is
            // blurred: 240 * 135 = 32400 entries at 1920 by 1080.
            ValidateComputeBuffer(layer->tileList, tiles.x * tiles.y, BufferKind::Append);
            // The list is kept between frames, so without the reset this frame's tiles would be
            // appended to the last one's.
            context.command->SetCounter(layer->tileList.Get(), 0);
        }
        // Resets the group counts before the next kernel adds to them; the order of the two
        // dispatches matters.
        Kernel clear(*context.command, shaders.tileMax, "KClear");
        clear.BindBuffer("_IndirectBuffer"_id, indirectArguments);
        clear.Dispatch({1, 1});

        Kernel kernel(*context.command, shaders.tileMax, ByLayers("KMainNearFar", "KMainNear", "KMainFar"));
        kernel.Set("_Params"_id, LastPixel(context));
        kernel.BindBuffer("_IndirectBuffer"_id, indirectArguments);
        if (near.active) {
            // Near tiles are judged by the dilated circles, because a blurred foreground spreads
            // over neighbouring tiles that are sharp themselves.
            kernel.Bind("_InputNearCoCTexture"_id, dilatedCoC);
            kernel.BindBuffer("_NearTileList"_id, near.tileList);
        }
        if (far.active) {
            kernel.Bind("_InputFarCoCTexture"_id, far.coc);
            kernel.BindBuffer("_FarTileList"_id, far.tileList);
        }
        kernel.Dispatch(tiles);
    }

    static void ClearTarget(CommandBuffer& cmd, PropertyId target)
    {
        // The gathering writes listed tiles only, and a temporary target starts with undefined
        // contents, so the other tiles need a clear first.
        cmd.SetRenderTarget(target);
        cmd.ClearRenderTarget(false, true, Color::Clear);
    }

    Kernel SetUpGather(PostProcessRenderContext& context, const Layer& layer, std::string_view name) const
    {
        Kernel kernel(*context.command, shaders.gather, name);
        const float samples = static_cast<float>(layer.samples);
        // The shader gets the samples along an axis and their square, 10 and 100 for instance, as
        // the kernel buffer may be larger than what is in use.
        kernel.Set("_Params"_id, {samples, samples * samples, settings.barrelClipping / 3, layer.maxBlur});
        kernel.Set("_TexelSize"_id, SizeAndTexel(context.sizeAsVector()));
        kernel.Bind("_InputTexture"_id, layer.ping);
        kernel.Bind("_InputCoCTexture"_id, layer.coc);
        kernel.Bind("_OutputTexture"_id, layer.pong);
        kernel.BindBuffer("_BokehKernel"_id, layer.kernel);
        kernel.BindBuffer("_TileList"_id, layer.tileList);
        return kernel;
    }

    void GatherFar(PostProcessRenderContext& context) const
    {
        const ScopedSample sample(context, "Gather Far");
        ClearTarget(*context.command, far.pong);
        // Skips the near layer's three group counts of 4 bytes each.
        SetUpGather(context, far, "KMainFarTiles").DispatchIndirect(indirectArguments, 12);
    }

    void PreCombine(PostProcessRenderContext& context)
    {
        const ScopedSample sample(context, "Pre-Combine");
        Kernel kernel(*context.command, shaders.combine, "KMainPreCombineFar");
        // Puts the far blur into the near layer's input, so that the near blur spreads over a
        // background that is already blurred. It needs GatherFar's result and has to run before
        // GatherNear.
        kernel.Bind("_InputTexture"_id, near.ping);
        kernel.Bind("_InputFarTexture"_id, far.pong);
        kernel.Bind("_InputCoCTexture"_id, far.coc);
        kernel.Bind("_OutputTexture"_id, near.pong);
        kernel.Dispatch(TilesOf(context.size()));
        // GatherNear reads ping, which now names the merged picture.
        std::swap(near.ping, near.pong);
    }

    void GatherNear(PostProcessRenderContext& context) const
    {
        const ScopedSample sample(context, "Gather Near");
        // With a far layer, PreCombine has exchanged the names, and pong holds the colours that
        // Prefilter wrote over the whole picture.
        if (!far.active) ClearTarget(*context.command, near.pong);
        // Zero alpha marks the tiles that the near gathering skips.
        ClearTarget(*context.command, nearAlpha);
        Kernel kernel = SetUpGather(context, near, "KMainNearTiles");
        kernel.Bind("_InputDilatedCoCTexture"_id, dilatedCoC);
        kernel.Bind("_OutputAlphaTexture"_id, nearAlpha);
        kernel.DispatchIndirect(indirectArguments, 0);
    }

    void Combine(PostProcessRenderContext& context) const
    {
        const ScopedSample sample(context, "Combine");
        const PropertyId finalScene = "finalScene"_id;
        // The kernel needs a target with random write, so it fills this one, and a copy brings the
        // result to the destination.
        Allocate(context, finalScene, ColorFormat);
        Kernel kernel(*context.command, shaders.combine, FullResKernel());
        if (near.active) {
            kernel.Bind("_InputNearTexture"_id, near.pong);
            kernel.Bind("_InputNearAlphaTexture"_id, nearAlpha);
        }
        if (far.active) {
            kernel.Bind("_InputFarTexture"_id, far.pong);
        }
        kernel.Set("_Params"_id, {near.maxBlur, far.maxBlur, 0, 0});  // for a device that blurs here, without the kernels above
        kernel.Bind("_InputCoCTexture"_id, fullresCoC);
        kernel.Bind("_InputTexture"_id, context.source);
        kernel.Bind("_OutputTexture"_id, finalScene);
        kernel.Dispatch(TilesOf(context.size()));
        context.Copy(finalScene, context.destination);
        context.ReleaseTemporaries({finalScene});
    }

    // The colour format has no alpha channel, which is why the near layer's alpha has a target of
    // its own. It cannot hold negative values either; the half float for the circles can.
    static constexpr RenderTextureFormat ColorFormat = RenderTextureFormat::RGB111110Float,
                                         CocFormat = RenderTextureFormat::RHalf;
    const PropertyId fullresCoC = "fullresCoC"_id, nearAlpha = "nearAlpha"_id;
    PropertyId dilatedCoC = 0;  // whichever target holds the last dilation
    Shaders shaders;
    Layer near, far;
    Held<ComputeBuffer> indirectArguments;  // of the near gathering, then of the far one
};

}

void DiaphragmDOF::Describe(TypeBuilder<DiaphragmDOF>& t)
{
    // The strings below name the values in saved profiles, so they should stay as they are when a
    // member is renamed.
    DescribeEffect<DiaphragmDOFRenderer>(t, "Host.PostProcessing.DiaphragmDOF", "DiaphragmDOF");
    t.Saved("autoFocus", &DiaphragmDOF::autoFocus);
    t.Saved("debugCoC", &DiaphragmDOF::debugCoC);
    t.Saved("focusDistance", &DiaphragmDOF::focusDistance);
    t.Saved("bladeCount", &DiaphragmDOF::bladeCount);
    t.Saved("aperture", &DiaphragmDOF::aperture);
    t.Saved("filmHeight", &DiaphragmDOF::filmHeight);
    t.Saved("nearFocusStart", &DiaphragmDOF::nearFocusStart);
    t.Saved("nearFocusEnd", &DiaphragmDOF::nearFocusEnd);
    t.Saved("farFocusStart", &DiaphragmDOF::farFocusStart);
    t.Saved("farFocusEnd", &DiaphragmDOF::farFocusEnd);
    t.Saved("nearMaxBlur", &DiaphragmDOF::nearMaxBlur);
    t.Saved("farMaxBlur", &DiaphragmDOF::farMaxBlur);
    t.Saved("highQualityFiltering", &DiaphragmDOF::highQualityFiltering);
    t.Saved("curvature", &DiaphragmDOF::curvature);
    t.Saved("anamorphism", &DiaphragmDOF::anamorphism);
    t.Saved("barrelClipping", &DiaphragmDOF::barrelClipping);
    t.Saved("nearSampleCount", &DiaphragmDOF::nearSampleCount);
    t.Saved("farSampleCount", &DiaphragmDOF::farSampleCount);
}

// Nothing refers to this object; it exists for what its constructor does.
static const Registered<DiaphragmDOF> registered;

}
