/*
 * Times the transform tree and the copying of objects, each against the bare arithmetic or memory
 * work. MakeTree lays out the nodes for both: 10,000 for the moving root, 50 for the template that
 * is instantiated. The baselines repeat the same tree shape and the same block sizes without any
 * objects. In both pairs the cleanup goes through the root node.
 */
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "ratio.h"

#include <benchmark/benchmark.h>

#include <cstring>

using namespace host;

namespace
{

struct Mover : Component {
    // `values` isn't described below, but it counts in sizeof(Mover), which the copying baseline
    // uses.
    float speed = 1, reach = 2, values[8] = {};
    Vector3 from, to;
    Ref<Transform> target;
    static void Describe(TypeBuilder<Mover>& t)
    {
        t.Name("Bench.Mover").Base<Component>();
        t.Saved("speed", &Mover::speed);
        t.Saved("reach", &Mover::reach);
        t.Saved("from", &Mover::from);
        t.Saved("to", &Mover::to);
        t.Saved("target", &Mover::target);
    }
};
// Registers the type while statics are set up, before a benchmark can add a Mover.
const Registered<Mover> registered;

constexpr int Nodes = 10000, Width = 10;

/// Ten children for each node.
std::vector<Transform*> MakeTree(int count)
{
    std::vector<Transform*> nodes;
    for (int i = 0; i < count; ++i) {
        Transform& node = GameObject::Create("node")->transform();
        // Node i hangs under (i - 1) / 10: nodes 1 to 10 under 0, and 11 to 20 under 1. A parent
        // thus always has a lower index and exists already. With 10,000 nodes the tree is four
        // levels deep below the root.
        if (i) node.SetParent(nodes[(i - 1) / Width], false);
        node.SetLocalPosition({0.5f, 1, 0});
        node.SetLocalRotation(Quaternion::Euler(0, 10, 0));
        nodes.push_back(&node);
    }
    return nodes;
}

void MoveRootAndReadAll(benchmark::State& state)
{
    const std::vector<Transform*> nodes = MakeTree(Nodes);
    float x = 0;
    Vector3 sum;
    for (auto _ : state) {
        // The root goes to a new place in each iteration, so no world position from the last one
        // can be reused.
        nodes[0]->SetLocalPosition({x += 1, 0, 0});
        for (const Transform* node : nodes) sum += node->position();
    }
    benchmark::DoNotOptimize(sum);
    DestroyNow(&nodes[0]->gameObject());
    FreeEnded();
}
BENCHMARK(MoveRootAndReadAll);

void BareProducts(benchmark::State& state)
{
    struct Pose {
        Vector3 position;
        Quaternion rotation;
        Vector3 scale = Vector3::One;
    };
    std::vector<Pose> local(Nodes, {{0.5f, 1, 0}, Quaternion::Euler(0, 10, 0)}), world(Nodes);
    float x = 0;
    Vector3 sum;
    for (auto _ : state) {
        world[0] = local[0];
        world[0].position.x = x += 1;
        // One pass forward is enough, because a parent's index is lower than its child's and its
        // world pose is done by then.
        for (int i = 1; i < Nodes; ++i) {
            const Pose& parent = world[(i - 1) / Width];
            // The order matters: the local place is scaled, then turned, then moved by the parent.
            world[i].position = parent.position + parent.rotation * Vector3::Scale(parent.scale, local[i].position);
            world[i].rotation = parent.rotation * local[i].rotation;
            world[i].scale = Vector3::Scale(parent.scale, local[i].scale);
        }
        for (const Pose& pose : world) sum += pose.position;
    }
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(BareProducts);

constexpr int TemplateNodes = 50, PartsPerNode = 3;

Ref<GameObject> MakeTemplate()
{
    const std::vector<Transform*> nodes = MakeTree(TemplateNodes);
    for (Transform* node : nodes) {
        // The 150 parts all refer to the template's own root, so a copy has references inside the
        // tree to deal with, not just plain values.
        for (int i = 0; i < PartsPerNode; ++i) node->gameObject().AddComponent<Mover>()->target = nodes[0];
        node->gameObject().isAsset = true;
    }
    nodes[0]->gameObject().SetActive(false);
    return &nodes[0]->gameObject();
}

void InstantiateAndFree(benchmark::State& state)
{
    const Ref<GameObject> source = MakeTemplate();
    for (auto _ : state) {
        DestroyNow(Instantiate(source.Get()).Get());
        // Freeing belongs to the timed work, and copies don't pile up over the iterations.
        FreeEnded();
    }
    DestroyNow(source.Get(), true);
    FreeEnded();
}
BENCHMARK(InstantiateAndFree);

void AllocateAndCopyTheSameBytes(benchmark::State& state)
{
    // As long as the larger of the two types, so the copy below never reads past the end.
    const std::vector<char> bytes(std::max(sizeof(GameObject), sizeof(Mover)));
    std::vector<char*> blocks;
    for (auto _ : state) {
        for (int i = 0; i < TemplateNodes; ++i) {
            for (int part = 0; part <= PartsPerNode; ++part) {
                // Part 0 stands for the object and the rest for its Movers, which makes 50 × 4 =
                // 200 blocks an iteration.
                const size_t size = part ? sizeof(Mover) : sizeof(GameObject);
                blocks.push_back(static_cast<char*>(operator new(size)));
                std::memcpy(blocks.back(), bytes.data(), size);
            }
        }
        benchmark::DoNotOptimize(blocks.data());
        for (char* block : blocks) operator delete(block);
        blocks.clear();
    }
}
BENCHMARK(AllocateAndCopyTheSameBytes);

}

static const Ratio movingRatio("MoveRootAndReadAll", "BareProducts");
static const Ratio copyingRatio("InstantiateAndFree", "AllocateAndCopyTheSameBytes");
