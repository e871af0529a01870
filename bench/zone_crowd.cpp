#include "host/animation/animator.h"
#include "host/animation/playable.h"
#include "ratio.h"
#include "square.h"

#include <benchmark/benchmark.h>

// This boots the whole game and stays in another scene, so the file's name makes it run last.
// A full square takes some 20 MB of the processor's cache: while other programs use that too, its time grows many times over.

using namespace Draxen;
using Manager::LoadSessionKey;

namespace
{

constexpr float Frame = BootedGame::Frame;

/// One frame of the game without the device: a square full of people who walk.
void SquareFrame(benchmark::State& state)
{
    Square::Enter();
    Square::Gather(state.range(0));
    {
        const NoDevice device;
        Square::Step(60);
        for (auto _ : state) Square::Step(1);
    }
    Square::Clear();
}

/// As many skeletons, which the host alone animates and moves.
void BareSkeletons(benchmark::State& state)
{
    Square::Enter();
    const auto source = AppFacade::resManager->LoadAsset<GameObject>(Square::Skeleton, LoadSessionKey::InvalidKey);
    const auto walk = AppFacade::resManager->LoadAsset<AnimationClip>(Square::Walk, LoadSessionKey::InvalidKey);
    std::vector<Ref<GameObject>> skeletons;
    std::vector<PlayableGraph> graphs;
    std::vector<Transform*> bones;
    for (int i = 0; i < state.range(0); ++i) {
        const auto skeleton = skeletons.emplace_back(Manager::ResourcesManager::ResInstantiate(source));
        skeleton->Visit(true, [&](GameObject& bone) { bones.push_back(&bone.transform()); });
        PlayableGraph graph = graphs.emplace_back(PlayableGraph::Create());
        Playable clip = CreateClip(graph, walk.Get());
        clip.SetTime(0.01 * i);
        CreateAnimationOutput(graph, "output", skeleton->GetComponent<Animator>().Get()).SetSource(clip);
    }
    float way = 0;
    for (auto _ : state) {
        way += 0.05f;
        for (size_t i = 0; i < graphs.size(); ++i) {
            skeletons[i]->transform().SetPositionAndRotation({static_cast<float>(i), 0, way}, Quaternion::Euler(0, way, 0));
            graphs[i].Evaluate(Frame);
        }
        for (const Transform* const bone : bones) benchmark::DoNotOptimize(&bone->localToWorld());
    }
    for (PlayableGraph graph : graphs) graph.Destroy();
    for (const auto& skeleton : skeletons) DestroyNow(skeleton.Get());
    FreeEnded();
}

BENCHMARK(SquareFrame)->Arg(50)->Arg(100)->Arg(200)->Arg(400)->Unit(benchmark::kMicrosecond);
BENCHMARK(BareSkeletons)->Arg(50)->Arg(200)->Arg(400)->Unit(benchmark::kMicrosecond);
const Ratio crowdRatio("SquareFrame/400", "SquareFrame/50", 8 * 1.3);  // so a person costs little more than in a small group

}
