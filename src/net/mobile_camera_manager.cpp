/*
 * Makes the class whose permission answers are empty known by name and base, binding no methods.
 */
#include "net/mobile_camera_manager.h"

#include "host/object/describe.h"

namespace Draxen
{

void MobileCameraManager::Describe(TypeBuilder<MobileCameraManager>& t)
{
    t.Name("MobileCameraManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<MobileCameraManager> registered;

}
