#pragma once

#include "host/physics/collider.h"
#include "host/physics/ray_hit.h"

#include <span>
#include <string_view>

namespace host
{

enum class TriggerRule : uint8_t { Hit, Ignore };

/// The colliders of all scenes, as they are found by rays and sweeps. A query that meets nothing clears the hit.
///
/// A shape that starts inside a collider doesn't meet that one, and none meets the back of a mesh. Directions have any
/// length but 0. Only the objects' layers of the moment count.
class CollisionScene
{
public:
    static constexpr uint32_t DefaultRayLayers = ~(1u << 2);

    static bool CastRay(const Ray& ray, RayHit& hit, float length = Mathx::Infinity, uint32_t layers = DefaultRayLayers,
                        TriggerRule triggers = TriggerRule::Hit);
    /// One hit for each collider, the nearest first. Returns how many; the nearest ones where there is no room for all.
    static int CastRay(const Ray& ray, std::span<RayHit> hits, float length = Mathx::Infinity, uint32_t layers = DefaultRayLayers,
                       TriggerRule triggers = TriggerRule::Hit);
    static bool CastSphere(const Ray& ray, float radius, RayHit& hit, float length = Mathx::Infinity,
                           uint32_t layers = DefaultRayLayers, TriggerRule triggers = TriggerRule::Hit);
    static bool CastCapsule(Vector3 a, Vector3 b, float radius, Vector3 direction, RayHit& hit, float length = Mathx::Infinity,
                            uint32_t layers = DefaultRayLayers, TriggerRule triggers = TriggerRule::Hit);
    static bool TouchesSphere(Vector3 center, float radius, uint32_t layers = DefaultRayLayers,
                              TriggerRule triggers = TriggerRule::Hit);
    static bool TouchesCapsule(Vector3 a, Vector3 b, float radius, uint32_t layers = DefaultRayLayers,
                               TriggerRule triggers = TriggerRule::Hit);

    /// The other colliders that this one is in touch with.
    static void FindTouching(const Collider& collider, std::vector<Collider*>& found);

    /// Colliders follow their objects here. It runs by itself in fixed steps while `PhysicsSettings::autoSimulation` is on.
    static void SyncPlacements();
    inline static int syncs = 0;  // for tests

    /// What grounds are made of: hits tell the place in this list. The names stay the caller's.
    static void RegisterSurfaces(std::span<const std::string_view> names);
    inline static std::span<const std::string_view> surfaces;

    /// All enabled colliders, in no order that anyone may rely on.
    static std::span<Collider* const> All();

private:
    friend class Collider;
    struct Filter {
        uint32_t layers;
        TriggerRule triggers;
        bool Takes(const Collider& collider) const;
    };

    static bool Sweep(const RoundedLine& shape, Vector3 direction, RayHit& hit, float length, Filter filter);
    static bool AreTouching(const Collider& a, const Collider& b);
    static bool IsBefore(const Collider::Contact& a, const Collider::Contact& b);
    static void Take(Collider::Contact& nearest, Collider::Contact& contact, const Collider& collider);
    static void Fill(const Collider::Contact& contact, RayHit& hit);

    static void Add(Collider& collider);
    static void Remove(Collider& collider);
    static void Update(Collider& collider);  // its bounds
};

}
