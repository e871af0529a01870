#include "camera/display/display_controller.h"

#include "host/object/describe.h"

namespace Draxen
{

void DisplayController::Describe(TypeBuilder<DisplayController>& t)
{
    t.Name("DisplayController").Base<DZ::Core::DZBehaviour>();
}

static const Registered<DisplayController> registered;

}
