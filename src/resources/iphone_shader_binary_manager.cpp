#include "resources/iphone_shader_binary_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void IphoneShaderBinaryManager::Describe(TypeBuilder<IphoneShaderBinaryManager>& t)
{
    t.Name("Draxen.Manager.IphoneShaderBinaryManager").Base<DZ::Core::BaseManager>();
}

static const Registered<IphoneShaderBinaryManager> registered;

}
