/*
 * Gives the effects their shared textures, materials and triangle, the drawing calls built on
 * them, and jittered projections. Shared assets are kept in static references and made again if a
 * reference has become null. The blits bind a destination, let Prepare set the viewport and clear,
 * and end in Draw, which hands the source to the shader and draws one triangle. The order of
 * viewport and clear decides how much of the target is cleared, so it matters which helper does
 * it.
 */
#include "render/postprocess/runtime_utilities.h"

#include "host/object/hide_flags.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "render/postprocess/drawing/post_process_resources.h"
#include "render/postprocess/drawing/property_sheet.h"
#include "render/postprocess/post_process_volume.h"
#include "render/property_id.h"

namespace Draxen::PostProcessing::RuntimeUtilities
{

namespace
{

// The caller passes its own static reference, which is filled at the first call and filled again
// if it has become null. One pixel is enough, as every sample of it gives the same color.
Ref<Texture2D> PlainTexture(Ref<Texture2D>& texture, const char* name, const Color& color)
{
    if (!texture) {
        texture = New<Texture2D>(1, 1, TextureFormat::ARGB32, false);
        texture->name = name;
        texture->SetPixel(0, 0, color);
        texture->Apply();
    }
    return texture;
}

Ref<Material> PlainMaterial(Ref<Material>& material, const char* name, std::string_view shaderName)
{
    if (!material) {
        material = New<Material>();
        material->name = name;
        material->hideFlags = HideFlags::HiddenAndNotSaved;
    }
    // Tested apart from the material, so a shader that could not be loaded is asked for again at
    // the next call, while the material stays the same object.
    if (!material->shader()) material->SetShader(PostProcessResources::LoadShader(shaderName).Get());
    return material;
}

void Prepare(CommandBuffer& cmd, const Viewport& viewport, bool clear)
{
    // The viewport has to be set before the clear, which is then limited to it.
    if (viewport) cmd.SetViewport(*viewport);
    if (clear) cmd.ClearRenderTarget(true, true, Color::Clear);
}

void Draw(CommandBuffer& cmd, const TargetId& source, const Ref<Material>& material, int pass, const PropertyValues* properties)
{
    // The source is set as a global texture, so it stays bound under this name after the draw,
    // until something else replaces it.
    cmd.SetGlobalTexture("_InputTexture"_id, source);
    cmd.DrawFull(fullscreenTriangle().Get(), material.Get(), pass, properties);
}

}

void DestroyVolume(Ref<PostProcessVolume> volume, bool destroyProfile, bool destroyGameObject)
{
    if (!volume) return;
    // A volume that has no profile of its own hands over the shared one here, effects included.
    // Pass false for destroyProfile where that asset is still needed.
    if (destroyProfile) DestroyProfile(volume->profileRef(), true);
    DestroyLater(volume.Get());
    // The volume is still read after DestroyLater, which relies on the destruction being deferred.
    if (destroyGameObject) DestroyLater(&volume->gameObject());
}

void DestroyProfile(Ref<PostProcessProfile> profile, bool destroyEffects)
{
    if (!profile) return;
    if (destroyEffects) {
        for (const Ref<PostProcessEffectSettings>& effect : profile->settings) DestroyLater(effect.Get());
    }
    DestroyLater(profile.Get());
}

// ---- Shared assets

Ref<Texture2D> whiteTexture()
{
    static Ref<Texture2D> texture;
    return PlainTexture(texture, "White Texture", Color::White);
}

Ref<Texture2D> blackTexture()
{
    static Ref<Texture2D> texture;
    return PlainTexture(texture, "Black Texture", Color::Black);
}

Ref<Texture2D> transparentTexture()
{
    static Ref<Texture2D> texture;
    return PlainTexture(texture, "Transparent Texture", Color::Clear);
}

Ref<Mesh> fullscreenTriangle()
{
    static Ref<Mesh> mesh;
    if (!mesh) {
        // One triangle covers the whole clip square from -1 to 1. Its long edge runs from (-1, 3)
        // to (3, -1) and passes through (1, 1), the far corner of the square, so nothing is left
        // out and no diagonal seam crosses the picture.
        static constexpr Vector3 vertices[] = {{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}};
        static constexpr int indices[] = {0, 1, 2};
        mesh = New<Mesh>();
        mesh->name = "Fullscreen Triangle";
        mesh->SetVertices(vertices);
        mesh->SetTriangles(indices);
        mesh->UploadMeshData(false);
    }
    return mesh;
}

Ref<Material> copyStdMaterial()
{
    static Ref<Material> material;
    return PlainMaterial(material, "PostProcess - CopyStd", PostProcessResources::copyStd);
}

Ref<Material> copyMaterial()
{
    static Ref<Material> material;
    return PlainMaterial(material, "PostProcess - Copy", PostProcessResources::copy);
}

Ref<Material> blitMaterial()
{
    static Ref<Material> material;
    return PlainMaterial(material, "PostProcess - Blit", PostProcessResources::blit);
}

PropertySheet& copySheet()
{
    // One sheet serves all callers, so properties set on it are still there for the next one. The
    // material is assigned at each call because copyMaterial may have had to make a new one.
    static PropertySheet& sheet = *new PropertySheet(nullptr);
    sheet.material = copyMaterial();
    return sheet;
}

// ---- The device

bool supportsDepthNormals()
{
    // Judged by support for the depth format alone.
    return DeviceCaps::current().Supports(RenderTextureFormat::Depth);
}

bool isAndroidOpenGL()
{
    // On Android, whatever is not Vulkan counts as OpenGL.
    return Application::platform == "Android" && DeviceCaps::current().api != GraphicsApi::Vulkan;
}

bool IsResolvedDepthAvailable(const Camera& camera)
{
    const Ref<RenderTexture> depth = camera.depthTarget().texture;
    // False also when the camera has no depth texture. A texture bound with its samples still
    // separate is not resolved.
    return depth && !depth->description.bindMultisampled;
}

// ---- Drawing

void SetRenderTargetWithLoadStoreAction(CommandBuffer& cmd, const TargetId& target, LoadAction load, StoreAction store)
{
    cmd.SetRenderTarget(target, load, store);
}

void SetRenderTargetWithLoadStoreAction(CommandBuffer& cmd, const TargetId& color, LoadAction load, StoreAction store,
                                        const TargetId& depth, LoadAction depthLoad, StoreAction depthStore)
{
    cmd.SetRenderTarget(color, load, store, depth, depthLoad, depthStore);
}

void DrawFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, bool clear, const Viewport& viewport)
{
    // Clears only the viewport, unlike the overload with a sheet.
    Prepare(cmd, viewport, clear);
    Draw(cmd, source, blitMaterial(), 0, nullptr);
}

void DrawFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, PropertySheet& sheet, int pass, bool clear,
                            const Viewport& viewport)
{
    // Cleared before the viewport is set, so the clear is not limited to the viewport given here.
    // The blits below therefore call Prepare themselves and pass neither argument on.
    if (clear) cmd.ClearRenderTarget(true, true, Color::Clear);
    if (viewport) cmd.SetViewport(*viewport);
    Draw(cmd, source, sheet.material, pass, &sheet.properties);
}

void BlitFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, const TargetId& destination, bool clear,
                            const Viewport& viewport)
{
    // The old contents are not loaded. With a viewport smaller than the target and no clear, the
    // pixels outside it are undefined afterwards.
    cmd.SetRenderTarget(destination, LoadAction::DontCare);
    DrawFullscreenTriangle(cmd, source, clear, viewport);
}

void BlitFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, const TargetId& destination, PropertySheet& sheet,
                            int pass, LoadAction load, const Viewport& viewport)
{
    // Clear is not passed on as a load action: the target is bound with DontCare, and Prepare
    // clears it after setting the viewport, so that only the viewport is cleared. Other load
    // actions go through unchanged.
    const bool clear = load == LoadAction::Clear;
    cmd.SetRenderTarget(destination, clear ? LoadAction::DontCare : load);
    Prepare(cmd, viewport, clear);
    DrawFullscreenTriangle(cmd, source, sheet, pass);
}

void BlitFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, const TargetId& destination, PropertySheet& sheet,
                            int pass, bool clear, const Viewport& viewport)
{
    // Without clear the old contents are given up. To draw over them, call the overload above with
    // a load action that keeps them.
    BlitFullscreenTriangle(cmd, source, destination, sheet, pass, clear ? LoadAction::Clear : LoadAction::DontCare, viewport);
}

void BlitFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, const TargetId& destination, const TargetId& depth,
                            PropertySheet& sheet, int pass, bool clear, const Viewport& viewport)
{
    cmd.SetRenderTarget(destination, depth, LoadAction::DontCare);
    // With clear on, the given depth is wiped together with the color, so leave it off for a pass
    // that tests against that depth.
    Prepare(cmd, viewport, clear);
    DrawFullscreenTriangle(cmd, source, sheet, pass);
}

void BlitFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, std::span<const TargetId> destinations,
                            const TargetId& depth, PropertySheet& sheet, int pass, bool clear, const Viewport& viewport)
{
    // All destinations are bound at once and filled by a single draw, so the pass has to write an
    // output for each of them.
    cmd.SetRenderTarget(destinations, depth);
    Prepare(cmd, viewport, clear);
    DrawFullscreenTriangle(cmd, source, sheet, pass);
}

void BuiltinBlit(CommandBuffer& cmd, const TargetId& source, const TargetId& destination, Material* material, int pass)
{
    // Bound here first so that the load action can be chosen; the blit then goes to the current
    // target. Nothing here sets "_InputTexture", which the triangle draws rely on.
    cmd.SetRenderTarget(destination, LoadAction::DontCare);
    cmd.Blit(source, TargetId::Current, material, pass);
}

void CopyTexture(CommandBuffer& cmd, const TargetId& source, const TargetId& destination)
{
    // The fallback draws the source over the whole destination and would stretch it to another
    // size, which a texture copy does not do. Give both the same size to get the same result on
    // every device.
    if (DeviceCaps::current().textureCopy)
        cmd.CopyTexture(source, destination);
    else
        BlitFullscreenTriangle(cmd, source, destination);
}

// ---- Projections

/// An offset in pixels as one in clip space, which spans 2 over the picture.
static Vector2 ClipOffset(Vector2Int pixels, Vector2 offset)
{
    // Half a pixel in a picture 1000 wide gives 2 * 0.5 / 1000 = 0.001. Neither size may be zero.
    return {2 * offset.x / static_cast<float>(pixels.x), 2 * offset.y / static_cast<float>(pixels.y)};
}

Matrix4 GenerateJitteredProjectionMatrixFromOriginal(const Matrix4& original, Vector2Int pixels, Vector2 offset)
{
    const Vector2 shift = ClipOffset(pixels, offset);
    Matrix4 matrix = original;
    // Column 2 is multiplied by the view depth, which the perspective divide takes out again, so
    // near and far points move by the same amount on the screen. That holds only for a perspective
    // matrix. Adding to the entries keeps a projection that is already off center.
    matrix(0, 2) += shift.x;
    matrix(1, 2) += shift.y;
    return matrix;
}

Matrix4 GetJitteredPerspectiveProjectionMatrix(const Camera& camera, Vector2 offset)
{
    return GenerateJitteredProjectionMatrixFromOriginal(camera.projectionMatrix(), {camera.pixelWidth(), camera.pixelHeight()},
                                                        offset);
}

Matrix4 GetJitteredOrthographicProjectionMatrix(const Camera& camera, Vector2 offset)
{
    // Built from the camera's size, aspect and clip planes, not from its projection matrix, so a
    // custom matrix has no effect here. With a size of 5 and an aspect of 2, half is (10, 5). Half
    // a pixel of 1000 is 0.001 in clip space, so the center moves to 0.01 and the window spans
    // -9.99 to 10.01, which is half of a pixel 0.02 units wide.
    const Vector2 half{camera.orthographicSize * camera.aspect(), camera.orthographicSize};
    const Vector2 center = Vector2::Scale(half, ClipOffset({camera.pixelWidth(), camera.pixelHeight()}, offset));
    return Matrix4::Orthographic(center.x - half.x, center.x + half.x, center.y - half.y, center.y + half.y, camera.nearClip,
                                 camera.farClip);
}

}
