#include "platform/screenrecord/screen_recording_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void ScreenRecordingManager::Describe(TypeBuilder<ScreenRecordingManager>& t)
{
    t.Name("Draxen.Manager.ScreenRecordingManager").Base<DZ::Core::BaseManager>();
}

static const Registered<ScreenRecordingManager> registered;

}
