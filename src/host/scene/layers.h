#pragma once

#include <string_view>

namespace host
{

class Transform;

/// The 32 layers of scene objects, by name and number.
class Layers
{
public:
    static int Index(std::string_view name);  // -1 when unknown

    /// Moves a subtree; only its objects on `from`, unless that is -1.
    static void Change(Transform& root, int to, int from = -1);
};

}
