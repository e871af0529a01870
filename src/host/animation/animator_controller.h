#pragma once

#include "host/object/object.h"

#include <vector>

namespace host
{

class AnimationClip;
class Animator;
class AvatarMask;
class StateBehaviour;
struct PlayingState;

struct ControllerParameter {
    enum class Kind : int { Float, Integer, Bool, Trigger };

    std::string name;
    Kind kind = Kind::Float;
    float value = 0;  // to begin with

    static void Describe(TypeBuilder<ControllerParameter>& t);
};

struct StateCondition {
    enum class Test : int { Set, NotSet, Greater, Less, Equal, NotEqual };

    std::string parameter;
    Test test = Test::Set;
    float threshold = 0;
    int place = -1;  // of the parameter, from `FindPlaces`

    static void Describe(TypeBuilder<StateCondition>& t);
};

/// Taken once all conditions hold, and the exit time has been passed where there is one.
struct StateTransition {
    std::string to;
    std::vector<StateCondition> conditions;
    bool hasExitTime = false;
    float exitTime = 1;  // in lengths of the state
    float duration = 0;  // in seconds
    float offset = 0;    // where the next state begins, in its lengths
    int state = -1;      // the place of `to` in its layer, from `FindPlaces`

    static void Describe(TypeBuilder<StateTransition>& t);
};

/// A clip of a state: the only one, or shown as far as the state's blend parameter is near the threshold.
struct StateClip {
    int clip = -1;  // in the controller's list
    float threshold = 0;

    static void Describe(TypeBuilder<StateClip>& t);
};

struct ControllerState {
    std::string name;
    std::vector<StateClip> clips;  // by threshold
    std::string blendParameter;
    float speed = 1;
    std::string speedParameter;   // multiplies it
    std::string offsetParameter;  // how many lengths its clips are ahead, as it stands when the state begins
    std::vector<StateTransition> transitions;
    std::vector<Ref<StateBehaviour>> behaviours;  // each animator plays with copies
    int32_t nameHash = 0;
    int blendPlace = -1, speedPlace = -1, offsetPlace = -1;  // of the parameters

    static void Describe(TypeBuilder<ControllerState>& t);
};

struct ControllerLayer {
    std::string name;
    float weight = 1;  // the first layer always counts in full
    bool isAdditive = false;
    Ref<AvatarMask> mask;
    std::vector<ControllerState> states;  // the first one is the default
    std::vector<StateTransition> anyState;

    static void Describe(TypeBuilder<ControllerLayer>& t);
};

/// What an animator plays by itself: states, and when it passes from one to the next.
class AnimatorController : public Named
{
public:
    std::vector<Ref<AnimationClip>> clips;  // some may be none
    std::vector<ControllerParameter> parameters;
    std::vector<ControllerLayer> layers;

    void FindPlaces();  // of what goes by name, so that nobody compares names while it plays

    static void Describe(TypeBuilder<AnimatorController>& t);
};

/// Code of a state, with the settings that come with its controller.
class StateBehaviour : public Named
{
public:
    virtual void OnEnter(Animator& animator, const PlayingState& state, int layer) {}
    virtual void OnUpdate(Animator& animator, const PlayingState& state, int layer) {}
    virtual void OnExit(Animator& animator, const PlayingState& state, int layer) {}

    static void Describe(TypeBuilder<StateBehaviour>& t);
};

}
