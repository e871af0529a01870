/*
 * Names the shaders and assets of the effects, and gives two ways to load the assets.
 * `PostProcessResources` loads without remembering, so its callers keep the reference themselves;
 * `PostResourceFactory` keeps what it loaded, by path, for its layer. Shaders go by name through
 * `LoadShader`, with the caching left to `PropertySheetFactory`. What the factory hands out is
 * shared, so `ReleaseAllResources` belongs after the last use of it.
 */
#pragma once

#include "app/const/res_const.h"
#include "core/names.h"
#include "host/object/name_map.h"
#include "render/shared_assets.h"

namespace Draxen::PostProcessing
{

/// The shaders of the effects by name, and their other assets by path.
struct PostProcessResources {
    // These are look-up keys, so each text has to match the shader's own name to the letter. If
    // the two differ, `PropertySheetFactory::Get` finds no shader and throws
    // `std::invalid_argument`. The part after the last slash also goes into the name of the
    // sheet's material, such as `PostProcess - Bloom`.
    static constexpr std::string_view bloom = "Hidden/PostProcessing/Bloom";
    static constexpr std::string_view blit = "Hidden/PostProcessing/Blit";
    static constexpr std::string_view copy = "Hidden/PostProcessing/Copy";
    static constexpr std::string_view copyStd = "Hidden/PostProcessing/CopyStd";
    static constexpr std::string_view depthOfField = "Hidden/PostProcessing/Depth Of Field";
    static constexpr std::string_view cinematicDOF = "Hidden/PostProcessing/CinematicDOF";
    // The constant goes by the pass and the text by the mode: fast approximate antialiasing is
    // done within the layer's final pass.
    static constexpr std::string_view finalPass = "Hidden/PostProcessing/FXAA";
    static constexpr std::string_view subpixelMorphologicalAntialiasing =
        "Hidden/PostProcessing/SubpixelMorphologicalAntialiasing";
    static constexpr std::string_view uber = "Hidden/PostProcessing/Uber Shader";
    static constexpr std::string_view ambientOcclusion = "Hidden/PostProcessing/Ambient Occlusion";
    static constexpr std::string_view outline = "Hidden/PostProcessing/Outline";
    static constexpr std::string_view sunShafts = "Hidden/PostProcessing/SunShaftsComposite";
    static constexpr std::string_view lut2DBaker = "Hidden/PostProcessing/Lut2DBaker";
    static constexpr std::string_view motionBlur = "Hidden/PostProcessing/MotionBlur";
    static constexpr std::string_view temporalAntialiasing = "Hidden/PostProcessing/TemporalAntialiasing";
    static constexpr std::string_view AutoExposure = "Hidden/PostProcessing/AutoExposure";
    static constexpr std::string_view DebugCoC = "Hidden/PostProcessing/DebugCoC";
    static constexpr std::string_view HBAO = "Hidden/PostProcessing/HBAO";
    static constexpr std::string_view GTAO = "Hidden/PostProcessing/GTAO";
    static constexpr std::string_view SSGI = "Hidden/PostProcessing/SSGI";
    // The spelling is part of the key, so the text can change just together with the shader's
    // name.
    static constexpr std::string_view LensOveray = "Hidden/PostProcessing/LensOveray";

    // Compute shaders are found by a path with its extension, not by a shader name, so they go
    // through the loaders for assets, `LoadResources` or `GetResources`, rather than `LoadShader`.
    // A moved file breaks its path here without an error from the compiler.
    static constexpr std::string_view depthOfFieldKernelCS =
        "Shader/ComputeShaders/PostProcessing/CinematicDOF/DepthOfFieldKernel.compute";
    static constexpr std::string_view depthOfFieldCoCCS =
        "Shader/ComputeShaders/PostProcessing/CinematicDOF/DepthOfFieldCoC.compute";
    static constexpr std::string_view depthOfFieldCoCReprojectCS =
        "Shader/ComputeShaders/PostProcessing/CinematicDOF/DepthOfFieldCoCReproject.compute";
    static constexpr std::string_view depthOfFieldDilateCS =
        "Shader/ComputeShaders/PostProcessing/CinematicDOF/DepthOfFieldCoCDilate.compute";
    static constexpr std::string_view depthOfFieldMipCS =
        "Shader/ComputeShaders/PostProcessing/CinematicDOF/DepthOfFieldMip.compute";
    static constexpr std::string_view depthOfFieldMipSafeCS =
        "Shader/ComputeShaders/PostProcessing/CinematicDOF/DepthOfFieldMipSafe.compute";
    static constexpr std::string_view depthOfFieldPrefilterCS =
        "Shader/ComputeShaders/PostProcessing/CinematicDOF/DepthOfFieldPrefilter.compute";
    static constexpr std::string_view depthOfFieldTileMaxCS =
        "Shader/ComputeShaders/PostProcessing/CinematicDOF/DepthOfFieldTileMax.compute";
    static constexpr std::string_view depthOfFieldGatherCS =
        "Shader/ComputeShaders/PostProcessing/CinematicDOF/DepthOfFieldGather.compute";
    static constexpr std::string_view depthOfFieldCombineCS =
        "Shader/ComputeShaders/PostProcessing/CinematicDOF/DepthOfFieldCombine.compute";

