#include "booted_game.h"
#include "core/text.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/playable.h"
#include "host/render/device/render_device.h"
#include "host/scene/game_object.h"
#include "ratio.h"
#include "resources/resources_manager.h"

#include <benchmark/benchmark.h>

// This boots the whole game and stays in another scene, so the file's name makes it run last.
// A full square takes some 20 MB of the processor's cache: while other programs use that too, its time grows many times over.

using namespace Draxen;
using Manager::LoadSessionKey;

namespace
{

constexpr char Skeleton[] = "character/10004/prefabs/10004_skeleton.prefab", Walk[] = "character/10004/ani/10004_walk.fbx";
constexpr float Frame = BootedGame::Frame;

/// Takes what is drawn and does nothing.
struct NoDevice : RenderDevice {
    void SetTargets(const TargetBinding&) override {}
    void Clear(const ClearDesc&) override {}
    void Draw(const ResolvedDraw&, const DrawOrigin&) override {}
    void Dispatch(const ResolvedDispatch&) override {}
    void Copy(const CopyDesc&) override {}
    bool Read(const Texture&, const Rect&, PixelImage&) override { return false; }
    void Signal(const DeviceEvent&) override {}
    void EndFrame() override {}

    NoDevice() { Use(this); }
    ~NoDevice() override { Use(nullptr); }
};

void Run(const std::string& script)
{
    AppFacade::luaManager->DoString(script);
}

void StepUntil(const std::string& condition)
{
    for (int frame = 0; !AppFacade::luaManager->DoString<bool>("return not not (" + condition + ")"); ++frame) {
        if (frame == 3000) throw std::runtime_error("waited in vain for " + condition);
        FrameLoop::Step(Frame);
    }
}

/// The walk of the sample's character has few curves. Here each bone gets a key in every frame, as exporters write them.
void RefineWalk()
{
    constexpr int Keys = 31;
    const auto skeleton = AppFacade::resManager->LoadAsset<GameObject>(Skeleton, LoadSessionKey::InvalidKey);
    const auto walk = AppFacade::resManager->LoadAsset<AnimationClip>(Walk, LoadSessionKey::InvalidKey);
    std::vector<std::pair<std::string, Transform*>> bones;
    const auto collect = [&](auto& self, Transform& at, const std::string& path) -> void {
        for (Transform* const child : at.children()) {
            const std::string childPath = path + child->name();
            bones.emplace_back(childPath, child);
            self(self, *child, childPath + "/");
        }
    };
    collect(collect, skeleton->transform(), "");
    for (const auto& [path, bone] : bones) {
        AnimationCurve curves[7];
        for (int key = 0; key < Keys; ++key) {
            const float time = static_cast<float>(key) * Frame;
            const Vector3 place = bone->localPosition();
            const Quaternion turn = Quaternion::Euler(10 * std::sin(2 * std::numbers::pi_v<float> * time), 0, 0);
            const float values[] = {place.x, place.y, place.z, turn.x, turn.y, turn.z, turn.w};
            for (int i = 0; i < 7; ++i) curves[i].AddKey(CurvePoint{time, values[i]});
        }
        for (int i = 0; i < 3; ++i) walk->SetCurve(path, "Transform", std::string("localPosition.") + "xyz"[i], curves[i]);
        for (int i = 0; i < 4; ++i) walk->SetCurve(path, "Transform", std::string("localRotation.") + "xyzw"[i], curves[i + 3]);
    }
}

void EnterSquare()
{
    BootedGame::Ensure();
    if (AppFacade::luaManager->DoString<bool>("return square ~= nil")) return;
    RefineWalk();
    Run("square = require 'game.square'; square.enter()");
    StepUntil("square.isEntered()");
}

/// One frame of the game without the device: a square full of people who walk.
void SquareFrame(benchmark::State& state)
{
    EnterSquare();
    Run(Format("square.gather({0})", state.range(0)));
    StepUntil("square.isReady()");
    {
        const NoDevice device;
        for (int i = 0; i < 60; ++i) FrameLoop::Step(Frame);
        for (auto _ : state) FrameLoop::Step(Frame);
    }
    Run("square.clear()");
    for (int i = 0; i < 30; ++i) FrameLoop::Step(Frame);
}

/// As many skeletons, which the host alone animates and moves.
void BareSkeletons(benchmark::State& state)
{
    EnterSquare();
    const auto source = AppFacade::resManager->LoadAsset<GameObject>(Skeleton, LoadSessionKey::InvalidKey);
    const auto walk = AppFacade::resManager->LoadAsset<AnimationClip>(Walk, LoadSessionKey::InvalidKey);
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
const Ratio crowdRatio("SquareFrame/400", "SquareFrame/50", 8 * 1.25);  // so a character costs at most a quarter more
const Ratio squareRatio("SquareFrame/200", "BareSkeletons/200", 3);

}
