#pragma once

#include "host/animation/animator.h"
#include "host/animation/animator_controller.h"
#include "host/animation/playable.h"

namespace host
{

/// Plays a controller on one animator: a graph, and the states that its layers are in.
class ControllerMachine
{
public:
    struct Playing {
        int state = -1;
        Playable mixer;
        double normalizedTime = 0;
        float length = 1;  // seconds, at speed 1
        float speed = 1;
    };

    ControllerMachine(Animator& animator, AnimatorController& controller);
    ~ControllerMachine();
    ControllerMachine(const ControllerMachine&) = delete;

    const Ref<AnimatorController> controller;
    PlayableGraph graph;
    std::vector<Ref<StateBehaviour>> behaviours;  // of all states

    void Update(float deltaTime);
    static void UpdateAll();  // those of enabled animators
    void SetEnabled(bool enabled);

    float* FindParameter(int32_t name, ControllerParameter::Kind kind);  // none, with one warning, where it is unknown
    /// The layer that has the state: the given one, or for -1 the first. False, with one warning, when there is none.
    bool FindState(int32_t name, int& layer, int& state);
    void Enter(int layer, int state, double normalizedTime, float fadeSeconds);

    int layerCount() const { return static_cast<int>(layers.size()); }
    float LayerWeight(int layer) const;
    void SetLayerWeight(int layer, float weight);
    const Playing& Current(int layer) const { return layers[static_cast<size_t>(layer)].current; }
    PlayingState Snapshot(int layer, const Playing& playing) const;  // for those who ask or are told
    float LengthOf(int layer, int state) const;                      // seconds, at speed 1

private:
    struct Layer {
        Playing current, next;  // the next one while they cross-fade
        Playable mixer;
        float fade = 0, fadeTime = 0;
        std::vector<std::vector<Ref<StateBehaviour>>> behaviours;  // for each state
    };
    struct Left {
        int state = -1;
        PlayingState told;
    };

    const ControllerState& StateAt(int layer, int state) const;
    AnimationClip* ClipOf(const StateClip& clip) const;
    float ValueAt(int place, float otherwise) const  // of the parameter there, if there is one
    {
        return static_cast<size_t>(place) < values.size() ? values[static_cast<size_t>(place)] : otherwise;
    }
    void Weigh(int layer, Playing& playing);
    bool Take(int layer, const std::vector<StateTransition>& transitions);
    bool Holds(const StateTransition& transition, const Playing& from);
    Left Leave(int layer, const Playing& playing);
    Left Finish(int layer);
    void TellExit(int layer, const Left& left);
    template <class F>
    void Tell(int layer, int state, const PlayingState& told, F&& hook);
    void WarnOnce(int32_t name, const char* what);

    Animator& animator;
    Playable root;
    std::vector<Layer> layers;
    std::vector<int32_t> names;  // of the parameters
    std::vector<float> values;
    std::vector<int32_t> warned;
    inline static std::vector<ControllerMachine*> enabled;
};

}
