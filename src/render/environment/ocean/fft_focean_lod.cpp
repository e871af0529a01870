/*
 * Runs an ocean in one of two modes: animated tiles that blend through a sequence of wave
 * textures, or one flat mesh stretched to the ocean's size. Init and End set up and undo the mode,
 * and Update picks it anew each frame from the component's own switch and the quality settings.
 * Textures arrive one by one in a single sequence, ordered by kind and then by frame. Once
 * texLoaded is set the animation runs, in which two sides take turns to move on to a new frame.
 */
#include "render/environment/ocean/fft_focean_lod.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "app/const/shader_config_data.h"
#include "core/text.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/render/graphics.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/textures/texture.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "render/environment/frame_sequence.h"
#include "render/environment/ocean/ocean_material.h"
#include "render/environment/water/under_water_set.h"
#include "render/quality/scene_settings.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"

namespace FastOcean
{

using Draxen::FrameSequence;

static constexpr char NoWaveKeyword[] = "_NOWAVEOCEAN";
static constexpr float MeshSize = 25;  // of a high tile, and of the flat mesh

/// Among all textures of a sequence, kind after kind; -1 for a name that belongs to none.
static int GetIndexFromTextureName(std::string_view name, int texNumber)
{
    int firstOfKind = 0;
    for (const std::string_view kind : {"dis.", "normal.", "foam."}) {
        if (const size_t at = name.rfind(kind); at != name.npos) {
            const int frame = FrameSequence::FrameNumber(name, at + kind.size());
            // With 32 frames a kind, frame 5 of the normals lands in slot 32 + 5 = 37.
            return frame >= 0 && frame < texNumber ? firstOfKind + frame : -1;
        }
        firstOfKind += texNumber;
    }
    return -1;
}

static Held<Draxen::Load::AssetCacheBase> TextureCache()
{
    return AppFacade::resManager ? AppFacade::resManager->textureCache : nullptr;
}

void FFTFoceanLod::Start()
{
    // Remembered apart from frontMaterial, so that OnDestroy unregisters the same material even if
    // the field has changed since.
    if (frontMaterial && AppFacade::resManager)
        AppFacade::resManager->RegisterMaterial((registeredMaterial = frontMaterial).Get());
}

void FFTFoceanLod::OnDestroy()
{
    if (registeredMaterial && AppFacade::resManager) AppFacade::resManager->UnRegisterMaterial(registeredMaterial.Get());
}

void FFTFoceanLod::Init()
{
    const Ref<ShaderConfigData> config = ShaderConfigData::instance();
    if (!config) return;
    const auto id = Shader::PropertyToId;
    texNumber = config->fftTexNumber;
    highLodCenter = config->fftHighLodCenterStr;
    sideTextures[0] = {id(config->fftDisTexStr0), id(config->fftNormalTexStr0), id(config->fftFoamTexStr0)};
    sideTextures[1] = {id(config->fftDisTexStr1), id(config->fftNormalTexStr1), id(config->fftFoamTexStr1)};
    shapeLerp = id(config->fftShapeLerpStr);
    highTileSize = MeshSize;

    if (isTiled()) {
        if (frontMaterial) frontMaterial->DisableKeyword(NoWaveKeyword);
        StartTiles();
        if (!noTextureLod) LoadFFTTexture();
        return;
    }
    const float scale = oceanScale / MeshSize;
    // Placed here and not in Update, so the flat mesh follows a moved object only after the next
    // Init. An oceanScale of 1000 gives a scale of 1000 / 25 = 40.
    lowOceanMatrix = Matrix4::Placement(transform().position(), {}, {scale, 1, scale});
    if (!frontMaterial) return;
    frontMaterial->EnableKeyword(NoWaveKeyword);
    frontMaterial->SetFloat("_NoWaveMeshXZScale"_id, scale);
}

void FFTFoceanLod::End()
{
    if (isTiled()) {
        EndTiles();
        ReleaseFFTTexture();
    } else if (frontMaterial) {
        // Undoes the 0 that Update writes in flat mode.
        frontMaterial->SetFloat("_ZWrite"_id, 1);
    }
}

void FFTFoceanLod::Update()
{
    const auto* quality = Draxen::SceneQuality();
    // Both switches must be on; without quality settings the component's own decides alone. This
    // runs before the material check, so the mode is updated even without a material.
    SwitchMode(lodOceanOn && (!quality || quality->lodOceanOn));
    if (!frontMaterial) return Log::Write(LogType::Warning, "FFTFocean front material not found!");

    // Summed up frame by frame, so a change of waveSpeed alters the pace from now on without a
    // jump in the phase.
    waveTime += waveSpeed * Time::deltaTime;
    ForBothMaterials([this](Material& material) {
        SetOceanPasses(material, Draxen::UnderWaterSpace::UnderWaterSet::isUnderWater);
        material.SetFloat("_AnimateSpeed"_id, waveSpeed);
        material.SetFloat("_WaveTime"_id, waveTime);
    });
    if (!isTiled()) {
        frontMaterial->SetFloat("_ZWrite"_id, 0);
        if (noWaveMesh)
            Graphics::DrawMesh(noWaveMesh.Get(), lowOceanMatrix, frontMaterial.Get(), {.layer = LayerDefine::LAYER_OCEAN_WATER});
        return;
    }
    UpdateCacheAndCamera();
    if (texLoaded && !noTextureLod) UpdateWaveData();
    UpdateCulling();
    DrawOcean();
}

void FFTFoceanLod::LoadFFTTexture()
{
    // The blend needs at least frames 0 and 1. After this return texLoaded stays false, which
    // keeps Update away from the null frames.
    if (texNumber < 2 || texNumber > FrameSequence::MaxFrames) return;
    frames = std::make_shared<FrameSequence>(
        Kinds * texNumber, [count = texNumber](std::string_view name) { return GetIndexFromTextureName(name, count); });
    frames->onArrived = Call(this, &FFTFoceanLod::OnFFTTexLoaded);

    const ShaderConfigData& config = *ShaderConfigData::instance();
    for (int number = 1; number <= texNumber; ++number) {
        for (const std::string* kind : {&config.fftDisSubPath, &config.fftNormalSubPath, &config.fftFoamSubPath})
            frames->Request(Format("{0}{1}{2}.png", config.fftBasePath, *kind, number));
    }
}

void FFTFoceanLod::OnFFTTexLoaded(int slot)
{
    // The last frame of any kind counts: with 32 a kind, slot 31, 63 or 95. Others may still be on
    // their way, so binding asks HasFrame first.
    const bool isLastFrame = slot % texNumber == texNumber - 1;
    // The exchange lets only the first such arrival start the animation; a later one would throw
    // it back to frame 0.
    if (isLastFrame && !std::exchange(texLoaded, true) && !noTextureLod) InitWaveData();
    if (const auto cache = TextureCache()) cache->Register(this, (*frames)[slot]);
}

void FFTFoceanLod::ReleaseFFTTexture()
{
    // Both go together: HasFrame and BindFrame use frames without a test and rely on texLoaded.
    texLoaded = false;
    frames = nullptr;
    if (const auto cache = TextureCache()) cache->UnRegisterAll(this, false);
}

bool FFTFoceanLod::HasFrame(int frame) const
{
    return (*frames)[frame] && (*frames)[texNumber + frame] && (*frames)[2 * texNumber + frame];
}

void FFTFoceanLod::BindFrame(Material& material, int side) const
{
    for (int kind = 0; kind < Kinds; ++kind)
        material.SetTexture(sideTextures[side][kind], (*frames)[kind * texNumber + currentTexNumber[side]]);
}

void FFTFoceanLod::InitWaveData()
{
    zeroToOne = true;
    // Side 0 shows the even frames and side 1 the odd ones, since each moves on by two.
    currentTexNumber = {0, 1};
    animLerp = 0;
    ForBothMaterials([&](Material& material) {
        material.SetFloat(shapeLerp, 0);
        if (!HasFrame(0) || !HasFrame(1)) return;
        BindFrame(material, 0);
        BindFrame(material, 1);
    });
}

void FFTFoceanLod::UpdateWaveData()
{
    const float step = (zeroToOne ? waveSpeed : -waveSpeed) * Time::deltaTime;
    if (zeroToOne ? animLerp >= 1 : animLerp <= 0) {
        // The side that is blended out altogether takes its next frame.
        const int side = zeroToOne ? 0 : 1;
        int& frame = currentTexNumber[side];
        // With 32 frames side 0 takes 2, 4 and so on up to 30, then 0 again; side 1 goes from 31
        // back to 1.
        frame = frame + 2 < texNumber ? frame + 2 : side;
        // A frame that hasn't arrived leaves the old textures bound, while the number moves on all
        // the same.
        if (HasFrame(frame)) ForBothMaterials([&](Material& material) { BindFrame(material, side); });
        animLerp = zeroToOne ? 2 - animLerp : -animLerp;
        zeroToOne = !zeroToOne;
    }
    animLerp += step;
    ForBothMaterials([&](Material& material) { material.SetFloat(shapeLerp, animLerp); });
}

void FFTFoceanLod::Describe(TypeBuilder<FFTFoceanLod>& t)
{
    t.Name("FastOcean.FFTFoceanLod").Base<TiledOcean>();
    t.Saved("noWaveMesh", &FFTFoceanLod::noWaveMesh);
    t.Saved("lodOceanOn", &FFTFoceanLod::lodOceanOn);
    t.Saved("noTextureLod", &FFTFoceanLod::noTextureLod);
    t.Saved("noHighLod", &OceanLayout::noHighLod);
}

static const Registered<FFTFoceanLod> registered;

}
