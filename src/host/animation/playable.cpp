/*
 * Implements the handles through which callers build and steer graphs. A handle owns nothing:
 * calls look it up through `GraphNodes`, so one whose graph or node is gone does nothing or
 * returns an empty value. The usual course is to create a graph, add nodes, connect them with
 * weights, set one as the source of an output and play the graph. The evaluation itself happens in
 * `GraphNodes`.
 */
#include "host/animation/playable.h"

#include "host/animation/animation_clip.h"
#include "host/animation/avatar_mask.h"
#include "host/animation/graph_nodes.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/object/describe.h"

namespace host
{

using Node = GraphNodes::Node;

// ---- nodes

template <class T>
static T Read(const Playable& playable, T Node::* member)
{
    // A missing node reads as `T()`: speed and duration are then 0, though a new node has speed 1
    // and an endless duration.
    const Node* node = GraphNodes::Find(playable);
    return node ? node->*member : T();
}

template <class T>
static void Write(const Playable& playable, T Node::* member, T value)
{
    if (Node* node = GraphNodes::Find(playable)) node->*member = value;
}

bool Playable::IsValid() const
{
    return GraphNodes::Find(*this);
}

PlayableGraph Playable::graph() const
{
    GraphNodes* owner = nullptr;
    return GraphNodes::Find(*this, &owner) ? owner->handle() : PlayableGraph();
}

int Playable::inputCount() const
{
    const Node* n = GraphNodes::Find(*this);
    return n ? static_cast<int>(n->inputs.size()) : 0;
}

// Null for a missing node as well as for an index out of range, so callers need one check only.
// `owner` may be set even when the result is null.
static GraphNodes::Input* InputAt(const Playable& playable, int index, GraphNodes** owner = nullptr)
{
    Node* n = GraphNodes::Find(playable, owner);
    return n && index >= 0 && index < static_cast<int>(n->inputs.size()) ? &n->inputs[static_cast<size_t>(index)] : nullptr;
}

Playable Playable::Input(int index) const
{
    GraphNodes* owner = nullptr;
    const GraphNodes::Input* input = InputAt(*this, index, &owner);
    return input ? owner->Handle(input->node) : Playable();
}

// Leaves the input's weight as it is. On a new input that is 0, and poses and events pass over
// such an input until it gets a weight.
bool Playable::Connect(int index, Playable source)
{
    GraphNodes* owner = nullptr;
    return GraphNodes::Find(*this, &owner) && owner->Connect(node, index, source);
}

// The weight is set only after a successful connection, so a refused one doesn't change the weight
// of the node already there.
bool Playable::Connect(int index, Playable source, float weight)
{
    if (!Connect(index, source)) return false;
    SetInputWeight(index, weight);
    return true;
}

// The node lives on without a parent, and the input keeps its weight, mask and additive flag for
// whatever is connected there next.
void Playable::Disconnect(int index)
{
    GraphNodes* owner = nullptr;
    if (GraphNodes::Find(*this, &owner)) owner->Disconnect(node, index);
}

float Playable::InputWeight(int index) const
{
    const GraphNodes::Input* input = InputAt(*this, index);
    return input ? input->weight : 0;
}

void Playable::SetInputWeight(int index, float weight)
{
    if (GraphNodes::Input* input = InputAt(*this, index)) input->weight = weight;
}

double Playable::time() const
{
    return Read(*this, &Node::time);
}

void Playable::SetTime(double time)
{
    GraphNodes* owner = nullptr;
    if (GraphNodes::Find(*this, &owner)) owner->SetTime(node, time);
}

double Playable::speed() const
{
    return Read(*this, &Node::speed);
}

void Playable::SetSpeed(double speed)
{
    Write(*this, &Node::speed, speed);
}

double Playable::duration() const
{
    return Read(*this, &Node::duration);
}

void Playable::SetDuration(double duration)
{
    Write(*this, &Node::duration, duration);
}

// The duration is endless until `SetDuration` is called, so a node isn't done before that, not
// even one with a clip. Being done doesn't stop its time.
bool Playable::IsDone() const
{
    const Node* n = GraphNodes::Find(*this);
    return n && n->time >= n->duration;
}

// Matters only for `SetTime`. While a graph is evaluated, inputs advance with their parent either
// way.
void Playable::SetPropagateTime(bool propagate)
{
    Write(*this, &Node::propagatesTime, propagate);
}

// Frees this node alone and leaves its inputs as roots; `DestroySubgraph` takes them along.
void Playable::Destroy()
{
    GraphNodes* owner = nullptr;
    if (GraphNodes::Find(*this, &owner)) owner->Free(node);
}

PlayableBehaviour* Playable::AnyBehaviour() const
{
    const Node* n = GraphNodes::Find(*this);
    return n ? n->behaviour.Get() : nullptr;
}

Ref<AnimationClip> Playable::clip() const
{
    return Read(*this, &Node::clip);
}

// The layer is the index of an input. Only layer nodes read the mask and the additive flag; a
// plain mixer ignores both.
void Playable::SetLayerMask(int layer, AvatarMask* mask)
{
    if (GraphNodes::Input* input = InputAt(*this, layer)) input->mask = mask;
}

void Playable::SetLayerAdditive(int layer, bool additive)
{
    if (GraphNodes::Input* input = InputAt(*this, layer)) input->isAdditive = additive;
}

// ---- graphs

PlayableGraph PlayableGraph::Create(std::string_view)
{
    // The table of graphs holds the new one, so it lives until `Destroy`, even if the handle is
    // dropped. The name isn't used.
    return GraphNodes::Create()->handle();
}

void PlayableGraph::Destroy()
{
    if (const auto nodes = GraphNodes::Of(*this)) nodes->End();
}

bool PlayableGraph::IsValid() const
{
    return GraphNodes::Of(*this) != nullptr;
}

bool PlayableGraph::IsPlaying() const
{
    const auto nodes = GraphNodes::Of(*this);
    return nodes && nodes->isPlaying;
}

bool PlayableGraph::IsDone() const
{
    const auto nodes = GraphNodes::Of(*this);
    // Without this check a graph with no outputs would count as done, since `all_of` is true for
    // an empty range. An output without a source isn't done either.
    if (!nodes || nodes->outputs.empty()) return false;
    return std::all_of(nodes->outputs.begin(), nodes->outputs.end(),
                       [](const GraphNodes::Output& output) { return output.source.IsDone(); });
}

// Behaviours get `OnGraphStart` and `OnPlay` right here, not at the next frame. No pose is written
// yet: that waits for an evaluation.
void PlayableGraph::Play()
{
    const auto nodes = GraphNodes::Of(*this);
    if (!nodes) return;
    nodes->isPlaying = true;
    if (nodes->hasBehaviours) nodes->Start();
}

// Node times stay where they are, so a later `Play` goes on from there.
void PlayableGraph::Stop()
{
    const auto nodes = GraphNodes::Of(*this);
    if (!nodes) return;
    nodes->isPlaying = false;
    if (nodes->hasBehaviours) nodes->Stop();
}

// Works on a stopped graph too, and writes poses even for animators that would skip a frame.
void PlayableGraph::Evaluate(float deltaTime)
{
    if (const auto nodes = GraphNodes::Of(*this)) nodes->Evaluate(deltaTime);
}

// Only graphs in `GameTime` are evaluated by the frame loop; with another mode the caller has to
// call `Evaluate`.
void PlayableGraph::SetTimeMode(GraphTime mode)
{
    if (const auto nodes = GraphNodes::Of(*this)) nodes->timeMode = mode;
}

Ref<Object> PlayableGraph::resolver() const
{
    const auto nodes = GraphNodes::Of(*this);
    return nodes ? Ref<Object>(nodes->director) : nullptr;
}

Playable PlayableGraph::Root(int index) const
{
    const auto nodes = GraphNodes::Of(*this);
    return nodes ? nodes->Root(index) : Playable();
}

AnimationOutput PlayableGraph::Output(int index) const
{
    const auto nodes = GraphNodes::Of(*this);
    return nodes && index >= 0 && static_cast<size_t>(index) < nodes->outputs.size() ? nodes->HandleOfOutput(index)
                                                                                     : AnimationOutput();
}

void PlayableGraph::DestroySubgraph(Playable root)
{
    GraphNodes* owner = nullptr;
    if (GraphNodes::Find(root, &owner)) owner->FreeBelow(owner->Place(root));
}

// ---- making them

static Playable Make(PlayableGraph graph, Node::Kind kind, int inputs)
{
    // The new node has no parent and isn't part of an output yet, so it doesn't advance until it
    // is connected or made a source.
    const auto nodes = GraphNodes::Of(graph);
    return nodes ? nodes->Handle(nodes->Add(kind, inputs)) : Playable();
}

// The clip may be null: such a node keeps its time but adds nothing to a pose and raises no
// events. The clip's length isn't taken over as duration.
Playable CreateClip(PlayableGraph graph, AnimationClip* clip)
{
    const Playable playable = Make(graph, Node::Kind::Clip, 0);
    if (Node* n = GraphNodes::Find(playable)) n->clip = clip;
    return playable;
}

Playable CreateMixer(PlayableGraph graph, int inputs, bool normalize)
{
    const Playable playable = Make(graph, Node::Kind::Mixer, inputs);
    if (Node* n = GraphNodes::Find(playable)) n->normalizes = normalize;
    return playable;
}

// Inputs are laid from index 0 upwards, so a later one covers those before it.
Playable CreateLayerMixer(PlayableGraph graph, int inputs)
{
    return Make(graph, Node::Kind::Layers, inputs);
}

Playable CreateBehaviour(PlayableGraph graph, Held<PlayableBehaviour> behaviour, int inputs)
{
    const Playable playable = Make(graph, Node::Kind::Behaviour, inputs);
    GraphNodes* owner = nullptr;
    if (Node* n = GraphNodes::Find(playable, &owner)) {
        n->behaviour = behaviour;
        // Turns on the hook passes in `Play`, `Stop` and `Evaluate`, which graphs without
        // behaviours skip. It must be set before `OnCreated`, which may already play the graph.
        owner->hasBehaviours = true;
        // Called once the node is complete, so the hook can use its handle. The behaviour must not
        // be null, and gets no call if the graph is gone.
        behaviour->OnCreated(playable);
    }
    return playable;
}

// The output has no source at first, and evaluations pass over it until `SetSource`. The name
// isn't used.
AnimationOutput CreateAnimationOutput(PlayableGraph graph, std::string_view, Animator* target)
{
    const auto nodes = GraphNodes::Of(graph);
    return nodes ? nodes->AddOutput(target) : AnimationOutput();
}

Playable AnimationOutput::source() const
{
    const GraphNodes::Output* output = GraphNodes::Find(*this);
    return output ? output->source : Playable();
}

void AnimationOutput::SetSource(Playable source)
{
    GraphNodes* owner = nullptr;
    // `Place` finds nothing for a node that is gone or belongs to another graph, and `Handle`
    // makes an empty handle of that. Such a source therefore clears the output instead of leaving
    // the old one in place.
    if (GraphNodes::Output* output = GraphNodes::Find(*this, &owner)) output->source = owner->Handle(owner->Place(source));
}

void PlayableBehaviour::Describe(TypeBuilder<PlayableBehaviour>& t)
{
    t.Name("Host.PlayableBehaviour").Base<Shared>();
}

static const Registered<PlayableBehaviour> registered;

}
