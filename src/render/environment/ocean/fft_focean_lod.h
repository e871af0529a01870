#pragma once

#include "render/environment/ocean/tiled_ocean.h"

namespace Draxen
{
class FrameSequence;
}

namespace FastOcean
{

/// The tiled sea whose waves are a baked sequence of textures. Its fallback is one flat mesh.
class FFTFoceanLod : public TiledOcean
{
public:
    static constexpr TileScheme Scheme{.highCapacity = 144,
                                       .highBoxWidening = 1.2f,
                                       .highBoxHeight = 5,
                                       .noZWriteSpansCamera = true,
                                       .overflowShowsFallback = false};

    inline static float waveSpeed = 1;  // frames a second; the weather sets it

    Ref<Mesh> noWaveMesh;
    bool lodOceanOn = true;     // the quality must allow it too
    bool noTextureLod = false;  // no frames are loaded or played

    FFTFoceanLod() : TiledOcean(Scheme) {}

    static void Describe(TypeBuilder<FFTFoceanLod>& t);

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;
    void Init() override;
    void End() override;

private:
    static constexpr int Kinds = 3;  // of texture in a frame: displacement, normals and foam

    void LoadFFTTexture();
    void OnFFTTexLoaded(int slot);
    void ReleaseFFTTexture();

    void InitWaveData();
    void UpdateWaveData();
    bool HasFrame(int frame) const;
    void BindFrame(Material& material, int side) const;

    Ref<Material> registeredMaterial;
    Matrix4 lowOceanMatrix;

    // The material blends two sides: 0 holds the even frames, 1 the odd ones.
    std::shared_ptr<Draxen::FrameSequence> frames;  // kind after kind
    int texNumber = 0;
    bool texLoaded = false;
    std::array<std::array<PropertyId, Kinds>, 2> sideTextures{};
    PropertyId shapeLerp = 0;
    std::array<int, 2> currentTexNumber{0, 1};
    float animLerp = 0;
    float waveTime = 0;  // seconds at the usual speed
    bool zeroToOne = true;
};

}
