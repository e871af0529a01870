/*
 * Measures what animation costs for 200 characters in a frame. AnimateCharacters plays two clips
 * through a playable graph for each of them, and MixPlainKeys does the same kind of blend with
 * plain arrays. RunControllers and RunFixedWeights share RunGraphs and differ in whether the
 * manager's update runs in the timed loop. MakeModel and MakeClip belong together: the paths
 * gathered from the first model name the curves, and they fit the other models because these are
 * built alike. Setup and teardown stay outside the timed loops.
 */
#include "app/app_facade.h"
#include "app/game_manager.h"
#include "character/animation/controller/controller_util.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/manager/playable_manager.h"
#include "core/text.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/playable.h"
#include "host/object/json.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ratio.h"
#include "resources/pack/controller_baker.h"

#include <benchmark/benchmark.h>

#include <algorithm>

using namespace host;

namespace
{

// With a key at both ends, 31 keys make 30 steps of 1/30 s, which is exactly one second.
constexpr int Characters = 200, Bones = 60, Keys = 31;
constexpr float Frame = 1 / 30.0f;

/// One second of movement for each bone, as exporters write it: a key in each frame.
Ref<AnimationClip> MakeClip(const std::vector<std::string>& paths)
{
    const Ref<AnimationClip> clip = New<AnimationClip>();
    clip->isLooping = true;
    for (size_t bone = 0; bone < paths.size(); ++bone) {
        // The order is that of `values` below: curves 0 to 2 hold the position and 3 to 6 the
        // rotation.
        AnimationCurve curves[7];
        for (int key = 0; key < Keys; ++key) {
            // The bone's index shifts the phase, so neighbouring bones differ at the same moment.
            // The sine stays within -1 and 1, which limits the rotation to 30 and 10 degrees.
            const float time = static_cast<float>(key) * Frame, angle = std::sin(time * 6 + static_cast<float>(bone));
            const Quaternion rotation = Quaternion::Euler(30 * angle, 10 * angle, 0);
            const float values[] = {0, 0.1f, 0.01f * angle, rotation.x, rotation.y, rotation.z, rotation.w};
            for (int i = 0; i < 7; ++i) curves[i].AddKey(CurvePoint{time, values[i]});
        }
        // Indexing the literal picks one letter: for i = 1 the property is "localPosition.y".
        for (int i = 0; i < 3; ++i) clip->SetCurve(paths[bone], "Transform", std::string("localPosition.") + "xyz"[i], curves[i]);
        for (int i = 0; i < 4; ++i)
            clip->SetCurve(paths[bone], "Transform", std::string("localRotation.") + "xyzw"[i], curves[i + 3]);
    }
    return clip;
}

/// A model of chains of ten bones.
Ref<GameObject> MakeModel(std::vector<std::string>* paths)
{
    const Ref<GameObject> model = GameObject::Create("model");
    Transform* above = nullptr;
    std::string path;
    for (int i = 0; i < Bones; ++i) {
        const std::string name = "bone" + std::to_string(i);
        // Bones 0, 10, 20 and so on hang directly from the model, which gives six chains. The path
        // starts again there and leaves out the model's own name: bone 12 gets
        // "bone10/bone11/bone12".
        if (i % 10 == 0) above = &model->transform(), path.clear();
        path += (path.empty() ? "" : "/") + name;
        Transform& bone = GameObject::Create(name)->transform();
        bone.SetParent(above, false);
        above = &bone;
        if (paths) paths->push_back(path);
    }
    return model;
}

/// A frame in which each character cross-fades between two clips.
void AnimateCharacters(benchmark::State& state)
{
    std::vector<std::string> paths;
    std::vector<Ref<GameObject>> models;
    std::vector<PlayableGraph> graphs;
    // Paths are taken from the first model alone. A second list would only repeat them, and
    // MakeClip would then set the same curves again.
    for (int i = 0; i < Characters; ++i) models.push_back(MakeModel(i ? nullptr : &paths));
    // Two clips with equal curves, but separate objects, so that the mixer has two sources to
    // sample.
    const Ref<AnimationClip> walk = MakeClip(paths), run = MakeClip(paths);
    for (const Ref<GameObject>& model : models) {
        PlayableGraph graph = PlayableGraph::Create();
        Playable mixer = CreateMixer(graph, 2);
        mixer.Connect(0, CreateClip(graph, walk.Get()), 0.5f);
        mixer.Connect(1, CreateClip(graph, run.Get()), 0.5f);
        // The graph isn't in the list yet, so the size is this character's index: the offsets run
        // from 0 to 1.99 s. Only the first input is shifted, so the two inputs stand at different
        // times.
        mixer.Input(0).SetTime(0.01 * static_cast<double>(graphs.size()));
        CreateAnimationOutput(graph, "output", model->AddComponent<Animator>().Get()).SetSource(mixer);
        graphs.push_back(graph);
    }
    for (auto _ : state) {
        for (PlayableGraph graph : graphs) graph.Evaluate(Frame);
    }
    // The graphs go first, as their outputs refer to the animators on the models and their inputs
    // to the clips.
    for (PlayableGraph graph : graphs) graph.Destroy();
    for (const Ref<GameObject>& model : models) DestroyNow(model.Get());
    DestroyNow(walk.Get());
    DestroyNow(run.Get());
    FreeEnded();
    // An iteration is a whole frame, so the reported rate is in characters, not frames.
    state.SetItemsProcessed(state.iterations() * Characters);
}
BENCHMARK(AnimateCharacters)->Unit(benchmark::kMicrosecond);

/// The same mixing by hand: keys side by side, linear in between, written to the same transforms.
void MixPlainKeys(benchmark::State& state)
{
    struct Pose {
        Vector3 position;
        Quaternion rotation;
    };
    std::vector<Ref<GameObject>> models;
    std::vector<Transform*> bones;
    for (int i = 0; i < Characters; ++i) {
        models.push_back(MakeModel(nullptr));
        models.back()->Visit(true, [&](GameObject& object) {
            // The model itself has no parent and is left out. That leaves exactly 60 transforms
            // for each character, on which the index `character * Bones + bone` below relies.
            if (object.transform().parent()) bones.push_back(&object.transform());
            return false;
        });
    }
    std::vector<Pose> keys[2];
    for (auto& clip : keys) {
        // All bones of key 0 come first, then those of key 1: the pose of a bone is at `key *
        // Bones + bone`, in 1860 entries for each clip.
        for (int i = 0; i < Keys * Bones; ++i)
            clip.push_back({{0, 0.1f, 0}, Quaternion::Euler(static_cast<float>(i % 30), 10, 0)});
    }
    float time = 0;
    for (auto _ : state) {
        // Time wraps at 0.99 s and not at 1 s. The position below then stays under 29.7, so `key +
        // 1` is at most 30, the last key there is.
        time = std::fmod(time + Frame, 0.99f);
        for (int character = 0; character < Characters; ++character) {
            // Characters are 0.01 s apart. With a time of 0.1, character 25 is at 0.35 s, which is
            // 10.5 keys: key 10 with a share of 0.5.
            const float at = std::fmod(time + 0.01f * static_cast<float>(character), 0.99f) / Frame;
            const int key = static_cast<int>(at);
            const float share = at - static_cast<float>(key);
            for (int bone = 0; bone < Bones; ++bone) {
                // The rotation starts from four zeros instead of the identity, because weighted
                // parts are added to it.
                Pose sum{{}, {0, 0, 0, 0}};
                for (const auto& clip : keys) {
                    const Pose &a = clip[static_cast<size_t>(key * Bones + bone)],
                               &b = clip[static_cast<size_t>((key + 1) * Bones + bone)];
                    // Half for each clip, split between the two keys. A share of 0.5 makes all
                    // four weights 0.25; whatever the share, they add up to 1 over both clips.
                    const float weights[] = {0.5f * (1 - share), 0.5f * share};
                    for (int i = 0; i < 2; ++i) {
                        const Pose& p = i ? b : a;
                        sum.position += p.position * weights[i];
                        sum.rotation.x += p.rotation.x * weights[i], sum.rotation.y += p.rotation.y * weights[i];
                        sum.rotation.z += p.rotation.z * weights[i], sum.rotation.w += p.rotation.w * weights[i];
                    }
                }
                Transform& transform = *bones[static_cast<size_t>(character * Bones + bone)];
                transform.SetLocalPosition(sum.position);
                // A weighted sum of quaternions is generally shorter than one, so it has to be
                // normalized before it is a rotation again.
                transform.SetLocalRotation(sum.rotation.Normalized());
            }
        }
    }
    for (const Ref<GameObject>& model : models) DestroyNow(model.Get());
    FreeEnded();
    state.SetItemsProcessed(state.iterations() * Characters);
}
BENCHMARK(MixPlainKeys)->Unit(benchmark::kMicrosecond);

/// Four layers of 15 states, each with three transitions that wait. The first layer blends two clips, the second plays one,
/// and the others rest in a state without motion.
DZ::Animations::ControllerData MakeController()
{
    // RunGraphs sets the speed to 0.5 and touches neither "jump" nor "dead", so these conditions
    // are tested again and again without being met.
    const Json transitions = Json::Parse(R"([{"to": "state1", "when": ["jump"]}, {"to": "state2", "when": ["speed > 5"]},
                                             {"to": "state3", "when": ["dead"], "exitTime": 0.9}])");
    // The clip names must be those that RunGraphs puts into the manager's cache. At its speed of
    // 0.5 the blend is halfway between both clips.
    const Json blend =
        Json::Parse(R"({"blend": "speed", "children": [{"at": 0, "clip": "10004_walk"}, {"at": 1, "clip": "10004_run"}]})");
    Json layers = Json::List();
    for (int layer = 0; layer < 4; ++layer) {
        Json states = Json::List();
        for (int i = 0; i < 15; ++i) {
            Json state = Json::Object({{"name", Format("state{0}", i)}, {"transitions", transitions}});
            // Only state0 of the last two layers goes without a motion; their other states have
            // one but aren't entered.
            if (i > 0 || layer < 2) state.Set("motion", layer == 0 ? blend : Json("10004_run"));
            states.Add(state);
        }
        // The same three transitions serve as the layer's "anyState" ones, which makes 48 for each
        // layer and 192 in all.
        layers.Add(Json::Object({{"states", states}, {"weight", 0.5}, {"anyState", transitions}}));
    }
    const Json parameters = Json::Object({{"speed", "float"}, {"jump", "trigger"}, {"dead", "bool"}});
    return Draxen::Pack::ControllerBaker::Bake(Json::Object({{"parameters", parameters}, {"layers", layers}}));
}

