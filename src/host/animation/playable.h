#pragma once

#include "host/object/object.h"

#include <cstdint>

namespace host
{

class AnimationClip;
class Animator;
class AvatarMask;
class PlayableBehaviour;
class PlayableGraph;

/// The frame's data as a behaviour sees it.
struct FrameData {
    float deltaTime = 0;
    float weight = 0;  // of its node at the node above
};

/// A node of a graph: a clip, a mixer or a behaviour. Copies mean the same node. One that has ended, or never was, answers
/// false, 0 or none.
class Playable
{
public:
    bool IsValid() const;
    PlayableGraph graph() const;

    int inputCount() const;
    Playable Input(int index) const;
    /// The source may have no other place. The input keeps its weight, as it does when it is disconnected.
    bool Connect(int index, Playable source);
    bool Connect(int index, Playable source, float weight);
    void Disconnect(int index);
    float InputWeight(int index) const;
    void SetInputWeight(int index, float weight);

    // Time in seconds goes on while the graph plays and the node leads to an output, whatever its weight. It is never wrapped.
    double time() const;
    void SetTime(double time);
    double speed() const;
    void SetSpeed(double speed);
    double duration() const;  // infinite unless set
    void SetDuration(double duration);
    bool IsDone() const;                    // the time has reached the duration
    void SetPropagateTime(bool propagate);  // `SetTime` reaches the nodes below

    void Destroy();  // alone; what is connected to it stays

    template <class T>
    T* Behaviour() const
    {
        return dynamic_cast<T*>(AnyBehaviour());
    }

    // of clips
    Ref<AnimationClip> clip() const;
    void SetFootIK(bool apply) {}  // no feet are corrected here

    // of layer mixers
    void SetLayerMask(int layer, AvatarMask* mask);  // none: everything
    void SetLayerAdditive(int layer, bool additive);

    friend bool operator==(const Playable&, const Playable&) = default;

private:
    friend class GraphNodes;
    friend struct std::hash<Playable>;

    PlayableBehaviour* AnyBehaviour() const;

    uint32_t graphIndex = 0, node = 0;
    uint64_t id = 0;
};

enum class GraphTime : uint8_t { GameTime, Manual };

/// Code inside a graph: what a cutscene's clip or track does.
class PlayableBehaviour : public Shared
{
public:
    virtual void OnCreated(Playable node) {}
    virtual void OnGraphStart(Playable node) {}
    virtual void OnPlay(Playable node, const FrameData& frame) {}
    virtual void PrepareFrame(Playable node, const FrameData& frame) {}                 // those above come first
    virtual void ProcessFrame(Playable node, const FrameData& frame, Object* bound) {}  // those below come first; all poses stand
    virtual void OnPause(Playable node, const FrameData& frame) {}
    virtual void OnShown(Playable node, bool shown) {}  // its clip began or is over; a pause and the graph's end are neither
    virtual void OnGraphStop(Playable node) {}
    virtual void OnDestroyed(Playable node) {}

    static void Describe(TypeBuilder<PlayableBehaviour>& t);
};

/// Writes the poses of a graph to an animator.
class AnimationOutput
{
public:
    Playable source() const;
    void SetSource(Playable source);

private:
    friend class GraphNodes;

    uint32_t graphIndex = 0, output = 0;
    uint64_t graph = 0;
};

/// Nodes that are advanced and evaluated together. Copies mean the same graph.
class PlayableGraph
{
public:
    static PlayableGraph Create(std::string_view name = {});
    void Destroy();

    bool IsValid() const;
    bool IsPlaying() const;
    bool IsDone() const;  // every output's source is
    void Play();
    void Stop();  // the last pose stays
    /// Poses are written before it returns. The time may run backwards.
    void Evaluate(float deltaTime = 0);
    void SetTimeMode(GraphTime mode);

    Ref<Object> resolver() const;    // the director that built it, if one did
    Playable Root(int index) const;  // those that are no input, as they were made
    AnimationOutput Output(int index) const;
    void DestroySubgraph(Playable root);

    friend bool operator==(const PlayableGraph&, const PlayableGraph&) = default;

private:
    friend class GraphNodes;

    uint32_t index = 0;
    uint64_t id = 0;
};

Playable CreateClip(PlayableGraph graph, AnimationClip* clip);  // without a clip it shows nothing
/// Mixes its inputs by their weights; what they leave over shows what lies below. `normalize`: they leave nothing over.
Playable CreateMixer(PlayableGraph graph, int inputs, bool normalize = false);
Playable CreateLayerMixer(PlayableGraph graph, int inputs);  // each input lies over those before it
AnimationOutput CreateAnimationOutput(PlayableGraph graph, std::string_view name, Animator* target);
Playable CreateBehaviour(PlayableGraph graph, Held<PlayableBehaviour> behaviour, int inputs);

/// `OnCreated` runs before the caller can change the copy.
template <class T>
Playable CreateScript(PlayableGraph graph, const T& prototype, int inputs = 0)
{
    return CreateBehaviour(graph, Make<T>(prototype), inputs);
}

}

template <>
struct std::hash<host::Playable> {
    size_t operator()(const host::Playable& playable) const noexcept { return static_cast<size_t>(playable.id); }
};
