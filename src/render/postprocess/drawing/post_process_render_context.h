#pragma once

#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "render/postprocess/antialiasing/antialiasing.h"
#include "render/postprocess/drawing/post_process_resources.h"
#include "render/postprocess/drawing/property_sheet.h"
#include "render/postprocess/runtime_utilities.h"
#include "render/property_id.h"

namespace Draxen::PostProcessing
{

/// A target for the length of a frame.
struct ScreenTemporary {
    Vector2Int size{};  // a side of 0 is that of the picture
    RenderTextureFormat format = RenderTextureFormat::Default;
    int depthBits = 0;
    bool linear = false;
    FilterMode filter = FilterMode::Bilinear;
    bool randomWrite = false;
    bool dynamicScale = false;  // follows the dynamic resolution, where that is on
};

/// What a renderer gets from its layer. The pointers serve the current frame.
class PostProcessRenderContext
{
public:
    CommandBuffer* command = nullptr;
    TargetId source, depth, destination;
    RenderTextureFormat sourceFormat = RenderTextureFormat::ARGB32;
    bool flip = false;              // the final picture goes to the display
    bool dynamicResolution = true;  // temporaries may be scaled
    PropertySheetFactory* propertySheets = nullptr;
    PostResourceFactory* resources = nullptr;
    std::vector<PropertyId> preserveTempRT;  // temporaries that later passes read: the layer releases them
    int width = 0, height = 0;               // of the picture
    int screenWidth = 0, screenHeight = 0;
    bool isSceneView = false;
    Antialiasing antialiasing = Antialiasing::None;
    PropertySheet* uberSheet = nullptr;  // of the one pass that applies most effects

    void Reset();
    Camera& camera() const { return *camera_; }
    void SetCamera(Camera& camera);  // and the sizes

    Vector2Int size() const { return {width, height}; }
    Vector2 sizeAsVector() const { return {static_cast<float>(width), static_cast<float>(height)}; }
    Vector2Int SizeDividedBy(int divisor) const { return AtLeastOnePixel({width / divisor, height / divisor}); }
    static Vector2Int AtLeastOnePixel(Vector2Int size) { return {std::max(size.x, 1), std::max(size.y, 1)}; }
    static Vector2Int Truncated(Vector2 size) { return AtLeastOnePixel({Mathx::ToInt(size.x), Mathx::ToInt(size.y)}); }
    bool HasScreenSize() const { return width == screenWidth && height == screenHeight; }

    RenderTextureDesc GetDescriptor(const ScreenTemporary& wanted) const;
    void GetScreenSpaceTemporaryRT(PropertyId id, const ScreenTemporary& wanted);
    Ref<RenderTexture> GetScreenSpaceTemporaryRT(const ScreenTemporary& wanted) const;  // the caller gives it back
    void PublishTemporary(PropertyId global, PropertyId temporary);                     // for all later passes of the frame
    void ReleaseTemporaries(std::initializer_list<PropertyId> ids);

    PropertySheet& Sheet(std::string_view shaderName) { return propertySheets->Get(shaderName); }
    PropertySheet& ClearedSheet(std::string_view shaderName);  // without keywords and properties

    void Copy(const TargetId& from, const TargetId& to, bool clear = false);
    void Draw(const TargetId& from, const TargetId& to, PropertySheet& sheet, int pass, bool clear = false);
    void DrawToTemporary(const TargetId& from, PropertyId to, const ScreenTemporary& wanted, PropertySheet& sheet, int pass,
                         bool clear = false);

private:
    Ref<Camera> camera_;
};

/// Names the commands of a scope for profilers.
class ScopedSample
{
public:
    ScopedSample(const PostProcessRenderContext& context, std::string_view name) : command(*context.command), name(name)
    {
        command.BeginSample(name);
    }
    ~ScopedSample() { command.EndSample(name); }
    ScopedSample(const ScopedSample&) = delete;

private:
    CommandBuffer& command;
    const std::string_view name;
};

/// (1 / width, 1 / height, width, height)
inline Vector4 TexelSize(Vector2 size)
{
    return {1 / size.x, 1 / size.y, size.x, size.y};
}
/// (width, height, 1 / width, 1 / height)
inline Vector4 SizeAndTexel(Vector2 size)
{
    return {size.x, size.y, 1 / size.x, 1 / size.y};
}
inline Vector2 ToVector(Vector2Int size)
{
    return {static_cast<float>(size.x), static_cast<float>(size.y)};
}
inline Rect RectOf(Vector2 size)
{
    return {0, 0, size.x, size.y};
}

}
