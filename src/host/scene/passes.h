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
    static void StartAgain(Component& component) { component.isStarted = false; }  // when it is next enabled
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
