#pragma once

#include "host/object/ref.h"
#include "weather/models/lightning_models.h"

namespace Draxen::Weather
{

/// The object, mesh and material of one bolt. Idle ones wait in a pool.
class LightningRenderer
{
public:
    static LightningRenderer GetTemporary();
    static void ReleaseTemporary(const LightningRenderer& renderer);
    static bool ReduceLightningPool();  // destroys one idle renderer; false when there is none

    /// Seeds the shared random generator. The bolt stays hidden until it is drawn.
    void BuildLightning(Vector3 start, Vector3 end, const LightningProceduralModel& shape, int seed, Vector3 cameraPos);
    bool DrawLightning(float time, float& strength) const;  // `time` since the strike; false once the bolt is over

private:
    static LightningRenderer CreateLightning();
    void ReleaseResources();
    void Place(Vector3 start, Vector3 end, const Quaternion& rotation, Vector3 cameraPos) const;

    Ref<Mesh> mesh;
    Ref<Material> material;
    Ref<GameObject> go;
    float inTime = 0, keepTime = 0, outTime = 0;  // seconds
    Vector3 startPoint, endPoint;
    Quaternion startRot;  // turns down into the bolt's direction
};

}
