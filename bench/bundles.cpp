/*
 * Measures the loading of asset bundles and the lookup of names. OpenAndInstantiate takes a
 * template from file to copy and back, and ReadAndAllocateTheSameNodes sets the bare file read,
 * allocations and copying of bytes beside it. OpenManyOverFrames starts 500 requests together, and
 * Look compares two kinds of map with the same names. WriteBundle makes the files for the first
 * three; its text names the component type by the string under which Hinge is registered.
 */
#include "host/assets/asset_bundle.h"
#include "host/assets/asset_requests.h"
#include "host/assets/instantiate.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/object/no_case.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "ratio.h"

#include <benchmark/benchmark.h>
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <random>

using namespace host;

namespace
{

struct Hinge : Component {
    float angle = 0, speed = 1;
    Vector3 axis;
    std::string label;
    Ref<Transform> door;
    static void Describe(TypeBuilder<Hinge>& t)
    {
        // WriteBundle writes this very string as the "type" of its components, so both have to
        // change together.
        t.Name("Bench.Hinge").Base<Component>();
        t.Saved("angle", &Hinge::angle);
        t.Saved("speed", &Hinge::speed);
        t.Saved("axis", &Hinge::axis);
        t.Saved("label", &Hinge::label);
        t.Saved("door", &Hinge::door);
    }
};
// Registered while the program's static objects are made, hence before a benchmark opens a bundle
// that names the type.
const Registered<Hinge> registered;

constexpr int Nodes = 50, PartsPerNode = 3;

/// A template as a bundle, under a name of its own.
std::string WriteBundle(const std::string& name)
{
    std::string objects;
    for (int i = 0; i < Nodes; ++i) {
        // Steps of ten leave room for the parts: node 0 has id 10 and its parts 11 to 13, node 1
        // starts at 20. More than nine parts would run into the next node's ids.
        const int id = 10 * (i + 1);
        objects += (i ? ",{\"id\":" : "{\"id\":") + std::to_string(id) + R"(,"name":"node","position":[0.5,1,0],"components":[)";
        for (int part = 1; part <= PartsPerNode; ++part) {
            // The door is id 10, the first node, so each part holds a reference to another object
            // of the template and not just plain values.
            objects += (part > 1 ? ",{\"id\":" : "{\"id\":") + std::to_string(id + part) +
                       R"(,"type":"Bench.Hinge","fields":{"angle":30,"axis":[0,1,0],"label":"left","door":10}})";
        }
        // Integer division gives each parent up to ten children: nodes 1 to 10 hang from id 10,
        // nodes 11 to 20 from id 20. The first node has no parent, and parents are listed before
        // their children.
        objects += "]" + (i ? R"(,"parent":)" + std::to_string(10 * ((i - 1) / 10 + 1)) : "") + "}";
    }
    const std::string description =
        R"({"name":")" + name + R"(","assets":[{"id":1,"type":"Template","names":["gate"],"objects":[)" + objects + "]}]}";
    const std::string path = (std::filesystem::temp_directory_path() / ("bench_" + name)).string();
    ReplaceFile(path, BundleFile::Write(Json::Parse(description), {}));
    return path;
}

void OpenAndInstantiate(benchmark::State& state)
{
    const std::string path = WriteBundle("gate");
    for (auto _ : state) {
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(path);
        const Ref<GameObject> gate = bundle->LoadAsset("gate", TypeOf<GameObject>()).As<GameObject>();
        DestroyNow(Instantiate(gate.Get()).Get());
        bundle->Unload(true);
        // Inside the loop, so that giving the objects back is part of the time and they don't pile
        // up over the iterations.
        FreeEnded();
    }
    std::filesystem::remove(path);
}
BENCHMARK(OpenAndInstantiate);

/// Twice, for the template and its copy.
void ReadAndAllocateTheSameNodes(benchmark::State& state)
{
    const std::string path = WriteBundle("gate");
    std::vector<char*> blocks;
    for (auto _ : state) {
        const std::string bytes = *ReadWholeFile(path);
        for (int i = 0; i < 2 * Nodes; ++i) {
            for (int part = 0; part <= PartsPerNode; ++part) {
                // Part 0 stands for the node itself, the others for its components: 400 blocks in
                // all.
                const size_t size = part ? sizeof(Hinge) : sizeof(GameObject);
                blocks.push_back(static_cast<char*>(operator new(size)));
                // Copies from the start of the file, which therefore has to be at least as long as
                // the larger of the two types.
                std::memcpy(blocks.back(), bytes.data(), size);
            }
        }
        benchmark::DoNotOptimize(blocks.data());
        for (char* block : blocks) operator delete(block);
        // Clearing keeps the vector's capacity, so after the first iteration the list itself needs
        // no more memory.
        blocks.clear();
    }
    std::filesystem::remove(path);
}
BENCHMARK(ReadAndAllocateTheSameNodes);

/// As many at once as the client asks for while it loads at full speed.
void OpenManyOverFrames(benchmark::State& state)
{
    std::vector<std::string> paths;
    for (int i = 0; i < 500; ++i) paths.push_back(WriteBundle("gate" + std::to_string(i)));
    for (auto _ : state) {
        std::vector<Held<BundleRequest>> requests;
        // All requests are started before the first result is asked for, so that they are under
        // way together.
        for (const std::string& path : paths) requests.push_back(AssetBundle::LoadFromFileAsync(path));
        for (const auto& request : requests) request->result()->Unload(true);
        FrameLoop::Step(0.02f);
    }
    for (const std::string& path : paths) std::filesystem::remove(path);
    state.SetItemsProcessed(state.iterations() * 500);
}
// By default only the calling thread's processor time would count, which misses work done on other
// threads.
BENCHMARK(OpenManyOverFrames)->UseRealTime();

/// Names as bundles have them, looked up in another order than they were added.
template <class Map>
void Look(benchmark::State& state)
{
    Map bundles;
    std::vector<std::string> names;
    for (int i = 0; i < 20000; ++i)
        names.push_back("character/player/" + std::to_string(i % 100) + "/prefabs/body_" + std::to_string(i) + ".prefab");
    for (const std::string& name : names) bundles.emplace(name, static_cast<int>(bundles.size()));
    // A default-made generator has a fixed seed, so both maps are asked in the same order.
    std::shuffle(names.begin(), names.end(), std::mt19937());
    size_t next = 0;
    for (auto _ : state) {
        // Each name was added above, so `find` can't miss and its result needs no check.
        benchmark::DoNotOptimize(bundles.find(names[next])->second);
        if (++next == names.size()) next = 0;
    }
}
BENCHMARK(Look<NoCaseMap<int>>)->Name("LookupWithoutCase");
// The extra parentheses keep the macro from splitting the type at its comma.
BENCHMARK((Look<std::unordered_map<std::string, int>>))->Name("LookupExact");

}

static const Ratio openingRatio("OpenAndInstantiate", "ReadAndAllocateTheSameNodes", 6);
static const Ratio lookingRatio("LookupWithoutCase", "LookupExact");
