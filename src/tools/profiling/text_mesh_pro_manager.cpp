/*
 * Registers the type under its name with `BaseManager` as base, and adds no methods.
 */
#include "tools/profiling/text_mesh_pro_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void TextMeshProManager::Describe(TypeBuilder<TextMeshProManager>& t)
{
    t.Name("Draxen.Manager.TextMeshProManager").Base<DZ::Core::BaseManager>();
}

static const Registered<TextMeshProManager> registered;

}
