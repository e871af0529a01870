#pragma once

#include "host/physics/collider.h"

#include <memory>

namespace host
{

class Mesh;
class TriangleTree;

/// The triangles of a mesh, met from their front only, or the convex shape around it. Until it is told another one, it has
/// the mesh that its object shows when it is added.
class MeshCollider : public Collider
{
public:
    Ref<Mesh> mesh() const { return mesh_; }
    bool convex() const { return convex_; }
    void SetMesh(Mesh* mesh);  // also after the same one has changed
    void SetConvex(bool convex);
    void AddTriangles(std::vector<Triangle>& to, const Bounds& within) const override;

    static void Describe(TypeBuilder<MeshCollider>& t);

protected:
    void Awake() override;
    Bounds BoundsAt(const Placement& place) const override;
    Vector3 ClosestAt(const Placement& place, Vector3 point) const override;
    bool Cast(const Ray& ray, Contact& contact) const override;
    bool Cast(const RoundedLine& moving, Vector3 direction, Contact& contact) const override;
    bool Touches(const RoundedLine& line) const override;
    void AddDetails(const Contact& contact, RayHit& hit) const override;

private:
    const TriangleTree& Triangles() const;  // worked out by the first query that needs them
    bool IsInside(const TriangleTree& tree, Vector3 localPoint) const;

    Ref<Mesh> mesh_;
    bool convex_ = false;
    mutable std::shared_ptr<const TriangleTree> triangles;
    mutable int32_t meshId = 0;  // whose triangles they are
    mutable uint32_t meshVersion = 0;
};

}
