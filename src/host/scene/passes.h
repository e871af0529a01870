#pragma once

#include "host/scene/component.h"

#include <vector>

namespace host
{

/// The components that take part in the frame's updates: one list for each function, in the order of enabling.
class Passes
{
public:
    enum Pass { Start, FixedUpdate, Update, LateUpdate, Gui };

    static void Join(Component& component);
    static void Leave(Component& component);
    static void Wake(Component& component);        // does nothing to one that is awake
    static void StartAgain(Component& component);  // as if it had just been added
    /// First `Start` for those that never had it. What is enabled meanwhile waits for the next pass.
    static void Run(Pass pass, void (*beforeEach)() = nullptr);
    static bool IsEmpty(Pass pass) { return lists[pass].empty() && lists[Start].empty(); }

private:
    static void RunStarts();
    static void Close(Pass pass);

    inline static std::vector<Component*> lists[Gui + 1];  // with holes where one has left
    inline static int holes[Gui + 1];
};

}
