#include "camera/camera_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void CameraManager::Describe(TypeBuilder<CameraManager>& t)
{
    t.Name("Draxen.Manager.CameraManager").Base<DZ::Core::BaseManager>();
}

static const Registered<CameraManager> registered;

}
