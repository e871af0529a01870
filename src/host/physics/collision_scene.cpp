/*
 * Answers ray, sweep and overlap queries against the enabled colliders. Each stands in a plain
 * list and in a Bullet bounding-box tree; Visit walks the tree to find candidates, a Filter sorts
 * out layers and triggers, and the shape's own virtual test decides. Queries for the nearest hit
 * shorten the path as they go, and Fill turns the winning contact into a RayHit. The tree knows
 * placements as of the last sync, which happens at each fixed step while auto simulation is on.
 * Several buffers are shared statics, so queries must not run in parallel or inside one another.
 */
#include "host/physics/collision_scene.h"

#include "host/physics/physics_settings.h"
#include "host/physics/shapes.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include <algorithm>

namespace host
{

namespace
{

struct Enabled {
    std::vector<Collider*> all;
    btDbvt tree;  // of their bounds
    // Rounds of tree optimisation still owed, not an exact count of leaves.
    int misplaced = 0;
    // The stack of Visit, kept here so that its memory is reused.
    std::vector<const btDbvtNode*> waiting;

    /// A world that is loaded piece by piece makes a tree several times slower than need be. So each step puts a few leaves
    /// where they would go now, until all have found their place.
    void Improve()
    {
        constexpr int Few = 64;
        // Adding 100 colliders owes 800 rounds, which takes 13 steps: twelve of 64 and a last one
        // of 32.
        const int count = std::min(misplaced, Few);
        if (count) tree.optimizeIncremental(count);
        misplaced -= count;
    }
};

Enabled& Colliders()
{
    // Never destroyed, so colliders that are disabled during exit can still be removed.
    static Enabled& colliders = *new Enabled;
    return colliders;
}

btDbvtVolume Volume(const Bounds& bounds)
{
    const Vector3 min = bounds.min(), max = bounds.max();
    return btDbvtVolume::FromMM({min.x, min.y, min.z}, {max.x, max.y, max.z});
}

/// Shows `visit` the colliders on the path, roughly the near ones first. It may shorten the limit. `path` is a copy, which stays
/// in registers while others are called.
template <class F>
void Visit(const BoxPath path, float& limit, F&& visit)
{
    // Reads the limit anew at each call, so a hit found by `visit` narrows the rest of the walk.
    const auto enters = [&](const btDbvtNode* node, float& at) {
        const btVector3 &min = node->volume.Mins(), &max = node->volume.Maxs();
        return path.Enters({min.x(), min.y(), min.z()}, {max.x(), max.y(), max.z()}, limit, at);
    };
    std::vector<const btDbvtNode*>& waiting = Colliders().waiting;
    waiting.clear();
    if (Colliders().tree.m_root) waiting.push_back(Colliders().tree.m_root);
    while (!waiting.empty()) {
        const btDbvtNode* node = waiting.back();
        waiting.pop_back();
        float first, second;
        if (!enters(node, first)) continue;  // the limit may be shorter by now
        while (node && node->isinternal()) {
            const btDbvtNode* next = enters(node->childs[0], first) ? node->childs[0] : nullptr;
            const btDbvtNode* later = enters(node->childs[1], second) ? node->childs[1] : nullptr;
            // Goes down into the child that is entered first and stacks the other. With children
            // entered at 5 and 2, the one at 2 is searched first; a hit at 3 then lets the other
            // be dropped when it is popped. The distances are compared only if both children were
            // entered.
            if (!next || (later && second < first)) std::swap(next, later);
            if (later) waiting.push_back(later);
            node = next;
        }
        // Null when the path entered neither child of the last inner node.
        if (node) visit(*static_cast<Collider*>(node->data));
    }
}

// The variable exists so that the hook is added at start-up. With auto simulation off, moved
// colliders stay where the tree has them until SyncPlacements or their own SyncPlacement is
// called.
const int hook = FrameLoop::AddHook(FramePoint::FixedStep, -20, [] {
    if (PhysicsSettings::autoSimulation) CollisionScene::SyncPlacements();
});

}

bool CollisionScene::Filter::Takes(const Collider& collider) const
{
    // Bit n of the mask stands for layer n: layer 5 passes if the mask contains 32. Masking with
    // 31 keeps the shift within the width of the mask.
    return layers >> (collider.gameObject().layer & 31) & 1 && !(collider.trigger && triggers == TriggerRule::Ignore);
}

// ---- queries

bool CollisionScene::CastRay(const Ray& ray, RayHit& hit, float length, uint32_t layers, TriggerRule triggers)
{
    const Filter filter{layers, triggers};
    const Ray straight(ray.origin, ray.direction);
    // Its distance is also the limit given to Visit, so each closer hit shortens the search.
    Collider::Contact nearest{.distance = length};
    if (straight.direction.SquaredLength() > 0) {
        Visit(BoxPath(straight.origin, straight.direction, {}), nearest.distance, [&](const Collider& collider) {
            if (!filter.Takes(collider)) return;
            // Starts at the best distance so far, so a shape needn't report anything beyond it.
            Collider::Contact contact{.distance = nearest.distance};
            if (collider.Cast(straight, contact)) Take(nearest, contact, collider);
        });
    }
    Fill(nearest, hit);
    return nearest.collider;
}

int CollisionScene::CastRay(const Ray& ray, std::span<RayHit> hits, float length, uint32_t layers, TriggerRule triggers)
{
    const Filter filter{layers, triggers};
    const Ray straight(ray.origin, ray.direction);
    // Kept between calls for its memory.
    static std::vector<Collider::Contact>& contacts = *new std::vector<Collider::Contact>;
    contacts.clear();
    if (straight.direction.SquaredLength() > 0) {
        // Here the limit stays at the full length, as every hit on the path has to be gathered
        // before the nearest can be chosen.
        Visit(BoxPath(straight.origin, straight.direction, {}), length, [&](const Collider& collider) {
            if (!filter.Takes(collider)) return;
            Collider::Contact contact{.distance = length};
            if (!collider.Cast(straight, contact)) return;
            contact.collider = &collider;
            contacts.push_back(contact);
        });
    }
    const size_t count = std::min(contacts.size(), hits.size());
    // Only the part that fits is sorted. Five contacts and room for three give the three nearest
    // in order and a result of 3; further places in `hits` stay untouched.
    std::partial_sort(contacts.begin(), contacts.begin() + static_cast<ptrdiff_t>(count), contacts.end(), &IsBefore);
    for (size_t i = 0; i < count; ++i) Fill(contacts[i], hits[i]);
    return static_cast<int>(count);
}

bool CollisionScene::IsBefore(const Collider::Contact& a, const Collider::Contact& b)
{
    // Equal distances go to the collider created first, so the order doesn't depend on the form of
    // the tree. Both contacts need their collider set.
    return a.distance < b.distance || (a.distance == b.distance && a.collider->number < b.collider->number);
}

void CollisionScene::Take(Collider::Contact& nearest, Collider::Contact& contact, const Collider& collider)
{
    // Set before the comparison, which reads the collider's number.
    contact.collider = &collider;
    if (!nearest.collider || IsBefore(contact, nearest)) nearest = contact;
}

bool CollisionScene::CastSphere(const Ray& ray, float radius, RayHit& hit, float length, uint32_t layers, TriggerRule triggers)
{
    // A sphere is a capsule whose two ends coincide.
    return Sweep({ray.origin, ray.origin, radius}, ray.direction, hit, length, {layers, triggers});
}

bool CollisionScene::CastCapsule(Vector3 a, Vector3 b, float radius, Vector3 direction, RayHit& hit, float length,
                                 uint32_t layers, TriggerRule triggers)
{
    return Sweep({a, b, radius}, direction, hit, length, {layers, triggers});
}

bool CollisionScene::Sweep(const RoundedLine& shape, Vector3 towards, RayHit& hit, float length, Filter filter)
{
    // With a direction of length 1, distances along the sweep are in world units. A zero direction
    // finds nothing.
    const Vector3 direction = towards.Normalized();
    Collider::Contact nearest{.distance = length};
    if (direction.SquaredLength() > 0) {
        const Bounds box = shape.bounds();
        // The path is as wide as the box around the shape, so colliders that its centre line would
        // miss are visited too.
        Visit(BoxPath(box.center, direction, box.extents), nearest.distance, [&](const Collider& collider) {
            if (!filter.Takes(collider)) return;
            Collider::Contact contact{.distance = nearest.distance};
            // What the shape touches at its start is passed over, so a sweep can leave a collider
            // it begins in and still hit the next. The cast comes first, so the touch test runs
            // only for real candidates.
            if (collider.Cast(shape, direction, contact) && !collider.Touches(shape)) Take(nearest, contact, collider);
        });
    }
    Fill(nearest, hit);
    return nearest.collider;
}

bool CollisionScene::TouchesSphere(Vector3 center, float radius, uint32_t layers, TriggerRule triggers)
{
    return TouchesCapsule(center, center, radius, layers, triggers);
}

bool CollisionScene::TouchesCapsule(Vector3 a, Vector3 b, float radius, uint32_t layers, TriggerRule triggers)
{
    const Filter filter{layers, triggers};
    const RoundedLine shape{a, b, radius};
    const Bounds box = shape.bounds();
    bool touches = false;
    float limit = 0;
    // No direction and a limit of 0 leave just the boxes that overlap the shape where it stands.
    Visit(BoxPath(box.center, {}, box.extents), limit, [&](const Collider& collider) {
        if (!filter.Takes(collider) || !collider.Touches(shape)) return;
        touches = true;
        limit = -1;  // no need to look further
    });
    return touches;
}

void CollisionScene::FindTouching(const Collider& collider, std::vector<Collider*>& found)
{
    found.clear();
    const Bounds box = collider.bounds();
    float limit = 0;
    Visit(BoxPath(box.center, {}, box.extents), limit, [&](Collider& other) {
        // Layers and triggers aren't filtered here; the caller has to do so. The results come in
        // the order of the tree, not by distance.
        if (&other != &collider && AreTouching(collider, other)) found.push_back(&other);
    });
}

bool CollisionScene::AreTouching(const Collider& a, const Collider& b)
{
    RoundedLine shape;
    // A round shape can be tested directly against the other collider, which is cheaper than
    // comparing surfaces and is tried both ways round.
    if (a.IsRound(shape)) return b.Touches(shape);
    if (b.IsRound(shape)) return a.Touches(shape);

    static auto &blocks = *new std::vector<Block>, &others = *new std::vector<Block>;
    const Bounds ofA = a.bounds(), ofB = b.bounds();
    // Two solids can meet only where their bounds overlap, so surfaces outside that box may be
    // left out.
    const Bounds shared = Bounds::MinMax(Vector3::Max(ofA.min(), ofB.min()), Vector3::Min(ofA.max(), ofB.max()));
    blocks.clear();
    others.clear();
    a.AddBlocks(blocks, shared);
    b.AddBlocks(others, shared);
    const auto isWithin = [](const std::vector<Block>& surface, const Collider& solid) {
        // A solid wholly inside another has no crossing surfaces. One corner, as a tiny sphere, is
        // enough to tell, since without a crossing the whole surface lies on the same side.
        return !surface.empty() && solid.Touches({surface[0].corner(), surface[0].corner(), 1e-4f});
    };
    if (isWithin(others, a) || isWithin(blocks, b)) return true;
    // Compares each block with each other one until a pair meets: two boxes of 12 triangles need
    // up to 144 tests, which is why the shared box matters.
    return std::any_of(blocks.begin(), blocks.end(), [](const Block& block) {
        return std::any_of(others.begin(), others.end(), [&](const Block& other) { return block.Meets(other); });
    });
}

void CollisionScene::Fill(const Collider::Contact& contact, RayHit& hit)
{
    // Cleared first, so a miss leaves nothing of an earlier hit.
    hit = {};
    if (!contact.collider) return;
    hit.collider = const_cast<Collider*>(contact.collider);
    hit.point = contact.point;
    hit.normal = contact.normal;
    hit.distance = contact.distance;
    hit.materialId = contact.collider->materialId();
    // Comes last, so a shape can add to or replace the common values.
    contact.collider->AddDetails(contact, hit);
}

// ---- the colliders

std::span<Collider* const> CollisionScene::All()
{
    // A view of the live list: enabling or disabling a collider while walking it can invalidate
    // the view or change its order.
    return Colliders().all;
}

void CollisionScene::Add(Collider& collider)
{
    // The leaf also marks membership, so adding twice does nothing.
    if (collider.leaf) return;
    collider.index = static_cast<int>(Colliders().all.size());
    Colliders().all.push_back(&collider);
    collider.leaf = Colliders().tree.insert(Volume(collider.bounds()), &collider);
    Colliders().misplaced += 8;  // it takes some rounds
}

void CollisionScene::Remove(Collider& collider)
{
    if (!collider.leaf) return;
    std::vector<Collider*>& all = Colliders().all;
    // The last collider fills the gap, so nothing else has to move: removing B from A, B, C, D
    // leaves A, D, C. Its index must be corrected before it is moved. This also works when the
    // removed one is itself the last.
    all.back()->index = collider.index;
    all[static_cast<size_t>(collider.index)] = all.back();
    all.pop_back();
    Colliders().tree.remove(static_cast<btDbvtNode*>(collider.leaf));
    collider.leaf = nullptr;
}

void CollisionScene::Update(Collider& collider)
{
    // A named variable because the tree takes the volume by non-const reference. The collider must
    // have a leaf, which Changed checks before calling.
    btDbvtVolume volume = Volume(collider.bounds());
    Colliders().tree.update(static_cast<btDbvtNode*>(collider.leaf), volume);
}

void CollisionScene::SyncPlacements()
{
    ++syncs;
    // Updates leaves in the tree but leaves the list itself alone, so walking it here is sound.
    for (Collider* collider : Colliders().all) collider->SyncPlacement();
    Colliders().Improve();
}

void CollisionScene::RegisterSurfaces(std::span<const std::string_view> names)
{
    surfaces = names;
    // Ids are positions in the list of names, so a new list means looking each one up again.
    for (Collider* collider : Colliders().all) collider->SetSurface(collider->surface());
}

}
