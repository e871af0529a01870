/*
 * Copies the depth drawn so far into a temporary that shaders read by a global name. The
 * constructor remembers the earlier texture before claiming that name, and the destructor puts it
 * back, so nested cameras unwind in order.
 */
#include "host/render/drawing/depth_picture.h"

#include "host/render/camera.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/materials/shader_globals.h"

namespace host
{

static PropertyId Picture()
{
    static const PropertyId id = PropertyKey("_CameraDepthTexture").id;
    return id;
}

DepthPicture::DepthPicture(const Camera& camera)
    : isWanted(camera.depthTextureMode & DepthTexture), before(isWanted ? ShaderGlobals::GetTexture(Picture()) : nullptr)
{
    CommandExecutor& executor = CommandExecutor::Get();
    const RenderTexture* const drawn = executor.state.targets.depth.texture.Get();
    if (!isWanted || !drawn) return;
    const Rect area = camera.pixelRect();
    executor.GetTemporary(Picture(),
                          {.width = camera.pixelWidth(),
                           .height = camera.pixelHeight(),
                           .format = RenderTextureFormat::Depth,
                           .depthBits = 24,
                           .dynamicScale = drawn->description.dynamicScale},
                          FilterMode::Point);
    // The copy starts at the temporary's own corner: a camera whose pixels begin at x = 100 with
    // width 400 fills 0 to 400 there.
    executor.device().Copy(
        {drawn, {dynamic_cast<RenderTexture*>(executor.Find(Picture()))}, area, {0, 0, area.width, area.height}});
}

DepthPicture::~DepthPicture()
{
    if (isWanted) ShaderGlobals::SetTexture(Picture(), before.Get());
}

}
