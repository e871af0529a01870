/*
 * Turns the names inside a controller into places in its lists, and describes the saved settings
 * of its parts. FindPlaces fills the derived fields: conditions, blends, speeds and offsets get
 * the index of their parameter, transitions that of their target state. Those indices and the name
 * hashes aren't saved, so FindPlaces has to run once the content is loaded, and again after
 * parameters or states are added, moved or renamed.
 */
#include "host/animation/animator_controller.h"

#include "host/animation/name_hash.h"
#include "host/object/describe.h"

namespace host
{

// Gives the index of the first entry with that name, or -1 for an unknown or empty one. An empty
// name means that nothing is wanted, even if some entry is unnamed. With the parameters Speed and
// Jump, Jump gives 1.
template <class T>
static int PlaceOf(const std::string& name, const std::vector<T>& named)
{
    const auto found = std::find_if(named.begin(), named.end(), [&](const T& each) { return each.name == name; });
    return found == named.end() || name.empty() ? -1 : static_cast<int>(found - named.begin());
}

void AnimatorController::FindPlaces()
{
    for (ControllerLayer& layer : layers) {
        // One search serves both the transitions from any state and those of a single one.
        const auto findFor = [&](std::vector<StateTransition>& transitions) {
            for (StateTransition& transition : transitions) {
                // A target is looked for in its own layer alone, so a transition can't lead into
                // another layer, while conditions share the controller's parameters.
                transition.state = PlaceOf(transition.to, layer.states);
                for (StateCondition& condition : transition.conditions)
                    condition.place = PlaceOf(condition.parameter, parameters);
            }
        };
        findFor(layer.anyState);
        for (ControllerState& state : layer.states) {
            // Animator's callers pass hashes, so a state must be hashed by the same function to be
            // found.
            state.nameHash = NameHash(state.name);
            state.blendPlace = PlaceOf(state.blendParameter, parameters);
            state.speedPlace = PlaceOf(state.speedParameter, parameters);
            state.offsetPlace = PlaceOf(state.offsetParameter, parameters);
            findFor(state.transitions);
        }
    }
}

void ControllerParameter::Describe(TypeBuilder<ControllerParameter>& t)
{
    t.Name("Host.ControllerParameter");
    t.Saved("name", &ControllerParameter::name);
    t.Saved("kind", &ControllerParameter::kind);
    t.Saved("value", &ControllerParameter::value);
}

void StateCondition::Describe(TypeBuilder<StateCondition>& t)
{
    t.Name("Host.StateCondition");
    t.Saved("parameter", &StateCondition::parameter);
    t.Saved("test", &StateCondition::test);
    t.Saved("threshold", &StateCondition::threshold);
}

void StateTransition::Describe(TypeBuilder<StateTransition>& t)
{
    t.Name("Host.StateTransition");
    // Saved by name, so reordering the states of a layer leaves its transitions intact.
    t.Saved("to", &StateTransition::to);
    t.Saved<Access::None>("conditions", &StateTransition::conditions);
    t.Saved("hasExitTime", &StateTransition::hasExitTime);
    t.Saved("exitTime", &StateTransition::exitTime);
    t.Saved("duration", &StateTransition::duration);
    t.Saved("offset", &StateTransition::offset);
}

void StateClip::Describe(TypeBuilder<StateClip>& t)
{
    t.Name("Host.StateClip");
    // An index into the controller's list of clips, so reordering that list changes what states
    // play.
    t.Saved("clip", &StateClip::clip);
    t.Saved("threshold", &StateClip::threshold);
}

void ControllerState::Describe(TypeBuilder<ControllerState>& t)
{
    t.Name("Host.ControllerState");
    t.Saved("name", &ControllerState::name);
    t.Saved<Access::None>("clips", &ControllerState::clips);
    t.Saved("blendParameter", &ControllerState::blendParameter);
    t.Saved("speed", &ControllerState::speed);
    t.Saved("speedParameter", &ControllerState::speedParameter);
    t.Saved("offsetParameter", &ControllerState::offsetParameter);
    t.Saved<Access::None>("transitions", &ControllerState::transitions);
    t.Saved<Access::None>("behaviours", &ControllerState::behaviours);
}

void ControllerLayer::Describe(TypeBuilder<ControllerLayer>& t)
{
    t.Name("Host.ControllerLayer");
    t.Saved("name", &ControllerLayer::name);
    t.Saved("weight", &ControllerLayer::weight);
    t.Saved("isAdditive", &ControllerLayer::isAdditive);
    t.Saved("mask", &ControllerLayer::mask);
    t.Saved<Access::None>("states", &ControllerLayer::states);
    t.Saved<Access::None>("anyState", &ControllerLayer::anyState);
}

void AnimatorController::Describe(TypeBuilder<AnimatorController>& t)
{
    t.Name("Host.AnimatorController").Base<Named>();
    t.Saved("clips", &AnimatorController::clips);
    t.Saved<Access::None>("parameters", &AnimatorController::parameters);
    t.Saved<Access::None>("layers", &AnimatorController::layers);
}

void StateBehaviour::Describe(TypeBuilder<StateBehaviour>& t)
{
    t.Name("Host.StateBehaviour").Base<Named>();
}

static const Registered<ControllerParameter, StateCondition, StateTransition, StateClip, ControllerState, ControllerLayer,
                        AnimatorController, StateBehaviour>
    registered;

}
