#pragma once

#include "core/names.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/property_values.h"

#include <array>

namespace Draxen::Boids
{

/// Draws the boids of one flock: by instanced draws, or by indirect ones whose counts a kernel fills after testing each boid
/// against the depth pyramid.
class BoidsRenderer
{
public:
    /// The boids of one level of detail.
    struct DrawInfo {
        Mesh* mesh;
        Material* material;
        std::span<const Matrix4> matrices;
        std::span<const float> seeds;
    };

    static constexpr size_t instancingBatch = 500;
    static inline bool indirectInstancingOn = true;  // the manager sets it for each frame

    BoidsRenderer();

    void PreDraw(int boidsCount, bool useHizDepthCulling);  // of all levels
    void Draw(const DrawInfo& info);
    void PostDraw(float boidSize);

    // Around the draws of all flocks, which add their dispatches to one buffer.
    static void PrepareCullingCommandBuffer(bool useOcclusion);
    static void ExecuteCullingCommandBuffer();

private:
    void DrawInstancing(const DrawInfo& info);
    void DrawInstancingIndirect(const DrawInfo& info);

    PropertyValues instancingMpb;
    bool isIndirect = false, hizDepthCullingOn = false;
    Held<ComputeBuffer> argsBuffer, matrixBuffer, seedBuffer, resultBuffer;  // they only grow
    size_t indirectBatch = 0;
    int indirectCount = 0;
    std::array<int, 3> indirectLodCount{};  // by batch
};

}
