#include "host/render/device/render_device.h"

#include "host/render/device/recording_device.h"

namespace host
{

static RenderDevice*& InUse()
{
    static RenderDevice* device = &RecordingDevice::Get();
    return device;
}

RenderDevice& RenderDevice::current()
{
    return *InUse();
}

void RenderDevice::Use(RenderDevice* device)
{
    InUse() = device ? device : &RecordingDevice::Get();
}

}
