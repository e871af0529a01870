#pragma once

namespace host
{

class Component;

/// The presses and drags of the interface. Like routines they end when the object becomes inactive; disabling doesn't matter.
struct Gestures {
    inline static void (*end)(Component& component) = nullptr;  // the event system's
};

}
