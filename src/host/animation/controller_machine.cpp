/*
 * Plays an `AnimatorController` on an `Animator` through a playable graph: a layer mixer at the
 * root, under it a mixer with two inputs for each layer, and under that a mixer with the clips of
 * each playing state. `UpdateAll` runs in each frame and asks the animators of the enabled
 * machines to update. `Update` takes transitions, weighs the clips, moves time and fades on, and
 * evaluates the graph last. `Enter`, `Finish` and `Leave` change states; they return what the
 * behaviours must be told, so that hooks run only once the layer is consistent again.
 */
#include "host/animation/controller_machine.h"

#include "host/animation/animation_clip.h"
#include "host/animation/animation_order.h"
#include "host/animation/avatar_mask.h"
#include "host/animation/name_hash.h"
#include "host/assets/instantiate.h"
#include "host/device/log.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"

namespace host
{

using Parameter = ControllerParameter::Kind;

ControllerMachine::ControllerMachine(Animator& animator, AnimatorController& controller)
    : controller(&controller), graph(PlayableGraph::Create(controller.name)), animator(animator)
{
    controller.FindPlaces();
    // `names` and `values` run parallel to the controller's parameters, so one index serves all
    // three.
    for (const ControllerParameter& parameter : controller.parameters) {
        names.push_back(NameHash(parameter.name));
        values.push_back(parameter.value);
    }
    // The graph moves only when `Update` evaluates it.
    graph.SetTimeMode(GraphTime::Manual);
    root = CreateLayerMixer(graph, static_cast<int>(controller.layers.size()));
    CreateAnimationOutput(graph, controller.name, &animator).SetSource(root);
    layers.resize(controller.layers.size());
    for (size_t i = 0; i < layers.size(); ++i) {
        const ControllerLayer& record = controller.layers[i];
        const int layer = static_cast<int>(i);
        // Input 0 is for the current state, input 1 for the next one while a fade lasts.
        layers[i].mixer = CreateMixer(graph, 2);
        // The first layer has full weight whatever its record says; `SetLayerWeight` leaves it
        // alone too.
        root.Connect(layer, layers[i].mixer, i ? record.weight : 1);
        root.SetLayerMask(layer, record.mask.Get());
        root.SetLayerAdditive(layer, record.isAdditive);
        for (const ControllerState& state : record.states) {
            // Added even for a state without behaviours, because `Tell` and `Update` look the list
            // up by the state's index.
            auto& own = layers[i].behaviours.emplace_back();
            for (const Ref<StateBehaviour>& behaviour : state.behaviours) {
                // Each machine makes its own instances, listed by state for telling and in one
                // flat list for the destructor.
                if (behaviour) behaviours.push_back(own.emplace_back(Instantiate(behaviour.Get())));
            }
        }
    }
}

// Leaving the enabled list comes first, as that list holds plain pointers to machines.
ControllerMachine::~ControllerMachine()
{
    SetEnabled(false);
    graph.Destroy();
    for (const Ref<StateBehaviour>& behaviour : behaviours) DestroyLater(behaviour.Get());
}

// Erasing first keeps a machine in the list at most once. Enabling it again moves it to the end of
// the order.
void ControllerMachine::SetEnabled(bool on)
{
    std::erase(enabled, this);
    if (on) enabled.push_back(this);
}

void ControllerMachine::UpdateAll()
{
    // The round goes over a copy because hooks may also change `enabled`. An animator destroyed by
    // an earlier turn is skipped by the check below.
    static std::vector<Ref<Animator>>& turns = *new std::vector<Ref<Animator>>;  // their hooks may end others
    turns.clear();
    for (const ControllerMachine* machine : enabled) turns.push_back(&machine->animator);
    for (const Ref<Animator>& animator : turns) {
        if (animator) animator->UpdateController(Time::deltaTime);
    }
}

void ControllerMachine::WarnOnce(int32_t name, const char* what)
{
    // Lookups may repeat in each frame, so a hash is reported once for each machine.
    if (std::find(warned.begin(), warned.end(), name) != warned.end()) return;
    warned.push_back(name);
    Log::Write(LogType::Warning, "The controller \"" + (controller ? controller->name : std::string()) + "\" has no " + what +
                                     " with the hash " + std::to_string(name));
}

float* ControllerMachine::FindParameter(int32_t name, Parameter kind)
{
    for (size_t i = 0; i < names.size() && controller; ++i) {
        const Parameter its = controller->parameters[i].kind;
        // A trigger is also found when a bool is asked for, but not the other way round.
        if (names[i] == name && (its == kind || (its == Parameter::Trigger && kind == Parameter::Bool))) return &values[i];
    }
    WarnOnce(name, "parameter");
    return nullptr;
}

// `layer` is both input and result: a negative one searches the layers from the first on, and the
// first match wins. The name 0 stands for the layer's current state, with a negative layer meaning
// the first. A failed search leaves `layer` and `state` as they were.
bool ControllerMachine::FindState(int32_t name, int& layer, int& state)
{
    if (name == 0 && layer < layerCount()) {
        layer = std::max(layer, 0);
        state = layers.empty() ? -1 : layers[static_cast<size_t>(layer)].current.state;
        return state >= 0;
    }
    const int end = layer < 0 ? layerCount() : std::min(layer + 1, layerCount());
    for (int i = std::max(layer, 0); controller && i < end; ++i) {
        const auto& states = controller->layers[static_cast<size_t>(i)].states;
        for (size_t s = 0; s < states.size(); ++s) {
            if (states[s].nameHash != name) continue;
            layer = i;
            state = static_cast<int>(s);
            return true;
        }
    }
    WarnOnce(name, "state");
    return false;
}

// Checks nothing: the controller must be there and both indices in range.
const ControllerState& ControllerMachine::StateAt(int layer, int state) const
{
    return controller->layers[static_cast<size_t>(layer)].states[static_cast<size_t>(state)];
}

float ControllerMachine::LayerWeight(int layer) const
{
    return root.InputWeight(layer);
}

void ControllerMachine::SetLayerWeight(int layer, float weight)
{
    if (layer > 0) root.SetInputWeight(layer, weight);
}

PlayingState ControllerMachine::Snapshot(int layer, const Playing& playing) const
{
    if (playing.state < 0 || !controller) return {};
    const ControllerState& state = StateAt(layer, playing.state);
    PlayingState shown{state.nameHash, static_cast<float>(playing.normalizedTime), playing.length, false};
    // The length told is in seconds at the present speed: 1 s at speed 2 or -2 is told as 0.5 s.
    // At speed 0 it stays undivided.
    if (playing.speed != 0) shown.length /= std::fabs(playing.speed);
    for (int i = 0; i < playing.mixer.inputCount(); ++i) {
        const Ref<AnimationClip> clip = playing.mixer.Input(i).clip();
        // One looping clip is enough for the state to count as looping.
        shown.loop |= clip && clip->Loops();
    }
    return shown;
}

template <class F>
void ControllerMachine::Tell(int layer, int state, const PlayingState& told, F&& hook)
{
    if (state < 0) return;
    // `told` was taken beforehand, so later behaviours of the list hear the same even if an
    // earlier hook has gone on to another state.
    for (const Ref<StateBehaviour>& behaviour : layers[static_cast<size_t>(layer)].behaviours[static_cast<size_t>(state)]) {
        if (behaviour) Log::Guard([&] { hook(*behaviour, told); });
    }
}

/// How much of a clip the state shows where its blend parameter stands at `at`.
static float Share(const std::vector<StateClip>& clips, size_t i, float at)
{
    // Needs rising thresholds. With 0, 1 and 3 and a parameter of 1.5, the second clip gets 1 -
    // 0.25 = 0.75 and the third 0.25. Beyond either end the outermost clip gets 1.
    if (i > 0 && at < clips[i].threshold) return Mathx::InverseLerp(clips[i - 1].threshold, clips[i].threshold, at);
    if (i + 1 < clips.size() && at > clips[i].threshold)
        return 1 - Mathx::InverseLerp(clips[i].threshold, clips[i + 1].threshold, at);
    return 1;
}

AnimationClip* ControllerMachine::ClipOf(const StateClip& clip) const
{
    // A negative place becomes a huge number here and so gives no clip.
    const size_t place = static_cast<size_t>(clip.clip);
    return place < controller->clips.size() ? controller->clips[place].Get() : nullptr;
}

// The average of the clips' lengths by share: 1 s at 0.75 and 2 s at 0.25 make 1.25 s. Without
// clips or length it is 1, because `Weigh` and `Update` divide by it.
float ControllerMachine::LengthOf(int layer, int state) const
{
    const ControllerState& record = StateAt(layer, state);
    const float at = ValueAt(record.blendPlace, 0);
    float length = 0;
    for (size_t i = 0; i < record.clips.size(); ++i) {
        if (const AnimationClip* clip = ClipOf(record.clips[i])) length += Share(record.clips, i, at) * clip->length();
    }
    return length > 0 ? length : 1;
}

/// The state's clips keep step: one loop of each takes the same time.
void ControllerMachine::Weigh(int layer, Playing& playing)
{
    const ControllerState& state = StateAt(layer, playing.state);
    const float at = ValueAt(state.blendPlace, 0);
    playing.length = LengthOf(layer, playing.state);
    playing.speed = state.speed * ValueAt(state.speedPlace, 1);
    for (size_t i = 0; i < state.clips.size(); ++i) {
        playing.mixer.SetInputWeight(static_cast<int>(i), Share(state.clips, i, at));
        const AnimationClip* const clip = ClipOf(state.clips[i]);
        // In a blend 1.25 s long, a clip of 2 s runs at 1.6 and one of 1 s at 0.8, so both take
        // 1.25 s for a loop at speed 1.
        if (clip) playing.mixer.Input(static_cast<int>(i)).SetSpeed(playing.speed * clip->length() / playing.length);
    }
}

/// The behaviours hear of it when all is done: they may go on to other states.
void ControllerMachine::Enter(int layer, int state, double normalizedTime, float fadeSeconds)
{
    Layer& l = layers[static_cast<size_t>(layer)];
    // A fade still under way is completed first, which must come before the cut below. If A fades
    // to B and C is entered without a fade, A leaves here, B becomes current and is then cut. The
    // hooks hear: A exits, C enters, B exits.
    const Left faded = l.next.state >= 0 ? Finish(layer) : Left();
    const Left cut = fadeSeconds <= 0 ? Leave(layer, std::exchange(l.current, {})) : Left();

    // Without a current state there is nothing to fade from, so the new state takes input 0 at
    // full weight even when a fade was asked for.
    const bool fades = l.current.state >= 0;
    Playing& playing = fades ? l.next : l.current;
    playing.state = state;
    playing.normalizedTime = normalizedTime;
    const ControllerState& record = StateAt(layer, playing.state);
    const auto& clips = record.clips;
    playing.mixer = CreateMixer(graph, static_cast<int>(clips.size()));
    for (size_t i = 0; i < clips.size(); ++i) playing.mixer.Connect(static_cast<int>(i), CreateClip(graph, ClipOf(clips[i])));
    Weigh(layer, playing);
    const double at = normalizedTime + ValueAt(record.offsetPlace, 0);
    for (int i = 0; i < playing.mixer.inputCount(); ++i) {
        Playable input = playing.mixer.Input(i);
        // Each clip starts at the same fraction of its own length: at 0.5 a clip of 1 s starts at
        // 0.5 s and one of 2 s at 1 s. The offset parameter shifts the clips but not the state's
        // `normalizedTime`.
        if (const Ref<AnimationClip> clip = input.clip()) input.SetTime(at * clip->length());
    }
    l.fade = 0;
    l.fadeTime = fades ? fadeSeconds : 0;
    l.mixer.Connect(fades ? 1 : 0, playing.mixer, fades ? 0 : 1);
    // Taken before the hooks run, since one of them may enter another state and replace what
    // `playing` refers to.
    const PlayingState entered = Snapshot(layer, playing);
    TellExit(layer, faded);
    Tell(layer, state, entered, [&](StateBehaviour& b, const PlayingState& s) { b.OnEnter(animator, s, layer); });
    TellExit(layer, cut);
}

ControllerMachine::Left ControllerMachine::Leave(int layer, const Playing& playing)
{
    // The snapshot must come first: it reads the clips through the mixer that the next line
    // destroys.
    const Left left{playing.state, Snapshot(layer, playing)};
    graph.DestroySubgraph(playing.mixer);
    return left;
}

/// The next state becomes the current one.
ControllerMachine::Left ControllerMachine::Finish(int layer)
{
    Layer& l = layers[static_cast<size_t>(layer)];
    // The inner exchange empties `next` and hands its state to `current`; the outer one gives the
    // old current state to `Leave`.
    const Left left = Leave(layer, std::exchange(l.current, std::exchange(l.next, {})));
    // The mixer moves from input 1 to input 0, so it is taken off the one before it is put on the
    // other.
    l.mixer.Disconnect(1);
    l.mixer.SetInputWeight(1, 0);
    l.mixer.Connect(0, l.current.mixer, 1);
    return left;
}

void ControllerMachine::TellExit(int layer, const Left& left)
{
    Tell(layer, left.state, left.told, [&](StateBehaviour& b, const PlayingState& s) { b.OnExit(animator, s, layer); });
}

bool ControllerMachine::Holds(const StateTransition& transition, const Playing& from)
{
    // `normalizedTime` goes on rising over the loops, so an exit time of 0.75 holds at 0.8 and
    // still at 1.2.
    if (transition.hasExitTime && from.normalizedTime < transition.exitTime) return false;
    // With neither conditions nor an exit time, a transition isn't taken.
    if (transition.conditions.empty()) return transition.hasExitTime;
    for (const StateCondition& condition : transition.conditions) {
        const float value = ValueAt(condition.place, 0);
        bool holds = false;
        switch (condition.test) {
            case StateCondition::Test::Set: holds = value != 0; break;
            case StateCondition::Test::NotSet: holds = value == 0; break;
            case StateCondition::Test::Greater: holds = value > condition.threshold; break;
            case StateCondition::Test::Less: holds = value < condition.threshold; break;
            case StateCondition::Test::Equal: holds = value == condition.threshold; break;
            case StateCondition::Test::NotEqual: holds = value != condition.threshold; break;
        }
        if (!holds) return false;
    }
    return true;
}

// The first transition in the list that holds and has a usable target wins.
bool ControllerMachine::Take(int layer, const std::vector<StateTransition>& transitions)
{
    const Layer& l = layers[static_cast<size_t>(layer)];
    for (const StateTransition& transition : transitions) {
        const int to = transition.state;
        if (!Holds(transition, l.current)) continue;
        if (to < 0) WarnOnce(NameHash(transition.to), "state");
        // Only a transition from any state is kept from entering the current state anew; otherwise
        // a lasting condition would restart it again and again. A state's own transitions may lead
        // back to itself.
        const bool isSame = &transitions == &controller->layers[static_cast<size_t>(layer)].anyState && to == l.current.state;
        if (to < 0 || isSame) continue;
        // Only the transition that is taken uses up its triggers. They are reset before `Enter`,
        // so a trigger set by a hook in there survives.
        for (const StateCondition& condition : transition.conditions) {  // triggers are used up
            const size_t place = static_cast<size_t>(condition.place);
            if (place < values.size() && controller->parameters[place].kind == Parameter::Trigger) values[place] = 0;
        }
        Enter(layer, to, transition.offset, transition.duration);
        return true;
    }
    return false;
}

void ControllerMachine::Update(float deltaTime)
{
    deltaTime *= animator.speed;
    for (int layer = 0; controller && layer < layerCount(); ++layer) {
        const ControllerLayer& record = controller->layers[static_cast<size_t>(layer)];
        Layer& l = layers[static_cast<size_t>(layer)];
        if (record.states.empty()) continue;
        // A layer without a current state starts with its first state, at once and from time 0.
        if (l.current.state < 0) Enter(layer, 0, 0, 0);
        // No transition is looked at while a fade lasts. Those from any state go before the
        // current state's own.
        if (l.next.state < 0 && !Take(layer, record.anyState)) Take(layer, StateAt(layer, l.current.state).transitions);

        for (Playing* playing : {&l.current, &l.next}) {
            if (playing->state < 0) continue;
            Weigh(layer, *playing);
            // 0.1 s at speed 2 in a state 1.25 s long adds 0.16. During a fade both states move
            // on.
            playing->normalizedTime += deltaTime * playing->speed / playing->length;
            if (l.behaviours[static_cast<size_t>(playing->state)].empty()) continue;
            Tell(layer, playing->state, Snapshot(layer, *playing),
                 [&](StateBehaviour& b, const PlayingState& s) { b.OnUpdate(animator, s, layer); });
        }
        // Asked again here because the hooks above may have started or ended a fade.
        if (l.next.state < 0) continue;
        l.fade += deltaTime;
        // 0.1 s into a fade of 0.25 s the share is 0.4, so the inputs weigh 0.6 and 0.4.
        const float share = l.fadeTime > 0 ? Mathx::Clamp01(l.fade / l.fadeTime) : 1;
        l.mixer.SetInputWeight(0, 1 - share);
        l.mixer.SetInputWeight(1, share);
        if (share >= 1) TellExit(layer, Finish(layer));
    }
    // Once, after the layers have their weights. The clips advance by the same scaled time that
    // moved `normalizedTime`, which keeps the two in step.
    graph.Evaluate(deltaTime);
}

// The variable exists for its initializer, which registers the update when the program starts.
static const int machinesHook =
    FrameLoop::AddHook(FramePoint::Animation, AnimationOrder::Controllers, &ControllerMachine::UpdateAll);

}
