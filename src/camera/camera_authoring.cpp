/*
 * Describes the camera control track to the type system as a kind of timeline track.
 */
#include "camera/camera_authoring.h"

#include "host/object/describe.h"

namespace Draxen
{

void CameraControlTrack::Describe(TypeBuilder<CameraControlTrack>& t)
{
    t.Name("Draxen.CameraControlTrack").Base<TimelineTrack>();
}

static const Registered<CameraControlTrack> registered;

}
