#pragma once

#include "host/render/device/gl/gl_context.h"
#include "host/render/device/gl/gl_lights.h"
#include "host/render/device/gl/gl_looks.h"
#include "host/render/device/gl/gl_stream.h"
#include "host/render/device/gl/gl_textures.h"
#include "host/ui/vertex_stream.h"

namespace host
{

class GlMesh;
class SkinnedMeshRenderer;

/// Draws with OpenGL 3.3, into a window or unseen.
class GlDevice : public RenderDevice
{
public:
    explicit GlDevice(std::unique_ptr<GlContext> context = std::make_unique<GlContext>());
    ~GlDevice() override;

    /// Tells the client what this device can do. To be called before the launch. The phone's interface stays Vulkan, by which
    /// the client chooses its video players.
    void FillCaps() const;

    void SetTargets(const TargetBinding& targets) override;
    void Clear(const ClearDesc& clear) override;
    void Draw(const ResolvedDraw& draw, const DrawOrigin& origin) override;
    void Dispatch(const ResolvedDispatch& dispatch) override;
    void Copy(const CopyDesc& copy) override;
    void Fetch(const RenderTexture& target, PixelImage& pixels) override;
    std::function<PixelImage()> FetchLater(const RenderTexture& target) override;
    void Signal(const DeviceEvent& event) override {}
    bool showsPictures() const override { return true; }
    bool ShowsMotion(const Object& camera) const override;
    void EndFrame() override;  // shows the picture where there is a window

private:
    bool BindTargets();  // false without anything to draw into
    void SetViewport(const Rect& area);
    bool IsDrawnInto(const Texture& texture) const;
    void UseLook(GlLook& look, const Object* camera);
    void UseView(const Matrix4& view, const Matrix4& projection, const Object* camera, bool isOverArea = false);
    struct ObjectValues;
    void UseModels(std::span<const Matrix4> models, const ObjectValues& values);
    void UseInstances(const ShaderValues& values, size_t first);
    void UseBones(const SkinnedMeshRenderer& skin);
    static void BindValues(uint32_t block, const GlStream::Place& place, size_t size);
    void UseScene();
    void FillArea(const Rect& source);
    bool DrawKernel(const ResolvedDispatch& dispatch);
    void DrawEmitted(const ResolvedDraw& draw, const DrawOrigin& origin);
    void UseState(const GlState& wanted);
    void UseFrontOf(const Matrix4& model);
    void ResetMasks();
    void Present();

    std::unique_ptr<GlContext> context;
    GlStream stream;
    GlTargets frameBuffers;
    GlPrograms programs;
    GlLooks looks{programs};

    TargetBinding targets;
    bool areTargetsBound = false;
    Rect viewport;
    GlState state;
    const GlProgram* program = nullptr;
    uint32_t bound[GlTexture::WorkUnit] = {};  // the numbers of the textures that programs read

    Matrix4 viewMatrix, projection;  // as the programs have them
    bool isViewSet = false, isViewOverArea = false;
    GlLights lights;            // of that view
    uint64_t sceneVersion = 0;  // of the values of all shaders, as the programs have them
    std::vector<std::byte> scene;
    uint32_t sceneRound = 0;
    struct Pose {
        GlStream::Place place, last;  // now and a frame ago
        uint32_t round;
    };
    std::unordered_map<int32_t, Pose> poses;  // of skins in this frame
    int32_t motionCamera = 0;                 // whose motion a program has read,
    uint32_t motionRound = 0;                 // in this round
    Ref<Mesh> quad, emitted;
    VertexStream emittedShape;
};

}
