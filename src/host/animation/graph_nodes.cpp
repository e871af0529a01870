/*
 * Holds the graphs in one table, keeps their nodes as trees and runs them. Handles carry a place
 * and an id; `Of` and `Find` turn them into pointers only while the ids still match. An evaluation
 * first advances times, then prepares behaviours, raises clip events and writes poses, and
 * processes behaviours last. Hooks run in between and may free nodes or end the graph, so whatever
 * calls them holds a `Busy`, loops by index and looks sources up again.
 */
#include "host/animation/graph_nodes.h"

#include "host/animation/animation_clip.h"
#include "host/animation/animation_order.h"
#include "host/animation/animator.h"
#include "host/animation/animator_lod.h"
#include "host/animation/clip_events.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/device/log.h"
#include "host/object/prefetch.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"

namespace host
{

namespace
{

// A graph stays at its place for life, since handles carry that index; an ended one leaves null
// there for the next to take. `order` therefore differs from the places: with graphs at 0, 1 and
// 2, ending the first and creating another gives the order 1, 2, 0.
struct Graphs {
    std::vector<std::shared_ptr<GraphNodes>> places;
    std::vector<uint32_t> order;  // as they were made
};

// Never deleted, so it is still there while other static objects are destroyed at exit.
Graphs& graphs = *new Graphs;
// Graphs, nodes and outputs draw from this one counter, so no two share an id. It is raised before
// use, which leaves 0 to mean "none".
uint64_t lastId = 0;

}

GraphNodes::~GraphNodes() = default;

// ---- finding them

size_t GraphNodes::graphCount()
{
    return graphs.order.size();
}

std::shared_ptr<GraphNodes> GraphNodes::Create()
{
    const auto graph = std::make_shared<GraphNodes>();
    const auto place = std::find(graphs.places.begin(), graphs.places.end(), nullptr);
    graph->index = static_cast<uint32_t>(place - graphs.places.begin());
    graph->id = ++lastId;
    if (place == graphs.places.end())
        graphs.places.push_back(graph);
    else
        *place = graph;
    graphs.order.push_back(graph->index);
    return graph;
}

// The place alone isn't enough: it may have gone to a newer graph, which only the id tells. The
// returned pointer also keeps the graph alive for as long as the caller holds it.
std::shared_ptr<GraphNodes> GraphNodes::Of(PlayableGraph graph)
{
    const auto& places = graphs.places;
    if (!graph.id || graph.index >= places.size() || !places[graph.index] || places[graph.index]->id != graph.id) return nullptr;
    return places[graph.index];
}

// The graph's own id needn't be compared, because node ids are unique across graphs. A freed node
// has id 0, which no handle that gets this far carries.
GraphNodes::Node* GraphNodes::Find(const Playable& playable, GraphNodes** owner)
{
    const auto& places = graphs.places;
    GraphNodes* graph = playable.id && playable.graphIndex < places.size() ? places[playable.graphIndex].get() : nullptr;
    if (!graph || playable.node >= graph->nodes.size() || graph->nodes[playable.node].id != playable.id) return nullptr;
    if (owner) *owner = graph;
    return &graph->nodes[playable.node];
}

// The output's index is used unchecked, so it must be one that `HandleOfOutput` got for an
// existing output. The pointer lasts only until the next `AddOutput`, which may move the array.
GraphNodes::Output* GraphNodes::Find(const AnimationOutput& output, GraphNodes** owner)
{
    const auto& places = graphs.places;
    GraphNodes* graph = output.graph && output.graphIndex < places.size() ? places[output.graphIndex].get() : nullptr;
    if (!graph || graph->id != output.graph) return nullptr;
    if (owner) *owner = graph;
    return &graph->outputs[output.output];
}

PlayableGraph GraphNodes::handle() const
{
    PlayableGraph graph;
    graph.index = index;
    graph.id = id;
    return graph;
}

Playable GraphNodes::Handle(uint32_t node) const
{
    Playable playable;
    if (node == None || !nodes[node].id) return playable;
    playable.graphIndex = index;
    playable.node = node;
    playable.id = nodes[node].id;
    return playable;
}

uint32_t GraphNodes::Place(const Playable& playable) const
{
    GraphNodes* owner = nullptr;
    return Find(playable, &owner) && owner == this ? playable.node : None;
}

// Counts `wanted` down over living nodes without a parent, in the order of their places. That
// isn't the order of creation once a freed place has been used again.
Playable GraphNodes::Root(int wanted) const
{
    for (uint32_t i = 0; wanted >= 0 && i < nodes.size(); ++i) {
        if (nodes[i].id && nodes[i].parent == None && wanted-- == 0) return Handle(i);
    }
    return {};
}

// ---- the tree

uint32_t GraphNodes::Add(Node::Kind kind, int inputs)
{
    uint32_t at = nodes.size();
    if (free.empty()) {
        nodes.Add();
    } else {
        at = free.back();
        free.pop_back();
        // Saves the old array across the reset below, so that a place used again needn't allocate
        // its inputs anew.
        std::vector<Input> storage = std::move(nodes[at].inputs);
        storage.clear();
        nodes[at] = Node();
        nodes[at].inputs = std::move(storage);
    }
    // A fresh id, so that handles to the node that had this place before don't match the new one.
    nodes[at].id = ++lastId;
    nodes[at].kind = kind;
    nodes[at].inputs.resize(static_cast<size_t>(std::max(0, inputs)));
    return at;
}

// Gives the behaviour its missing end hooks in the order `OnPause`, `OnGraphStop`, `OnDestroyed`,
// while its handle is still valid. Each flag changes before its hook runs, so a hook that frees
// the same node again causes no second call. Inputs aren't freed with it: they become roots.
void GraphNodes::Free(uint32_t node)
{
    const Busy keep(*this);
    Node& n = nodes[node];
    if (!n.id) return;
    if (n.behaviour) {
        Pause(node);
        if (std::exchange(n.isStarted, false)) Call(node, [&](PlayableBehaviour& b) { b.OnGraphStop(Handle(node)); });
        if (!std::exchange(n.isDestroyed, true)) Call(node, [&](PlayableBehaviour& b) { b.OnDestroyed(Handle(node)); });
        if (!n.id) return;  // a hook was faster
    }
    if (n.parent != None) {
        for (Input& input : nodes[n.parent].inputs) {
            if (input.node == node) input.node = None;
        }
    }
    for (const Input& input : n.inputs) {
        if (input.node != None) nodes[input.node].parent = None;
    }
    n.id = 0;
    n.behaviour = nullptr;
    n.inputs.clear();
    // Not into `free` yet: `Add` could hand the place out while an evaluation further up the stack
    // still works with it. The outermost `Busy` moves it over.
    freed.push_back(node);
}

// Goes depth first, because `Free` cuts a node off from its inputs and they couldn't be reached
// through it any more. Each freed child also empties its slot here.
void GraphNodes::FreeBelow(uint32_t node)
{
    const Busy keep(*this);
    for (size_t i = 0; i < nodes[node].inputs.size(); ++i) {
        if (nodes[node].inputs[i].node != None) FreeBelow(nodes[node].inputs[i].node);
    }
    Free(node);
}

bool GraphNodes::Connect(uint32_t parent, int input, const Playable& source)
{
    GraphNodes* owner = nullptr;
    const Node* from = Find(source, &owner);
    if (!from || owner != this || input < 0 || input >= static_cast<int>(nodes[parent].inputs.size())) return false;
    uint32_t& place = nodes[parent].inputs[static_cast<size_t>(input)].node;
    if (from->parent != None || place != None) {
        Log::Write(LogType::Error, "A node of a graph can't be connected: disconnect what is there first");
        return false;
    }
    // Starts at the parent itself, so a node can't become its own input either. The recursive
    // walks over the tree have no other check and would never end in a loop.
    for (uint32_t above = parent; above != None; above = nodes[above].parent) {
        if (above == source.node) return false;  // it would lie below itself
    }
    place = source.node;
    nodes[source.node].parent = parent;
    return true;
}

void GraphNodes::Disconnect(uint32_t parent, int input)
{
    if (input < 0 || input >= static_cast<int>(nodes[parent].inputs.size())) return;
    const uint32_t node = std::exchange(nodes[parent].inputs[static_cast<size_t>(input)].node, None);
    if (node != None) nodes[node].parent = None;
}

// Both times move together, so the jump leaves no span between them, and that span is what events
// and root motion are taken from. The time goes further down only through nodes that propagate it.
void GraphNodes::SetTime(uint32_t node, double time)
{
    Node& n = nodes[node];
    n.time = n.previousTime = time;
    if (!n.propagatesTime) return;
    for (const Input& input : n.inputs) {
        if (input.node != None) SetTime(input.node, time);
    }
}

AnimationOutput GraphNodes::AddOutput(Animator* animator)
{
    outputs.push_back({++lastId, {}, animator, false});
    return HandleOfOutput(static_cast<int>(outputs.size()) - 1);
}

AnimationOutput GraphNodes::HandleOfOutput(int output) const
{
    AnimationOutput handle;
    handle.graphIndex = index;
    handle.graph = id;
    handle.output = static_cast<uint32_t>(output);
    return handle;
}

// ---- hooks

template <class F>
void GraphNodes::Call(uint32_t node, F&& hook)
{
    // A reference of its own, since the hook may free the node and so clear the one stored there.
    const Held<PlayableBehaviour> behaviour = nodes[node].behaviour;
    if (behaviour) Log::Guard([&] { hook(*behaviour); });
}

void GraphNodes::SetPlaying(uint32_t node, bool playing)
{
    Node& n = nodes[node];
    if (!n.id) return;
    SetShown(node, playing);
    if (!playing) {
        Pause(node);
    } else if (!std::exchange(n.isPlaying, true)) {
        Call(node, [&](PlayableBehaviour& b) { b.OnPlay(Handle(node), {0, WeightOf(node)}); });
    }
}

void GraphNodes::SetShown(uint32_t node, bool shown)
{
    if (std::exchange(nodes[node].isShown, shown) != shown)
        Call(node, [&](PlayableBehaviour& b) { b.OnShown(Handle(node), shown); });
}

// Leaves `isShown` alone, so a paused node still gets `PrepareFrame` and `ProcessFrame` when the
// graph is evaluated.
void GraphNodes::Pause(uint32_t node)
{
    if (!std::exchange(nodes[node].isPlaying, false)) return;
    Call(node, [&](PlayableBehaviour& b) { b.OnPause(Handle(node), {0, WeightOf(node)}); });
}

/// At the node above.
float GraphNodes::WeightOf(uint32_t node) const
{
    if (nodes[node].parent == None) return 1;
    const std::vector<Input>& inputs = nodes[nodes[node].parent].inputs;
    // Relies on the links agreeing in both directions: a node with a parent is found among that
    // parent's inputs. `Connect`, `Disconnect` and `Free` change both sides together.
    return std::find_if(inputs.begin(), inputs.end(), [node](const Input& input) { return input.node == node; })->weight;
}

void GraphNodes::StartGraph()
{
    const Busy keep(*this);
    for (uint32_t i = 0; i < nodes.size(); ++i) {
        if (!nodes[i].id || nodes[i].isStarted) continue;
        nodes[i].isStarted = true;
        Call(i, [&](PlayableBehaviour& b) { b.OnGraphStart(Handle(i)); });
    }
}

// Two passes, so that the nodes present get `OnGraphStart` before the first `OnPlay`. `Evaluate`
// calls this each time a graph has behaviours: the flags keep hooks from repeating, and nodes
// added since then get theirs.
void GraphNodes::Start()
{
    const Busy keep(*this);
    StartGraph();
    for (uint32_t i = 0; i < nodes.size(); ++i) SetPlaying(i, true);
}

void GraphNodes::Stop()
{
    const Busy keep(*this);
    for (uint32_t i = 0; i < nodes.size(); ++i) {
        nodes[i].isShown = false;
        Pause(i);
    }
    for (uint32_t i = 0; i < nodes.size(); ++i) {
        if (!nodes[i].id || !std::exchange(nodes[i].isStarted, false)) continue;
        Call(i, [&](PlayableBehaviour& b) { b.OnGraphStop(Handle(i)); });
    }
}

void GraphNodes::End()
{
    // Also keeps the graph itself alive, as the last line gives up the table's reference to it.
    const Busy keep(*this);
    isPlaying = false;
    Stop();
    for (uint32_t i = 0; i < nodes.size(); ++i) Free(i);
    for (const Output& output : outputs) output.End();
    if (graphs.places[index].get() != this) return;  // ended by one of its hooks, and another may be there
    std::erase(graphs.order, index);
    graphs.places[index] = nullptr;
}

// The shortened id is the same number that `WritePose` hands to the pose as the writer.
void GraphNodes::Output::End() const
{
    if (animator) animator->Release(static_cast<uint32_t>(id));
}

// From the top down, while `Process` goes from the bottom up. Both pass on the weight of the
// single input, not the product of the weights above it, and a delta that no node's speed has
// scaled.
void GraphNodes::Prepare(uint32_t node, const FrameData& frame)
{
    if (nodes[node].isShown) Call(node, [&](PlayableBehaviour& b) { b.PrepareFrame(Handle(node), frame); });
    for (size_t i = 0; i < nodes[node].inputs.size(); ++i) {
        const Input& input = nodes[node].inputs[i];
        if (input.node != None) Prepare(input.node, {frame.deltaTime, input.weight});
    }
}

void GraphNodes::Process(uint32_t node, const FrameData& frame, Object* bound)
{
    for (size_t i = 0; i < nodes[node].inputs.size(); ++i) {
        const Input& input = nodes[node].inputs[i];
        if (input.node != None) Process(input.node, {frame.deltaTime, input.weight}, bound);
    }
    if (nodes[node].isShown) Call(node, [&](PlayableBehaviour& b) { b.ProcessFrame(Handle(node), frame, bound); });
}

// ---- evaluation

void GraphNodes::UpdateAll()
{
    static std::vector<PlayableGraph>& turns = *new std::vector<PlayableGraph>;
    turns.clear();
    const double start = Time::realtimeSinceStartup();
    // Collects handles rather than pointers, because hooks may create or end graphs during the
    // walk. For the same reason each turn is looked up and asked again whether it plays.
    for (const uint32_t place : graphs.order) {
        const GraphNodes& graph = *graphs.places[place];
        if (graph.isPlaying && graph.timeMode == GraphTime::GameTime && !graph.director) turns.push_back(graph.handle());
    }
    const auto evaluate = [](PlayableGraph turn) {
        if (const auto graph = Of(turn); graph && graph->isPlaying) graph->Evaluate(Time::deltaTime, true);
    };
    // Doesn't compare ids, so it may return null or a newer graph. That is enough for prefetching,
    // which only needs an address.
    const auto graphOf = [&](PlayableGraph turn) { return graphs.places[turn.index].get(); };
    // The steps build on each other: the graph object must be read to find its arrays, and the
    // output array to find the animator.
    WalkAhead(
        turns, evaluate, [&](PlayableGraph turn) { Prefetch(graphOf(turn)); },
        [&](PlayableGraph turn) {
            if (const GraphNodes* const graph = graphOf(turn)) graph->PrefetchInputs();
        },
        [&](PlayableGraph turn) {
            const GraphNodes* const graph = graphOf(turn);
            const Animator* const animator = graph && !graph->outputs.empty() ? graph->outputs[0].animator.Get() : nullptr;
            if (animator) Prefetch(animator);
        });
    AnimatorLod::costMs = static_cast<float>((Time::realtimeSinceStartup() - start) * 1000);
}

void GraphNodes::PrefetchInputs() const
{
    Prefetch(outputs.data());
    for (uint32_t i = 0; i < nodes.size(); ++i) Prefetch(nodes[i].inputs.data());
}

// Evaluates those graphs whether they play or not, and as a request rather than a frame's turn, so
// an animator that would skip the frame still gets its pose.
void GraphNodes::AdvanceFor(const Animator& animator, PlayableGraph except, float deltaTime)
{
    std::vector<PlayableGraph> turns;
    for (const uint32_t place : graphs.order) {
        const auto& outputs = graphs.places[place]->outputs;
        if (std::any_of(outputs.begin(), outputs.end(), [&](const Output& o) { return o.animator.Get() == &animator; }))
            turns.push_back(graphs.places[place]->handle());
    }
    std::erase(turns, except);
    for (PlayableGraph graph : turns) graph.Evaluate(deltaTime);
}

void GraphNodes::Evaluate(float deltaTime, bool isFrame)
{
    // A director sets the times of its clips itself, so the steps below would move them a second
    // time.
    if (const Ref<TimelineDirector> owner = director) {
        owner->Advance(deltaTime);
        return;
    }
    const Busy keep(*this);
    const auto source = [this](size_t i) { return Place(outputs[i].source); };
    for (size_t i = 0; i < outputs.size(); ++i) {
        bool isFirst = source(i) != None;
        // A node that feeds several outputs must advance only once. With the sources A, A, B the
        // second A finds the first one and is passed over.
        for (size_t j = 0; j < i; ++j) isFirst &= source(j) != source(i);
        if (isFirst) Advance(source(i), deltaTime);
    }
    if (hasBehaviours) {
        Start();
        for (size_t i = 0; i < outputs.size(); ++i) {
            if (source(i) != None) Prepare(source(i), {deltaTime, 1});
        }
    }
    for (size_t i = 0; i < outputs.size(); ++i) {
        if (source(i) == None) continue;
        const Output output = outputs[i];  // events may add others
        RaiseEvents(output);
        // Events have been raised by now, so a skipped pose doesn't lose them.
        if (const Animator* a = output.animator.Get(); a && !(isFrame && a->SkipsFrame())) WritePose(output);
    }
    // Comes after the poses, so that they don't overwrite what a behaviour sets in `ProcessFrame`.
    for (size_t i = 0; hasBehaviours && i < outputs.size(); ++i) {
        if (source(i) != None) Process(source(i), {deltaTime, 1}, outputs[i].animator.Get());
    }
}

// Speeds multiply on the way down: with a delta of 0.1, a parent at speed 2 moves by 0.2 and its
// input at speed 0.5 by 0.1. Time neither wraps nor stops at the duration.
void GraphNodes::Advance(uint32_t node, double delta)
{
    Node& n = nodes[node];
    delta *= n.speed;
    n.previousTime = n.time;
    n.time += delta;
    for (const Input& input : n.inputs) {
        if (input.node != None) Advance(input.node, delta);
    }
}

void GraphNodes::RaiseEvents(const Output& output)
{
    Animator* const animator = output.animator.Get();
    const uint32_t source = Place(output.source);
    if (source != None && animator && animator->IsActiveAndEnabled()) RaiseEvents(source, animator->gameObject());
}

// An input without weight is passed over with all that lies below it, so clips that are faded out
// raise no events.
void GraphNodes::RaiseEvents(uint32_t node, GameObject& receiver)
{
    const Node& n = nodes[node];
    if (const AnimationClip* clip = n.clip.Get()) ClipEvents::Pass(*clip, n.previousTime, n.time, receiver);
    for (const Input& input : n.inputs) {
        if (input.node != None && input.weight > 0) RaiseEvents(input.node, receiver);
    }
}

static const int graphsHook = FrameLoop::AddHook(FramePoint::Animation, AnimationOrder::Graphs, &GraphNodes::UpdateAll);

}
