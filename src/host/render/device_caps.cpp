/*
 * Holds the one shared description of the graphics device, which starts with the defaults, and
 * registers the constants of `GraphicsApi` by name at startup.
 */
#include "host/render/device_caps.h"

#include "host/object/describe.h"
#include "host/object/value_range.h"

namespace host
{

DeviceCaps DeviceCaps::Full()
{
    // Sets only what differs from the defaults; the rest, such as `rayTracing`, stays as it is
    // there.
    DeviceCaps caps;
    caps.shaderLevel = 50;
    caps.maxRandomWriteTargets = 8;
    caps.maxBuffersInVertexShaders = caps.maxBuffersInComputeShaders = 16;
    caps.computeShaders = caps.textureBuffers = caps.variableRateShading = true;
    caps.maxSamples = 8;
    return caps;
}

DeviceCaps& DeviceCaps::current()
{
    // Never deleted, so it can still be asked while other static objects are destroyed.
    static DeviceCaps& caps = *new DeviceCaps;
    return caps;
}

void Describe(TypeBuilder<GraphicsApi>& t)
{
    t.Name("Host.GraphicsApi").Attribute(ValueRange{0, static_cast<int>(GraphicsApi::Direct3D12)});
    t.Constant("OpenGLES2", GraphicsApi::OpenGLES2);
    t.Constant("OpenGLES3", GraphicsApi::OpenGLES3);
    t.Constant("OpenGLCore", GraphicsApi::OpenGLCore);
    t.Constant("Vulkan", GraphicsApi::Vulkan);
    t.Constant("Metal", GraphicsApi::Metal);
    t.Constant("Direct3D11", GraphicsApi::Direct3D11);
    t.Constant("Direct3D12", GraphicsApi::Direct3D12);
}

static const Registered<GraphicsApi> registered;

}