/// A frame of characters with controllers, which are either evaluated or keep the weights of their first frame.
void RunGraphs(benchmark::State& state, bool evaluatesControllers)
{
    using namespace Draxen;
    using DZ::Animations::ControllerUtil;
    const Ref<GameObject> holder = GameObject::Create("Managers");
    const auto manager = Make<Manager::PlayableManager>();
    // The managers are put into the facade before the first controller is made, since
    // InitPlayableWithCache isn't handed any.
    AppFacade::gameManager = holder->AddComponent<Manager::GameManager>();
    AppFacade::playableManager = manager;

    std::vector<std::string> paths;
    std::vector<Ref<GameObject>> models;
    for (int i = 0; i < Characters; ++i) models.push_back(MakeModel(i ? nullptr : &paths));
    Manager::ClipRefDict clips;
    // The cache is filled before the controllers are made, as their data refers to clips by name
    // only.
    for (const char* name : {"10004_walk", "10004_run"}) manager->AddClipCache(name, MakeClip(paths), clips);
    const DZ::Animations::ControllerData data = MakeController();
    std::vector<Held<DZ::Animations::PlayableController>> controllers;
    for (const Ref<GameObject>& model : models) {
        PlayableGraph graph;
        controllers.push_back(ControllerUtil::InitPlayableWithCache(data, model->AddComponent<Animator>().Get(), graph));
        controllers.back()->SetFloat("speed", 0.5f);
    }
    // Once before the timing, for both variants: without it RunFixedWeights would evaluate graphs
    // whose controllers had never been updated.
    manager->CommonUpdate();

    for (auto _ : state) {
        // No frame loop runs here, so the clock is moved by hand. Both variants do it, which
        // leaves CommonUpdate as the only difference between them.
        Time::time += Frame;
        if (evaluatesControllers) manager->CommonUpdate();
        for (const auto& controller : controllers) controller->playableGraph.Evaluate(Frame);
    }
    // Controllers are ended while the animators they were made for still exist.
    for (auto& controller : controllers) ControllerUtil::DestroyPlayable(controller);
    for (const Ref<GameObject>& model : models) DestroyNow(model.Get());
    DestroyNow(holder.Get());
    FreeEnded();
    state.SetItemsProcessed(state.iterations() * Characters);
}

void RunControllers(benchmark::State& state)
{
    RunGraphs(state, true);
}
BENCHMARK(RunControllers)->Unit(benchmark::kMicrosecond);

void RunFixedWeights(benchmark::State& state)
{
    RunGraphs(state, false);
}
BENCHMARK(RunFixedWeights)->Unit(benchmark::kMicrosecond);

}

// The texts are the names that BENCHMARK takes from the functions, so renaming a function means
// changing them here too.
static const Ratio animatingRatio("AnimateCharacters", "MixPlainKeys");
static const Ratio controllersRatio("RunControllers", "RunFixedWeights", 1.25);
