#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string_view>

namespace Draxen::Mirror
{

/// Keeps the low house, a cheap stand-in for the surroundings that all mirrors share, from its first user to its last.
class MirrorRenderManager
{
public:
    /// Null while another path is in use, and when the load fails. Only a house that was returned needs its `UnloadPath`.
    static Ref<GameObject> LoadPath(std::string_view path);
    static void UnloadPath(std::string_view path);
};

}