    static constexpr std::string_view SCENE_UNDERWATER_TEXTURE = "Shader/textures/underWaterNoise.tga";
    static constexpr std::string_view SCENE_UNDERWATER_GODRAY_TEXTURE = "Shader/Textures/underWaterGodRay01.png";
    static constexpr std::string_view SCENE_UNDERWATER_GODRAY_MASKTEXTURE = "Shader/Textures/underWaterGodRayMask.png";
    // Both look-up textures of `SubpixelMorphologicalAntialiasing` take their paths from
    // `ResShaderConst`, so a moved file is entered there and these two follow.
    static constexpr std::string_view SMAA_SEARCH_TEXTURE = ResShaderConst::SMAA_SEARCH_TEX;
    static constexpr std::string_view SMAA_AREA_TEXTURE = ResShaderConst::SMAA_AREA_TEX;

    // ---- Nothing here reads these: no effect loads them.
    static constexpr std::string_view sogBloom = "Hidden/PostProcessing/SOGBloom";
    static constexpr std::string_view simpleClear = "Hidden/PostProcessing/SimpleClear";
    static constexpr std::string_view diaphragmHybridScatter = "Hidden/PostProcessing/DiaphragmDOFHybridScatterPass";
    static constexpr std::string_view diaphragmSetupCS =
        "Shader/ComputeShaders/PostProcessing/DiaphragmDOF/DiaphragmDOFSetup.compute";
    static constexpr std::string_view diaphragmFlattenCS =
        "Shader/ComputeShaders/PostProcessing/DiaphragmDOF/DiaphragmDOFFlatten.compute";
    static constexpr std::string_view diaphragmDilateCS =
        "Shader/ComputeShaders/PostProcessing/DiaphragmDOF/DiaphragmDOFDilate.compute";
    static constexpr std::string_view diaphragmReduceCS =
        "Shader/ComputeShaders/PostProcessing/DiaphragmDOF/DiaphragmDOFReduce.compute";
    static constexpr std::string_view diaphragmDownsampleCS =
        "Shader/ComputeShaders/PostProcessing/DiaphragmDOF/DiaphragmDOFDownsample.compute";
    static constexpr std::string_view diaphragmGatherCS =
        "Shader/ComputeShaders/PostProcessing/DiaphragmDOF/DiaphragmDOFGatherPass.compute";
    static constexpr std::string_view diaphragmBokehLUTCS =
        "Shader/ComputeShaders/PostProcessing/DiaphragmDOF/DiaphragmDOFBokehLUT.compute";
    static constexpr std::string_view diaphragmScatterCompilationCS =
        "Shader/ComputeShaders/PostProcessing/DiaphragmDOF/DiaphragmDOFHybridScatterCompilation.compute";
    static constexpr std::string_view diaphragmPostFilterCS =
        "Shader/ComputeShaders/PostProcessing/DiaphragmDOF/DiaphragmDOFPostFiltering.compute";
    static constexpr std::string_view diaphragmRecombineCS =
        "Shader/ComputeShaders/PostProcessing/DiaphragmDOF/DiaphragmDOFRecombine.compute";

    // All are null without a resources manager.
    static Ref<Shader> LoadShader(std::string_view name);
    template <class T>
    static Ref<T> LoadResources(std::string_view path)
    {
        // Nothing is kept here: a caller that needs the asset in each frame holds the reference,
        // as `SubpixelMorphologicalAntialiasing::Render` does with its two textures.
        // `PostResourceFactory::GetResources` does the holding for its callers.
        return SharedAssets::Load<T>(path);
    }
    // The parameter is a copy, so the caller's own reference isn't changed and has to be dropped
    // separately, as the factory does by erasing its entry.
    static void UnLoadResources(Ref<Object> asset) { SharedAssets::Unload(asset); }
};

/// Loads each asset once for a layer, and gives them all back with it.
class PostResourceFactory
{
public:
    template <class T>
    Ref<T> GetResources(std::string_view path)
    {
        // The private overload gets the type as a value, and the cast brings the result back to
        // `T`. The cache looks at the path alone: a path first loaded as one type is served from
        // the cache to a request for another, without a new load.
        return GetResources(path, TypeOf<T>()).template As<T>();
    }
    // The entry is shared by the layer's users of that path, so unloading it for one affects the
    // others too. A path that isn't cached is ignored, and a later `GetResources` loads the asset
    // again.
    void UnloadResources(std::string_view path);
    // A second call finds an empty cache and does nothing.
    void ReleaseAllResources();

private:
    Ref<Object> GetResources(std::string_view path, const Type& type);

    // A look-up uses the path as it comes; a `std::string` is made when an asset is stored.
    NameMap<Ref<Object>> resCache;
};

}
