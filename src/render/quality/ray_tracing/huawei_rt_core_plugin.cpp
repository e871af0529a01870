/*
 * Holds the parts of the plug-in's interface that need more than a forwarded call. Init decides
 * once whether the library can be used, and the other calls depend on that answer, so it must come
 * first.
 */
#include "render/quality/ray_tracing/huawei_rt_core_plugin.h"

#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/graphics.h"

namespace Huawei
{

void CameraInfo::UpdateInfo(Vector3 place, Vector3 angles, const Matrix4& view, const Matrix4& projection)
{
    position = {place.x, place.y, place.z, 1};
    rotation = {angles.x, angles.y, angles.z, 1};
    // Sixteen floats are filled row by row: i = 6 reads row 6 / 4 = 1, column 6 % 4 = 2.
    for (int i = 0; i < 16; ++i) {
        viewMat[i] = view(i / 4, i % 4);
        projMat[i] = projection(i / 4, i % 4);
    }
}

void HuaweiRTCorePlugin::Init()
{
    try {
        // Calls the library directly, because IsSupportRT() itself would return 0 while isValid is
        // still false. The test for Vulkan comes first, so on other graphics interfaces the
        // library isn't touched.
        isValid = DeviceCaps::current().api == GraphicsApi::Vulkan && NativeFunction<int()>(Library, IsSupportRT.name)();
    } catch (const std::exception&) {
        isValid = false;  // most devices have no such library
    }
}

void HuaweiRTCorePlugin::SendRenderSignalToNative()
{
    const RenderEvent render = GetRenderEventFunc();
    // Null while the plug-in isn't valid, since the entry then returns an empty pointer.
    if (!render) return;
    static const Held<CommandBuffer> signal = Make<CommandBuffer>("Ray Tracing");
    // The buffer is kept between calls, so the event recorded last time has to be removed before a
    // new one is added.
    signal->Clear();
    signal->PluginEvent(render, 1);
    Graphics::Execute(*signal);
}

}
