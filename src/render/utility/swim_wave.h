#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

namespace Draxen::GraphicUtility::SwimWave
{

struct SwimWaveSettings {
    float waveRadius = 0.01f;  // of a mark, in fractions of the window
    float waveSpeed = 0.8f;    // in fractions of the largest stable one
    float waveViscosity = 0.15f;
    float waveAtten = 0.98f;
    float waveHeight = 0.999f;      // of a mark
    float areaLength = 10;          // the window's side in metres
    float idleWaveInterval = 0.5f;  // seconds between the marks of a swimmer who keeps still
    float delayStopTime = 5;        // seconds that the waves outlast the swimming

    friend bool operator==(const SwimWaveSettings&, const SwimWaveSettings&) = default;
};

class SwimWaveData : public DataAsset, public SwimWaveSettings
{
public:
    static void Describe(TypeBuilder<SwimWaveData>& t);
};

/// Spreads waves in a square window of the water that follows the swimming main player. The water reads "_WaveTex".
class SwimWave : public Shared
{
public:
    static constexpr int resolution = 128;

    SwimWaveSettings settings;
    bool updateParams = false;  // set it after changing the speed or the viscosity

    explicit SwimWave(Transform* mainEntity);  // null follows the main player
    static Ref<SwimWave> TryGetInstance() { return instance; }
    static Held<SwimWave> GetInstanceOrCreate(Transform* mainEntity);

    void Initialize();
    void Update();
    void Destroy();
    bool waveUpdating() const { return updating; }  // a step is due in this frame
    void RecordStep(CommandBuffer& cmd) const;
    void LoadData();
    bool CheckDataChange() const;

    Vector3 GetWaveTexWorldCenter(Vector3 position) const;  // the window moves in whole texels
    Vector2 WorldPosToUV(Vector3 worldPos, Vector3 center) const;

    static void SetDefaultTextures();
    static bool isWaveEnabled(), isGrabDepthEnabled(), isSwimming();

private:
    void UpdateTransmitParams();
    void CheckWaveUpdating();
    void UpdateWaveMarkParams();
    void DestroyTextures();

    inline static Held<SwimWave> instance;

    Ref<Transform> transform;
    Ref<SwimWaveData> data;
    Ref<Texture2D> maskTexture;
    Ref<Material> waveTransmitMaterial;
    Ref<RenderTexture> prevRT, lastRT, currentRT, blurRT;
    bool initialized = false, updating = false;
    float delayStopTimer = 0, idleTimer = 0;
    Vector3 lastFramePos;
    Vector2 uvOffset;  // how far the window has moved in this frame
    Vector4 waveTransmitParams;
};

}
