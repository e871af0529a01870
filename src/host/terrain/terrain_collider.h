/*
 * Answers collision questions about a terrain's ground: its triangles, bounds and closest points,
 * and where a ray or a moving rounded line meets it. The two casts differ in what moves, and both
 * report through a Contact.
 */
#pragma once

#include "host/physics/collider.h"

namespace host
{

class Terrain;
struct BoxPath;

/// The ground of the terrain beside it. It is met from above only.
class TerrainCollider : public Collider
{
public:
    void AddTriangles(std::vector<Triangle>& to, const Bounds& within) const override;

    static void Describe(TypeBuilder<TerrainCollider>& t);

protected:
    friend class Terrain;

    Bounds BoundsAt(const Placement& place) const override;
    Vector3 ClosestAt(const Placement& place, Vector3 point) const override;  // straight below or above
    bool Cast(const Ray& ray, Contact& contact) const override;
    bool Cast(const RoundedLine& moving, Vector3 direction, Contact& contact) const override;
    bool Touches(const RoundedLine& line) const override;
    void AddDetails(const Contact& contact, RayHit& hit) const override;

private:
    template <class F>
    void Visit(const BoxPath& path, float& limit, F&& visit) const;
    Terrain* Ground() const;

    // Mutable, so that const queries can still set it.
    mutable Ref<Terrain> terrain;
};

}
