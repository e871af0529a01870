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
    static std::string_view Name(int layer);  // empty without one
    static void SetName(int layer, std::string_view name);

    /// Moves a subtree; only its objects on `from`, unless that is -1.
    static void Change(Transform& root, int to, int from = -1);
};

}
