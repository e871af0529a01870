#pragma once

#include "host/animation/playable.h"
#include "host/animation/pose_values.h"

#include <limits>
#include <memory>
#include <vector>

namespace host
{

class GameObject;
class TimelineDirector;

/// The inside of a graph. Its nodes keep their addresses, and one that ends while the graph is evaluated leaves its place
/// only afterwards: hooks may change anything.
class GraphNodes
{
public:
    static constexpr uint32_t None = ~0u;

    struct Input {
        uint32_t node = None;
        float weight = 0;
        Ref<AvatarMask> mask;
        bool isAdditive = false;
    };
    struct alignas(64) Node {  // what every frame reads fills one cache line, the rest a second
        enum class Kind : uint8_t { Clip, Mixer, Layers, Behaviour };

        uint64_t id = 0;  // 0: free
        Kind kind = Kind::Mixer;
        bool normalizes = false, propagatesTime = false;
        bool isPlaying = false;    // between `OnPlay` and `OnPause`
        bool isShown = false;      // takes part in frames, which a paused one still does when somebody asks for one
        bool isStarted = false;    // between `OnGraphStart` and `OnGraphStop`
        bool isDestroyed = false;  // from `OnDestroyed` on
        std::vector<Input> inputs;
        double time = 0, previousTime = 0, speed = 1;

        Ref<AnimationClip> clip;
        double duration = std::numeric_limits<double>::infinity();
        uint32_t parent = None;
        RootPlace rootOffset;  // of a timeline's clip
        Held<PlayableBehaviour> behaviour;
    };
    struct Output {
        uint64_t id = 0;  // tells apart who writes on an animator
        Playable source;
        Ref<Animator> animator;
        bool placesRoot = false;  // a timeline's: root motion lands on the animator's own object

        void End() const;
    };

    bool isPlaying = false;
    bool hasBehaviours = false;
    GraphTime timeMode = GraphTime::GameTime;
    Ref<TimelineDirector> director;  // that built it, if one did
    std::vector<Output> outputs;

    ~GraphNodes();

    static std::shared_ptr<GraphNodes> Of(PlayableGraph graph);
    static std::shared_ptr<GraphNodes> Create();
    static void UpdateAll();                                                                  // those that play in game time
    static void AdvanceFor(const Animator& animator, PlayableGraph except, float deltaTime);  // those that lead to it
    static size_t graphCount();                                                               // for tests
    static Node* Find(const Playable& playable, GraphNodes** owner = nullptr);
    static Output* Find(const AnimationOutput& output, GraphNodes** owner = nullptr);

    PlayableGraph handle() const;
    Playable Handle(uint32_t node) const;
    AnimationOutput HandleOfOutput(int output) const;
    Playable Root(int index) const;                  // among those without a parent
    uint32_t Place(const Playable& playable) const;  // none for a node of another graph
    Node& At(uint32_t node) { return nodes[node]; }

    uint32_t Add(Node::Kind kind, int inputs);
    void Free(uint32_t node);
    void FreeBelow(uint32_t node);
    bool Connect(uint32_t parent, int input, const Playable& source);
    void Disconnect(uint32_t parent, int input);
    void SetTime(uint32_t node, double time);
    AnimationOutput AddOutput(Animator* animator);

    void Start();  // `OnGraphStart` and `OnPlay` for all that had none
    void Stop();
    /// Animators far away may go without a pose if it is only the frame's turn. Whoever asks for one gets it.
    void Evaluate(float deltaTime, bool isFrame = false);
    void End();

    // the steps of an evaluation, for directors, who set the times of their clips themselves
    class Busy;
    void SetPlaying(uint32_t node, bool playing);
    void SetShown(uint32_t node, bool shown);
    void Pause(uint32_t node);
    /// For the node and all below it.
    template <class F>
    void Each(uint32_t node, F&& visit);
    void StartGraph();
    void Prepare(uint32_t node, const FrameData& frame);
    void Process(uint32_t node, const FrameData& frame, Object* bound);
    void WritePose(const Output& output);
    void RaiseEvents(const Output& output);

private:
    /// Nodes keep their addresses. The first block lies inside the graph object, since each frame visits all nodes.
    class NodeList
    {
    public:
        Node& operator[](uint32_t place) { return place < Block ? first[place] : further[place / Block - 1][place % Block]; }
        const Node& operator[](uint32_t place) const { return const_cast<NodeList&>(*this)[place]; }
        uint32_t size() const { return count; }
        void Add()
        {
            if (count && count % Block == 0) further.push_back(std::make_unique<Node[]>(Block));
            ++count;
        }

    private:
        static constexpr uint32_t Block = 16;

        uint32_t count = 0;
        std::vector<std::unique_ptr<Node[]>> further;
        Node first[Block];
    };

    float WeightOf(uint32_t node) const;
    template <class F>
    void Call(uint32_t node, F&& hook);
    void PrefetchInputs() const;
    void Advance(uint32_t node, double delta);
    void RaiseEvents(uint32_t node, GameObject& receiver);

    uint32_t index = 0;
    uint64_t id = 0;
    int busy = 0;
    NodeList nodes;
    std::vector<uint32_t> free, freed;  // those in `freed` wait for the evaluation's end
};

template <class F>
void GraphNodes::Each(uint32_t node, F&& visit)
{
    visit(node);
    for (size_t i = 0; i < nodes[node].inputs.size(); ++i) {
        if (nodes[node].inputs[i].node != None) Each(nodes[node].inputs[i].node, visit);
    }
}

/// Keeps a graph and the places of its nodes while hooks run.
class GraphNodes::Busy
{
public:
    explicit Busy(GraphNodes& graph) : keep(Of(graph.handle())), graph(graph) { ++graph.busy; }
    ~Busy()
    {
        if (--graph.busy) return;
        graph.free.insert(graph.free.end(), graph.freed.begin(), graph.freed.end());
        graph.freed.clear();
    }
    Busy(const Busy&) = delete;

private:
    std::shared_ptr<GraphNodes> keep;
    GraphNodes& graph;
};

}
