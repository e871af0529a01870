#pragma once

#include "host/render/camera_event.h"
#include "host/render/device/shader_values.h"
#include "host/render/target_id.h"

#include <functional>

namespace host
{

class ComputeShader;
class Material;
class Mesh;
enum class MeshTopology : int;

struct TargetPart {
    Ref<RenderTexture> texture;
    int mip = 0, slice = 0;

    friend bool operator==(const TargetPart&, const TargetPart&) = default;
};

/// Where the following draws go.
struct TargetBinding {
    static constexpr int MaxColors = 8;

    TargetPart colors[MaxColors];
    int colorCount = 0;
    TargetPart depth;
    LoadAction load = LoadAction::Load, depthLoad = LoadAction::Load;
    StoreAction store = StoreAction::Store, depthStore = StoreAction::Store;
    Rect viewport;  // pixels

    friend bool operator==(const TargetBinding&, const TargetBinding&) = default;
    RenderTexture* main() const { return (colorCount ? colors[0] : depth).texture.Get(); }
};

struct ClearDesc {
    bool color = false, depth = false;
    Color background;
};

/// The origin of a draw.
struct DrawOrigin {
    const Object* camera = nullptr;
    const Object* renderer = nullptr;
    std::string_view buffer;
    CameraEvent stage = CameraEvent::None;
    int slot = -1;  // of the renderer's materials
};

struct ResolvedDraw {
    const Mesh* mesh = nullptr;  // none for a draw that makes its vertices from their numbers
    int subMesh = 0;
    const Material* material = nullptr;
    int pass = 0;
    std::span<const Matrix4> models;
    int instances = 1;
    MeshTopology topology{};  // without a mesh
    int vertexCount = 0;
    bool isIndirect = false;  // the counts came from a buffer
    bool receivesShadows = true;
    int lightProbeUsage = 1;           // as `Renderer` has it
    bool isFull = false;               // over all of `area`, as a blit draws, whatever the mesh and the view
    Rect area;                         // pixels
    const Texture* picture = nullptr;  // the source of such a draw, also its "_MainTex"
    Rect source{0, 0, 1, 1};           // the part of it that is shown
    ShaderValues values;
    Matrix4 view, projection;
};

struct ResolvedDispatch {
    const ComputeShader* shader = nullptr;
    int kernel = 0;
    int groups[3] = {1, 1, 1};
    ShaderValues values;
    const Object* camera = nullptr;
    Matrix4 view, projection;
};

struct CopyDesc {
    const Texture* from = nullptr;
    TargetPart to;
    Rect source, target;  // pixels; stretched when their sizes differ
};

struct DeviceEvent {
    enum Kind : uint8_t { BeginSample, EndSample, Plugin, OcclusionQuery, RandomWrite } kind;
    std::string_view name;
    int number = 0;
};

/// Draws. It gets the work of cameras, command buffers and single blits in the same few forms.
/// Pointers serve the call and no longer.
class RenderDevice
{
public:
    virtual ~RenderDevice() = default;

    virtual void SetTargets(const TargetBinding& targets) = 0;
    virtual void Clear(const ClearDesc& clear) = 0;
    virtual void Draw(const ResolvedDraw& draw, const DrawOrigin& origin) = 0;
    virtual void Dispatch(const ResolvedDispatch& dispatch) = 0;
    virtual void Copy(const CopyDesc& copy) = 0;
    /// The pixels of `area`, in the format and size of `out`. False when they are unknown.
    virtual bool Read(const Texture& texture, const Rect& area, PixelImage& out);
    /// Brings what has been drawn into `target` to `pixels`, which has its size. Only asked of a device that called `NoteDrawn`.
    virtual void Fetch(const RenderTexture& target, PixelImage& pixels) {}
    /// What a target shows now. Who doesn't call the result before the next frame needn't wait for the device.
    virtual std::function<PixelImage()> FetchLater(const RenderTexture& target);
    virtual void Signal(const DeviceEvent& event) = 0;
    virtual void EndFrame() = 0;
    /// False: what only makes pictures look better needn't be asked of it.
    virtual bool showsPictures() const { return false; }
    /// Whether some program has lately asked how things move before this camera.
    virtual bool ShowsMotion(const Object& camera) const { return false; }

    static RenderDevice& current();
    static void Use(RenderDevice* device);  // none: the recording device again
};

}
