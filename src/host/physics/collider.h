#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"

#include <string>
#include <vector>

namespace host
{

class Block;
struct RayHit;
struct RoundedLine;
struct Triangle;

/// A shape that queries meet while it is enabled. A change of its fields counts at once. Where it stands is what it was
/// at enabling or at the last `CollisionScene::SyncPlacements`.
class Collider : public Component
{
public:
    bool trigger = false;

    const std::string& surface() const { return surface_; }
    void SetSurface(std::string_view name);  // one of the registered ones
    int materialId() const { return materialId_; }

    Bounds bounds() const;
    void SyncPlacement();  // this one alone, at once
    /// The point itself when it lies inside. It works for a disabled collider too, and where its object is now.
    Vector3 ClosestPoint(Vector3 point) const;
    bool CastRay(const Ray& ray, RayHit& hit, float length = Mathx::Infinity) const;  // this collider alone
    /// Its surface in the world; what lies outside the bounds may be left out.
    virtual void AddTriangles(std::vector<Triangle>& to, const Bounds& within) const = 0;

    static void Describe(TypeBuilder<Collider>& t);

protected:
    friend class CollisionScene;

    struct Placement {
        Matrix4 toWorld, toLocal;
        Quaternion rotation;
        Vector3 scale;

        Placement() = default;
        explicit Placement(const Transform& transform);
    };
    /// The nearest that a query has found so far.
    struct Contact {
        const Collider* collider = nullptr;
        float distance = 0;
        Vector3 point, normal;
        int triangle = -1;
    };

    Collider();
    ~Collider() override;
    void OnEnable() override;
    void OnDisable() override;

    virtual Bounds BoundsAt(const Placement& place) const = 0;
    virtual Vector3 ClosestAt(const Placement& place, Vector3 point) const = 0;
    virtual bool Cast(const Ray& ray, Contact& contact) const = 0;  // what is nearer than the contact replaces it
    virtual bool Cast(const RoundedLine& moving, Vector3 direction, Contact& contact) const = 0;
    virtual bool Touches(const RoundedLine& line) const = 0;
    virtual bool IsRound(RoundedLine&) const { return false; }                   // then it tells its shape
    virtual void AddBlocks(std::vector<Block>& to, const Bounds& within) const;  // its surface, for meetings with another
    virtual void AddDetails(const Contact&, RayHit&) const {}

    static bool Cast(const RoundedLine& moving, Vector3 direction, const Triangle& face, Contact& contact);
    void Changed();  // its shape

    Placement placement;

private:
    std::string surface_;
    int materialId_ = 0;
    uint32_t placedVersion = 0;
    uint32_t number;       // as created
    void* leaf = nullptr;  // in the scene's tree
    int index = -1;        // among the enabled ones
};

}
