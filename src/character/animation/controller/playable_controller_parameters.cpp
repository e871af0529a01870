/*
 * Reads and writes parameter values by name hash and collects the triggers a transition uses up.
 * The record maps the hash to an index, which fits `parameters` because both have the same order.
 * Getters turn a failed lookup into a zero value, while setters return the reason.
 */
#include "character/animation/controller/playable_controller.h"

namespace DZ::Animations
{

using enum GetSetValueResult;

// `index` is written only on success. The graph is checked first, so values can't be set before
// `GenerateGraph`, even for a parameter the record has.
GetSetValueResult PlayableController::FindParameter(int paramId, size_t& index) const
{
    if (!IsInitialized()) return kAnimatorNotInitialized;
    const auto found = ctrlConstant->parameterIndexes.find(paramId);
    if (found == ctrlConstant->parameterIndexes.end()) return kParameterDoesNotExist;
    index = found->second;
    return kGetSetSuccess;
}

template <class T>
T PlayableController::GetValue(int paramId, T Parameter::* slot) const
{
    size_t index = 0;
    return FindParameter(paramId, index) == kGetSetSuccess ? parameters[index].*slot : T();
}

template <class T>
GetSetValueResult PlayableController::SetValue(int paramId, T Parameter::* slot, T value)
{
    size_t index = 0;
    const GetSetValueResult result = FindParameter(paramId, index);
    if (result == kGetSetSuccess) parameters[index].*slot = value;
    return result;
}

float PlayableController::GetFloat(NameOrHash param) const
{
    return GetValue(param.hash, &Parameter::floatVal);
}

int PlayableController::GetInteger(NameOrHash param) const
{
    return GetValue(param.hash, &Parameter::intVal);
}

bool PlayableController::GetBool(NameOrHash param) const
{
    return GetValue(param.hash, &Parameter::boolVal);
}

GetSetValueResult PlayableController::SetFloat(NameOrHash param, float value)
{
    return SetValue(param.hash, &Parameter::floatVal, value);
}

GetSetValueResult PlayableController::SetInteger(NameOrHash param, int value)
{
    return SetValue(param.hash, &Parameter::intVal, value);
}

// Triggers come through here as well, as they live in the same slot as booleans.
GetSetValueResult PlayableController::SetBool(NameOrHash param, bool value)
{
    return SetValue(param.hash, &Parameter::boolVal, value);
}

/// The triggers are cleared after the last layer, so that one trigger can start a transition in each.
void PlayableController::ResetTriggerConditions(const StateTransitionConst& transition)
{
    // Booleans and numbers in the same transition keep their values. This only notes the triggers;
    // `UpdateGraph` clears them, and until then other layers still see them set.
    for (const ConditionConst& condition : transition.conditions) {
        Parameter& parameter = parameters[condition.parameterIndex];
        if (parameter.type == ParameterType::Trigger) consumedTriggers.push_back(&parameter);
    }
}

}
