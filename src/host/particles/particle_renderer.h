#pragma once

#include "host/render/emitter.h"
#include "host/render/renderer.h"

namespace host
{

struct Particle;
class ParticleSystem;

/// Shows the particles of the system beside it.
class ParticleRenderer : public Renderer, public Emitter
{
public:
    enum Mode : int { Billboard, Stretch, HorizontalBillboard, VerticalBillboard, Shape, None };
    enum Alignment : int { View, World, Local, Facing, Velocity };

    Ref<Mesh> shape;  // of each particle, where the mode says so
    Mode renderMode = Billboard;
    Alignment alignment = View;
    float lengthScale = 2, minParticleSize = 0;
    Vector3 pivot;
    Ref<Material> trailMaterial;  // kept for content: trails have the colours of their particles

    Bounds bounds() const override;
    void Emit(const Matrix4& view, const Matrix4& projection, VertexStream& shape) const override;

    static void Describe(TypeBuilder<ParticleRenderer>& t);

private:
    struct Viewer;
    struct Look;

    ParticleSystem* FindSystem() const;
    void Orient(Look& look, const Viewer& viewer, Vector3 flight) const;
    void AddTrail(const Particle& particle, const Look& look, const Viewer& viewer, VertexStream& stream) const;
    void AddPicture(const Look& look, const Viewer& viewer, VertexStream& stream) const;
    void AddMesh(const Look& look, VertexStream& stream) const;

    mutable Ref<ParticleSystem> system;
};

}
