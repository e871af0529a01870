#include "ui/framework/input_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void InputManager::Describe(TypeBuilder<InputManager>& t)
{
    t.Name("Draxen.Manager.InputManager").Base<DZ::Core::BaseManager>();
}

static const Registered<InputManager> registered;

}
