#pragma once

#include "character/animation/names.h"

namespace DZ::Animations
{

enum class GetSetValueResult : int {
    kGetSetSuccess = 1,
    kParameterMismatchFailure = 2,
    kParameterDoesNotExist = 4,
    kAnimatorNotInitialized = 8,
    kParameterIsControlledByCurve = 16,
    kAnimatorInPlaybackMode = 32,
    kAnimatorControllerNotPresent = 64
};

/// The value of one parameter of a controller. Setters write the slot of their own kind whatever the type; conditions read
/// the slot of the type, blend trees the float.
struct Parameter {
    ParameterType type;
    int intVal = 0;
    float floatVal = 0;
    bool boolVal = false;
};

}
